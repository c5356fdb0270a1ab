// Animations, their channels and keyframes.
//
// A keyframe under a channel sets that channel's property. One directly under an animation may set several at once:
// each goes to the animation's own channel for it.
#include "engine/core/Log.h"
#include "engine/ui/ScrollView.h"
#include "framework/animation/QELChannel.h"
#include "framework/layout/ElementAttributes.h"

#include <algorithm>

using namespace engine;

namespace qel {

Object* QELReader::parseAnimation(Object* parent, Element element) {
    QELAnimation* animation = QELAnimation::create();
    if (const char* name = element.Attribute("name")) {
        animation->name = name;
        // A repeated name leads to the last animation here, while the manager's play() starts all
        // that bear it.
        names[name] = animation;
    }
    // Without the attribute the tag stays as it was created, and the table of tags gets no entry.
    if (element.Attribute("tag")) {
        animation->actionTag = element.IntAttribute("tag");
        tags[animation->actionTag] = animation;
    }
    // The animation's own values serve as defaults here and for the loop, so a missing attribute
    // leaves them unchanged.
    animation->unitTime = element.FloatAttribute("unitTime", animation->unitTime);
    animation->loop = element.IntAttribute("loop", animation->loop);
    animation->autoPlay = element.BoolAttribute("auto");
    animation->next = textOf(element, "next");
    animation->delay = element.FloatAttribute("delay");
    animation->duration = element.FloatAttribute("duration");
    animation->object = parent;
    // This has to come after the tag has been read, because addAnimation enters the animation in
    // its index under the tag it has at that moment.
    animationManager->addAnimation(animation);
    return animation;
}

Object* QELReader::parseChannel(Object* parent, Element element) {
    auto* animation = as<QELAnimation>(parent);
    // The type is indispensable: it decides which keyframes the channel takes and which action is
    // built from them.
    if (!animation || !hasAttributes(element, {"type"})) return nullptr;
    QELChannel* channel = QELChannel::create();
    channel->target = animation->getActionNode();
    channel->type = element.Attribute("type");
    // The loop count and unitTime come from the animation unless the channel has its own. The
    // delay is not handed down.
    channel->loop = element.IntAttribute("loop", animation->loop);
    channel->unitTime = element.FloatAttribute("unitTime", animation->unitTime);
    channel->delay = element.FloatAttribute("delay");
    animation->channels.push_back(channel);
    return channel;
}

namespace {

// What a keyframe is read from.
struct Source {
    // Plain pointers are enough, as a Source lives no longer than the reading of one keyframe.
    QELReader* reader;
    QELReader::Element element;
    const Node* node; // the one that is animated, if there is one
};

// --- What each kind of keyframe takes from its element

// What the node's own position in the file is measured against: in a scroll view that is the view.
const Node* frameOf(const Node* node) {
    const Node* parent = node ? node->parent() : nullptr;
    const auto* view = parent ? as<const ScrollView>(parent->parent()) : nullptr;
    // A node in a scroll view hangs in the inner container, so the view is its grandparent. The
    // comparison makes sure that the parent is that container and not another child of the view.
    return view && view->innerContainer() == parent ? view : parent;
}

void fill(ActionMoveFrame& frame, const Source& source) {
    // Null if there is no animated node or it has no parent, and it is handed on as null to both
    // helpers below.
    const Node* parent = frameOf(source.node);
    const auto& element = source.element;
    frame.position = {getPositionXValue(parent, element, element.FloatAttribute("positionX")),
                      getPositionYValue(parent, element, element.FloatAttribute("positionY"))};
}
void fill(ActionScaleFrame& frame, const Source& source) {
    frame.scaleX = source.element.FloatAttribute("scaleX");
    frame.scaleY = source.element.FloatAttribute("scaleY");
}
void fill(ActionRotationFrame& frame, const Source& source) {
    frame.rotation = source.element.FloatAttribute("rotation");
}
void fill(ActionFadeFrame& frame, const Source& source) {
    // Read as a float first, so that the attribute may have a fraction.
    frame.opacity = wholeNumber(source.element.FloatAttribute("opacity"));
}
void fill(ActionTintFrame& frame, const Source& source) {
    frame.color = QELReader::getColor3B(textOf(source.element, "color"));
}
void fill(SpriteNodeFrame& frame, const Source& source) { frame.texture = textOf(source.element, "texture"); }
void fill(EffectFrame& frame, const Source& source) { frame.file = textOf(source.element, "effect"); }
void fill(MusicFrame& frame, const Source& source) {
    frame.file = textOf(source.element, "music");
    frame.duration = source.element.IntAttribute("duration");
}
void fill(CallbackFrame& frame, const Source& source) {
    frame.callbackName = textOf(source.element, "callback");
    // The keyframe keeps only a weak reference. The manager holds its animations by counted ones,
    // and a counted one back to it could close a circle that is never freed.
    frame.manager = source.reader->animationManager;
}
void fill(VisibleFrame& frame, const Source& source) { frame.visible = source.element.BoolAttribute("visible"); }
void fill(ZOrderFrame& frame, const Source& source) { frame.zOrder = source.element.IntAttribute("zorder"); }
void fill(FlipFrame& frame, const Source& source) {
    frame.flipX = source.element.BoolAttribute("flipX");
    frame.flipY = source.element.BoolAttribute("flipY");
}
void fill(ProgressFrame& frame, const Source& source) { frame.percent = source.element.FloatAttribute("percent"); }

// The type of Frame picks the matching fill(), and each instance has the signature that
// Property::read needs. A new kind of keyframe needs a fill(), a Property and an entry in the
// tables below.
template <class Frame>
QELKeyFrame* read(const Source& source) {
    auto* frame = make<Frame>();
    fill(*frame, source);
    return frame;
}

// One animated property. `channel` is where its keyframes go that stand directly under an animation, which they do when
// they have all the attributes; without a channel they only stand under one of their own.
struct Property {
    const char* channel;
    // Directly under an animation all of them must be present. Under a channel only the first is
    // checked, and only if isRequired is set.
    std::vector<const char*> attributes;
    QELKeyFrame* (*read)(const Source& source);
    bool isRequired = false; // under a channel too: there is no default
};

// Directly under an animation a position is therefore absolute; offsets and curves need a channel
// of their own type.
const Property Position{"MoveTo", {"positionX", "positionY"}, read<ActionMoveFrame>};
const Property Scale{"Scale", {"scaleX", "scaleY"}, read<ActionScaleFrame>};
const Property Rotation{"Rotation", {"rotation"}, read<ActionRotationFrame>};
const Property Opacity{"Opacity", {"opacity"}, read<ActionFadeFrame>};
const Property Color{"Color", {"color"}, read<ActionTintFrame>, true};
const Property Picture{"Sprite", {"texture"}, read<SpriteNodeFrame>, true};
const Property Effect{"Effect", {"effect"}, read<EffectFrame>, true};
const Property Music{"Music", {"music"}, read<MusicFrame>, true};
const Property Callback{"Callback", {"callback"}, read<CallbackFrame>, true};
const Property Visible{"Visible", {"visible"}, read<VisibleFrame>};
const Property ZOrder{"ZOrder", {"zorder"}, read<ZOrderFrame>};
// Flip and Progress name no channel and must stay out of AnimationProperties, whose entries pass
// their channel name to getOrCreateChannel.
const Property Flip{nullptr, {"flipX", "flipY"}, read<FlipFrame>};
const Property Progress{nullptr, {"percent"}, read<ProgressFrame>};

// In the order in which a keyframe under an animation sets them.
const Property* const AnimationProperties[] = {&Position, &Scale, &Rotation, &Opacity, &Color, &Picture,
                                               &Effect,   &Music, &Callback, &Visible, &ZOrder};

// From a channel's type to the kind of its keyframes. Several types share one kind, because the
// type is asked again when the actions are built: "MoveTo" and "BezierTo" store the same positions
// but use them differently. Keyframes under a type that is not listed are dropped.
const std::unordered_map<std::string_view, const Property*> ChannelProperties{
    {"Position", &Position},   {"MoveTo", &Position},   {"MoveBy", &Position},   {"BezierTo", &Position},
    {"BezierBy", &Position},   {"SplineTo", &Position}, {"SplineBy", &Position}, {"Scale", &Scale},
    {"ScaleTo", &Scale},       {"ScaleBy", &Scale},     {"Rotation", &Rotation}, {"RotationTo", &Rotation},
    {"RotationBy", &Rotation}, {"Opacity", &Opacity},   {"Color", &Color},       {"Sprite", &Picture},
    {"Effect", &Effect},       {"Music", &Music},       {"Callback", &Callback}, {"Visible", &Visible},
    {"Flip", &Flip},           {"ZOrder", &ZOrder},     {"Progress", &Progress},
};

void addKeyFrame(QELChannel* channel, const Property& property, const Source& source) {
    QELKeyFrame* frame = property.read(source);
    // Without the attribute, -1 leaves the choice to addFrame, which replaces it with the number
    // of keyframes in that channel. The index must therefore be set before the frame is added.
    frame->frameIndex = source.element.IntAttribute("index", -1);
    frame->easingType = geteasingType(textOf(source.element, "easing"));
    channel->addFrame(frame);
}

} // namespace

Object* QELReader::parseKeyFrame(Object* parent, Element element) {
    const auto has = [&](const char* attribute) { return element.Attribute(attribute) != nullptr; };

    if (auto* channel = as<QELChannel>(parent)) {
        const auto entry = ChannelProperties.find(channel->type);
        if (entry == ChannelProperties.end()) return nullptr;
        const Property& property = *entry->second;
        // Looking at the first attribute is enough, as each required property has just one.
        if (property.isRequired && !has(property.attributes.front()))
            engine::log("Can't find resource of a keyframe without %s", property.attributes.front());
        else
            addKeyFrame(channel, property, {this, element, channel->target.get()});
    }
    // An element with positionX, positionY and opacity adds one keyframe to the "MoveTo" channel
    // and one to "Opacity", both with the same easing. With positionX alone it adds none, since a
    // position needs both coordinates.
    if (auto* animation = as<QELAnimation>(parent))
        for (const Property* property : AnimationProperties)
            if (std::ranges::all_of(property->attributes, has))
                addKeyFrame(animation->getOrCreateChannel(property->channel), *property,
                            {this, element, animation->getActionNode()});
    // Null even if a keyframe was added, so the result does not tell a caller whether one was.
    return nullptr;
}

} // namespace qel

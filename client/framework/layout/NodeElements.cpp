// Nodes, layers and scenes, pictures, particles, and the nodes that change how others are drawn.
#include "engine/core/Log.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/GradientLayer.h"
#include "engine/draw/ParallaxNode.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/ProgressTimer.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Screen.h"
#include "framework/layout/ElementAttributes.h"

using namespace engine;

namespace qel {

// --- Nodes, layers, scenes

Object* QELReader::parseNode(Object* parent, Element element) {
    // The plainest case: no attributes of its own, so each one goes to parseNodeAttribute.
    return readNode(this, parent, Node::create(), element);
}

// Does the steps of readNode by hand, because a layer is attached with a plain addChild that is
// not given the element. Without a parent node the layer is returned unattached.
Object* QELReader::parseLayer(Object* parent, Element element) {
    Layer* layer = Layer::create();
    applyAttributes(this, parent, layer, element, {}, &QELReader::parseLayerAttribute);
    if (auto* parentNode = as<Node>(parent)) parentNode->addChild(layer);
    return layer;
}

Object* QELReader::parseLayerColor(Object* parent, Element element) {
    return readNode(this, parent, ColorLayer::create(), element, {}, &QELReader::parseLayerAttribute);
}

Object* QELReader::parseLayerGradient(Object* parent, Element element) {
    // The empty rows for the vector keep its two attributes from reaching parseLayerAttribute;
    // they are read as a pair below.
    static const AttributeTable<GradientLayer> own{
        {"startColor", [](auto& layer, auto& value) { layer.setStartColor(getColor3B(value.Value())); }},
        {"endColor", [](auto& layer, auto& value) { layer.setEndColor(getColor3B(value.Value())); }},
        {"vectorX", [](auto&, auto&) {}},
        {"vectorY", [](auto&, auto&) {}},
    };
    GradientLayer* layer = GradientLayer::create();
    // A side that is absent reads as 0, so vectorY of -1 alone gives the direction 0, -1. With
    // neither given the layer keeps the direction it was created with.
    if (element.Attribute("vectorX") || element.Attribute("vectorY"))
        layer->setDirection({element.FloatAttribute("vectorX"), element.FloatAttribute("vectorY")});
    return readNode(this, parent, layer, element, own, &QELReader::parseLayerAttribute);
}

namespace {

// The window may take another design size before the scene, which is as large as the window, is made.
void applyDesignResolution(QELReader::Element element) {
    static const std::unordered_map<std::string_view, ResolutionPolicy> Policies{
        {"EXACT_FIT", ResolutionPolicy::ExactFit},     {"NO_BORDER", ResolutionPolicy::NoBorder},
        {"SHOW_ALL", ResolutionPolicy::ShowAll},       {"FIXED_HEIGHT", ResolutionPolicy::FixedHeight},
        {"FIXED_WIDTH", ResolutionPolicy::FixedWidth},
    };
    // An absent attribute reads as false, so a scene leaves the design size alone unless it asks
    // for a change.
    if (!element.BoolAttribute("resolutionPolicyEnable")) return;
    const auto policy = Policies.find(textOf(element, "resolutionPolicy"));
    // Both sides are whole numbers: a fraction in the file is cut off. A policy name that is not
    // in the table is passed on as Unknown, and the size is set all the same.
    screen().setDesignResolution(
        {float(element.IntAttribute("designWidth")), float(element.IntAttribute("designHeight"))},
        policy == Policies.end() ? ResolutionPolicy::Unknown : policy->second);
}

} // namespace

// The scene is returned without being added to the parent, which serves only as the reference for
// its common attributes. Its child elements are then read under it by parse.
Object* QELReader::parseScene(Object* parent, Element element) {
    static const AttributeTable<Scene> own{
        {"physicsDebug",
         [](auto& scene, auto& value) {
             static const std::unordered_map<std::string_view, PhysicsWorld::Draws> Draws{
                 {"None", PhysicsWorld::None},        {"Shape", PhysicsWorld::Shapes}, {"Joint", PhysicsWorld::Joints},
                 {"Contact", PhysicsWorld::Contacts}, {"All", PhysicsWorld::All},
             };
             const auto draws = Draws.find(value.Value());
             // Needs the physics world, which exists only if the scene was created with one. An
             // unknown word leaves the drawing as it was.
             if (scene.physicsWorld() && draws != Draws.end()) scene.physicsWorld()->setDebugDrawing(draws->second);
         }},
    };
    applyDesignResolution(element);
    // Decided before the attributes are applied, since physicsDebug needs the world to be there
    // already.
    Scene* scene = element.BoolAttribute("physicsWorld") ? Scene::createWithPhysics() : Scene::create();
    applyAttributes(this, parent, scene, element, own);
    return scene;
}

// --- Pictures

Object* QELReader::parseSprite(Object* parent, Element element) {
    // Captures nothing, so it converts to the plain function pointer that the table holds. A plist
    // reference is looked up among the sprite frames, anything else is loaded as a texture. On
    // success it returns before the log line; on failure the sprite stays as it was and the log
    // shows the reference as written in the file.
    constexpr auto setPicture = [](Sprite& sprite, const tinyxml2::XMLAttribute& value) {
        const std::string reference = value.Value();
        const std::string name = getTextureName(reference);
        if (isPlist(reference)) {
            if (SpriteFrame* frame = spriteFrames().find(name)) return sprite.setSpriteFrame(frame);
            engine::log("Can't find texture %s", reference.c_str());
        } else {
            if (Texture* texture = textures().load(name)) return sprite.setTexture(texture);
            engine::log("can't find sprite %s", reference.c_str());
        }
    };
    // Both names do the same. If an element has both, they are applied in the order of the file,
    // so the later one that is found wins.
    static const AttributeTable<Sprite> own{{"src", setPicture}, {"texture", setPicture}};
    return readNode(this, parent, Sprite::create(), element, own);
}

// Can't use readNode, because the preferred size has to be set between applying the attributes and
// attaching the sprite.
Object* QELReader::parseScale9Sprite(Object* parent, Element element) {
    constexpr auto setPicture = [](NineSliceSprite& sprite, const tinyxml2::XMLAttribute& value) {
        if (SpriteFrame* frame = getSpriteFrame(value.Value()))
            sprite.setSpriteFrame(frame);
        else
            engine::log("can't find sprite %s", value.Value());
    };
    static const AttributeTable<NineSliceSprite> own{{"src", setPicture}, {"texture", setPicture}};
    NineSliceSprite* sprite = NineSliceSprite::create();
    // Comes first so that contentSize below already reflects the picture and any size given.
    applyAttributes(this, parent, sprite, element, own);

    // A preferred side that is not given is that of the picture, or the one set by "width" and "height".
    const auto* parentNode = as<Node>(parent);
    const float width = element.FloatAttribute("preferredWidth");
    const float height = element.FloatAttribute("preferredHeight");
    // Zero stands for a side not given, and so does a negative number in the file.
    int preferredWidth = width > 0 ? getSizeWidth(parentNode, element, width) : 0;
    int preferredHeight = height > 0 ? getSizeHeight(parentNode, element, height) : 0;
    // With a content size of 40 by 30 and a preferred height that works out at 60, the result is
    // 40 by 60. The fallback drops fractions: a content width of 40.5 becomes 40.
    if (!preferredWidth) preferredWidth = int(sprite->contentSize().width);
    if (!preferredHeight) preferredHeight = int(sprite->contentSize().height);
    sprite->setPreferredSize({float(preferredWidth), float(preferredHeight)});
    addChildNode(parent, sprite, element);
    return sprite;
}

// --- Particles

namespace {

// Picks the emitter by whichever of src and type stands first in the element; the second is not
// looked at even if the first fails. With type Fire before src, the preset is used and the file is
// not opened. An unknown type or a file that gives no emitter ends in a plain one.
ParticleSystem* createEmitter(QELReader::Element element) {
    using Preset = ParticleSystem::Preset;
    static const std::unordered_map<std::string_view, Preset> Presets{
        {"Flower", Preset::Flower}, {"Sun", Preset::Sun},
        {"Fire", Preset::Fire},     {"Fireworks", Preset::Fireworks},
        {"Galaxy", Preset::Galaxy}, {"Meteor", Preset::Meteor},
        {"Spiral", Preset::Spiral}, {"Explosion", Preset::Explosion},
        {"Smoke", Preset::Smoke},   {"Snow", Preset::Snow},
        {"Rain", Preset::Rain},
    };
    // The first of the two attributes decides.
    for (const auto* attribute = element.FirstAttribute(); attribute; attribute = attribute->Next()) {
        const std::string_view name = attribute->Name();
        ParticleSystem* emitter = nullptr;
        if (name == "src") {
            emitter = ParticleSystem::create(std::string(attribute->Value()));
        } else if (name == "type") {
            const auto preset = Presets.find(attribute->Value());
            if (preset != Presets.end()) emitter = ParticleSystem::create(preset->second);
        } else {
            // Any other attribute is passed over without ending the search.
            continue;
        }
        // Reached for the first src or type, whether or not it gave an emitter.
        return emitter ? emitter : ParticleSystem::create();
    }
    return ParticleSystem::create();
}

using Particles = ParticleSystem::Properties;

// Maps an attribute to the field of the properties that it sets, as a pointer to member, so one
// line in parseParticleSystem serves them all. The names of the file and of the fields may differ,
// as with emitRate and emissionRate. A new number needs only a row here.
const std::unordered_map<std::string_view, float Particles::*> ParticleNumbers{
    {"emitRate", &Particles::emissionRate},
    {"duration", &Particles::duration},
    {"life", &Particles::life},
    {"lifeVar", &Particles::lifeVar},
    {"startSize", &Particles::startSize},
    {"startSizeVar", &Particles::startSizeVar},
    {"endSize", &Particles::endSize},
    {"endSizeVar", &Particles::endSizeVar},
    {"startSpin", &Particles::startSpin},
    {"startSpinVar", &Particles::startSpinVar},
    {"endSpin", &Particles::endSpin},
    {"endSpinVar", &Particles::endSpinVar},
    {"angle", &Particles::angle},
    {"angleVar", &Particles::angleVar},
    {"speed", &Particles::speed},
    {"speedVar", &Particles::speedVar},
    {"tangentialAccel", &Particles::tangentialAcceleration},
    {"tangentialAccelVar", &Particles::tangentialAccelerationVar},
    {"radialAccel", &Particles::radialAcceleration},
    {"radialAccelVar", &Particles::radialAccelerationVar},
    {"startRadius", &Particles::startRadius},
    {"startRadiusVar", &Particles::startRadiusVar},
    {"endRadius", &Particles::endRadius},
    {"endRadiusVar", &Particles::endRadiusVar},
    {"rotatePerSecond", &Particles::rotatePerSecond},
    {"rotatePerSecondVar", &Particles::rotatePerSecondVar},
};

// The same for colours, which go through getColor4F instead of being read as numbers.
const std::unordered_map<std::string_view, ColorF Particles::*> ParticleColors{
    {"startColor", &Particles::startColor},
    {"startColorVar", &Particles::startColorVar},
    {"endColor", &Particles::endColor},
    {"endColorVar", &Particles::endColorVar},
};

} // namespace

// Sorts the attributes in one loop: numbers, colours, the particle count and gravity go to a copy
// of the properties, the rest to parseNodeAttribute, src and type included.
Object* QELReader::parseParticleSystem(Object* parent, Element element) {
    ParticleSystem* emitter = createEmitter(element);
    // A copy of what the file or preset gave, so attributes of the element override single values
    // and the others survive.
    Particles particles = emitter->properties();
    auto* parentNode = as<Node>(parent);
    for (const auto* attribute = element.FirstAttribute(); attribute; attribute = attribute->Next()) {
        const std::string_view name = attribute->Name();
        // Tried in turn, so a name in one of the tables never reaches the common attributes.
        // Either gravity attribute sets both sides: gravityY of -100 alone gives 0, -100 and
        // clears a horizontal pull from the preset.
        if (const auto number = ParticleNumbers.find(name); number != ParticleNumbers.end())
            particles.*number->second = attribute->FloatValue();
        else if (const auto color = ParticleColors.find(name); color != ParticleColors.end())
            particles.*color->second = getColor4F(attribute->Value());
        else if (name == "totalParticles")
            particles.capacity = wholeNumber(attribute->FloatValue());
        else if (name == "gravityX" || name == "gravityY")
            particles.gravity = {element.FloatAttribute("gravityX"), element.FloatAttribute("gravityY")};
        else
            parseNodeAttribute(parentNode, emitter, element, *attribute);
    }
    // Written back once, after the loop; until then the emitter still has its old properties.
    emitter->setProperties(particles);
    addChildNode(parent, emitter, element);
    return emitter;
}

// --- Nodes that change how others are drawn

Object* QELReader::parseParallaxNode(Object* parent, Element element) {
    return readNode(this, parent, ParallaxNode::create(), element);
}

Object* QELReader::parseClippingNode(Object* parent, Element element) {
    static const AttributeTable<ClippingNode> own{
        {"alphaThreshold", [](auto& node, auto& value) { node.setAlphaThreshold(value.FloatValue()); }},
        {"inverted", [](auto& node, auto& value) { node.setInverted(value.BoolValue()); }},
    };
    return readNode(this, parent, ClippingNode::create(), element, own);
}

// Takes no attributes from its element. The returned stencil becomes the parent of the child
// elements, which is how the shape of the stencil gets its content.
Object* QELReader::parseClippingStencil(Object* parent, Element) {
    auto* clipping = as<ClippingNode>(parent);
    // Outside a ClippingNode there is nothing to give the stencil to, and the child elements are
    // read with a null parent.
    if (!clipping) return nullptr;
    clipping->setStencil(Node::create());
    return clipping->stencil();
}

// Sets the two pairs first, since each needs two attributes at once, and leaves the single ones to
// the table.
Object* QELReader::parseProgressTimer(Object* parent, Element element) {
    ProgressTimer* timer = ProgressTimer::create();
    // Set even when the attributes are absent: midpointX of 0.5 alone gives 0.5, 0.
    timer->setMidpoint({element.FloatAttribute("midpointX"), element.FloatAttribute("midpointY")});
    timer->setBarChangeRate({element.FloatAttribute("barChangeRateX"), element.FloatAttribute("barChangeRateY")});
    // The percentage is read as a whole number, so 33.7 becomes 33. A type other than Radial or
    // Bar leaves the kind as it was.
    static const AttributeTable<ProgressTimer> own{
        {"type",
         [](auto& timer, auto& value) {
             const std::string_view kind = value.Value();
             if (kind == "Radial") timer.setKind(ProgressTimer::Kind::Radial);
             if (kind == "Bar") timer.setKind(ProgressTimer::Kind::Bar);
         }},
        {"percentage", [](auto& timer, auto& value) { timer.setPercentage(float(value.IntValue())); }},
        {"reverseDirection", [](auto& timer, auto& value) { timer.setReversed(value.BoolValue()); }},
    };
    return readNode(this, parent, timer, element, own);
}

} // namespace qel

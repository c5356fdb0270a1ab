/*
 * Turns one chat message into nodes inside the layout for its side. The constructor reads that
 * layout, then draw() hides the text label and picks a drawing method by the message's kind. That
 * method fills the label or adds a node of its own, and returns the size the content needs.
 * MessageList builds the bubble's background and list item from this size; an empty result means
 * that the message gets no bubble. The layout must therefore have been read before anything is
 * drawn.
 */
#include "social/chat/MessageBubble.h"

#include "engine/draw/Sprite.h"
#include "engine/scene/Action.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Widget.h"
#include "framework/FunctionFactory.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "framework/animation/QELAnimation.h"
#include "social/posts/PostPicture.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"

#include <algorithm>
#include <cmath>

using engine::Size;
using engine::Vec2;

using ui::text;

namespace {

constexpr float WidestText = 400;
constexpr std::size_t LongestText = 6000; // bytes: what is longer comes from no client of ours
constexpr int MostLines = 120;
constexpr float HighestMarkup = 2000;
constexpr int LongestVoice = 70; // seconds
constexpr int PictureHeight = 250;
constexpr Size RoomOfAPicture{260, 260};
constexpr int PartsZ = 100;
constexpr const char* NoPicture = "icon_image_index.png";

engine::SpriteFrame* frame(const std::string& name) { return engine::spriteFrames().find(name); }

// Names the family of an emote by its number without the sign: 42 is "anim", 142 "exp", 242
// "prop". Above 300 the name is empty, so the file name begins with the number itself.
const char* kindOfEmote(unsigned number) {
    return number <= 100 ? "anim" : number <= 200 ? "exp" : number <= 300 ? "prop" : "";
}

} // namespace

// The members are initialised in the order of their declaration, and each needs the one before:
// layout_ is read through parts_ and asks message_ for its side. Reordering them in the header
// would break this. The parameter has been moved from, so only message_ may be used.
MessageBubble::MessageBubble(std::shared_ptr<ChatMessage> message)
    : message_(std::move(message))
    , parts_(qel::QELReader::create())
    , layout_(parts_->read("layout/socialmsg_item" + std::to_string(message_->variant == 0 ? 0 : 1) + ".qel")) {}

// The length is the second word of the content: "x 12" gives 12, "x 500" is held at 70, and "x 0"
// or a single word gives 1.
int MessageBubble::secondsOf(const ChatMessage& message) {
    const std::vector<std::string> words = fn::Function::splitString(message.content, " ");
    return words.size() < 2 ? 1 : std::clamp(qel::StringUtil::stringToInt(words[1]), 1, LongestVoice);
}

std::optional<Size> MessageBubble::draw(bool canPlayVoices) {
    using Kind = ChatMessage::Kind;
    // Only drawText and drawVoice show the label again. MessageMenu::open relies on this: it
    // offers copying only while the label is visible.
    parts_->setNodeVisiable("content", false);
    switch (message_->kind()) {
    case Kind::Text:
        return drawText(message_->content);
    case Kind::Markup: // only the hall has a say in how large its words are
        return message_->isOfTheHall() ? drawMarkup() : drawText(message_->content);
    case Kind::Emote:
        return drawEmote();
    case Kind::Picture:
        return drawPicture();
    case Kind::Voice:
        return canPlayVoices ? drawVoice() : drawText(text("social_not_format"));
    case Kind::Unknown:
        // There is no default, so a compiler that checks enums can point out a kind without a
        // case. A value outside the enum also ends at the notice below.
        break;
    }
    return drawText(text("social_not_format_version"));
}

std::optional<Size> MessageBubble::drawText(const std::string& content) {
    auto* label = parts_->find<engine::Label>("content");
    if (!label || content.empty()) return {};
    label->setVisible(true);
    label->setText(std::string(ui::firstBytes(content, LongestText)));
    // Only text that reaches the limit gets a fixed width, so a short one keeps a narrow bubble.
    // The number of lines depends on this width, hence the cut comes after it.
    if (label->contentSize().width >= WidestText) label->setBox({WidestText, label->box().height});
    ui::cutToLines(label, MostLines);
    return label->contentSize();
}

std::optional<Size> MessageBubble::drawMarkup() {
    const engine::Node* place = parts_->find("content");
    if (!place || !place->parent() || message_->content.empty()) return {};
    constexpr float FontSize = 23;
    const std::string markup(ui::firstBytes(message_->content, LongestText));
    auto* rich =
        engine::RichText::createWithMarkup(markup, qel::QELReader::getFontName(), FontSize, BubbleColors().normal);
    if (!rich) return {};
    rich->formatText();
    const Size whole = rich->contentSize();
    const float width = std::min(whole.width, WidestText);
    // Also keeps the division below from dividing by zero.
    if (width <= 0) return {};
    // An estimate from the unwrapped size: markup 900 wide and 30 high needs ceil(900 / 400) = 3
    // lines, so 90. If that exceeds HighestMarkup, the message is shown as plain text, where the
    // number of lines is limited.
    const float height = whole.height * std::ceil(whole.width / width);
    if (height > HighestMarkup) return drawText(message_->content);
    // Must come before the size is set, or the node would go on taking its size from its content.
    rich->setSizeFollowsContent(false);
    rich->setContentSize({width, height});
    rich->setPosition(place->position());
    rich->setAnchorPoint(place->anchorPoint());
    place->parent()->addChild(rich, 10);
    if (auto* button = parts_->find<engine::Widget>("btn")) button->setEnabled(false);
    return rich->contentSize();
}

std::optional<Size> MessageBubble::drawEmote() {
    const int number = qel::StringUtil::stringToInt(message_->attachment);
    // Subtracting as unsigned gives the size of every negative number, even the smallest int,
    // whose negation would overflow as an int.
    const unsigned size = number < 0 ? 0U - unsigned(number) : unsigned(number);
    const unsigned place = size % 100;
    const engine::Node* content = parts_->find("content");
    // Zero and whole hundreds have no place within a family, so they show nothing.
    if (place < 1 || !content) return {};
    // Changes the shared message, not just the bubble. Drawing it again gives the same words,
    // because the number is read from the attachment.
    message_->content = text("social_exp") + text("social_exp_" + std::to_string(number));
    const std::string kind = kindOfEmote(size);
    parts_->setNodeVisiable("contentbg", false);

    engine::Sprite* sprite = addSprite("emote", content->position() + Vec2(0, 15), content->anchorPoint());
    // The animation brings its sheet.
    auto* animation =
        qel::QELReader::create()->read<qel::QELAnimation>("anim/" + kind + std::to_string(number) + ".qel");
    // The animation's file takes the whole number, the frame only the place in the family: 142
    // reads "anim/exp142.qel" but starts with "exp42_01.png".
    engine::SpriteFrame* first = frame(kind + std::to_string(place) + "_01.png");
    if (!first) first = frame(NoPicture);
    if (first) sprite->setSpriteFrame(first);
    sprite->scaleToSize({90, 90});
    if (engine::Action* action = animation ? animation->createActions() : nullptr) sprite->runAction(action);
    return Size{100, 100};
}

std::optional<Size> MessageBubble::drawPicture() {
    const engine::Node* background = parts_->find("contentbg");
    if (!background) return {};
    parts_->setNodeVisiable("contentbg", false);
    const Vec2 place = background->position() + Vec2(message_->variant == 1 ? -15.f : 15.f, 0);
    engine::Sprite* sprite = addSprite("imgSprite", place, background->anchorPoint());
    if (engine::SpriteFrame* waiting = frame(NoPicture)) sprite->setSpriteFrame(waiting);
    sprite->scaleToSize({PictureHeight, PictureHeight});
    // With any other attachment the waiting picture stays, and it carries no message.
    if (!message_->attachment.starts_with("/upload")) return RoomOfAPicture;
    // A picture that can be looked at large carries its message.
    const auto show = [sprite, anchor = background->anchorPoint(), message = message_](const std::string&) {
        const Size size = sprite->contentSize();
        // Up to 50 higher than wide still counts as broad: 200 by 250 gets a width of 300, 180 by
        // 250 one of 150.
        cutTo(sprite, {size.width - size.height >= -50 ? 300.f : 150.f, PictureHeight});
        sprite->setAnchorPoint(anchor);
        sprite->setUserData(message);
        auto* rim = engine::NineSliceSprite::create();
        rim->setSpriteFrame(frame("picture_rim.png"));
        // Measured only after the cut and the new anchor, so that the rim fits what is seen.
        const engine::Rect box = sprite->boundingBox();
        rim->setPreferredSize({box.width, box.height});
        rim->setAnchorPoint(anchor);
        rim->setPosition(sprite->position());
        sprite->parent()->addChild(rim, PartsZ);
    };
    qel::QELDirector::getInstance()->downloadSprite(
        MainUtil::getDownloadThumbnailUrl(message_->attachment, PictureHeight), sprite, sprite->contentSize(), show,
        sprite);
    return RoomOfAPicture;
}

std::optional<Size> MessageBubble::drawVoice() {
    auto* label = parts_->find<engine::Label>("content");
    if (!label || fn::Function::splitString(message_->attachment, " ").empty()) return {};
    const int seconds = secondsOf(*message_);
    label->setVisible(true);
    label->setText(std::to_string(seconds) + "'");
    // Longer voices get wider bubbles: 10 seconds give 100, and the longest, 70, just reaches 400.
    const float width = std::min(5.f * float(seconds) + 50, WidestText);

    const bool isOwn = message_->variant == 1;
    // The icon moves away from the label as the bubble grows, 80 for 10 seconds. For an own
    // message it goes to the left, and the negative scale below mirrors it.
    const float way = 3.f * float(seconds) + 50;
    engine::Sprite* icon = addSprite("voiceIcon", label->position() + Vec2(isOwn ? -way : way, -14), {0.5f, 0.5f});
    if (engine::SpriteFrame* waves = frame("btn_social_push3.png")) icon->setSpriteFrame(waves);
    icon->setScale(isOwn ? -0.7f : 0.7f, 0.7f);
    return Size{width, label->contentSize().height};
}

// The name matters: MessageMenu::mark finds "imgSprite" and "emote" by it to colour them.
engine::Sprite* MessageBubble::addSprite(const char* name, Vec2 position, Vec2 anchor) {
    auto* sprite = engine::Sprite::create();
    sprite->setName(name);
    sprite->setAnchorPoint(anchor);
    sprite->setPosition(position);
    if (engine::Node* parent = root()) parent->addChild(sprite, PartsZ);
    return sprite;
}

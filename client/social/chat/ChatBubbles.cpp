// The messages on the list: each in a bubble, beside the picture of who has written it.
#include "social/chat/SocialController.h"

#include "engine/scene/Action.h"
#include "engine/ui/Widget.h"
#include "framework/JsonUtil.h"
#include "session/UserManager.h"
#include "ui/MainUtil.h"
#include "ui/Texts.h"
#include "wire/user2.h"

#include <algorithm>

using engine::Size;
using engine::Vec2;

namespace {

// A content of 200 by 40 makes a bubble of 240 by 62. adaptMessage adds this to the size that
// draw() returns.
constexpr Size BubbleEdge{40, 22};
const engine::Rect Stretched{89, 30, 1, 1};
constexpr float RoomBelow = 30;
constexpr float RootBelowTop = 50;
constexpr float BesideMembers = -190; // own bubbles make room for the list of members
constexpr int LinkOpacity = 200;
constexpr engine::Color3 OnItsWay{138, 109, 79};
constexpr engine::Color3 Failed{184, 57, 47};
constexpr float GapBeforeState = 12;
constexpr float SecondsToShow = 0.2f;
// When more is said at once, the others get a bubble when they come near the view. Until then they take that height.
constexpr int MostBubblesAtOnce = 20;
// This is the height adaptMessage gives an item whose content is 31 high: 31 + 22 + 30.
// showNearBubbles lays the list out again where the real height turns out different.
constexpr float GuessedHeight = 83;

const User& self() { return UserManager::getInstance()->user; }

// The pointer is borrowed from the item's user data, and callers compare it by address. It is null
// for no item and for an item without a message.
const ChatMessage* messageOf(const engine::Node* item) {
    const auto* message = item ? item->userData<std::shared_ptr<ChatMessage>>() : nullptr;
    return message ? message->get() : nullptr;
}

} // namespace

// The message enters the conversation first, because itemPlace counts from its place there.
// Nothing is drawn when the conversation gives it no place or when there is no list.
void SocialController::addMessage(std::shared_ptr<ChatMessage> message, Conversation::Side side) {
    if (message->content.empty()) message->content = message->sendText;
    mail->see(message->id);
    const std::optional<std::size_t> place = conversation.add(message, side);
    if (!place || !messageListView) return;
    engine::Node* item = insertBubble(message, itemPlace(*place));
    if (*place > 0) return;
    item->setVisible(false); // until a page has come whole
    item->runAction(engine::sequence({engine::wait(SecondsToShow), engine::show()}));
}

// The item goes into the list even if its message has nothing to show or must wait for its bubble.
// Its user data keeps the message, so showNearBubbles can draw it later from the item alone.
engine::Node* SocialController::insertBubble(std::shared_ptr<ChatMessage> message, std::size_t place) {
    auto* item = engine::Node::create();
    item->setUserData(std::move(message));
    // The count starts again with each showNearBubbles. Between two such passes the first 20 items
    // are drawn at once, and the 21st gets only the guessed height.
    if (++bubblesAtOnce > MostBubblesAtOnce)
        item->setContentSize({0, GuessedHeight});
    else if (showBubble(item))
        itemsWithBubbles.emplace_back(item);
    messageListView->insertItem(item, place);
    return item;
}

// False when there is nothing to show.
bool SocialController::showBubble(engine::Node* item) {
    const std::shared_ptr<ChatMessage>& message = *item->userData<std::shared_ptr<ChatMessage>>();
    MessageBubble bubble(message);
    if (!bubble.layout()) return false;
    const bool isOwn = message->variant != 0;
    const auto sender = users.find(message->senderId);
    // A sender not yet in users counts as having no medal, and his text starts in the normal
    // colour.
    const int medal = isOwn ? self().medalId : sender == users.end() ? 0 : sender->second.medalId;
    if (engine::Node* content = bubble.parts()->find("content"))
        content->setColor(medal == 1 ? colors.special : colors.normal);
    const std::optional<Size> content = bubble.draw(recorderAvailable);
    if (!content) return false;
    if (isOwn)
        showAvatar(bubble.parts(), self().avatar, self().gender, self().level);
    else
        showSenderAvatar(bubble);
    // This comes after the avatar, because setAvatarName may colour the text for a medal and the
    // colour of a link has to win.
    adaptMessage(bubble, *content, item);
    return true;
}

// The sizes follow from the content. With 200 by 40 the background is 240 by 62, the item is 92
// high and the root stands at 62 - 50 = 12.
void SocialController::adaptMessage(const MessageBubble& bubble, Size content, engine::Node* item) {
    const ChatMessage& message = *bubble.message();
    auto* background = bubble.parts()->find<engine::NineSliceSprite>("contentbg");
    engine::Node* root = bubble.root();
    if (!background || !root) return;
    if (!message.action.empty() || MainUtil::isValidUrl(message.content)) {
        background->setOpacity(LinkOpacity);
        if (engine::Node* text = bubble.parts()->find("content")) text->setColor(colors.click);
    }
    const Size size{content.width + BubbleEdge.width, content.height + BubbleEdge.height};
    background->setCapInsets(Stretched);
    background->setPreferredSize(size);
    item->setContentSize({bubble.layout()->contentSize().width, size.height + RoomBelow});
    // From here on the item has a child, which is how showNearBubbles tells a drawn item from one
    // that still needs its bubble.
    item->addChild(bubble.layout());
    root->setPositionY(size.height - RootBelowTop);
    if (message.variant == 1 && hasMembers(*currentSession)) root->setPositionX(BesideMembers);
    showState(bubble, *background);

    // The button takes over anchor, position and size of the background, so that it covers the
    // bubble exactly, however large the content is.
    if (auto* button = bubble.parts()->find<engine::Widget>("btn")) {
        button->setAnchorPoint(background->anchorPoint());
        button->setPosition(background->position());
        button->scaleToSize(size);
        listenToBubble(bubble);
    }
}

// Beside what has not arrived yet.
void SocialController::showState(const MessageBubble& bubble, const engine::Node& background) {
    auto* label = bubble.parts()->find<engine::Label>("state");
    const bool isFailed = bubble.message()->state == ChatMessage::Failed;
    if (!label || (!isFailed && bubble.message()->state != ChatMessage::Sending)) return;
    const Size size = background.contentSize();
    label->setVisible(true);
    label->setText(ui::text(isFailed ? "chat_failed" : "chat_sending"));
    label->setColor(isFailed ? Failed : OnItsWay);
    label->setPosition(background.position() - Vec2(size.width + GapBeforeState, size.height / 2));
}

// Far from the view an item is only as large as its bubble was: a long chat costs no more than a short one.
void SocialController::showNearBubbles() {
    bubblesAtOnce = 0;
    if (isAway && isInView()) enterChat();
    showWaiting();
    layOutMessages();
    const float place = messageListView->innerPosition().y;
    const float length = messageListView->innerSize().height;
    // With neither the place nor the length changed, the same items are near as before, and the
    // search is spared.
    if (place == shownPlace && length == shownLength) return;
    shownPlace = place;
    shownLength = length;
    const float view = messageListView->contentSize().height;
    // The range reaches one view below and one view above what is seen. With a view of 600 and the
    // content at -1000, 1000 to 1600 is visible and items between 400 and 2200 keep bubbles.
    const float low = -place - view;
    const float high = -place + 2 * view;

    const std::vector<engine::Node*> items = messageListView->items(); // from above
    // Both searches halve the list and rely on its order from above, with positions falling from
    // item to item. The first skips what lies wholly above the range, the second ends where an
    // item's top is no longer over its lower edge.
    const auto first = std::ranges::partition_point(items, [=](auto* item) { return item->position().y > high; });
    const auto last = std::partition_point(
        first, items.end(), [=](auto* item) { return item->position().y + item->contentSize().height > low; });
    // Only the children go. The item keeps its size, so nothing in the list moves when a bubble
    // disappears. Items that no longer exist are passed over.
    for (const auto& item : itemsWithBubbles)
        if (item && std::find(first, last, item.get()) == last) item->removeAllChildren();
    itemsWithBubbles.assign(first, last);
    bool isLarger = false;
    for (engine::Node* item : std::vector(first, last)) {
        if (item->childCount() > 0) continue;
        const float guessed = item->contentSize().height;
        // An item with nothing to show shrinks to nothing. Having no child, it is tried again on
        // later passes, but its height is then 0 before and after and causes no new layout.
        if (!showBubble(item)) item->setContentSize({});
        // A smaller height counts as well: any difference from the guess moves the other items.
        isLarger |= item->contentSize().height != guessed;
    }
    if (!isLarger) return;
    // The lowest message in view stays where it is.
    const auto below = std::ranges::partition_point(
        items, [=](auto* item) { return item->position().y + item->contentSize().height > -place; });
    // There is at least one item here, since one has just changed its height, so front() is valid.
    const engine::Node* lowest = below == items.begin() ? items.front() : *std::prev(below);
    // This is the item's distance from the lower edge of the view. If it was at 980 with the
    // content at -1000, that is -20. Should the layout move it to 1100, the shift is -20 - 1100 +
    // 1000 = -120, and it stands at -20 again.
    const float height = lowest->position().y + place;
    messageListView->layOut();
    messageListView->shiftContent({0, height - lowest->position().y - messageListView->innerPosition().y});
}

// Where the bubble of the conversation's message at `place` belongs: some messages have none.
std::size_t SocialController::itemPlace(std::size_t place) const {
    const Conversation::Messages& messages = conversation.messages();
    if (place == 0) return 0;
    // The items of what is still waiting stand at the end of the list and do not belong to the
    // conversation, so the count starts above them.
    std::size_t item = messageListView->itemCount() - waiting.size();
    for (std::size_t later = messages.size() - 1; later > place && item > 0; --later)
        if (messageOf(messageListView->item(item - 1)) == messages[later].get()) --item;
    return item;
}

void SocialController::takeOut(int id) {
    const std::shared_ptr<ChatMessage> message = conversation.remove(id);
    if (!message) return;
    removeBubble(message.get());
    // A page asked for with 40 messages here skips 40. With one of them gone it would leave out a
    // message, so it is asked for again with 39.
    if (isOlderAwaited) loadOlder(); // the older ones are counted from the newest
}

// They come anew when one scrolls up to them.
void SocialController::forgetBefore(int id) {
    const Conversation::Messages removed = conversation.removeBefore(id);
    if (removed.empty()) return;
    for (const auto& message : removed)
        removeBubble(message.get());
    // onRest loads older messages only while this is false. Left true, the removed ones could not
    // be reached by scrolling up.
    hasOldest = false;
    if (isOlderAwaited) loadOlder();
}

// The caller must still hold the message. A voice is stopped even without a list, and the search
// ends at the first match, because removing an item moves the places after it.
void SocialController::removeBubble(const ChatMessage* message) {
    if (voices.isPlaying(message)) voices.stop();
    if (!messageListView) return;
    for (std::size_t place = 0; const engine::Node* item = messageListView->item(place); ++place)
        if (messageOf(item) == message) return messageListView->removeItem(place);
}

// --- Who has written

// One request serves all bubbles of a sender.
void SocialController::showSenderAvatar(MessageBubble& bubble) {
    const std::shared_ptr<ChatMessage>& message = bubble.message();
    const int sender = message->senderId;
    auto* avatar = bubble.parts()->find<engine::Sprite>("avatar");
    setAvatarName(avatar, "icon_level_1_nan.png", *message);
    bubble.parts()->addClickEventListener("avatarBtn", [this, sender] {
        auto session = std::make_shared<ChatSession>();
        session->type = "u";
        session->id = sender;
        session->key = ChatSession::keyOfPlayer(sender);
        // The open chat is looked at when the picture is clicked, not when the bubble is made.
        if (currentSession->type == "g" && hasMembers(*currentSession)) session->marker = "chat";
        showSocialInfoDialog(std::move(session));
    });
    std::vector<engine::Weak<engine::Sprite>>& sprites = avatarSprites[sender];
    // Sprites vanish with their bubbles when these scroll away. Without the dead ones, a size of 1
    // below means that no other living bubble has asked for this sender yet.
    std::erase_if(sprites, [](const auto& sprite) { return !sprite; });
    sprites.emplace_back(avatar);
    if (const auto known = userAvatars.find(sender); known != userAvatars.end())
        setAvatarName(avatar, known->second, *message);
    else if (sprites.size() == 1)
        loadSender(sender, message);
}

void SocialController::loadSender(int id, const std::shared_ptr<ChatMessage>& message) {
    const auto read = [this, id, message](int status, rapidjson::Document& reply) {
        if (status != 200) { // his next message asks again
            // Without the entry the next bubble of this sender finds an empty list, and so it
            // sends a new request.
            avatarSprites.erase(id);
            return;
        }
        SocialUser& sender = users[id];
        // The whole record is replaced, with level 1 until the line below reads another. It is
        // filled before refreshAvatarList, as setAvatarName looks up medals in users.
        sender = {id, JsonUtil::getString(reply, user2::Avatar), 1, JsonUtil::getInt(reply, user2::Medal), {}};
        if (id >= ChatMessage::LastOfTheHall) sender.level = JsonUtil::getInt(reply, user2::Level, 1);
        for (const rapidjson::Value& medal : JsonUtil::getArray(reply, user2::Medals))
            if (medal.IsInt()) sender.medals.push_back(medal.GetInt());
        refreshAvatarList(id, faceOf(sender.avatar, JsonUtil::getInt(reply, user2::Gender), sender.level), *message);
    };
    qel::QELDirector::getInstance()->httpGetJson("/rest/user2/user/" + std::to_string(id) + "/avatar",
                                                 {{user2::Edition, "1"}}, read, this);
}

// A path or web address is downloaded, other names are looked up among the loaded frames, and an
// unknown name leaves the old picture. Sprites with another name than "avatar" are not touched.
void SocialController::setAvatarName(engine::Sprite* sprite, const std::string& image, const ChatMessage& message) {
    if (!sprite || image.empty() || sprite->name() != "avatar") return;
    if (image.starts_with("/") || image.starts_with("http"))
        qel::QELDirector::getInstance()->downloadSprite(image, sprite, AvatarSize, sprite);
    else if (engine::SpriteFrame* frame = engine::spriteFrames().find(image))
        sprite->setSpriteFrame(frame);
    if (sprite->contentSize().width > 10 && sprite->contentSize().height > 10) sprite->scaleToSize(AvatarSize);

    const auto sender = users.find(message.senderId);
    // Medals need a sender who is in users already and a sprite that hangs in a layout, since they
    // are placed in its parent.
    if (message.senderId <= ChatMessage::LastOfTheHall || sender == users.end() || !sprite->parent()) return;
    MainUtil::showMedals(sprite->parent(), sprite->position() - Vec2(20, 20), sender->second.medals, 0.5f);
    // A message with an action keeps the colour of a link.
    if (engine::Node* content = sprite->parent()->childByName("content");
        content && sender->second.medalId == 1 && message.action.empty())
        content->setColor(colors.special);
}

/*
 * Finds and draws the pictures of people in lists and beside chat bubbles. A row is filled from
 * given data, or by a request whose answer is drawn and not remembered. A bubble gets a
 * placeholder first and its sprite joins the list of its sender; the answer to a request is stored
 * and drawn on the live sprites in that list. Later bubbles of the same sender take the stored
 * picture at once, together with the medals.
 */
#include "social/chat/Faces.h"

#include "framework/JsonUtil.h"
#include "ui/MainUtil.h"
#include "wire/user2.h"

using engine::Vec2;

namespace {

constexpr engine::Size AvatarSize{60, 60};
constexpr const char* Unknown = "icon_level_1_nan.png";

std::string addressOf(int player) { return "/rest/user2/user/" + std::to_string(player) + "/avatar"; }

std::string faceOf(const std::string& avatar, int gender, int level) {
    return avatar.empty() ? MainUtil::getLevelAvatarName(gender, level) : avatar;
}

} // namespace

void Faces::showAvatar(const qel::QELReader* row, const std::string& avatar, int gender, int level) const {
    if (auto* sprite = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(sprite, avatar, gender, level, AvatarSize, screen_);
}

void Faces::httpGetAvatar(int userId, qel::QELReader* row) const {
    // The row is held weakly, since it may be gone before the answer comes.
    const auto show = [this, row = engine::Weak<qel::QELReader>(row)](int status, rapidjson::Document& reply) {
        if (status == 200 && row)
            showAvatar(row.get(), JsonUtil::getString(reply, user2::Avatar), JsonUtil::getInt(reply, user2::Gender),
                       JsonUtil::getInt(reply, user2::Level));
    };
    qel::QELDirector::getInstance()->httpGetJson(addressOf(userId), {}, show, screen_, true);
}

// --- Beside what somebody has said

void Faces::showSender(const MessageBubble& bubble) {
    const std::shared_ptr<ChatMessage>& message = bubble.message();
    const int sender = message->senderId;
    auto* avatar = bubble.parts()->find<engine::Sprite>("avatar");
    setAvatarName(avatar, Unknown, *message);
    std::vector<engine::Weak<engine::Sprite>>& sprites = avatarSprites[sender];
    // Dead sprites go first, so that a size of 1 below means that no other bubble of this sender
    // is left. If three bubbles of one sender appear before the answer, the first asks and the
    // others just join the list.
    std::erase_if(sprites, [](const auto& sprite) { return !sprite; });
    sprites.emplace_back(avatar);
    if (const auto known = userAvatars.find(sender); known != userAvatars.end())
        setAvatarName(avatar, known->second, *message);
    else if (sprites.size() == 1)
        load(sender, message);
}

void Faces::load(int id, const std::shared_ptr<ChatMessage>& message) {
    const auto read = [this, id, message](int status, rapidjson::Document& reply) {
        if (status != 200) { // his next message asks again
            // With the list gone, the next bubble counts as the first again. Those already shown
            // keep the placeholder.
            avatarSprites.erase(id);
            return;
        }
        SocialUser& sender = users[id];
        sender = {JsonUtil::getString(reply, user2::Avatar), 1, JsonUtil::getInt(reply, user2::Medal), {}};
        // Senders below LastOfTheHall keep level 1, whatever the reply says.
        if (id >= ChatMessage::LastOfTheHall) sender.level = JsonUtil::getInt(reply, user2::Level, 1);
        for (const rapidjson::Value& medal : JsonUtil::getArray(reply, user2::Medals))
            if (medal.IsInt()) sender.medals.push_back(medal.GetInt());
        // Comes after the medals are stored, because setAvatarName() reads them from users while
        // it draws.
        refreshAvatarList(id, faceOf(sender.avatar, JsonUtil::getInt(reply, user2::Gender), sender.level), *message);
    };
    qel::QELDirector::getInstance()->httpGetJson(addressOf(id), {{user2::Edition, "1"}}, read, screen_);
}

void Faces::update(const ChatSession& player) {
    const auto known = userAvatars.find(player.id);
    const std::string face = faceOf(player.avatar, player.gender, player.level);
    // An unchanged picture is not drawn again, and somebody without a stored one is left to
    // showSender().
    if (known == userAvatars.end() || known->second == face || player.id < ChatMessage::LastOfTheHall) return;
    ChatMessage message;
    message.senderId = player.id;
    refreshAvatarList(player.id, face, message);
}

void Faces::refreshAvatarList(int userId, const std::string& avatar, const ChatMessage& message) {
    if (avatar.empty()) return;
    userAvatars[userId] = avatar;
    for (const auto& sprite : avatarSprites[userId])
        if (sprite) setAvatarName(sprite.get(), avatar, message);
}

void Faces::setAvatarName(engine::Sprite* sprite, const std::string& image, const ChatMessage& message) const {
    if (!sprite || image.empty() || sprite->name() != "avatar") return;
    // A path or a web address is downloaded. Other names are looked up among the sprite frames,
    // and an unknown one leaves the picture as it is.
    if (image.starts_with("/") || image.starts_with("http"))
        qel::QELDirector::getInstance()->downloadSprite(image, sprite, AvatarSize, sprite);
    else if (engine::SpriteFrame* frame = engine::spriteFrames().find(image))
        sprite->setSpriteFrame(frame);
    // A sprite that measures 10 or less in either direction is not scaled: blowing it up to 60
    // would show no proper picture.
    if (sprite->contentSize().width > 10 && sprite->contentSize().height > 10) sprite->scaleToSize(AvatarSize);

    const auto sender = users.find(message.senderId);
    if (message.senderId <= ChatMessage::LastOfTheHall || sender == users.end() || !sprite->parent()) return;
    MainUtil::showMedals(sprite->parent(), sprite->position() - Vec2(20, 20), sender->second.medals, 0.5f);
    if (engine::Node* content = sprite->parent()->childByName("content");
        content && sender->second.medalId == 1 && message.action.empty())
        content->setColor(BubbleColors().special);
}

int Faces::medalOf(int sender) const {
    const auto known = users.find(sender);
    return known == users.end() ? 0 : known->second.medalId;
}

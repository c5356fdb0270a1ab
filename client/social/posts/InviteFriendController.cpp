/*
 * Loads the player's chats, leaves out those that make no sense as a target, and sends the chosen
 * one a room invitation or a picture. The words of the user data are read on entering and decide
 * which of the two it is. An invitation is posted at once, while a picture is uploaded first and
 * its address then joins the message. Both ways meet in deliver, which can do without the panel.
 */
#include "social/posts/InviteFriendController.h"

#include "engine/core/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/services/ServiceCall.h"
#include "session/services/Uploads.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/message2.h"

#include <utility>

using qel::StringUtil;
using ui::text;

namespace {

constexpr engine::Size AvatarSize{60, 60};
constexpr int FirstSession = 100; // lower ones are the hall's own
constexpr const char* Unknown = "unknow";

} // namespace

void InviteFriendController::onEnter() {
    SocialBaseController::onEnter();
    const std::vector<std::string> words = StringUtil::splitString(owner()->userText(), " ");
    if (words.empty()) return;
    // With "room 12 0 0" the kind is "room", the id "12" and the extra word "0"; the third word is
    // not used here. Fewer than three words leave all fields empty, so a tap would send nothing.
    if (words.size() >= 3) {
        kind = words[0];
        id = words[1];
        if (words.size() >= 4) extra = words[3];
    }
    // Has to be opened before loadSessionList, which loads and shows through it.
    sessions_.open(this, "listView", "layout/invitefri_item.qel");
    sessions_.saysNothingHere = false; // who has nobody yet is told how to find somebody
    reader->addClickEventListener("findFriends", [this] {
        qel::QELDirector::getInstance()->openWindow("layout/socialaddfriend.qel");
        owner()->removeFromParent();
    });
    loadSessionList();
    if (kind == "game") reader->setSpriteFrameName("title", "title_session.png");
}

// The hall's own groups are no company, and who is in the room already needs no invitation to it.
bool InviteFriendController::canBeInvited(const rapidjson::Value& session) const {
    const int number = JsonUtil::getInt(session, message2::chat::Id);
    // The number alone does not tell, since a chat of another kind may have the same one. For room
    // 120 only the chat of kind OfRoom with number 120 is left out.
    const bool isThisRoom = kind == "room" &&
                            JsonUtil::getString(session, message2::chat::Kind) == message2::chat::OfRoom &&
                            number == StringUtil::stringToInt(id);
    return number >= FirstSession && !isThisRoom;
}

void InviteFriendController::loadSessionList() {
    sessions_.load("/rest/message2/chat/sessions", {}, [this](const rapidjson::Document& reply) {
        // The chosen sessions are deep copies in a document of their own, because a rapidjson
        // value needs the allocator of the document it lives in.
        rapidjson::Document people(rapidjson::kArrayType);
        for (const rapidjson::Value& session : JsonUtil::getArray(reply))
            if (canBeInvited(session))
                people.PushBack(rapidjson::Value(session, people.GetAllocator()), people.GetAllocator());
        sessions_.show(JsonUtil::getArray(people),
                       [this](qel::QELReader* row, const rapidjson::Value& session) { fillRow(row, session); });
        // Judged by the filtered list: a player who has only the hall's own groups still sees the
        // hint.
        reader->setNodeVisiable("nobody", people.Empty());
    });
}

void InviteFriendController::fillRow(qel::QELReader* row, const rapidjson::Value& session) {
    if (auto* avatar = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(avatar, JsonUtil::getString(session, message2::chat::Avatar),
                             JsonUtil::getInt(session, message2::chat::Gender),
                             JsonUtil::getInt(session, message2::chat::Level), AvatarSize, this);
    const std::string name = JsonUtil::getString(session, message2::chat::Name);
    ui::setShortText(row->find<engine::Label>("nameLabel"), name.empty() ? Unknown : name);
    row->setLabelString("levelNameLabel", JsonUtil::getString(session, message2::chat::LevelName));
    row->setLabelString("scoreLabel", JsonUtil::getString(session, message2::chat::Time));
    // Number and kind are copied into the lambda, since the tap comes long after the JSON of this
    // row is gone.
    row->addClickEventListener("btn",
                               [this, toId = std::to_string(JsonUtil::getInt(session, message2::chat::Id)),
                                toType = JsonUtil::getString(session, message2::chat::Kind)] { send(toId, toType); });
    auto* button = row->find<engine::Button>("btn");
    if (button && kind == "game") button->setNormalPicture("btn_send_phone.png", engine::PictureSource::Frame);
}

// One at a time: the picture goes to whom it was sent, however long it takes and whether the panel is still there.
void InviteFriendController::send(const std::string& toId, const std::string& toType) {
    // The exchange sets the flag and tells its old value, so a second tap is dropped until the
    // answer to the message, or a failed upload, clears it.
    if (std::exchange(isSending_, true)) return;
    sessionId = toId;
    sessionType = toType;
    if (kind == "room") postInviteMsg(toId, toType);
    if (kind == "game") uploadImage(extra);
}

void InviteFriendController::uploadImage(const std::string& path) {
    if (path.empty()) return;
    WaitingController::showDataWaiting(owner());
    // The message is put together before the upload starts and kept by the lambda, so its receiver
    // is fixed even if the fields change or the panel goes.
    const auto post = [panel = engine::Weak(this),
                       message = messageTo(sessionId, sessionType)](const std::string& uploaded) {
        engine::log("upload_callback args==%s", uploaded.c_str());
        if (panel) WaitingController::hideDataWaiting(panel->owner());
        // An empty result means that the upload failed and frees the panel for another try.
        // Otherwise the flag stays set, as the message itself is still to be sent.
        if (panel) panel->isSending_ = !uploaded.empty();
        if (uploaded.empty()) return;
        // Copied because what the lambda has captured is const; the address of the uploaded
        // picture is added to the copy.
        qel::QELDirector::Params whole = message;
        whole[message2::message::Attachment] = uploaded;
        deliver(panel, whole, "share_friend_ok");
    };
    uploads::sendFile(nullptr, path, "share", post);
}

void InviteFriendController::postInviteMsg(const std::string& toId, const std::string& toType) {
    deliver(this, messageTo(toId, toType), "invite_friend_ok");
}

// An invitation to room 12 has a readable text and the command joinRoom:12. A picture has its
// caption as text and is marked as a picture, but its attachment is still missing: uploadImage
// adds it.
qel::QELDirector::Params InviteFriendController::messageTo(const std::string& toId, const std::string& toType) const {
    if (kind == "room")
        return {{message2::invitation::To, toId},
                {message2::invitation::Kind, toType},
                {message2::message::Text, StringUtil::fill(text("invite_join_room_id"), id)},
                {message2::message::Command, "joinRoom:" + id}};
    return {{message2::invitation::To, toId},
            {message2::invitation::Kind, toType},
            {message2::message::Text, id},
            {message2::message::ContentType, ChatMessage::nameOf(ChatMessage::Kind::Picture)}};
}

// Static, with a weak pointer, because the panel may be gone before the answer. Any answer frees
// the panel for the next message; success also shows the thanks, with or without a panel, and
// closes it.
void InviteFriendController::deliver(engine::Weak<InviteFriendController> panel,
                                     const qel::QELDirector::Params& message, const char* thanks) {
    service::ask({.path = "/rest/message2/chat/message",
                  .texts = message,
                  .keys = service::Chat,
                  .onAnswered =
                      [panel] {
                          if (panel) panel->isSending_ = false;
                      },
                  .onSuccess =
                      [panel, thanks](const service::Reply&) {
                          MessageController::tip(text(thanks));
                          if (panel) panel->owner()->removeFromParent();
                      },
                  .failureTip = "network_error",
                  .wish = service::newWish()});
}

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
    if (words.size() >= 3) {
        kind = words[0];
        id = words[1];
        if (words.size() >= 4) extra = words[3];
    }
    sessions_.open(this, "listView", "layout/invitefri_item.qel");
    sessions_.saysNothingHere = false; // who has nobody yet is told how to find somebody
    reader->addClickEventListener("findFriends", [this] {
        qel::QELDirector::getInstance()->addNode("layout/socialaddfriend.qel");
        owner()->removeFromParent();
    });
    loadSessionList();
    if (kind == "game") reader->setSpriteFrameName("title", "title_session.png");
}

// The hall's own groups are no company, and who is in the room already needs no invitation to it.
bool InviteFriendController::canBeInvited(const rapidjson::Value& session) const {
    const int number = JsonUtil::getInt(session, "w");
    const bool isThisRoom =
        kind == "room" && JsonUtil::getString(session, "h") == "r" && number == StringUtil::stringToInt(id);
    return number >= FirstSession && !isThisRoom;
}

void InviteFriendController::loadSessionList() {
    sessions_.load("/rest/message2/chat/sessions", {}, [this](const rapidjson::Document& reply) {
        rapidjson::Document people(rapidjson::kArrayType);
        for (const rapidjson::Value& session : JsonUtil::getArray(reply))
            if (canBeInvited(session))
                people.PushBack(rapidjson::Value(session, people.GetAllocator()), people.GetAllocator());
        sessions_.show(JsonUtil::getArray(people),
                       [this](qel::QELReader* row, const rapidjson::Value& session) { fillRow(row, session); });
        reader->setNodeVisiable("nobody", people.Empty());
    });
}

void InviteFriendController::fillRow(qel::QELReader* row, const rapidjson::Value& session) {
    if (auto* avatar = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(avatar, JsonUtil::getString(session, "f"), JsonUtil::getInt(session, "b"),
                             JsonUtil::getInt(session, "c"), AvatarSize, this);
    const std::string name = JsonUtil::getString(session, "e");
    ui::setShortText(row->find<engine::Label>("nameLabel"), name.empty() ? Unknown : name);
    row->setLabelString("levelNameLabel", JsonUtil::getString(session, "d"));
    row->setLabelString("scoreLabel", JsonUtil::getString(session, "a"));
    row->addClickEventListener("btn", [this, toId = std::to_string(JsonUtil::getInt(session, "w")),
                                       toType = JsonUtil::getString(session, "h")] { send(toId, toType); });
    auto* button = row->find<engine::Button>("btn");
    if (button && kind == "game") button->setNormalPicture("btn_send_phone.png", engine::PictureSource::Frame);
}

// One at a time: the picture goes to whom it was sent, however long it takes.
void InviteFriendController::send(const std::string& toId, const std::string& toType) {
    if (std::exchange(isSending_, true)) return;
    sessionId = toId;
    sessionType = toType;
    if (kind == "room") postInviteMsg(toId, toType);
    if (kind == "game") uploadImage(extra);
}

void InviteFriendController::uploadImage(const std::string& path) {
    if (path.empty()) return;
    uploads::sendFile(owner(), path, "share", [this](const std::string& uploaded) {
        engine::log("upload_callback args==%s", uploaded.c_str());
        uploadedPicture = uploaded;
        isSending_ = !uploaded.empty();
        if (isSending_) postInviteMsg(sessionId, sessionType);
    });
}

void InviteFriendController::postInviteMsg(const std::string& toId, const std::string& toType) {
    qel::QELDirector::Params message = {{"l", toId}, {"m", toType}};
    if (kind == "room") {
        message["y"] = StringUtil::fill(text("invite_join_room_id"), id);
        message["t"] = "joinRoom:" + id;
    } else {
        message["y"] = id;
        message["n"] = ChatMessage::nameOf(ChatMessage::Kind::Picture);
        message["o"] = uploadedPicture;
    }
    service::ask({.path = "/rest/message2/chat/message",
                  .texts = message,
                  .keys = service::Chat,
                  .onAnswered = [this] { isSending_ = false; },
                  .onSuccess =
                      [this](const service::Reply&) {
                          MessageController::tip(text(kind == "room" ? "invite_friend_ok" : "share_friend_ok"));
                          owner()->removeFromParent();
                      },
                  .failureTip = "network_error",
                  .owner = this,
                  .wish = service::newWish()});
}

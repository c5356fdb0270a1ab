#include "social/contacts/SocialUserInfoController.h"

#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/ServiceCall.h"
#include "session/UserManager.h"
#include "social/SocialDialog.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/PlayerProfile.h"
#include "ui/ShortText.h"

using qel::StringUtil;

namespace {

constexpr int FirstPlayer = 101; // the ids below are the hall's own
constexpr int TapPause = 2;      // seconds
constexpr const char* Block = "/rest/message2/chat/session/{id}/block";

// The card's board in the space of its root, where it comes to rest.
engine::Rect placeOf(const engine::Node* board, const engine::Node* root) {
    engine::Rect place = board->boundingBox();
    for (const engine::Node* node = board->parent(); node && node != root; node = node->parent()) {
        place.x += node->position().x;
        place.y += node->position().y;
    }
    return place;
}

} // namespace

void SocialUserInfoController::showSocialInfo(engine::Node* parent, std::shared_ptr<ChatSession> session,
                                              Changed onChanged) {
    const char* layout = session->type == "u" ? "layout/socialuserinfo.qel" : "layout/socialgroupinfo.qel";
    engine::Node* card = qel::QELDirector::getInstance()->addNode(parent, layout, std::move(session));
    if (card) card->setTag(SocialDialog::CardTag);
    if (auto* controller = qel::findController<SocialUserInfoController>(card))
        controller->onChanged = std::move(onChanged);
}

void SocialUserInfoController::onEnter() {
    SocialBaseController::onEnter();
    const auto* given = owner()->userData<std::shared_ptr<ChatSession>>();
    if (!given || !*given) return;
    contactRecord = *given;
    reader->setNodeVisiable("friendBtn", false);
    reader->setNodeVisiable("blockBtn", contactRecord->text != "rank");
    contactRecord->type == "u" ? loadPlayerInfo() : loadGroupInfo();
    if (const auto* board = reader->find("bg"))
        qel::QELDirector::getInstance()->enableDialogMode(owner(), placeOf(board, owner()), true);
    loadBlock();
    offerReport();
    offerChat();
}

void SocialUserInfoController::onExit() {
    SocialBaseController::onExit();
    if (!blockChanged || !onChanged) return;
    contactRecord->blocked = wantsBlock_;
    onChanged(*contactRecord);
}

// --- Who it is

void SocialUserInfoController::loadPlayerInfo() {
    const auto show = [this](const service::Reply& reply) {
        enum { Oneself = -1, Friend = 0 };
        const int relation = JsonUtil::getInt(reply.body, "W");
        reader->setNodeVisiable("friendBtn", relation != Oneself && contactRecord->id >= FirstPlayer);
        setFriendBtn(relation == Friend);
        reader->addClickDelayEventListener("friendBtn", TapPause, [this] { changeFriendship(); });
        ui::showPlayer(reader.get(), ui::readPlayer(reply.body), this);
        if (auto* avatar = reader->find("avatar")) MainUtil::showUserMedals(avatar, reply.body);
    };
    service::ask({.method = service::Method::Get,
                  .path = "/rest/user2/user/{id}",
                  .id = std::to_string(contactRecord->id),
                  .values = {{"2", "-1"}, {"3", "user"}, {"X", "1"}},
                  .onSuccess = show,
                  .failureTip = nullptr,
                  .owner = this});
}

void SocialUserInfoController::loadGroupInfo() {
    ui::setShortText(reader->find<engine::Label>("name"), contactRecord->name);
    const bool isOwn = contactRecord->type == "g" && contactRecord->id > ChatSession::LastSystemGroup &&
                       contactRecord->ownerId == UserManager::getInstance()->getUser()->id;
    if (!isOwn) return;
    reader->setNodeVisiable("renameBtn", true);
    reader->addClickEventListener("renameBtn", [this] { rename(); });
}

void SocialUserInfoController::rename() {
    const std::shared_ptr<Contact> group = contactRecord;
    owner()->removeFromParent();
    qel::QELDirector::getInstance()->addNode("layout/socialrename.qel", group);
}

// --- What one can do

void SocialUserInfoController::offerReport() {
    const bool isOffered = contactRecord->type == "u" || contactRecord->type == "g";
    reader->setNodeVisiable("reportBtn", isOffered);
    reader->setNodeVisiable("reportLabel", isOffered);
    reader->addClickEventListener("reportBtn", [this] {
        const std::string id = std::to_string(contactRecord->id);
        const std::string owner = std::to_string(contactRecord->ownerId);
        qel::QELDirector::getInstance()->addNode("layout/report.qel",
                                                 contactRecord->type == "u" ? id : owner + " " + id);
    });
}

void SocialUserInfoController::offerChat() {
    reader->setNodeVisiable("chatBtn", contactRecord->marker == "chat");
    reader->addClickEventListener("chatBtn", [this] {
        // The chat that the card was opened from makes room for the new one, and takes the card along.
        fn::FunctionFactory::getInstance()->invoke("showChat", ChatSession::keyOfPlayer(contactRecord->id));
    });
}

void SocialUserInfoController::setFriendBtn(bool isFriendNow) {
    isFriend = isFriendNow;
    if (auto* button = reader->find<engine::Button>("friendBtn"))
        button->setNormalPicture(isFriend ? "btn_delete_friend.png" : "btn_request_friend.png",
                                 engine::PictureSource::Frame);
}

void SocialUserInfoController::setBlockBtn(bool isBlockedNow) {
    isBlocked = wantsBlock_ = isBlockedNow;
    MainUtil::setBlockBtn(reader->find<engine::Button>("blockBtn"), isBlocked);
}

void SocialUserInfoController::changeFriendship() {
    const auto end = [this](const service::Reply&) {
        setFriendBtn(false);
        if (onChanged) onChanged(*contactRecord);
        owner()->scheduleOnce(
            "close", [this](float) { owner()->removeFromParent(); }, 0.1f);
        MessageController::tipRes("main", "delete_friend_ok");
    };
    const auto begin = [this](const service::Reply&) {
        setFriendBtn(true);
        MessageController::tipRes("main", "request_friend_ok");
    };
    service::ask({.path = isFriend ? "/rest/friend2/deleteFriend" : "/rest/friend2/requestFriend",
                  .values = {{"p", std::to_string(contactRecord->id)}},
                  .keys = service::Friends,
                  .onSuccess = isFriend ? std::function<void(const service::Reply&)>(end) : begin,
                  .owner = this});
}

void SocialUserInfoController::loadBlock() {
    const auto show = [this](const service::Reply& reply) {
        setBlockBtn(JsonUtil::getBool(reply.body, "k"));
        reader->addClickDelayEventListener("blockBtn", TapPause, [this] { changeBlock(); });
    };
    service::ask({.method = service::Method::Get,
                  .path = Block,
                  .id = contactRecord->key,
                  .onSuccess = show,
                  .failureTip = nullptr,
                  .owner = this});
}

void SocialUserInfoController::changeBlock() {
    blockChanged = true;
    const bool blocks = !isBlocked;
    wantsBlock_ = blocks;
    const auto stay = [this] { wantsBlock_ = isBlocked; };
    service::ask({.method = blocks ? service::Method::Post : service::Method::Delete,
                  .path = Block,
                  .id = contactRecord->key,
                  .keys = service::Chat,
                  .onSuccess =
                      [this, blocks](const service::Reply&) {
                          setBlockBtn(blocks);
                          MessageController::tipRes("main", blocks ? "block_session_ok" : "delete_block_session_ok");
                      },
                  .onRefused =
                      [stay](const service::Reply& reply) {
                          stay();
                          reply.runMessage();
                      },
                  .onFailed = stay,
                  .owner = this});
}

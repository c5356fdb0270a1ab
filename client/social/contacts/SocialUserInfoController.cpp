#include "social/contacts/SocialUserInfoController.h"

#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "social/SocialDialog.h"
#include "ui/ConfirmController.h"
#include "ui/Load.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/PlayerProfile.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/friend2.h"
#include "wire/message2.h"
#include "wire/user2.h"

using qel::StringUtil;

namespace {

constexpr int FirstPlayer = 101; // the ids below are the hall's own
constexpr int TapPause = 2;      // seconds
constexpr const char* Block = "/rest/message2/chat/session/{id}/block";

const qel::QELDirector::Params UserValues{{user2::Place, "-1"}, {user2::Screen, "user"}, {user2::Edition, "1"}};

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
    const char* layout =
        session->type == message2::chat::OfPlayer ? "layout/socialuserinfo.qel" : "layout/socialgroupinfo.qel";
    engine::Node* card = qel::QELDirector::getInstance()->openWindow(parent, layout, std::move(session));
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
    if (const auto* board = reader->find("bg"))
        qel::QELDirector::getInstance()->enableDialogMode(owner(), placeOf(board, owner()), true);
    if (isOneself()) {
        for (const char* button : {"chatBtn", "blockBtn", "reportBtn", "reportLabel"})
            reader->setNodeVisiable(button, false);
    } else {
        offerReport();
        offerChat();
    }
    if (contactRecord->type == message2::chat::OfPlayer) return loadPlayerInfo();
    loadGroupInfo();
    loadBlock();
}

bool SocialUserInfoController::isOneself() const {
    return contactRecord->type == message2::chat::OfPlayer &&
           contactRecord->id == UserManager::getInstance()->getUser()->id;
}

void SocialUserInfoController::onExit() {
    SocialBaseController::onExit();
    if (!blockChanged || !onChanged) return;
    contactRecord->blocked = wantsBlock_;
    onChanged(*contactRecord);
}

// --- Who it is

// One after the other in the same place: who he is, then whether he is heard.
void SocialUserInfoController::loadPlayerInfo() {
    const auto show = [this](const rapidjson::Document& reply) {
        showRelation(reply);
        const User player = ui::readPlayer(reply);
        reader->addClickDelayEventListener("friendBtn", TapPause,
                                           [this, name = player.realName] { changeFriendship(name); });
        ui::showPlayer(reader.get(), player, this);
        if (auto* avatar = reader->find("avatar")) MainUtil::showUserMedals(avatar, reply);
        loadBlock();
    };
    ui::load(reader->find("bg"), {.url = "/rest/user2/user/" + std::to_string(contactRecord->id),
                                  .values = UserValues,
                                  .onAnswered = show,
                                  .onRefused = [this](int) { loadBlock(); },
                                  .owner = this});
}

void SocialUserInfoController::showRelation(const rapidjson::Value& user) {
    enum { Oneself = -1, Friend = 0, Asked = 3 };
    const int relation = JsonUtil::getInt(user, user2::Relation);
    reader->setNodeVisiable("friendBtn", relation != Oneself && contactRecord->id >= FirstPlayer);
    setFriendBtn(relation == Friend ? Relation::Friend : relation == Asked ? Relation::Asked : Relation::Stranger);
}

void SocialUserInfoController::loadGroupInfo() {
    ui::setShortText(reader->find<engine::Label>("name"), contactRecord->name);
    const bool isOwn =
        contactRecord->isPlayersGroup() && contactRecord->ownerId == UserManager::getInstance()->getUser()->id;
    if (!isOwn) return;
    reader->setNodeVisiable("renameBtn", true);
    reader->addClickEventListener("renameBtn", [this] { rename(); });
}

void SocialUserInfoController::rename() {
    const std::shared_ptr<Contact> group = contactRecord;
    owner()->removeFromParent();
    qel::QELDirector::getInstance()->openWindow("layout/socialrename.qel", group);
}

// --- What one can do

void SocialUserInfoController::offerReport() {
    const bool isPlayer = contactRecord->type == message2::chat::OfPlayer;
    const bool isOffered = isPlayer || contactRecord->type == message2::chat::OfGroup;
    reader->setNodeVisiable("reportBtn", isOffered);
    reader->setNodeVisiable("reportLabel", isOffered);
    reader->addClickEventListener("reportBtn", [this, isPlayer] {
        const std::string id = std::to_string(contactRecord->id);
        const std::string owner = std::to_string(contactRecord->ownerId);
        qel::QELDirector::getInstance()->openWindow("layout/report.qel", isPlayer ? id : owner + " " + id);
    });
}

void SocialUserInfoController::offerChat() {
    reader->setNodeVisiable("chatBtn", contactRecord->marker == "chat");
    reader->addClickEventListener("chatBtn", [this] {
        // The chat that the card was opened from makes room for the new one, and takes the card along.
        fn::FunctionFactory::getInstance()->invoke("showChat", ChatSession::keyOfPlayer(contactRecord->id));
    });
}

void SocialUserInfoController::setFriendBtn(Relation relation) {
    relation_ = relation;
    // Not every look has a picture of its own for taking back what was asked.
    const bool isWithdrawal = relation == Relation::Asked && engine::spriteFrames().find("btn_withdraw_friend.png");
    if (auto* button = reader->find<engine::Button>("friendBtn"))
        button->setNormalPicture(isWithdrawal                     ? "btn_withdraw_friend.png"
                                 : relation == Relation::Stranger ? "btn_request_friend.png"
                                                                  : "btn_delete_friend.png",
                                 engine::PictureSource::Frame);
}

void SocialUserInfoController::setBlockBtn(bool isBlockedNow) {
    isBlocked = wantsBlock_ = isBlockedNow;
    MainUtil::setBlockBtn(reader->find<engine::Button>("blockBtn"), isBlocked);
}

void SocialUserInfoController::changeFriendship(const std::string& name) {
    if (relation_ == Relation::Stranger) return askToBeFriends();
    if (relation_ == Relation::Asked) return endFriendship();
    ConfirmController::confirm(StringUtil::fill(ui::text("delete_friend_ask"), name),
                               [self = engine::Weak(this)](engine::Widget*) {
                                   if (self) self->endFriendship();
                               });
}

void SocialUserInfoController::askToBeFriends() {
    // Who has been asked by the other one before is a friend at once.
    const auto look = [this] {
        service::ask({.method = service::Method::Get,
                      .path = "/rest/user2/user/{id}",
                      .id = std::to_string(contactRecord->id),
                      .values = UserValues,
                      .onSuccess = [this](const service::Reply& reply) { showRelation(reply.body); },
                      .failureTip = nullptr,
                      .owner = this});
    };
    service::ask({.path = "/rest/friend2/requestFriend",
                  .values = {{friend2::Player, std::to_string(contactRecord->id)}},
                  .keys = service::Friends,
                  .onSuccess =
                      [this, look](const service::Reply&) {
                          setFriendBtn(Relation::Asked);
                          MessageController::tipRes("main", "request_friend_ok");
                          look();
                      },
                  .owner = this,
                  .wish = service::newWish()});
}

// The same service takes back a request that waits for its answer.
void SocialUserInfoController::endFriendship() {
    const auto end = [this](const service::Reply&) {
        const bool wasFriend = relation_ == Relation::Friend;
        setFriendBtn(Relation::Stranger);
        MessageController::tipRes("main", wasFriend ? "delete_friend_ok" : "withdraw_friend_ok");
        if (!wasFriend) return;
        if (onChanged) onChanged(*contactRecord);
        owner()->scheduleOnce(
            "close", [this](float) { owner()->removeFromParent(); }, 0.1f);
    };
    service::ask({.path = "/rest/friend2/deleteFriend",
                  .values = {{friend2::Player, std::to_string(contactRecord->id)}},
                  .keys = service::Friends,
                  .onSuccess = end,
                  .owner = this,
                  .wish = service::newWish()}); // after a lost answer the button would mean something else
}

void SocialUserInfoController::loadBlock() {
    if (isOneself()) return;
    const auto show = [this](const rapidjson::Document& reply) {
        setBlockBtn(JsonUtil::getBool(reply, message2::chat::IsBlocked));
        reader->addClickDelayEventListener("blockBtn", TapPause, [this] { changeBlock(); });
    };
    ui::load(reader->find("bg"),
             {.url = StringUtil::fill("/rest/message2/chat/session/%s/block", service::pathSegment(contactRecord->key)),
              .onAnswered = show,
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

// Who is in a group, a room or a match, and the pictures of people.
#include "social/chat/SocialController.h"

#include "engine/ui/Widget.h"
#include "framework/JsonUtil.h"
#include "session/UserManager.h"
#include "ui/Load.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/game2/rooms.h"
#include "wire/user2.h"

using namespace game2;

namespace {

constexpr engine::Size AMember{30, 30};
constexpr float ListHeight = 440;
// Sixty less than ListHeight, for the owner of a group, to whom the two buttons are shown.
constexpr float HeightAboveButtons = 380;

struct MemberService {
    const char* type; // of the session
    const char* path;
    const char* id;
    const char* name;
    const char* avatar;
    const char* gender;
    const char* level;
};
// The rows are tried from the top. One without a type ends the search in serviceOf and so must
// stand last; new types go above it.
constexpr MemberService Services[] = {
    {"r", "/rest/game2/room/", Id, player::Name, player::Avatar, player::Gender, player::Level},
    {"mm", "/rest/game2/match/", Id, player::Name, player::Avatar, player::Gender, player::Level},
    {"", "/rest/group2/Group/", "c", "d", "b", "e", "j"}, // all others
};

const MemberService& serviceOf(const ChatSession& session) {
    const MemberService* service = Services;
    while (*service->type && session.type != service->type)
        ++service;
    return *service;
}

} // namespace

// Asks under the service's path, the session's id and "/members": type "r" with id 100200 gives
// /rest/game2/room/100200/members. The buttons and rows change when the answer is there.
void SocialController::loadGroupMembers(const std::shared_ptr<ChatSession>& session, bool useCache) {
    if (!session) return;
    const MemberService& service = serviceOf(*session);
    // The lambda shares the session, so it lasts until the answer. The service can be held by
    // reference because the table lasts as long as the program.
    const auto show = [this, session, &service](const rapidjson::Document& reply) {
        // The player may have gone to another chat by now, whose members and buttons this answer
        // must not replace.
        if (session->key != currentSession->key) return;
        currentSession->ownerId = JsonUtil::getInt(reply, player::Owner);
        // Groups up to LastSystemGroup, rooms and matches get no buttons, whoever their owner is.
        const bool isOwner = session->type == "g" && session->id > ChatSession::LastSystemGroup &&
                             currentSession->ownerId == UserManager::getInstance()->user.id;
        reader->setNodeVisiable("groupAddBtn", isOwner);
        reader->setNodeVisiable("groupRemoveBtn", isOwner);
        std::vector<std::shared_ptr<ChatSession>> members;
        for (const rapidjson::Value& record : JsonUtil::getArray(reply, player::List)) {
            auto member = std::make_shared<ChatSession>();
            member->id = JsonUtil::getInt(record, service.id);
            member->index = int(members.size());
            member->name = JsonUtil::getString(record, service.name);
            member->avatar = JsonUtil::getString(record, service.avatar);
            member->gender = JsonUtil::getInt(record, service.gender);
            member->level = JsonUtil::getInt(record, service.level);
            members.push_back(std::move(member));
        }
        // The buttons need the space below, so the height follows isOwner each time; the width
        // stays.
        if (engine::ListView* list = memberRows.view())
            list->setContentSize({list->contentSize().width, isOwner ? HeightAboveButtons : ListHeight});
        memberRows.show(members, [this](qel::QELReader* row, const auto& member) { fillMember(row, member); });
    };
    memberRows.load(service.path + std::to_string(session->id) + "/members", {}, show, {}, useCache);
}

void SocialController::forgetMembers() {
    ui::forget(memberRows.view());
    for (const char* button : {"groupAddBtn", "groupRemoveBtn"})
        reader->setNodeVisiable(button, false);
    // The element type does not matter here, as an empty list has no row to fill.
    if (memberRows.view()) memberRows.show(std::vector<int>(), [](qel::QELReader*, int) {});
}

// A missing name is replaced in the member itself, so the dialog that a tap opens gets the
// replacement too.
void SocialController::fillMember(qel::QELReader* row, const std::shared_ptr<ChatSession>& member) {
    if (member->name.empty()) member->name = ui::text("name_unkown");
    ui::setShortText(row->find<engine::Label>("name"), member->name);
    if (auto* avatar = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(avatar, member->avatar, member->gender, member->level, AMember, this);
    // loadGroupMembers sets no type or key. The tap makes the member a player's chat before the
    // dialog takes it.
    row->addClickEventListener("btn", [this, member] {
        member->type = "u";
        member->key = ChatSession::keyOfPlayer(member->id);
        member->marker = "chat";
        showSocialInfoDialog(member);
    });
}

// --- Pictures

void SocialController::showAvatar(qel::QELReader* row, const std::string& avatar, int gender, int level) {
    if (auto* sprite = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(sprite, avatar, gender, level, AvatarSize, this);
}

// The row is held weakly, as it may be gone when the answer comes; then nothing is shown. With a
// status other than 200 the row stays as it is.
void SocialController::httpGetAvatar(int userId, qel::QELReader* row) {
    const auto show = [this, row = engine::Weak<qel::QELReader>(row)](int status, rapidjson::Document& reply) {
        if (status == 200 && row)
            showAvatar(row.get(), JsonUtil::getString(reply, user2::Avatar), JsonUtil::getInt(reply, user2::Gender),
                       JsonUtil::getInt(reply, user2::Level));
    };
    qel::QELDirector::getInstance()->httpGetJson("/rest/user2/user/" + std::to_string(userId) + "/avatar", {}, show,
                                                 this, true);
}

// An empty name leaves the remembered one alone. Otherwise the name is kept for the player, and
// those of his sprites that still exist take it on.
void SocialController::refreshAvatarList(int userId, const std::string& avatar, const ChatMessage& message) {
    if (avatar.empty()) return;
    userAvatars[userId] = avatar;
    for (const auto& sprite : avatarSprites[userId])
        if (sprite) setAvatarName(sprite.get(), avatar, message);
}

std::string SocialController::faceOf(const std::string& avatar, int gender, int level) {
    return avatar.empty() ? MainUtil::getLevelAvatarName(gender, level) : avatar;
}

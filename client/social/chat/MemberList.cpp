/*
 * Shows the members of the open chat, be it a room, a match or a group. editGroupTabShow() shows
 * or hides the node and asks the service that fits the session; the answer becomes a ChatSession
 * for each member, which fillRow() draws and a click hands to the info dialog. The owner's buttons
 * and the height of the list depend on who owns the group. open() must run first, as it looks up
 * the node and prepares the rows.
 */
#include "social/chat/MemberList.h"

#include "framework/JsonUtil.h"
#include "session/UserManager.h"
#include "social/chat/SocialController.h"
#include "ui/Load.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/game2/rooms.h"
#include "wire/group2.h"
#include "wire/message2.h"

using namespace game2;
using namespace message2;

namespace {

constexpr engine::Size AvatarSize{30, 30};
constexpr float ListHeight = 440;
// The list gives up 440 - 380 = 60 of its height to make room for the owner's buttons.
constexpr float HeightAboveButtons = 380;
constexpr const char* OwnersButtons[] = {"groupAddBtn", "groupRemoveBtn"};

// All of them tell the owner and the members under the same keys.
struct MemberService {
    const char* type; // of the session
    const char* path;
    const char* id;
    const char* name;
    const char* avatar;
    const char* gender;
    const char* level;
};
// The empty type ends the search in serviceOf(), so that entry has to stay last.
constexpr MemberService Services[] = {
    {chat::OfRoom, "/rest/game2/room/", Id, player::Name, player::Avatar, player::Gender, player::Level},
    {chat::OfMatch, "/rest/game2/match/", Id, player::Name, player::Avatar, player::Gender, player::Level},
    {"", "/rest/group2/Group/", group2::Member, group2::MemberName, group2::Avatar, group2::Gender,
     group2::Level}, // all others
};

const MemberService& serviceOf(const ChatSession& session) {
    // For a match the search passes the room and stops at the second entry. A type that is not in
    // the table ends at the last one.
    const MemberService* service = Services;
    while (*service->type && session.type != service->type)
        ++service;
    return *service;
}

} // namespace

void MemberList::open() {
    groupNode = chat_.reader->find("groupNode");
    if (!groupNode) return;
    groupNode->setVisible(false);
    rows_.saysNothingHere = false;
    rows_.open(&chat_, "memberList", "layout/socialgroupedit_item2.qel");
    chat_.reader->addClickEventListener("groupAddBtn", [this] { editGroup("add"); });
    chat_.reader->addClickEventListener("groupRemoveBtn", [this] { editGroup("delete"); });
}

void MemberList::editGroup(const char* operation) {
    // The window gets the session itself, so the operation is written into it before opening.
    chat_.currentSession->operation = operation;
    qel::QELDirector::getInstance()->openWindow("layout/socialgroupedit.qel", chat_.currentSession);
}

void MemberList::editGroupTabShow() {
    if (!groupNode) return;
    groupNode->setVisible(chat_.currentSession->hasMembers());
    if (groupNode->isVisible()) loadGroupMembers(chat_.currentSession, false);
}

void MemberList::loadGroupMembers(const std::shared_ptr<ChatSession>& session, bool useCache) {
    if (!session) return;
    const MemberService& service = serviceOf(*session);
    // service can be held by reference, as it points into the constant table and outlives the
    // request.
    const auto show = [this, session, &service](const rapidjson::Document& reply) {
        ChatSession& open = *chat_.currentSession;
        // The player may have gone to another chat before the answer comes; these members must not
        // appear there.
        if (session->key != open.key) return;
        open.ownerId = JsonUtil::getInt(reply, player::Owner);
        const bool isOwner = session->isPlayersGroup() && open.ownerId == UserManager::getInstance()->user.id;
        for (const char* button : OwnersButtons)
            chat_.reader->setNodeVisiable(button, isOwner);
        std::vector<std::shared_ptr<ChatSession>> members;
        for (const rapidjson::Value& record : JsonUtil::getArray(reply, player::List)) {
            auto member = std::make_shared<ChatSession>();
            member->id = JsonUtil::getInt(record, service.id);
            // Counted before the member is added, so the first has index 0.
            member->index = int(members.size());
            member->name = JsonUtil::getString(record, service.name);
            member->avatar = JsonUtil::getString(record, service.avatar);
            member->gender = JsonUtil::getInt(record, service.gender);
            member->level = JsonUtil::getInt(record, service.level);
            members.push_back(std::move(member));
        }
        if (engine::ListView* list = rows_.view())
            list->setContentSize({list->contentSize().width, isOwner ? HeightAboveButtons : ListHeight});
        rows_.show(members, [this](qel::QELReader* row, const auto& member) { fillRow(row, member); });
    };
    // For a match with id 12 the path is "/rest/game2/match/12/members".
    rows_.load(service.path + std::to_string(session->id) + "/members", {}, show, {}, useCache);
}

void MemberList::clear() {
    ui::forget(rows_.view());
    for (const char* button : OwnersButtons)
        chat_.reader->setNodeVisiable(button, false);
    // Showing an empty list removes the rows; with no entries the type of the list and its filler
    // do not matter.
    if (rows_.view()) rows_.show(std::vector<int>(), [](qel::QELReader*, int) {});
}

void MemberList::fillRow(qel::QELReader* row, const std::shared_ptr<ChatSession>& member) {
    // Written into the member itself, so the dialog opened from this row has the name too.
    if (member->name.empty()) member->name = ui::text("name_unkown");
    ui::setShortText(row->find<engine::Label>("name"), member->name);
    if (auto* avatar = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(avatar, member->avatar, member->gender, member->level, AvatarSize, &chat_);
    row->addClickEventListener("btn", [this, member] {
        // loadGroupMembers() does not set type, key and marker. They are filled in here, before
        // the dialog opens, so that the member stands for a chat with that player.
        member->type = chat::OfPlayer;
        member->key = ChatSession::keyOfPlayer(member->id);
        member->marker = "chat";
        chat_.showSocialInfoDialog(member);
    });
}

// The contacts: a guest who knows nobody asks a player by his number; then somebody asks him, and they found a group.
#include "desktop/walk/Parts.h"
#include "engine/draw/Label.h"
#include "engine/ui/ListView.h"
#include "hall/Rehearsal.h"
#include "hall/Routes.h"
#include "session/UserManager.h"

#include <string>
#include <vector>

namespace {

// Others want to know him, he has a room, and he plays in a match.
void bringCompany(hall::Hall& hall) {
    const int guest = UserManager::getInstance()->user.id;
    // All three ask, but only two are accepted. The request of 小鱼 stays open, and walkContacts
    // finds it under "好友申请". The comparison goes through string_view because two plain pointers
    // would be compared by address, not by text.
    for (const char* name : {"荷塘月色", "老街茶馆的掌柜", "小鱼"}) {
        const int other = hall.accounts.create(name, name).id;
        hall.friends.request(other, guest, "昨晚同桌的就是我，牌打得真好！以后常一起玩吧");
        if (std::string_view(name) != "小鱼") hall.friends.accept(guest, other);
    }
    hall.rooms.open({.owner = guest, .zone = 109, .rounds = 8, .stake = 10});
    // Takes the first match the guest can see, so the hall must have at least one by now.
    hall.matches.join(hall.matches.visibleTo(guest, hall.now()).front().id, guest);
}

// An entry of the contacts, or the head of a section.
engine::Node* findContact(const std::string& name) {
    // The list may not be there yet while touchContact polls, and then no rows are searched. Null
    // means "not yet", where findChat would throw.
    const auto* list = engine::as<engine::ListView>(Walk::find("friendList"));
    for (engine::Node* row : list ? list->items() : std::vector<engine::Node*>())
        for (const char* label : {"name", "groupName"}) {
            const auto* node = engine::as<engine::Label>(row->childByName(label));
            if (node && node->text() == name) return row;
        }
    return nullptr;
}

// Serves for entries and for section heads. The row is looked up again after the wait, which only
// tells that it is there.
void touchContact(Walk& walk, const std::string& name) {
    walk.waitUntil(name, [&name] { return findContact(name) != nullptr; });
    walk.touch(findContact(name));
    walk.waitForAnswers();
}

} // namespace

void walkContacts(Walk& walk) {
    walk.take({
        {"addFriBtn", "curSessionName", "contacts-of-a-newcomer"},
        {"popup/addFriBtn", "scan", "new-company"},
        {"friend", "numBtn"},
        {"numBtn", "add", "friend-by-number"},
        {"qrcodeOpenBtn", "code"},
    });
    // The node comes before its picture and has no width until then.
    walk.waitUntil("the code", [] { return Walk::find("code")->contentSize().width > 0; });
    walk.save("own-code");
    walk.take({
        {Walk::Back, "add"},
        {"add", "submit", "greeting"},
        {Walk::Back, "add"},
        {Walk::Back, "friendList"},
        {Walk::Back, "settingBtn"},
    });

    // Done in the lobby, after the newcomer's pictures and before the contacts are opened again,
    // so that they open with the company in them.
    walk.server.visit(bringCompany);
    walk.take({{"addFriBtn", "curSessionName"}});
    touchContact(walk, "好友申请");
    walk.save("friend-request");
    walk.take({{"btn_delete_friend", "btn_faxiaoxi", "friend"}});
    // The first touch on a section opens it and the second folds it, so that "friendList/btn"
    // means an entry of the section in turn. The first pair is spelled out because the list takes
    // its type from it.
    for (const auto& [section, picture] : {std::pair{"游戏房间", "friend-room"}, {"比赛房间", "match-of-mine"}}) {
        touchContact(walk, section);
        walk.touch(Walk::find("friendList/btn"));
        walk.waitForAnswers();
        walk.save(picture);
        touchContact(walk, section);
    }
    walk.take({{"popup/addFriBtn", "scan"}, {"group", "selectList"}});
    walk.waitForAnswers();
    walk.take({
        {"sessionList/btn", "selectList/btn", "new-group"},
        {"ok", "friendList"},
    });
    // The group was given no name, so it is looked for under those of its members, the player's
    // own first, joined by "、".
    touchContact(walk, UserManager::getInstance()->user.realName + "、小鱼");
    // Without a button, the first step only waits for the screen that touchContact has opened.
    walk.take({
        {nullptr, "btn_rename", "group"},
        {"btn_rename", "userNameEdit", "group-name"},
        {Walk::Back, "btn_rename"},
        {Walk::Back, "settingBtn"},
        {"rankBtn", "rank1"},
    });
    walk.waitForAnswers();
    walk.take({
        {"popup/listView/btn", "friendBtn", "player"},
        {"reportBtn", "checkboxNode", "report"},
        {Walk::Back, "friendBtn"},
        {Walk::Back, "rank1"},
        {Walk::Back, "settingBtn"},
    });
}

/*
 * Lets the player pick people from one list into another and sends their ids to create a group,
 * add to it or remove from it. onEnter() picks the mode, which settles the title, the address, the
 * tip and the news for the screen beneath. Creating offers the friends, adding offers them once
 * the members are known, and removing offers the members themselves. A tap changes the selection,
 * which is the only thing sent; the second list and the ticks in the first are redrawn from it.
 * Success closes the screen.
 */
#include "social/contacts/SocialGroupEditController.h"

#include "engine/ui/Widget.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/services/ServiceCall.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/friend2.h"
#include "wire/group2.h"

#include <algorithm>

using qel::StringUtil;

struct SocialGroupEditController::Mode {
    const char* name; // a record's `operation`
    const char* title;
    const char* path;
    const char* success; // the key of its tip
    // finish() fills this with the id of the new group: 42 turns the first one into "create g:42".
    // The other two have no place for a number and stay as they are.
    const char* change;  // that the screen beneath hears of
};

// The order counts: the code compares with the first row for creating and with the second for
// adding.
const SocialGroupEditController::Mode SocialGroupEditController::Modes[] = {
    {"create", "title_group_create.png", "/rest/group2/Group", "group_create_ok", "create g:%d"},
    {"add", "title_group_add.png", "/rest/group2/Group/{id}/members/add", "group_add_ok", "add"},
    {"delete", "title_group_remove.png", "/rest/group2/Group/{id}/members/remove", "group_remove_ok", "remove"},
};

namespace {

constexpr engine::Size AvatarSize{60, 60};
constexpr const char* RowLayout = "layout/socialgroupedit_item1.qel";
constexpr const char* Unselected = "icon_cr_checkbox_much.png";
constexpr const char* Selected = "icon_cr_checkbox_much_s.png";
constexpr const char* Remove = "btn_group_del.png";
constexpr engine::Color3 Grey{166, 166, 166};

// The keys of a player in the friends' list and in that of a group's members.
struct Keys {
    const char *id, *name, *avatar, *gender, *level;
};
// With the keys in a table, one reader serves both kinds of record.
constexpr Keys OfFriend{friend2::Id, friend2::Name, friend2::Avatar, friend2::Gender, friend2::Level};
constexpr Keys OfMember{group2::Member, group2::MemberName, group2::Avatar, group2::Gender, group2::Level};

std::vector<std::shared_ptr<ChatSession>> readPlayers(std::span<const rapidjson::Value> records, const Keys& keys,
                                                      int owner) {
    std::vector<std::shared_ptr<ChatSession>> players;
    int index = 0;
    for (const rapidjson::Value& record : records) {
        const auto player = std::make_shared<ChatSession>();
        // The index counts the records as they came, so when the owner is left out the others keep
        // their numbers and a gap remains.
        player->index = index++;
        player->id = JsonUtil::getInt(record, keys.id);
        player->name = JsonUtil::getString(record, keys.name);
        player->avatar = JsonUtil::getString(record, keys.avatar);
        player->gender = JsonUtil::getInt(record, keys.gender);
        player->level = JsonUtil::getInt(record, keys.level);
        if (player->name.empty()) player->name = ui::text("name_unkown");
        // The owner is dropped here, so he can neither be chosen nor removed. showLimit() relies
        // on that in its count.
        if (player->id != owner) players.push_back(player);
    }
    return players;
}

} // namespace

void SocialGroupEditController::onEnter() {
    SocialBaseController::onEnter();
    if (const auto* given = owner()->userData<Player>()) group = *given;
    const std::string operation = group ? group->operation : "create";
    const auto known = std::ranges::find(Modes, operation, &Mode::name);
    // Creating must come without a group and the other two with one. A group that says "create",
    // or an unknown operation, leaves the mode null: the screen then shows the first title and
    // empty lists, and no button gets a click.
    if (known != std::end(Modes) && (known == Modes) == !group) mode = &*known;
    reader->setSpriteFrameName("title", mode ? mode->title : Modes[0].title);
    candidates_.open(this, "sessionList", RowLayout);
    chosen_.open(this, "selectList", RowLayout);
    // Nobody is chosen at first, which is no news worth a text.
    chosen_.saysNothingHere = false;
    if (!mode) return;

    reader->addClickEventListener("ok", [this] { send(); });
    reader->addClickEventListener("cancel", [this] {
        // Each round removes at least the last one, so the loop ends. Going through selectRemove()
        // also takes the tick from his row in the other list.
        while (!selected.empty())
            selectRemove(selected.back());
    });
    // With a group, the members' reply also brings the limit. Without one, the friends and the
    // limit are asked for side by side, as neither needs the other.
    if (group) return loadGroupMembers();
    loadFriendList();
    getGroupInfo();
}

// --- Who can be chosen

void SocialGroupEditController::loadFriendList() {
    candidates_.load("/rest/friend2/friends", {}, [this](const rapidjson::Document& reply) {
        // When the members have been read before, ownerId is known by now and the owner is not
        // offered among the friends.
        friends = readPlayers(JsonUtil::getArray(reply), OfFriend, ownerId);
        refreshFriendList();
    });
}

void SocialGroupEditController::getGroupInfo() {
    chosen_.load("/rest/group2/Group/fee", {}, [this](const rapidjson::Document& reply) {
        // The reply is wrapped by hand so that a refusal can show its own message. The limit then
        // stays as it was.
        const service::Reply answer{reply, JsonUtil::getInt(reply, service::Groups.code),
                                    JsonUtil::getString(reply, service::Groups.message)};
        if (answer.code != 0) return answer.runMessage();
        showLimit(JsonUtil::getString(reply, group2::Limits), JsonUtil::getInt(reply, group2::MostMembers));
    });
}

// Friends are asked for once it is known who is in already, or cannot be known.
void SocialGroupEditController::loadGroupMembers() {
    const bool adds = mode == &Modes[1];
    const auto goOn = [this](int) { loadFriendList(); };
    // When adding, a failure goes on to the friends, only without the grey rows. When removing
    // there is nothing to go on to, since the members are the list itself.
    candidates_.load(
        StringUtil::fill("/rest/group2/Group/%d/members", group->id), {},
        [this, adds](const rapidjson::Document& reply) {
            readMembers(reply);
            adds ? loadFriendList() : refreshFriendList();
        },
        adds ? std::function<void(int)>(goOn) : nullptr);
}

void SocialGroupEditController::readMembers(const rapidjson::Document& reply) {
    const std::span<const rapidjson::Value> records = JsonUtil::getArray(reply, group2::Members);
    const int most = JsonUtil::getInt(reply, group2::MostMembers);
    // This must be set before readPlayers() below, which leaves out the player with this id.
    ownerId = JsonUtil::getInt(reply, group2::Owner);
    // The text counts every record, the owner too, while the list made next is without him. Of 12
    // records with him among them, the tip says 12 and the list holds 11.
    showLimit(StringUtil::fill(ui::text("group_max_members"), records.size(), most), most);
    (mode == &Modes[1] ? members : friends) = readPlayers(records, OfMember, ownerId);
}

// Without a limit there is none: one less than nothing is more than anybody can choose.
void SocialGroupEditController::showLimit(const std::string& text, int mostMembers) {
    constexpr std::size_t LongestTip = 127; // bytes
    // The one taken off is the owner, who is in neither list: with 50 allowed, 49 others fit. A 0
    // wraps round to the largest unsigned number, which is how no limit comes about.
    maxSelect = unsigned(mostMembers) - 1;
    reader->setLabelString("tip", std::string(ui::firstBytes(text, LongestTip)));
}

// --- The two lists

void SocialGroupEditController::fillRow(qel::QELReader* row, const Player& player) {
    ui::setShortText(row->find<engine::Label>("name"), player->name);
    if (auto* avatar = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(avatar, player->avatar, player->gender, player->level, AvatarSize, this);
}

void SocialGroupEditController::refreshFriendList() {
    // The sprites belong to rows that are about to be replaced, so the old pointers have to go
    // before the new rows put in theirs.
    checks_.clear();
    candidates_.show(friends, [this](qel::QELReader* row, const Player& player) {
        fillRow(row, player);
        // A row without the sprite leaves a null here, which is why each use tests it first.
        checks_[player->id] = row->find<engine::Sprite>("input");
        showCheck(player);
        // Only adding fills the members; in the other modes nobody is grey. A member shows a tick
        // but has no button, so he cannot get into the selection.
        const bool isIn = contain(members, player);
        if (isIn && checks_[player->id]) checks_[player->id]->setColor(Grey);
        row->setNodeVisiable("btn", !isIn);
        row->addClickEventListener("btn", [this, player] { toggle(player); });
    });
}

void SocialGroupEditController::refreshSelectList() {
    chosen_.show(selected, [this](qel::QELReader* row, const Player& player) {
        fillRow(row, player);
        row->setSpriteFrameName("input", Remove);
        row->addClickEventListener("btn", [this, player] { selectRemove(player); });
    });
}

void SocialGroupEditController::showCheck(const Player& player) {
    // The tick follows from the two lists and is not kept anywhere, so this has to be called after
    // each change to the selection.
    const bool isChecked = contain(selected, player) || contain(members, player);
    engine::SpriteFrame* frame = engine::spriteFrames().find(isChecked ? Selected : Unselected);
    const auto check = checks_.find(player->id); // a long list may not have come that far
    if (frame && check != checks_.end() && check->second) check->second->setSpriteFrame(frame);
}

bool SocialGroupEditController::contain(const std::vector<Player>& players, const Player& player) {
    // The id is compared and not the pointer, because the same player read from the friends and
    // from the members is two objects.
    return std::ranges::any_of(players, [&](const Player& other) { return other->id == player->id; });
}

void SocialGroupEditController::toggle(const Player& player) {
    contain(selected, player) ? selectRemove(player) : selectAdd(player);
}

void SocialGroupEditController::selectAdd(const Player& player) {
    // With 50 allowed, 11 members and 38 chosen make 49, and the next one is turned away with the
    // text of the limit. When removing, the members are empty and only the chosen count.
    if (selected.size() + members.size() >= maxSelect) {
        const auto* tip = reader->find<engine::Label>("tip");
        const bool isKnown = tip && !tip->text().empty();
        return MessageController::tip(isKnown ? tip->text() : ui::text("msg3"));
    }
    selected.push_back(player);
    refreshSelectList();
    // The new row is the last one and exists only after the list has been shown again, so this
    // cannot come earlier.
    chosen_.reveal(selected.size() - 1);
    showCheck(player);
}

void SocialGroupEditController::selectRemove(const Player& player) {
    const Player removed = player; // the argument may stand in the list
    std::erase_if(selected, [&](const Player& other) { return other->id == removed->id; });
    refreshSelectList();
    showCheck(removed);
}

// --- Sending

void SocialGroupEditController::send() {
    if (selected.empty()) return MessageController::tip(ui::text("group_nobody_chosen"));
    std::string ids;
    // The ids go as one text with commas between them: 5 and 8 become "5,8".
    for (const Player& player : selected)
        ids += (ids.empty() ? "" : ",") + std::to_string(player->id);
    // The id of a new group matters only after creating; finish() has no place for it in the other
    // modes.
    const auto end = [this](const service::Reply& reply) { finish(JsonUtil::getInt(reply.body, group2::NewGroup)); };
    service::ask({.path = mode->path,
                  .id = group ? std::to_string(group->id) : "",
                  .values = {{group2::Players, ids}},
                  .keys = service::Groups,
                  .onSuccess = end,
                  .owner = this,
                  .wish = service::newWish()});
}

void SocialGroupEditController::finish(int newGroup) {
    // Taking the screen away may destroy this object, so the mode is copied first and no member is
    // read afterwards. The pointer stays good because the table is static.
    const Mode* done = mode;
    owner()->removeFromParent();
    MessageController::tipRes("main", done->success);
    fn::FunctionFactory::getInstance()->invoke("refreshList_callback", StringUtil::fill(done->change, newGroup));
}

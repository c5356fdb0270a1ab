// Groups of players: whoever opens one owns it, takes friends in, names it and closes it. The others can leave.
#include "hall/Names.h"
#include "hall/Routes.h"

#include "wire/group2.h"
#include "wire/message2.h"

#include <algorithm>

namespace hall {

namespace chat = message2::chat;
namespace json = boost::json;

namespace {

constexpr std::size_t LongestGroupName = 30; // characters
constexpr int LongestNewName = 20;           // as many as one can type
constexpr int NamedMembers = 3;              // in the name of a new group
constexpr int MostGroups = 50;               // of one owner: they stand in the lists of all their members

Reply done() { return reply({{group2::Code, 0}, {group2::Message, ""}}); }
Reply refused(const char* command) { return reply({{group2::Code, 1}, {group2::Message, command}}); }

std::string nameOf(const Call& call, int player) {
    const Account* known = call.hall.findPlayer(player);
    return known ? known->name : "";
}

// The group of the path when the player is in it.
std::optional<Group> ownGroup(const Call& call) {
    const int id = call.number();
    return call.hall.groups.isIn(call.account->id, id) ? call.hall.groups.find(id) : std::nullopt;
}

// The same when it is his. Those of the hall are nobody's.
std::optional<Group> ownedGroup(const Call& call) {
    std::optional<Group> group = ownGroup(call);
    return group && group->owner == call.account->id ? group : std::nullopt;
}

// Of more than a group can hold nobody has to be looked for.
bool areTooMany(const Call& call) {
    return std::size_t(std::ranges::count(call.request.text(group2::Players), ',')) >= Groups::MostMembers;
}

// "12,7,31", each once.
std::vector<int> chosenPlayers(const Call& call) {
    std::vector<int> players;
    for (const std::string& id : splitAt(call.request.text(group2::Players), ','))
        if (const int player = readNumber<int>(id); std::ranges::count(players, player) == 0) players.push_back(player);
    return players;
}

// Whoever has blocked the player does not want to be in his groups. The others are taken in without him, and nobody is
// named: that would tell who has blocked whom.
void keepWilling(const Call& call, std::vector<int>& players) {
    const std::string key = ChatName{chat::OfPlayer, call.account->id}.key();
    std::erase_if(players, [&](int player) {
        const Account* known = call.hall.findPlayer(player);
        return !known || !call.hall.friends.areFriends(call.account->id, player) || known->blocked.contains(key);
    });
}

// Its first members, as far as there is room for them.
std::string nameOfNew(const Call& call, const std::vector<int>& players) {
    std::string name = call.account->name;
    for (int i = 0; i + 1 < NamedMembers && i < int(players.size()); ++i)
        if (const std::string longer = name + "、" + nameOf(call, players[std::size_t(i)]);
            countCharacters(longer) <= LongestNewName)
            name = longer;
    return name;
}

// --- What a group is

Reply group(Call& call) {
    const std::optional<Group> group = ownGroup(call);
    if (!group) return refuse(404);
    const std::string detail = group->owner == 0 ? group->detail
                                                 : std::to_string(call.hall.groups.members(group->id).size()) +
                                                       " 位成员 · 群主 " + nameOf(call, group->owner);
    return reply({{group2::Name, group->name},
                  {group2::Detail, detail},
                  {group2::CanChat, true},
                  {group2::Owner, group->owner}});
}

Reply members(Call& call) {
    const std::optional<Group> group = ownGroup(call);
    if (!group) return refuse(404);
    json::array members;
    for (const int id : call.hall.groups.members(group->id))
        if (const Account* player = call.hall.findPlayer(id))
            members.push_back({{group2::Member, id},
                               {group2::MemberName, player->name},
                               {group2::Avatar, player->avatar},
                               {group2::Gender, player->gender},
                               {group2::Level, player->level}});
    return reply({{group2::Code, 0},
                  {group2::Message, ""},
                  {group2::Members, members},
                  {group2::Owner, group->owner},
                  {group2::MostMembers, Groups::MostMembers}});
}

Reply limits(Call&) {
    const std::string text = "选好友建群，最多 " + std::to_string(Groups::MostMembers) + " 人";
    return reply(
        {{group2::Code, 0}, {group2::Message, ""}, {group2::Limits, text}, {group2::MostMembers, Groups::MostMembers}});
}

// --- What changes it

Reply create(Call& call) {
    if (areTooMany(call)) return refused("tip:群组人数已满");
    if (std::ranges::count(call.hall.groups.of(call.account->id), call.account->id, &Group::owner) >= MostGroups)
        return refused("tip:您的群组已经很多了，先解散一个吧");
    std::vector<int> players = chosenPlayers(call);
    keepWilling(call, players);
    if (players.empty()) return refused("tip:选中的好友暂时不想加入群组");
    if (players.size() >= Groups::MostMembers) return refused("tip:群组人数已满");
    const int group = call.hall.groups.create(call.account->id, nameOfNew(call, players), players);
    return reply({{group2::Code, 0}, {group2::Message, ""}, {group2::NewGroup, group}});
}

Reply add(Call& call) {
    const std::optional<Group> group = ownedGroup(call);
    if (!group) return refused("tip:只有群主可以添加成员");
    if (areTooMany(call)) return refused("tip:群组人数已满");
    std::vector<int> players = chosenPlayers(call);
    const auto staysOut = [&](int player) {
        return call.hall.refusals.isFresh(player, ChatName{chat::OfGroup, group->id}.key());
    };
    const bool haveSomeLeft = std::erase_if(players, staysOut) > 0;
    keepWilling(call, players);
    if (players.empty())
        return refused(haveSomeLeft ? "tip:他又退出了群组，过一天才能再请回来" : "tip:选中的好友暂时不想加入群组");
    const auto isNew = [&](int player) { return !call.hall.groups.isIn(player, group->id); };
    if (call.hall.groups.members(group->id).size() + std::size_t(std::ranges::count_if(players, isNew)) >
        Groups::MostMembers)
        return refused("tip:群组人数已满");
    for (const int player : players)
        call.hall.groups.add(group->id, player);
    return done();
}

Reply remove(Call& call) {
    const std::optional<Group> group = ownedGroup(call);
    if (!group) return refused("tip:只有群主可以移除成员");
    if (areTooMany(call)) return refused("tip:群组里没有这么多人");
    for (const int player : chosenPlayers(call))
        if (player != group->owner) call.hall.groups.remove(group->id, player);
    return done();
}

Reply leave(Call& call) {
    const std::optional<Group> group = ownGroup(call);
    if (!group || group->owner == 0) return refused("tip:您不在这个群组里");
    if (group->owner == call.account->id) return refused("tip:群主不能退出，可以解散群组");
    // The first time may have been a slip: the owner can take him back. Who leaves again stays out for a day.
    const int player = call.account->id;
    const std::string stayOut = ChatName{chat::OfGroup, group->id}.key(), slip = "left " + stayOut;
    call.hall.groups.remove(group->id, player);
    call.hall.refusals.add(player, call.hall.refusals.isFresh(player, slip) ? stayOut : slip);
    return done();
}

Reply dissolve(Call& call) {
    const std::optional<Group> group = ownedGroup(call);
    if (!group) return refused("tip:只有群主可以解散群组");
    call.hall.groups.dissolve(group->id);
    returnGifts(call.hall);
    return done();
}

Reply rename(Call& call) {
    const std::optional<Group> group = ownedGroup(call);
    if (!group) return refused("tip:只有群主可以改名");
    const std::string name = readableName(call.request.text(group2::Name), LongestGroupName);
    if (name.empty()) return refused("tip:请给群组起个名字");
    if (countCharacters(call.request.text(group2::Name)) > LongestGroupName) return refused("tip:名字太长了，请短一些");
    if (isNameOfTheHouse(name)) return refused("tip:这个名字已经有人用了，换一个吧");
    call.hall.groups.rename(group->id, name);
    return done();
}

constexpr Route routes[] = {
    {"GET", "/rest/group2/Group/fee", {}, true, limits},
    {"GET", "/rest/group2/Group/{id}", {}, true, group},
    {"GET", "/rest/group2/Group/{id}/members", {}, true, members},
    {"POST", "/rest/group2/Group", {group2::Players}, true, create},
    {"POST", "/rest/group2/Group/{id}/members/add", {group2::Players}, true, add},
    {"POST", "/rest/group2/Group/{id}/members/remove", {group2::Players}, true, remove},
    {"POST", "/rest/group2/Group/{id}/members/leave", {}, true, leave},
    {"POST", "/rest/group2/Group/{id}/name", {group2::Name}, true, rename},
    {"DELETE", "/rest/group2/Group/{id}", {}, true, dissolve},
};

} // namespace

std::span<const Route> groupRoutes() { return routes; }

} // namespace hall

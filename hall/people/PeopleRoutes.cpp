// Friends, the contact list with everything that a player belongs to, and what players report of each other.
#include "hall/Routes.h"

#include "wire/friend2.h"
#include "wire/message2.h"
#include "wire/user2.h"

#include <algorithm>

namespace hall {

namespace chat = message2::chat;
namespace json = boost::json;

namespace {

constexpr char HasMostFriends[] = "tip:您的好友已经满了，先删掉几位吧";
constexpr std::size_t LongestText = 600; // bytes of what somebody says to a stranger, or of him

Reply done() { return reply({{friend2::Code, 0}, {friend2::Message, ""}}); }
Reply refused(const char* command) { return reply({{friend2::Code, 1}, {friend2::Message, command}}); }

// --- The lists

// There is room for the game here: "斗地主 100200".
std::string nameOfRoom(const Call& call, int number) {
    const std::optional<FriendRoom> room = call.hall.rooms.find(number);
    const json::object* zone = room ? call.hall.world.find("zones", room->zone) : nullptr;
    for (const json::value& game : call.hall.world.records("games"))
        if (zone && game.at("type") == zone->at("game"))
            return std::string(game.at("name").as_string()) + " " + std::to_string(number);
    return std::to_string(number);
}

void add(json::array& list, const Call& call, const std::string& kind, const ChatName& chat,
         const std::string& greeting = {}) {
    const std::optional<Chats::Card> card = call.hall.chats.cardOf(chat);
    if (!card) return;
    list.push_back({{friend2::Kind, kind},
                    {friend2::Id, chat.number},
                    {friend2::Name, kind == chat::OfRoom ? nameOfRoom(call, chat.number) : card->name},
                    {friend2::Avatar, card->picture},
                    {friend2::Gender, card->gender},
                    {friend2::Level, card->level},
                    {friend2::IsBlocked, call.account->blocked.contains(ChatName{kind, chat.number}.key())},
                    {friend2::Greeting, greeting}});
}

void addFriends(json::array& list, const Call& call) {
    for (const int id : call.hall.friends.of(call.account->id))
        add(list, call, chat::OfPlayer, {chat::OfPlayer, id});
}

Reply friends(Call& call) {
    json::array list;
    addFriends(list, call);
    return reply(list);
}

// Whoever has only written to the player is not among them.
Reply contacts(Call& call) {
    const int player = call.account->id;
    json::array list;
    for (const Friends::Request& request : call.hall.friends.requestsTo(player))
        add(list, call, friend2::IsAsking, {chat::OfPlayer, request.from}, request.greeting);
    for (const ChatName& chat : call.hall.chats.chatsOf(player))
        if (chat.kind != chat::OfPlayer) add(list, call, chat.kind, chat);
    addFriends(list, call);
    return reply(list);
}

// --- Friendships

Reply request(Call& call) {
    const int player = call.account->id;
    const Account* other = call.hall.findPlayer(call.request.number(friend2::Player));
    if (!other) return refused("tip:没有这位玩家，请核对号码");
    if (other->id == player) return refused("tip:这是您自己的号码");
    if (call.hall.friends.areFriends(player, other->id)) return refused("tip:已经是好友了");
    if (other->id == customerService().id) return refused("tip:客服一直都在，有事直接发消息就好");
    if (call.hall.friends.hasMost(player)) return refused(HasMostFriends);
    const std::string key = ChatName{chat::OfPlayer, player}.key(); // by which the other one knows him
    const bool isRefused = call.hall.refusals.isFresh(other->id, key) && !call.hall.friends.hasAsked(other->id, player);
    if (isRefused || other->blocked.contains(key)) return refused("tip:对方暂时不接受好友申请");
    const std::string greeting = call.request.text(friend2::Greeting);
    if (greeting.size() > LongestText) return refused("tip:附言太长了，请短一些");
    call.hall.friends.request(player, other->id, greeting);
    return done();
}

// Older clients send the number under another key.
Reply acceptFriend(Call& call) {
    const int from = call.request.number(call.request.has(friend2::Player) ? friend2::Player : friend2::Relation);
    const int player = call.account->id;
    if (call.hall.friends.areFriends(player, from)) return done(); // he has not heard the answer
    if (call.hall.friends.hasMost(player)) return refused(HasMostFriends);
    return call.hall.friends.accept(player, from) ? done() : refused("tip:这个申请已经不在了");
}

// These two have their code under a key of their own as well.
Reply endedIf(bool isDone, const char* command) {
    return reply(
        {{friend2::Ended, isDone ? 0 : 1}, {friend2::Code, isDone ? 0 : 1}, {friend2::Message, isDone ? "" : command}});
}

Reply refuseFriend(Call& call) {
    return endedIf(call.hall.friends.refuse(call.account->id, call.request.number(friend2::Player)),
                   "tip:这个申请已经不在了");
}

// Also takes back a request that the other one has not answered yet.
Reply endFriendship(Call& call) {
    const int player = call.account->id;
    const int other = call.request.number(friend2::Player);
    return endedIf(call.hall.friends.end(player, other) || call.hall.friends.forget(other, player),
                   "tip:已经不是好友了");
}

// --- Reports

// The text ends with "#group:<id>" when a group is meant. 0 when none is.
int groupIn(const std::string& content) {
    constexpr std::string_view Mark = "#group:";
    const std::size_t mark = content.rfind(Mark);
    return mark == content.npos ? 0 : readNumber<int>(content.substr(mark + Mark.size()));
}

// Who or what is reported. For a group its owner stands. The hall's own groups have none and stand for themselves: no
// player has so small a number. 0 when there is nobody.
int reportedBy(const Call& call) {
    const int player = call.request.number(user2::Reported);
    if (player != 0) return call.hall.findPlayer(player) ? player : 0;
    const int group = groupIn(call.request.text(user2::Text));
    return group <= Group::LastOfTheHall && call.hall.groups.find(group) ? group : 0;
}

// Who has reported somebody, or a group of his, waits for what comes of it before he says the same again.
bool isLookedInto(const Call& call, int reported, int reason, const std::string& content) {
    constexpr std::time_t SecondsToLookInto = 7 * 24 * 60 * 60;
    const auto isSame = [group = groupIn(content)](const Row& report) { return groupIn(report.text(0)) == group; };
    return std::ranges::any_of(
        call.hall.store.run(
            "SELECT content FROM complaints WHERE account = ? AND player = ? AND reason = ? AND time > ?",
            call.account->id, reported, reason, call.hall.now() - SecondsToLookInto),
        isSame);
}

Reply reportRefused(const char* command) { return reply({{user2::Code, 1}, {user2::Message, command}}); }

Reply complain(Call& call) {
    constexpr int Reasons = 6; // that the client offers
    const std::string content = call.request.text(user2::Text);
    const int reported = reportedBy(call);
    const int reason = call.request.number(user2::Reason);
    if (reported == 0) return reportRefused("tip:没有这位玩家");
    if (reason < 1 || reason > Reasons) return reportRefused("tip:请选择举报的原因");
    if (content.size() > LongestText) return reportRefused("tip:说明太长了，请短一些");
    if (isLookedInto(call, reported, reason, content)) return reportRefused("tip:您的举报已经收到，我们正在处理");
    call.hall.store.run("INSERT INTO complaints(time, account, player, reason, content) VALUES(?, ?, ?, ?, ?)",
                        call.hall.now(), call.account->id, reported, reason, content);
    return reply({{user2::Code, 0}, {user2::Message, ""}});
}

constexpr RequestKeys NewFriend{friend2::Player, maybe(friend2::Mode), maybe(friend2::Greeting)};

constexpr Route routes[] = {
    {"GET", "/rest/friend2/contacts2", {}, true, contacts},
    {"GET", "/rest/friend2/friends", {}, true, friends},
    limited({"POST", "/rest/friend2/requestFriend", NewFriend, true, request}, {"friend requests", 50, OneDay}, refused,
            "tip:您今天已经加了很多好友，明天再来吧"),
    {"POST", "/rest/friend2/acceptFriend", {friend2::Player}, true, acceptFriend},
    {"POST", "/rest/friend2/acceptRelation", {friend2::Relation}, true, acceptFriend},
    {"POST", "/rest/friend2/refuseFriend", {friend2::Player}, true, refuseFriend},
    {"POST", "/rest/friend2/deleteFriend", {friend2::Player}, true, endFriendship},
    limited({"POST", "/rest/user2/complain", {user2::Reported, user2::Reason, user2::Text}, true, complain},
            {"reports", 10, OneDay}, reportRefused, "tip:您今天的举报我们都收到了，明天再来吧"),
};

} // namespace

std::span<const Route> peopleRoutes() { return routes; }

} // namespace hall

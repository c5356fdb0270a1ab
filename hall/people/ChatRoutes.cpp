// The chats of a player, their messages, and who is in them. What is written right now goes over the lines:
// ChatLines.h.
#include "hall/Routes.h"

#include <boost/json/value_from.hpp>

#include <algorithm>

namespace hall {

namespace json = boost::json;

namespace {

Reply done() { return reply({{"r", 0}, {"s", ""}}); }
Reply refused(const char* command) { return reply({{"r", 1}, {"s", command}}); }

// --- The list

// Where something was written last comes first.
Reply sessions(Call& call) {
    call.hall.inhabitants.welcome(call.account->id);
    const std::vector<ChatName> chats = call.hall.chats.chatsOf(call.account->id);
    const std::vector<Chats::Newest> newest = call.hall.chats.newestIn(call.account->id, chats);
    std::vector<std::pair<int, json::object>> rows;
    for (std::size_t i = 0; i < chats.size(); ++i) {
        const std::optional<Chats::Card> card = call.hall.chats.cardOf(chats[i]);
        if (!card) continue;
        const ChatMessage& line = newest[i].line;
        const std::string key = chats[i].key();
        rows.push_back({line.id,
                        {{"w", chats[i].number},
                         {"g", key},
                         {"h", chats[i].kind},
                         {"e", card->name},
                         {"f", card->picture},
                         {"b", card->gender},
                         {"c", card->level},
                         {"a", line.id == 0 ? "" : shortTime(line.time, call.hall.now())},
                         {"y", line.text},
                         {"k", call.account->blocked.contains(key)},
                         {"u", newest[i].unseen > 0}}});
    }
    std::ranges::stable_sort(rows, std::greater(), &std::pair<int, json::object>::first);
    json::array list;
    for (auto& [id, row] : rows)
        list.push_back(std::move(row));
    return reply(list);
}

// --- Messages

Reply messages(Call& call) {
    const int player = call.account->id;
    if (!call.hall.chats.isIn(player, call.id)) return refuse(404);
    json::array page;
    for (const ChatMessage& line :
         call.hall.chats.read(player, call.id, call.request.number("z"), call.request.number("A"))) {
        page.push_back({{"w", line.id},
                        {"i", line.sender},
                        {"j", line.sender == player ? 1 : 0},
                        {"n", line.type},
                        {"y", line.text},
                        {"a", shortTime(line.time, call.hall.now())},
                        {"t", line.action},
                        {"o", line.attachment}});
    }
    return reply(page);
}

// From outside the chat, as an invitation is sent.
Reply write(Call& call) {
    const Request& request = call.request;
    const ChatMessage line{.type = request.text("n"),
                           .text = request.text("y"),
                           .action = request.text("t"),
                           .attachment = request.text("o")};
    const std::string key = ChatName{request.text("m"), request.number("l")}.key();
    Chats::Said said{0, "您说得太快了，歇一会儿再发吧"};
    if (call.hall.chats.secondsToPause(call.account->id) == 0) said = call.hall.chats.say(call.account->id, key, line);
    return said.id > 0 ? done() : reply({{"r", 1}, {"s", "tip:消息没有发出去：" + said.refusal}});
}

Reply removeMessage(Call& call) {
    return call.hall.chats.remove(call.account->id, call.number()) ? done() : refused("tip:这条消息已经不在了");
}

// --- What somebody does not want to hear

Reply isBlocked(Call& call) { return reply({{"k", call.account->blocked.contains(call.id)}}); }

Reply block(Call& call) {
    const bool isKey = ChatName::read(call.id).key() == call.id;
    if (!isKey || !call.hall.chats.isIn(call.account->id, call.id)) return refused("tip:您不在这个聊天里");
    call.account->blocked.insert(call.id);
    return done();
}

Reply unblock(Call& call) {
    call.account->blocked.erase(call.id);
    return done();
}

// What the player is told of while he is elsewhere.
Reply newMessage(Call& call) {
    call.hall.inhabitants.welcome(call.account->id);
    const auto unseen = call.hall.chats.unseen(call.account->id, call.request.number("b"));
    if (!unseen) return reply({{"b", 0}});
    const Account* sender = call.hall.findPlayer(unseen->line.sender);
    return reply(
        {{"b", unseen->line.id}, {"x", sender ? sender->name : ""}, {"y", unseen->line.text}, {"g", unseen->key}});
}

// --- Who is there

Reply avatar(Call& call) {
    const Account* player = call.hall.findPlayer(call.number());
    if (!player) return refuse(404);
    return reply({{"s", player->avatar},
                  {"q", player->gender},
                  {"P", player->level},
                  {"R", player->medal},
                  {"S", json::value_from(player->medals)}});
}

Reply members(Call& call, int owner, const std::vector<int>& ids) {
    json::array members;
    for (const int id : ids)
        if (const Account* player = call.hall.findPlayer(id))
            members.push_back({{"24", id},
                               {"26", player->name},
                               {"27", player->avatar},
                               {"28", player->gender},
                               {"32", player->level}});
    return reply({{"N", 0}, {"K", ""}, {"h", owner}, {"i", members}});
}

Reply roomMembers(Call& call) {
    const std::optional<FriendRoom> room = call.hall.rooms.find(call.number());
    if (!room || !call.hall.rooms.isIn(call.account->id, room->number)) return refuse(404);
    return members(call, room->owner, call.hall.rooms.membersOf(room->number));
}

Reply matchMembers(Call& call) {
    if (!call.hall.matches.isMember(call.number(), call.account->id)) return refuse(404);
    return members(call, 0, call.hall.matches.members(call.number()));
}

constexpr Route routes[] = {
    {"GET", "/rest/message2/new", "b", true, newMessage},
    {"GET", "/rest/message2/chat/sessions", "", true, sessions},
    {"GET", "/rest/message2/chat/session/{id}/messages", "z A", true, messages},
    {"GET", "/rest/message2/chat/session/{id}/block", "", true, isBlocked},
    {"POST", "/rest/message2/chat/session/{id}/block", "", true, block},
    {"DELETE", "/rest/message2/chat/session/{id}/block", "", true, unblock},
    {"POST", "/rest/message2/chat/message", "l m y t? n? o?", true, write},
    {"DELETE", "/rest/message2/chat/message/{id}", "", true, removeMessage},
    {"GET", "/rest/user2/user/{id}/avatar", "X?", true, avatar},
    {"GET", "/rest/game2/room/{id}/members", "", true, roomMembers},
    {"GET", "/rest/game2/match/{id}/members", "", true, matchMembers},
};

} // namespace

std::span<const Route> chatRoutes() { return routes; }

} // namespace hall

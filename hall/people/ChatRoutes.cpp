// The chats of a player, their messages, and who is in them. What is written right now goes over the lines:
// ChatLines.h.
#include "hall/Routes.h"
#include "wire/game2/rooms.h"
#include "wire/message2.h"
#include "wire/user2.h"

#include <boost/json/value_from.hpp>

#include <algorithm>

namespace hall {

namespace json = boost::json;

namespace {

using namespace message2;

Reply done() { return reply({{message2::Code, 0}, {message2::Message, ""}}); }
// The message is a command for the client and not bare text, which is why the callers put "tip:"
// before their words.
Reply refused(const std::string& command) { return reply({{message2::Code, 1}, {message2::Message, command}}); }

// --- The list

// Where something was written last comes first.
Reply sessions(Call& call) {
    call.hall.inhabitants.welcome(call.account->id);
    const std::vector<ChatName> chats = call.hall.chats.chatsOf(call.account->id);
    // Runs parallel to chats: the entry at a place belongs to the chat at the same place.
    const std::vector<Chats::Newest> newest = call.hall.chats.newestIn(call.account->id, chats);
    std::vector<std::pair<int, json::object>> rows;
    for (std::size_t i = 0; i < chats.size(); ++i) {
        const std::optional<Chats::Card> card = call.hall.chats.cardOf(chats[i]);
        // A chat without a card has nothing to be shown by, and is left out of the list.
        if (!card) continue;
        const ChatMessage& line = newest[i].line;
        const std::string key = chats[i].key();
        // The id of the newest message is kept beside the row to sort by. It is 0 where nothing
        // was written yet, and such a row also shows no time.
        rows.push_back({line.id,
                        {{chat::Id, chats[i].number},
                         {chat::Key, key},
                         {chat::Kind, chats[i].kind},
                         {chat::Name, card->name},
                         {chat::Avatar, card->picture},
                         {chat::Gender, card->gender},
                         {chat::Level, card->level},
                         {chat::Time, line.id == 0 ? "" : shortTime(line.time, call.hall.now())},
                         {chat::Text, line.text},
                         {chat::IsBlocked, call.account->blocked.contains(key)},
                         {chat::HasNews, newest[i].unseen > 0}}});
    }
    // Compares the ids alone, since the rows themselves have no order. Newest ids 0, 14, 9, 0 come
    // out as 14, 9, 0, 0, and the two silent chats keep the order that chatsOf gave them.
    std::ranges::stable_sort(rows, std::greater(), &std::pair<int, json::object>::first);
    json::array list;
    for (auto& [id, row] : rows)
        list.push_back(std::move(row));
    return reply(list);
}

// --- Messages

Reply messages(Call& call) {
    const int player = call.account->id;
    // Asked before anything is read: whoever is not in the chat gets a 404 and none of its
    // messages.
    if (!call.hall.chats.isIn(player, call.id)) return refuse(404);
    json::array page;
    for (const ChatMessage& line :
         call.hall.chats.read(player, call.id, call.request.number(page::Offset), call.request.number(page::Count))) {
        // Unlike the flags in the list of chats, IsOwn goes out as 1 or 0 and not as a boolean.
        page.push_back({{message::Id, line.id},
                        {message::Sender, line.sender},
                        {message::IsOwn, line.sender == player ? 1 : 0},
                        {message::ContentType, line.type},
                        {message::Text, line.text},
                        {message::Time, shortTime(line.time, call.hall.now())},
                        {message::Command, line.action},
                        {message::Attachment, line.attachment}});
    }
    return reply(page);
}

// From outside the chat, as an invitation is sent.
Reply write(Call& call) {
    const Request& request = call.request;
    const ChatMessage line{.type = request.text(message::ContentType),
                           .text = request.text(message::Text),
                           .action = request.text(message::Command),
                           .attachment = request.text(message::Attachment)};
    const std::string key = ChatName{request.text(invitation::Kind), request.number(invitation::To)}.key();
    // Starts out as the refusal for speaking too fast, and is replaced only if no pause is due.
    // Over a chat line the socket rests for that time and the next message waits; here the request
    // is turned down and has to be sent again.
    Chats::Said said{0, "您说得太快了，歇一会儿再发吧"};
    if (call.hall.chats.secondsToPause(call.account->id) == 0) said = call.hall.chats.say(call.account->id, key, line);
    return said.id > 0 ? done() : refused("tip:消息没有发出去：" + said.refusal);
}

Reply removeMessage(Call& call) {
    return call.hall.chats.remove(call.account->id, call.number()) ? done() : refused("tip:这条消息已经不在了");
}

// --- What somebody does not want to hear

Reply isBlocked(Call& call) { return reply({{chat::IsBlocked, call.account->blocked.contains(call.id)}}); }

Reply block(Call& call) {
    // Reading the key and writing it again must give the same text. Another spelling of the same
    // chat would be stored, but never match the key that sessions looks for.
    const bool isKey = ChatName::read(call.id).key() == call.id;
    if (!isKey || !call.hall.chats.isIn(call.account->id, call.id)) return refused("tip:您不在这个聊天里");
    constexpr std::size_t Most = 1000; // they are read with each look at him
    // With 999 blocked one more is accepted, and from 1000 on every request is refused until one
    // is lifted.
    if (call.account->blocked.size() >= Most) return refused("tip:屏蔽的聊天太多了，先解除几个吧");
    call.account->blocked.insert(call.id);
    return done();
}

Reply unblock(Call& call) {
    // Asks for no membership, so a player who has left a chat can still lift his block. Erasing a
    // key that is not there changes nothing.
    call.account->blocked.erase(call.id);
    return done();
}

// What the player is told of while he is elsewhere.
Reply newMessage(Call& call) {
    call.hall.inhabitants.welcome(call.account->id);
    const auto unseen = call.hall.chats.unseen(call.account->id, call.request.number(news::Id));
    // An id of 0 tells the client that there is nothing new.
    if (!unseen) return reply({{news::Id, 0}});
    // The sender may no longer be found. The message is still told of, with an empty name.
    const Account* sender = call.hall.findPlayer(unseen->line.sender);
    return reply({{news::Id, unseen->line.id},
                  {news::Sender, sender ? sender->name : ""},
                  {news::Text, unseen->line.text},
                  {news::Chat, unseen->key}});
}

// --- Who is there

Reply avatar(Call& call) {
    const Account* player = call.hall.findPlayer(call.number());
    if (!player) return refuse(404);
    return reply({{user2::Avatar, player->avatar},
                  {user2::Gender, player->gender},
                  {user2::Level, player->level},
                  {user2::Medal, player->medal},
                  {user2::Medals, json::value_from(player->medals)}});
}

// The common answer for rooms and matches. Ids without an account are skipped, so the list may be
// shorter than ids. A match has no owner and passes 0.
Reply members(Call& call, int owner, const std::vector<int>& ids) {
    json::array members;
    for (const int id : ids)
        if (const Account* player = call.hall.findPlayer(id))
            members.push_back({{game2::Id, id},
                               {game2::player::Name, player->name},
                               {game2::player::Avatar, player->avatar},
                               {game2::player::Gender, player->gender},
                               {game2::player::Level, player->level}});
    return reply(
        {{game2::Code, 0}, {game2::Message, ""}, {game2::player::Owner, owner}, {game2::player::List, members}});
}

Reply roomMembers(Call& call) {
    const std::optional<FriendRoom> room = call.hall.rooms.find(call.number());
    // A room that does not exist and one the player is not in get the same answer. The order
    // matters too: room may be read only once it is known to be there.
    if (!room || !call.hall.rooms.isIn(call.account->id, room->number)) return refuse(404);
    return members(call, room->owner, call.hall.rooms.membersOf(room->number));
}

Reply matchMembers(Call& call) {
    // Only members may see who else takes part.
    if (!call.hall.matches.isMember(call.number(), call.account->id)) return refuse(404);
    constexpr std::size_t MostShown = 200; // everybody else waits while they are looked up
    std::vector<int> ids = call.hall.matches.members(call.number());
    // resize() alone would fill up a shorter list with zeros. With the smaller of both sizes 3
    // members stay 3, and 500 become 200.
    ids.resize(std::min(ids.size(), MostShown));
    return members(call, 0, ids);
}

// Each row gives the method, the path, the parameters and the handler, where maybe() marks a
// parameter that can be left out. One path may stand here several times with different methods, as
// block does. Handlers such as sessions and block read call.account without testing it, so they
// must not be reached without an account.
constexpr Route routes[] = {
    {"GET", "/rest/message2/new", {news::Id}, true, newMessage},
    {"GET", "/rest/message2/chat/sessions", {}, true, sessions},
    {"GET", "/rest/message2/chat/session/{id}/messages", {page::Offset, page::Count}, true, messages},
    {"GET", "/rest/message2/chat/session/{id}/block", {}, true, isBlocked},
    {"POST", "/rest/message2/chat/session/{id}/block", {}, true, block},
    {"DELETE", "/rest/message2/chat/session/{id}/block", {}, true, unblock},
    {"POST",
     "/rest/message2/chat/message",
     {invitation::To, invitation::Kind, message::Text, maybe(message::Command), maybe(message::ContentType),
      maybe(message::Attachment)},
     true,
     write},
    {"DELETE", "/rest/message2/chat/message/{id}", {}, true, removeMessage},
    {"GET", "/rest/user2/user/{id}/avatar", {maybe(user2::Edition)}, true, avatar},
    {"GET", "/rest/game2/room/{id}/members", {}, true, roomMembers},
    {"GET", "/rest/game2/match/{id}/members", {}, true, matchMembers},
};

} // namespace

// The span points into the table above, which lasts as long as the program, so callers may keep
// it.
std::span<const Route> chatRoutes() { return routes; }

} // namespace hall

/*
 * Keeps friendships and the requests that lead to them in the store. A friendship is two rows, one
 * for each side, which accept() writes and end() deletes together. request() stores a wish and has
 * it announced once by a private message of the customer service, or becomes accept() when the
 * other side had asked first. Accepting or refusing deletes the request and takes back that
 * message if it is still unread. The marks in hall_.refusals hold both refusals and announcements,
 * told apart by the prefix Announced.
 */
#include "hall/people/Friends.h"

#include "hall/Hall.h"
#include "hall/HousePlayers.h"

#include "wire/message2.h"

namespace hall {

namespace chat = message2::chat;

namespace {

constexpr int MostRequests = 200;          // that are shown, the last ones
const std::string Announced = "asked by "; // before the key of who has asked, among what the player has heard of

// What a tap on the news of a request runs.
std::string showRequest(int from) { return "showFriend:" + std::to_string(from); }

} // namespace

std::vector<int> Friends::of(int player) const {
    std::vector<int> friends;
    for (const Row& row : hall_.store.run("SELECT friend FROM friends WHERE player = ? ORDER BY rowid DESC", player))
        friends.push_back(int(row.number(0)));
    return friends;
}

// One direction is enough, since the rows of both sides come and go together.
bool Friends::areFriends(int one, int other) const {
    return !hall_.store.run("SELECT 1 FROM friends WHERE player = ? AND friend = ?", one, other).empty();
}

// Neither request() nor accept() asks this, so a caller that keeps to the limit has to do it
// before.
bool Friends::hasMost(int player) const {
    return hall_.store.run("SELECT COUNT(*) FROM friends WHERE player = ?", player).front().number(0) >= Most;
}

// A repeated request changes its row in place and so keeps its rank; it does not move to the top.
std::vector<Friends::Request> Friends::requestsTo(int player) const {
    std::vector<Request> requests;
    for (const Row& row :
         hall_.store.run("SELECT sender, greeting FROM friend_requests WHERE player = ? ORDER BY rowid DESC LIMIT ?",
                         player, MostRequests))
        requests.push_back({int(row.number(0)), row.text(1)});
    return requests;
}

bool Friends::hasAsked(int from, int to) const {
    return !hall_.store.run("SELECT 1 FROM friend_requests WHERE player = ? AND sender = ?", to, from).empty();
}

void Friends::request(int from, int to, const std::string& greeting) {
    // If 5 has asked 7 and now 7 asks 5, accept(7, 5) finds the waiting request, makes them
    // friends and sends the greeting of 7 as his answer.
    if (from == to || areFriends(from, to) || accept(from, to, greeting)) return;
    // Has to be asked before the INSERT, after which there is a request in any case.
    const bool isNew = !hasAsked(from, to);
    // An empty greeting does not wipe out an earlier one.
    hall_.store.run("INSERT INTO friend_requests(player, sender, greeting) VALUES(?, ?, ?) "
                    "ON CONFLICT DO UPDATE SET greeting = excluded.greeting WHERE excluded.greeting <> ''",
                    to, from, greeting);
    if (isNew) announce(from, to);
}

// Who takes his request back and asks again is heard of once a day. Players of the house notice by themselves.
void Friends::announce(int from, int to) {
    const Account* asker = hall_.findPlayer(from);
    const Account* asked = hall_.accounts.byId(to);
    const std::string key = ChatName{chat::OfPlayer, from}.key();
    // The request itself is stored already and stays in the list; only the message is held back,
    // for instance from a player who has blocked the asker.
    if (!asker || !asked || asked->blocked.contains(key) || hall_.refusals.isFresh(to, Announced + key)) return;
    hall_.refusals.add(to, Announced + key);
    hall_.inhabitants.welcome(to); // that is the first thing which the service says to anybody
    hall_.inhabitants.inform(to, "“" + asker->name + "”想加您为好友", showRequest(from));
}

// Nobody is asked for what he has answered already.
void Friends::endAnnouncement(int player, int from) {
    // The message is found by its action, which must therefore be built by the same showRequest()
    // as in announce(). One that has been read stays.
    hall_.chats.takeBackUnseen(customerService().id, player, showRequest(from));
}

bool Friends::accept(int player, int from, const std::string& answer) {
    const std::vector<Row> request =
        hall_.store.run("SELECT greeting FROM friend_requests WHERE player = ? AND sender = ?", player, from);
    if (request.empty()) return false;
    const std::string greeting = request.front().text(0);
    // Clears the request first; its greeting was copied above for the chat.
    forget(player, from);
    endAnnouncement(player, from);
    for (const auto& [one, other] : {std::pair{player, from}, {from, player}}) {
        hall_.store.run("INSERT OR IGNORE INTO friends(player, friend) VALUES(?, ?)", one, other);
        // Drops the refusal and the announcement mark on both sides, four in all, so a new request
        // after the friendship has ended is announced afresh.
        for (const std::string& before : {std::string(), Announced}) // should they ever ask each other again
            hall_.refusals.forget(one, before + ChatName{chat::OfPlayer, other}.key());
    }
    // The greeting goes first so that it gets the smaller id and stands above the answer. If
    // write() does not take one of them, the friendship stands all the same.
    if (!greeting.empty()) hall_.chats.write(from, ChatName{chat::OfPlayer, player}.key(), {.text = greeting});
    hall_.chats.write(player, ChatName{chat::OfPlayer, from}.key(),
                      {.text = answer.empty() ? "我们已经是好友了，有空一起打牌吧" : answer});
    return true;
}

bool Friends::refuse(int player, int from) {
    // Without a request there is nothing to refuse, and no mark is left.
    if (!forget(player, from)) return false;
    endAnnouncement(player, from);
    hall_.refusals.add(player, ChatName{chat::OfPlayer, from}.key());
    return true;
}

// Also the first step of accept() and refuse(), which end the announcement themselves. changes()
// speaks of the last statement, so nothing may run between the two.
bool Friends::forget(int player, int from) {
    hall_.store.run("DELETE FROM friend_requests WHERE player = ? AND sender = ?", player, from);
    return hall_.store.changes() > 0;
}

bool Friends::end(int one, int other) {
    // Takes out the rows of both sides, whoever of the two ends it.
    hall_.store.run("DELETE FROM friends WHERE (player = ? AND friend = ?) OR (friend = ? AND player = ?)", one, other,
                    one, other);
    return hall_.store.changes() > 0;
}

} // namespace hall

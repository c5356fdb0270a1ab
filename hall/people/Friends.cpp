#include "hall/people/Friends.h"

#include "hall/Hall.h"
#include "hall/HousePlayers.h"

#include <algorithm>

namespace hall {

constexpr int MostRequests = 200; // that are shown, the last ones

std::vector<int> Friends::of(int player) const {
    std::vector<int> friends;
    for (const Row& row : hall_.store.run("SELECT friend FROM friends WHERE player = ? ORDER BY rowid DESC", player))
        friends.push_back(int(row.number(0)));
    return friends;
}

bool Friends::areFriends(int one, int other) const {
    return !hall_.store.run("SELECT 1 FROM friends WHERE player = ? AND friend = ?", one, other).empty();
}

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
    if (from == to || areFriends(from, to) || accept(from, to, greeting)) return;
    const bool isNew = !hasAsked(from, to);
    hall_.store.run("INSERT INTO friend_requests(player, sender, greeting) VALUES(?, ?, ?) "
                    "ON CONFLICT DO UPDATE SET greeting = excluded.greeting WHERE excluded.greeting <> ''",
                    to, from, greeting);
    if (isNew) announce(from, to);
}

// Who takes his request back and asks again is heard of once a day. Players of the house notice by themselves.
void Friends::announce(int from, int to) {
    constexpr std::time_t Day = 24 * 60 * 60;
    const Account* asker = hall_.findPlayer(from);
    const Account* asked = hall_.accounts.byId(to);
    if (!asker || !asked || asked->blocked.contains(ChatName{"u", from}.key())) return;
    hall_.inhabitants.welcome(to); // that is the first thing which the service says to anybody
    const int service = customerService().id;
    const std::string chat = ChatName{"u", to}.key();
    const std::string action = "showFriend:" + std::to_string(from);
    const auto isKnown = [&](const ChatMessage& line) {
        return line.action == action && line.time > hall_.now() - Day;
    };
    if (std::ranges::any_of(hall_.chats.read(service, chat, 0, Chats::MostOfAPage), isKnown)) return;
    hall_.chats.write(service, chat, {.text = "“" + asker->name + "”想加您为好友", .action = action});
}

bool Friends::accept(int player, int from, const std::string& answer) {
    const std::vector<Row> request =
        hall_.store.run("SELECT greeting FROM friend_requests WHERE player = ? AND sender = ?", player, from);
    if (request.empty()) return false;
    const std::string greeting = request.front().text(0);
    forget(player, from);
    for (const auto& [one, other] : {std::pair{player, from}, {from, player}})
        hall_.store.run("INSERT OR IGNORE INTO friends(player, friend) VALUES(?, ?)", one, other);
    if (!greeting.empty()) hall_.chats.write(from, ChatName{"u", player}.key(), {.text = greeting});
    hall_.chats.write(player, ChatName{"u", from}.key(),
                      {.text = answer.empty() ? "我们已经是好友了，有空一起打牌吧" : answer});
    return true;
}

bool Friends::forget(int player, int from) {
    hall_.store.run("DELETE FROM friend_requests WHERE player = ? AND sender = ?", player, from);
    return hall_.store.changes() > 0;
}

bool Friends::end(int one, int other) {
    hall_.store.run("DELETE FROM friends WHERE (player = ? AND friend = ?) OR (friend = ? AND player = ?)", one, other,
                    one, other);
    return hall_.store.changes() > 0;
}

} // namespace hall

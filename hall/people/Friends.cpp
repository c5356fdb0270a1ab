#include "hall/people/Friends.h"

#include "hall/Routes.h"

#include <algorithm>

namespace hall {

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
         hall_.store.run("SELECT sender, greeting FROM friend_requests WHERE player = ? ORDER BY rowid DESC", player))
        requests.push_back({int(row.number(0)), row.text(1)});
    return requests;
}

bool Friends::hasAsked(int from, int to) const {
    return !hall_.store.run("SELECT 1 FROM friend_requests WHERE player = ? AND sender = ?", to, from).empty();
}

void Friends::request(int from, int to, const std::string& greeting) {
    if (from == to || areFriends(from, to) || accept(from, to, greeting)) return;
    hall_.store.run("INSERT OR REPLACE INTO friend_requests(player, sender, greeting) VALUES(?, ?, ?)", to, from,
                    greeting);
}

bool Friends::accept(int player, int from, const std::string& answer) {
    const std::vector<Request> requests = requestsTo(player);
    const auto request = std::ranges::find(requests, from, &Request::from);
    if (request == requests.end()) return false;
    forget(player, from);
    for (const auto& [one, other] : {std::pair{player, from}, {from, player}})
        hall_.store.run("INSERT OR IGNORE INTO friends(player, friend) VALUES(?, ?)", one, other);
    if (!request->greeting.empty()) hall_.chats.write(from, ChatName{"u", player}.key(), {.text = request->greeting});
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

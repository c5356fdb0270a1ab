#include "hall/people/Friends.h"

namespace hall {

std::vector<int> Friends::of(int player) const {
    std::vector<int> friends;
    for (const Row& row : store_.run("SELECT friend FROM friends WHERE player = ? ORDER BY rowid DESC", player))
        friends.push_back(int(row.number(0)));
    return friends;
}

bool Friends::areFriends(int one, int other) const {
    return !store_.run("SELECT 1 FROM friends WHERE player = ? AND friend = ?", one, other).empty();
}

std::vector<Friends::Request> Friends::requestsTo(int player) const {
    std::vector<Request> requests;
    for (const Row& row :
         store_.run("SELECT sender, greeting FROM friend_requests WHERE player = ? ORDER BY rowid DESC", player))
        requests.push_back({int(row.number(0)), row.text(1)});
    return requests;
}

bool Friends::hasAsked(int from, int to) const {
    return !store_.run("SELECT 1 FROM friend_requests WHERE player = ? AND sender = ?", to, from).empty();
}

void Friends::request(int from, int to, const std::string& greeting) {
    if (from == to || areFriends(from, to) || accept(from, to)) return;
    store_.run("INSERT OR REPLACE INTO friend_requests(player, sender, greeting) VALUES(?, ?, ?)", to, from, greeting);
}

bool Friends::accept(int player, int from) {
    if (!refuse(player, from)) return false;
    for (const auto& [one, other] : {std::pair{player, from}, {from, player}})
        store_.run("INSERT OR IGNORE INTO friends(player, friend) VALUES(?, ?)", one, other);
    return true;
}

bool Friends::refuse(int player, int from) {
    store_.run("DELETE FROM friend_requests WHERE player = ? AND sender = ?", player, from);
    return store_.changes() > 0;
}

bool Friends::end(int one, int other) {
    store_.run("DELETE FROM friends WHERE (player = ? AND friend = ?) OR (friend = ? AND player = ?)", one, other, one,
               other);
    return store_.changes() > 0;
}

} // namespace hall

/*
 * Owns the players at the table through Refs and answers who sits where. The lookups by id,
 * position and seat share one linear search and return the first match or null. Server positions
 * become screen seats by their distance from the own position, so the own player has to be added
 * before the others' seats are asked for. Removing a player also takes his view off the screen.
 */
#include "poker/kit/PokerPlayerManager.h"

#include "engine/core/Log.h"
#include "framework/QELVisibleRect.h"
#include "poker/kit/PokerCardManager.h"
#include "session/UserManager.h"
#include "tables/TableParts.h"

#include <algorithm>

PokerPlayerManager* PokerPlayerManager::getInstance() {
    // Created at the first call and never deleted, so the pointer stays valid until the program
    // ends.
    static PokerPlayerManager* const manager = new PokerPlayerManager;
    return manager;
}

void PokerPlayerManager::addPlayer(PokerPlayer* player) { players_.push_back(player); }

// A copy of the list, with plain pointers that keep nobody alive.
std::vector<PokerPlayer*> PokerPlayerManager::getPlayers() const { return {players_.begin(), players_.end()}; }

template <class Matches>
PokerPlayer* PokerPlayerManager::find(Matches matches) const {
    const auto player = std::find_if(players_.begin(), players_.end(), matches);
    return player == players_.end() ? nullptr : player->get();
}

PokerPlayer* PokerPlayerManager::getPlayerById(int userId) const {
    return find([&](const PokerPlayer* player) { return player->id == userId; });
}

PokerPlayer* PokerPlayerManager::getPlayerByPos(int position) const {
    return find([&](const PokerPlayer* player) { return player->position == position; });
}

PokerPlayer* PokerPlayerManager::getPlayerBySeat(PokerSeat seat) const {
    return find([&](const PokerPlayer* player) { return player->seat == seat; });
}

PokerPlayer* PokerPlayerManager::getMine() const { return getPlayerById(UserManager::getInstance()->user.id); }

bool PokerPlayerManager::isMine(const PokerPlayer* player) {
    return player && player->id == UserManager::getInstance()->user.id;
}

PokerSeat PokerPlayerManager::getPlayerSeat(int position) const {
    const PokerPlayer* mine = getMine();
    if (!mine) return SEAT_ME;
    const std::vector<PokerSeat> seats = PokerCardManager::getInstance()->getSeats();
    const int count = int(seats.size());
    const int away = position - mine->position;
    // A position that the table does not have is nobody else's seat.
    if (away <= -count || away >= count) return SEAT_ME;
    // With four seats and the own position 3, position 1 is -2 away, and (-2 + 4) % 4 picks entry
    // 2. An empty seat list has already returned above, so there is no division by zero.
    return seats[std::size_t((away + count) % count)];
}

PokerSeat PokerPlayerManager::getPlayerSeatById(int userId) const {
    const PokerPlayer* player = getPlayerById(userId);
    return player ? player->seat : SEAT_ME;
}

PokerSeat PokerPlayerManager::getPlayerSeatByPosition(int position) const {
    const PokerPlayer* player = getPlayerByPos(position);
    return player ? player->seat : SEAT_ME;
}

std::string PokerPlayerManager::getPlayerSeatNameById(int userId) const {
    // Indexed by the value of PokerSeat, so the order must follow that enum.
    constexpr const char* names[] = {"me", "right", "top", "left"};
    if (const PokerPlayer* player = getPlayerById(userId)) return names[player->seat];
    const auto seat = historySeats_.find(userId);
    return seat == historySeats_.end() ? "" : seat->second;
}

// Right and top are measured from the far edges or the middle of the screen, so they move with its
// size. If growth were 100 and the rise 0, the side seats would stand at 501.
engine::Vec2 PokerPlayerManager::getPlayerPos(PokerSeat seat) {
    const auto [width, height] = qel::QELVisibleRect::getVisibleSize();
    constexpr float edge = 85;
    // The table grows with the screen, and its rim passes the side players higher up.
    const float side = 405 + 0.96f * tables::growth() + tables::riseOfSides();
    switch (seat) {
    case SEAT_ME:
        return {edge, 126};
    case SEAT_RIGHT:
        return {width - edge, side};
    case SEAT_TOP:
        return {width / 2 + 300, height - 210};
    case SEAT_LEFT:
        return {edge, side};
    }
    return {};
}

void PokerPlayerManager::deletePlayer(const PokerPlayer* player) {
    if (player) deletePlayer(player->id);
}

void PokerPlayerManager::deletePlayer(int userId) {
    // For an unknown id the search is for null, which finds nothing, and the call ends without
    // effect.
    const auto player = std::find(players_.begin(), players_.end(), getPlayerById(userId));
    if (player == players_.end()) return;
    engine::log("deletePlayer==%d", userId);
    // The view goes first, since erasing drops the Ref and may destroy the player.
    if ((*player)->view) (*player)->view->removeFromParent();
    players_.erase(player);
}

void PokerPlayerManager::clearLeave() {
    // Walks the copy because deletePlayer erases from players_ itself.
    for (const PokerPlayer* player : getPlayers())
        if (player->left) deletePlayer(player);
}

// historySeats_ is kept, so seat names of those who were here can still be asked for.
void PokerPlayerManager::clear() {
    for (const auto& player : players_)
        if (player->view) player->view->removeFromParent();
    players_.clear();
}

/*
 * Finds a seat for a friend in a full room by taking it from the first member who is neither kept
 * there nor expected back.
 */
#include "hall/RoomPlaces.h"

#include "hall/tables/Deadlines.h"
#include "hall/tables/Places.h"

#include <algorithm>

namespace hall {

std::vector<tables::Returner> returnersTo(Hall& hall, int room) {
    std::vector<tables::Returner> returners;
    for (const int player : hall.rooms.membersOf(room)) {
        const Account* account = hall.accounts.byId(player);
        const std::string way = tables::wayTo({}, {.friendRoom = room});
        const bool wasThere =
            !hall.store.run("SELECT 1 FROM last_places WHERE player = ? AND way = ?", player, way).empty();
        if (!account || !wasThere) continue;
        // Time runs from the member's first sign-in, but not from before the hall opened. With 60
        // seconds allowed and 45 gone, 15 are left; at 0 he is no longer expected.
        const std::time_t since = std::max(hall.openedAt, hall.whereabouts.firstSignIn(player).value_or(0));
        returners.push_back(
            {player, account->name, double(since - hall.now()) + tables::deadlines::ForWhoseHallHasDied});
    }
    return returners;
}

bool takePlace(Hall& hall, int account, int room, int seats) {
    FriendRooms& rooms = hall.rooms;
    if (rooms.join(account, room, seats)) return true;
    const std::vector<tables::Returner> returners = returnersTo(hall, room);
    for (const int member : rooms.unkeptMembers(room)) {
        const bool isExpected = std::ranges::any_of(returners, [member](const tables::Returner& returner) {
            return returner.player == member && returner.time > 0;
        });
        if (isExpected) continue;
        // One place is freed at most, and the second join() decides the answer.
        rooms.giveAway(member, room);
        return rooms.join(account, room, seats);
    }
    return false;
}

} // namespace hall

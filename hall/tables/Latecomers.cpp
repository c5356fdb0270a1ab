/*
 * Works out until when a table waits for more people, and whom it names meanwhile. Returners,
 * invitations and members can each push the moment back, never forward; the times in entered_ and
 * invited_ last from call to call.
 */
#include "hall/tables/Latecomers.h"

#include <algorithm>
#include <limits>

namespace hall::tables {

namespace {

constexpr double ForWhoHasEntered = 25;
constexpr double ForWhoIsInvited = 45; // he may be in the middle of something
// Added to any wait it stays in the endless past, so a returner's entry does not delay the start.
constexpr double LongAgo = -std::numeric_limits<double>::infinity();

} // namespace

Latecomers::Wait Latecomers::expect(Players& players, const Occasion& occasion, double since, double now,
                                    const std::function<bool(std::int64_t player)>& isHere) {
    Wait wait{.until = since};
    const auto waitFor = [&](const std::string& name, double until) {
        if (until <= now) return;
        wait.until = std::max(wait.until, until);
        wait.names += (wait.names.empty() ? "" : "、") + name;
    };
    for (const Returner& returner : players.returners(occasion)) {
        hasPlayed_ = true;
        entered_[returner.player] = LongAgo;
        if (!isHere(returner.player)) waitFor(returner.name, now + returner.time);
    }
    for (const Invitation& invitation : players.invitations(occasion)) {
        // The first sighting of a name is kept: seen at 100 with an age of 10 it counts from 90
        // and ends at 135, even if he is invited again.
        const double time = invited_.try_emplace(invitation.name, now - invitation.age).first->second;
        waitFor(invitation.name, time + ForWhoIsInvited);
    }
    for (const std::int64_t player : players.members(occasion))
        enter(player, now);
    for (const auto& [player, time] : entered_)
        wait.until = std::max(wait.until, time + ForWhoHasEntered);
    wait.until = std::max(wait.until, since + (hasPlayed_ ? Moment : ForWhoHasEntered));
    return wait;
}

} // namespace hall::tables

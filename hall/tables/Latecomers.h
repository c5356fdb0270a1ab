// Friends who may still come to their room, and until when the house leaves them their places.
//
// Whoever was invited needs a while to read of it; whoever enters the room may be followed by others; whose program has
// died with the hall has to start it first. Each of them counts once. When all are there who have come before, the wait
// is over in a moment.
#pragma once

#include "hall/tables/Player.h"

#include <functional>
#include <map>
#include <string>

namespace hall::tables {

// All times are in seconds, by the clock of the table.
class Latecomers {
public:
    static constexpr double Moment = 4;

    struct Wait {
        double until;
        std::string names; // of those who are known to be on their way
    };

    void enter(std::int64_t player, double now) { entered_.try_emplace(player, now); }
    void beginRound() { hasPlayed_ = true; }
    // Somebody has waited at the table since then.
    Wait expect(Players& players, const Occasion& occasion, double since, double now,
                const std::function<bool(std::int64_t player)>& isHere);

private:
    std::map<std::int64_t, double> entered_; // players, when they came for the first time
    std::map<std::string, double> invited_;  // the same of who was asked to come, by name
    bool hasPlayed_ = false;
};

} // namespace hall::tables

// A seat at a table: who plays there, and whose chair it is.
//
// Both are the same person, unless somebody else plays this round in a friend's place: the house, or who has left the
// room since. He takes over from the next deal on.
#pragma once

#include "hall/tables/Player.h"

#include <limits>
#include <optional>
#include <string>
#include <vector>

namespace hall::tables {

constexpr double Never = std::numeric_limits<double>::infinity();

// Times are in seconds, by the clock of the table.
struct Occupant {
    enum class Where {
        Ready, // for cards, or has them
        Reads, // how the last round has ended
        Away,  // nobody knows where
        Gone   // to the lobby, where he was told who waits for him
    };

    Player player;
    bool isPerson = true; // else of the house, which is always ready
    Where where = Where::Ready;
    double since = Never;             // he is away or gone; or he reads although he knows who waits for him
    bool hasHadHisWait = false;       // the others have waited for him in vain, and he has not played since
    bool isUnseen = false;            // the tables of the others show his seat empty
    bool isKeptWaiting = false;       // he has come in the middle of a round, and others still read how it has ended
    std::vector<std::string> heard{}; // why there are no cards yet, and what else is said once before a round
    std::string atTop{};              // words that stay there until his cards come

    bool isThere() const { return isPerson && (where == Where::Ready || where == Where::Reads); } // he hears the table
    bool isWaiting() const { return isPerson && where == Where::Ready; }
    bool isReading() const { return isPerson && where == Where::Reads; }
    bool isAway() const { return where == Where::Away || where == Where::Gone; }
};

enum class Doubling { NotAsked, Asked, Answered };

// What a seat knows of the round that runs.
struct InRound {
    std::int64_t stake = 0; // what is held of his coins
    bool mayDouble = false;
    Doubling doubling = Doubling::NotAsked;
    bool isAutomatic = false; // the house plays for him
    bool isRestored = false;  // came back within this turn
    bool isLate = false;      // the house has answered for him, as his time was up
};

struct Seat : Occupant {
    std::optional<Occupant> owner; // of the chair, while somebody else plays there
    std::optional<InRound> round;  // from the first deal to the settlement, as the round itself

    Occupant& holder() { return owner ? *owner : *this; } // whose chair it is
    const Occupant& holder() const { return owner ? *owner : *this; }
    // Somebody has played there in place of a friend, or for the house alone.
    bool isLent() const { return !isPerson || owner; }
};

} // namespace hall::tables

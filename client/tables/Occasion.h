// What the rounds of a table count for, besides the everyday game: a room that friends have opened, or a match. When
// all of them are played, the evening ends with its ranking.
#pragma once

#include "framework/Owner.h"

#include <cstdint>
#include <functional>
#include <string>

namespace engine {
class Node;
}

namespace tables {

struct Occasion {
    int roomId = 0; // these are below 1 for none
    int matchId = 0;

    explicit operator bool() const { return roomId > 0 || matchId > 0; }
    // As the command "showResult" names it: "426265 friend".
    std::string ranking() const;
    // What a seat costs, and how much each opponent can cost: the line on the front of the table. A room of friends is
    // paid for as a whole, with its first round; elsewhere `fee` is taken.
    std::string ticket(int fee, std::int64_t cap) const;
    // A round has been played. Asks the hall whether the player has another one here: when not, `onOver` runs.
    void countRound(qel::Owner table, std::function<void()> onOver) const;
    // Opens the ranking over the table. When the player has read it, `leave` runs, if the table is still there.
    void showEnd(engine::Node* table, std::function<void()> leave) const;
};

} // namespace tables

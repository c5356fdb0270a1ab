// The turn that is open: a clock and a halo show whose it is, and the buttons beside it what the player can answer. All
// of that is kept in the table's nodes, so this is made wherever it is needed.
#pragma once

#include "engine/ui/Menu.h"

class ClockSprite;

class OpenTurn {
public:
    // `figures` are those of the others.
    OpenTurn(engine::Node& table, engine::Menu& answers, engine::Menu& figures)
        : table_(table)
        , answers_(answers)
        , figures_(figures) {}

    // Somebody else has it. His clock stands beside his seat, which is drawn at this EPosition.
    void waitFor(int position);
    // The player has it. The clock stands so far from the middle of the lower edge.
    static constexpr int BehindCards = 5;
    static constexpr int BeforeCards = 840; // which cover its foot else when they are raised
    void ask(engine::Vec2 place, int seconds, int z);
    // One of his answers, so far beside the clock.
    void offer(engine::MenuItem* answer, float beside, int tag);
    void close();

private:
    ClockSprite* showClock(engine::Vec2 place, int seconds, bool isOwn, int z);

    engine::Node& table_;
    engine::Menu& answers_;
    engine::Menu& figures_;
};

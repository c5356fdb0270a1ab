// How a good regular plays, whatever game of the hall it is. He wins at once when he can, stops who is about to go out,
// keeps the lead when he can run out, leaves it to a partner who is nearer to the end, and keeps his bombs for when
// they decide.
#pragma once

#include "hall/tables/Sight.h"
#include "hall/tables/Split.h"

#include <cstddef>
#include <optional>
#include <vector>

namespace hall::tables {

// What a hand is worth that is good for twice the stake: it wins three times out of four.
constexpr double WORTH_DOUBLING = -2;

class Regular {
public:
    explicit Regular(const Sight& sight)
        : sight_(sight)
        , odds_(sight_)
        , split_(sight_, odds_) {}
    Regular(const Regular&) = delete;

    // The moves by their places in the list, the wisest first.
    std::vector<std::size_t> rank(const std::vector<Move>& moves);
    // The wisest move, or none where it is wiser to pass.
    std::optional<std::size_t> choose(const std::vector<Move>& moves, bool mayPass);
    // What the hand is worth, in leads: below 0 are those that others must bring.
    double worth() { return -split_.of(sight_.hand).cost; }

private:
    double lostLead() const;
    double goesOut(const Move& move) const;
    double helpsOut(const Move& move) const;
    double isExposed(const Counts& hand) const;
    double runsOut(const std::vector<Body>& parts) const;
    double valueOf(const Move& move);
    double valueOfPass();

    const Sight sight_;
    const Odds odds_;
    Split split_;
};

} // namespace hall::tables

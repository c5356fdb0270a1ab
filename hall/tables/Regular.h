// How a good regular plays, whatever game of the hall it is. He wins at once
// when he can, stops who is about to go out, keeps the lead when he can run
// out, leaves it to a partner who is nearer to the end, and keeps his bombs for
// when they decide.
#pragma once

#include "hall/tables/Sight.h"
#include "hall/tables/Split.h"

#include <cstddef>
#include <optional>
#include <vector>

namespace hall::tables {

// How far the bidding is, and what else makes the landlord's life hard.
struct Bidding {
    int taken = 0;         // how often somebody has taken the role
    int wildcards = 0;     // ranks that will be wild: they help two opponents more than one landlord
    bool concedes = false; // a card each time that the role is taken over
    int eagerness = 0;     // as nobody has wanted the last deals
};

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
    // Among equals the landlord wins about every other round. Taking the role from somebody needs a really good hand;
    // of two players each takes it back until it costs too many cards.
    bool wantsRole(const Bidding& bidding);
    // Where three rounds of four are won.
    bool wantsToDouble(bool isLandlord, const Bidding& bidding);

private:
    // In leads: below 0 are those that others must bring.
    double worth() { return -split_.of(sight_.hand).cost; }
    bool hasLastCard() const;
    double lostLead() const;
    double goesOut(const Move& move) const;
    double helpsOut(const Move& move) const;
    double isExposed(const Counts& hand) const;
    bool isHasty(const Move& move) const;
    double runsOut(const std::vector<Body>& parts) const;
    double valueOf(const Move& move);
    double valueOfPass();
    double costOfCovering() const;

    const Sight sight_;
    const Odds odds_;
    Split split_;
};

} // namespace hall::tables

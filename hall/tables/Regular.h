// How a good regular plays, whatever game of the hall it is. At first glance he sees which plays are likely: they win
// at once, keep the lead, stop who is about to go out, leave it to a partner who is nearer to the end. Then he looks
// ahead (hall/tables/Lookahead.h) and takes the one that wins most often.
#pragma once

#include "hall/tables/Sight.h"
#include "hall/tables/Split.h"

#include <cstddef>
#include <optional>
#include <vector>

namespace hall::tables {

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
    // With the landlord's role, and the cards that come with it: is it a good one? Taking it from somebody doubles the
    // stake, and he has a good hand too. Eager ones take it with less.
    bool wantsRole(bool isTaken, int eagerness);
    bool wantsToDouble();

private:
    bool hasLastCard() const;
    double lostLead() const;
    double goesOut(const Move& move) const;
    double helpsOut(const Move& move) const;
    double isExposed(const Counts& hand) const;
    bool isHasty(const Move& move) const;
    double runsOut(const std::vector<Body>& parts) const;
    Counts restOf(const Move& move) const;
    double winsWith(const Move& move);
    double valueOf(const Move& move);
    double valueOfPass();
    double costOfCovering() const;
    double regret(const Move* move, const std::vector<Move>& moves) const;
    std::size_t finish(const std::vector<Move>& moves, std::size_t last);

    const Sight sight_;
    const Odds odds_;
    Split split_;
};

} // namespace hall::tables

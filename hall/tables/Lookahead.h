// Looks ahead: deals the cards that a seat cannot see as they may lie, from what everybody has seen and never from the
// hidden hands, plays the round out many times, and tells how it went.
//
// The same sight brings the same deals, so whoever plays a round again sees the house play as before.
#pragma once

#include "hall/tables/Playout.h"
#include "hall/tables/Sight.h"

#include <cstddef>
#include <random>
#include <vector>

namespace hall::tables {

class Lookahead {
public:
    explicit Lookahead(const Sight& sight);

    struct Choice {
        const Move* move = nullptr; // null for a pass
        double favour = 0;          // what speaks for it at first glance, in rounds won of one
    };
    // The place of the best of them.
    std::size_t best(const std::vector<Choice>& choices);
    // How many rounds of one the seat wins from here, when the landlord is about to lead.
    double chance();

private:
    struct Candidate {
        std::size_t place;
        const Move* move;
        Playout::Hand rest;
        double won; // in all deals so far
    };

    void deal();
    void dealOnce();
    Pack draw(Pack cards, int missing);
    int doubts() const;
    Pack settle(Pack cards) const;
    double playOut(const Candidate& candidate) const;
    double worthOf(const Playout& round, int winner) const;

    const Sight& sight_;
    std::mt19937 random_;
    std::vector<int> hidden_;  // points of cards that may lie anywhere
    std::ptrdiff_t drawn_ = 0; // so many of them have been dealt
    std::uint32_t wild_;       // as in what the seat sees, or as it may turn out
    Playout dealt_;
};

} // namespace hall::tables

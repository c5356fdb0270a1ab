// One hand of a game of the poker family as its rules see it: the cards, the bidding, the doubling, the plays, and what
// is won in the end. It knows no message, no time and no player. Whoever asks for something that is not allowed gets
// the reason, and nothing changes.
#pragma once

#include "hall/poker/Combinations.h"

#include <cstdint>
#include <random>
#include <vector>

namespace hall::poker {

constexpr int NO_SEAT = -1;

// Why something is not allowed; null when it was done.
using Refusal = const char*;

// How the cards lie before anybody has seen them.
struct Deal {
    std::vector<Cards> hands;
    Cards bottom;
    Cards wildcards; // faces
    int first = 0;   // who is asked first, where nobody's cards say so

    static Deal shuffle(const Game& game, std::mt19937& random);
};

class Round {
public:
    enum class Phase { Bidding, Doubling, Playing, Over };

    struct Bid {
        int seat;
        bool yes;
    };
    struct Play {
        int seat;
        Cards cards; // empty for a pass
        Cards shown; // with what its wildcards stand for
        Combination what;
        bool isLead = false;
    };

    // With a landlord in any case, the first who is asked gets the role that nobody wants.
    Round(const Game& game, Deal deal, bool landlordInAnyCase);

    const Game& game;
    // --- What everybody may look at, and only these functions change.
    Phase phase = Phase::Bidding;
    int turn = 0;             // of a bid or a play
    std::vector<Cards> hands; // wildcards first, then the highest
    Cards bottom;             // empty until there is a landlord
    Cards wildcards;          // faces; the same
    int landlord = NO_SEAT;
    int winner = NO_SEAT; // who has ended the hand
    std::vector<Bid> bids;
    std::vector<Play> plays;
    std::vector<bool> doubled;

    // --- What a seat does
    Refusal bid(int seat, bool yes);
    void doubleStake(int seat) { doubled[static_cast<std::size_t>(seat)] = true; }
    void beginPlay(); // the doubling is over
    Refusal play(int seat, const Cards& cards);
    Refusal pass(int seat);

    // --- What follows from it
    int seats() const { return game.seats; }
    int nextSeat(int seat) const { return (seat + 1) % game.seats; }
    bool isPartner(int a, int b) const { return a != b && game.hasLandlord && a != landlord && b != landlord; }
    const Cards& handOf(int seat) const { return hands[static_cast<std::size_t>(seat)]; }
    Rules rules() const { return Rules(game, wildcards); }
    // The play that the seat on turn must beat; null when it leads.
    const Play* toBeat() const;
    bool mayPass() const;
    // The play that still lies before a seat: until its next turn, or the next lead. Null for none.
    const Play* lyingBefore(int seat) const;
    bool isCalled() const; // somebody wants to be the landlord
    int robs() const;      // how often the role was taken over
    int bombs() const;
    int bottomBonus() const;
    int conceded() const;  // cards that the landlord's opponent need not get rid of
    bool isSpring() const; // one side never got to play, or the landlord only once
    bool hasWon(int seat) const;
    // How often a stake counts because of the other side: the landlord plays against each of the others, and either
    // side pays for what the other has doubled.
    int opposingStakes(int seat) const;
    int startMultiple() const { return game.hasLandlord ? 15 : 1; }
    // What everybody's stake is multiplied by.
    std::int64_t multiple() const;
    // What every seat wins or loses; the sum is 0. Nobody pays more than the cap (0 for none), or than he has.
    std::vector<std::int64_t> scores(int base, std::int64_t cap, const std::vector<std::int64_t>& wealth) const;

private:
    void sortHand(int seat);
    void decideLandlord(int seat);
    void layDown(Play play);

    Deal deal_;
    bool landlordInAnyCase_;
};

} // namespace hall::poker

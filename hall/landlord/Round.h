// One round of the landlord game as its rules see it: three hands, the bidding, the doubling, the plays, and what is
// won in the end. It knows no message, no time and no player. Whoever asks for something that is not allowed gets the
// reason, and nothing changes.
#pragma once

#include "landlord/rules/CardUtils.h"

#include <array>
#include <cstdint>
#include <random>
#include <vector>

namespace hall::landlord {

constexpr int SEATS = 3;
constexpr int NO_SEAT = -1;
constexpr bool isSeat(int seat) { return seat >= 0 && seat < SEATS; }
constexpr int nextSeat(int seat) { return (seat + 1) % SEATS; }

using Cards = std::vector<int>; // card codes

// Why something is not allowed; null when it was done.
using Refusal = const char*;

// How the cards lie before anybody has seen them.
struct Deal {
    std::array<Cards, SEATS> hands; // 17 each
    Cards bottom;                   // the landlord's three
    int wildcard = 0;               // a card of the rank that becomes wild; 0 in the normal game

    static Deal shuffle(std::mt19937& random, bool withWildcards);
};

class Round {
public:
    static constexpr int START_MULTIPLE = 15;

    enum class Phase { Bidding, Doubling, Playing, Over };

    struct Bid {
        int seat;
        bool yes;
    };
    struct Play {
        int seat;
        Cards shown;   // empty for a pass
        Cards own;     // the cards that left the hand for it
        SPaiType type; // what it is meant as, and everybody reads it as
    };
    // A play with wildcards that could mean several things, told exactly.
    struct Choice {
        Cards shown;
        Cards own;
        SPaiType type;
    };

    // With a landlord in any case, the first seat gets the role that nobody wants.
    Round(const Deal& deal, bool landlordInAnyCase);

    // --- What everybody may look at, and only these functions change.
    Phase phase = Phase::Bidding;
    int turn = 0; // of a bid or a play
    std::array<Cards, SEATS> hands;
    Cards bottom;
    int wildcard = -1; // -1 while no card is wild
    int landlord = NO_SEAT;
    std::vector<Bid> bids;
    std::vector<Play> plays;
    std::array<int, SEATS> stakes{1, 1, 1}; // what a seat has raised its own stake by, for showing its cards
    std::array<bool, SEATS> doubled{};
    std::vector<Choice> choices; // not empty while the seat on turn has to say what it means

    // --- What a seat does
    Refusal bid(int seat, bool yes);
    Refusal raiseStake(int seat, int factor);
    void doubleStake(int seat) { doubled[seat] = true; }
    void beginPlay(); // the doubling is over
    // The cards of the hand, or one of the choices as it was offered. When the play can mean several things, nothing is
    // played yet and the choices are there.
    Refusal play(int seat, const Cards& cards);
    // The same for somebody who cannot be asked: the cards count as what everybody takes them for.
    Refusal playAsItLies(int seat, const Cards& cards);
    Refusal pass(int seat);

    // --- What follows from it
    bool isLandlord(int seat) const { return seat == landlord; }
    // The play that the seat on turn must beat; null when it leads.
    const Play* toBeat() const;
    bool isCalled() const; // somebody wants to be the landlord
    int robs() const;      // how often the role was taken over
    int bombs() const;     // rockets count too
    int bottomBonus() const;
    bool isSpring() const; // one side never got to play, or the landlord only once
    bool landlordWins() const { return hands[landlord].empty(); }
    // What the whole table's stake is multiplied by.
    std::int64_t multiple() const;

    // What every seat wins or loses; the sum is 0. Between the landlord and a farmer it is the base times the table's
    // multiple times what the two have raised and doubled, up to the cap (0 for none), and nobody loses more than he
    // has.
    std::array<std::int64_t, SEATS> scores(int base, std::int64_t cap,
                                           const std::array<std::int64_t, SEATS>& wealth) const;

private:
    Refusal check(int seat, const Cards& cards) const;
    void decideLandlord(int seat);
    void findChoices(const Cards& cards);
    void layDown(int seat, const Choice& play);

    Deal deal_;
    bool landlordInAnyCase_;
};

} // namespace hall::landlord

// One round of the landlord game as its rules see it: three hands, the bidding, the doubling, the plays, and what is
// won in the end. It knows no message, no time and no player. Whoever asks for something that is not allowed gets the
// reason, and nothing changes.
#pragma once

#include "hall/tables/Round.h"
#include "landlord/rules/CardUtils.h"

#include <array>
#include <random>

namespace hall::landlord {

constexpr int Seats = 3;
constexpr int nextSeat(int seat) { return (seat + 1) % Seats; }

using tables::Cards; // card codes
using tables::NoSeat;
using tables::Refusal;

// How the cards lie before anybody has seen them.
struct Deal {
    std::array<Cards, Seats> hands; // 17 each
    Cards bottom;                   // the landlord's three
    int wildcard = 0;               // a card of the rank that becomes wild; 0 in the normal game

    static Deal shuffle(std::mt19937& random, bool withWildcards);
};

class Round : public tables::Round {
public:
    static constexpr int StartMultiple = 15;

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

    Round(const Deal& deal, bool landlordInAnyCase);

    // --- What everybody may look at, and only these functions change.
    std::array<Cards, Seats> hands;
    Cards bottom;
    int wildcard = 0; // 0 while no card is wild
    std::vector<Play> plays;
    std::array<int, Seats> stakes{1, 1, 1}; // what a seat has raised its own stake by, for showing its cards
    std::vector<Choice> choices;            // not empty while the seat on turn has to say what it means

    // --- What a seat does
    Refusal raiseStake(int seat, int factor);
    // The cards of the hand, or one of the choices as it was offered. When the play can mean several things, nothing is
    // played yet and the choices are there.
    Refusal play(int seat, const Cards& cards);
    Refusal playAsItLies(int seat, const Cards& cards) override;
    Refusal pass(int seat) override;
    void skip() override;

    // --- What follows from it
    bool hasWildcards() const { return deal_.wildcard > 0; } // though nobody knows which before there is a landlord
    int cardsBelow() const { return int(deal_.bottom.size()); }
    bool isLandlord(int seat) const { return seat == landlord; }
    // The play that the seat on turn must beat; null when it leads.
    const Play* toBeat() const;
    bool isLead() const override { return !toBeat(); }
    // The last play was one: there was nothing to beat.
    bool hasJustLed() const;
    std::vector<Cards> hints() const override;
    int bombs() const; // rockets count too
    int bottomBonus() const;
    bool isSpring() const; // one side never got to play, or the landlord only once
    bool landlordWins() const { return hands[landlord].empty(); }
    bool hasWon(int seat) const override { return isLandlord(seat) == landlordWins(); }
    // What the whole table's stake is multiplied by.
    std::int64_t multiple() const;
    // And what one seat is paid by: with all that it and its opponents have raised and doubled. The landlord has two
    // opponents, so his stake counts for both.
    std::int64_t multipleFor(int seat) const;

    // Between the landlord and a farmer it is the base times the table's multiple times what the two have raised and
    // doubled.
    std::vector<std::int64_t> scores(int base, std::int64_t cap,
                                     const std::vector<std::int64_t>& wealth) const override;

private:
    Refusal check(int seat, const Cards& cards) const;
    void giveBottom() override;
    void findChoices(const Cards& cards);
    void layDown(int seat, const Choice& play);

    Deal deal_;
};

} // namespace hall::landlord

// One hand of a game of the poker family as its rules see it: the cards, the bidding, the doubling, the plays, and what
// is won in the end. It knows no message, no time and no player. Whoever asks for something that is not allowed gets
// the reason, and nothing changes.
#pragma once

#include "hall/poker/Combinations.h"
#include "hall/tables/Round.h"

#include <random>

namespace hall::poker {

using tables::NoSeat;
using tables::Refusal;

// How the cards lie before anybody has seen them.
struct Deal {
    std::vector<Cards> hands;
    Cards bottom;
    Cards wildcards; // faces
    int first = 0;   // who is asked first, where nobody's cards say so

    static Deal shuffle(const Game& game, std::mt19937& random);
};

class Round : public tables::Round {
public:
    struct Play {
        int seat;
        Cards cards; // empty for a pass
        Cards shown; // with what its wildcards stand for
        Combination what;
        bool isLead = false;
    };

    Round(const Game& game, Deal deal, bool landlordInAnyCase);

    const Game& game;
    // --- What everybody may look at, and only these functions change.
    std::vector<Cards> hands; // wildcards first, then the highest
    Cards bottom;             // empty until there is a landlord
    Cards wildcards;          // faces; the same
    int winner = NoSeat;      // who has ended the hand
    std::vector<Play> plays;

    // --- What a seat does
    Refusal play(int seat, const Cards& cards);
    Refusal playAsItLies(int seat, const Cards& cards) override { return play(seat, cards); }
    Refusal pass(int seat) override;
    void skip() override { layDown({turn, {}, {}, {}}); }

    // --- What follows from it
    bool isPartner(int a, int b) const { return a != b && game.hasLandlord && a != landlord && b != landlord; }
    const Cards& handOf(int seat) const { return hands[std::size_t(seat)]; }
    Rules rules() const { return Rules(game, wildcards); }
    // The play that the seat on turn must beat; null when it leads.
    const Play* toBeat() const;
    bool isLead() const override { return !toBeat(); }
    std::vector<Cards> hints() const override;
    bool mayPass() const;
    // The play that still lies before a seat: until its next turn, or the next lead. Null for none.
    const Play* lyingBefore(int seat) const;
    int bombs() const;
    int bottomBonus() const;
    int conceded() const;           // cards that the landlord's opponent need not get rid of
    bool isSpring() const;          // one side never got to play, or the landlord only once
    bool isDoubled(int seat) const; // what he pays or is paid, for that reason
    bool landlordWins() const { return game.hasLandlord && winner == landlord; }
    bool hasWon(int seat) const override;
    // How often a stake counts because of the other side: the landlord plays against each of the others, and either
    // side pays for what the other has doubled.
    int opposingStakes(int seat) const;
    int startMultiple() const { return game.hasLandlord ? 15 : 1; }
    // What everybody's stake is multiplied by.
    std::int64_t multiple() const;
    std::vector<std::int64_t> scores(int base, std::int64_t cap,
                                     const std::vector<std::int64_t>& wealth) const override;

private:
    void sortHand(int seat);
    void giveBottom() override;
    void layDown(Play play);

    Deal deal_;
};

} // namespace hall::poker

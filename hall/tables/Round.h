// What the rounds of all games have in common: who wants the landlord's role, who doubles, whose turn it is, and how
// the coins are shared out. A game derives its own round and adds the cards.
//
// It knows no message, no time and no player. Whoever asks for something that is not allowed gets the reason, and
// nothing changes.
#pragma once

#include <cstdint>
#include <vector>

namespace hall::tables {

constexpr int NoSeat = -1;

using Cards = std::vector<int>;

// Why something is not allowed; null when it was done.
using Refusal = const char*;

// Lays a play as one reads it: the largest groups first, then the highest cards. `own` are the cards behind what is
// shown, wildcards among them.
void sortByGroups(Cards& shown, Cards& own, int (*pointOf)(int card));

class Round {
public:
    enum class Phase { Bidding, Doubling, Playing, Over };

    struct Bid {
        int seat;
        bool yes;
    };

    // With a landlord in any case, the first who is asked gets the role that nobody wants.
    Round(int seats, int first, bool landlordInAnyCase);
    virtual ~Round() = default;

    // --- What everybody may look at, and only these functions change.
    Phase phase = Phase::Bidding;
    int turn = 0; // of a bid or a play
    int landlord = NoSeat;
    std::vector<Bid> bids;
    std::vector<bool> doubled;
    bool isAmongFriends = false; // nobody wins more than he has himself, as his friends could win no more from him

    // --- What a seat does
    Refusal bid(int seat, bool yes);
    void doubleStake(int seat) { doubled[std::size_t(seat)] = true; }
    void beginPlay() { phase = Phase::Playing; } // the doubling is over
    virtual Refusal pass(int seat) = 0;
    // As pass(), whatever the rules say: for a seat that must act and knows nothing better.
    virtual void skip() = 0;
    // A play of somebody who cannot be asked what he means: the cards count as what everybody takes them for.
    virtual Refusal playAsItLies(int seat, const Cards& cards) = 0;

    // --- What follows from it
    int seats() const { return int(doubled.size()); }
    int nextSeat(int seat) const { return (seat + 1) % seats(); }
    bool isCalled() const;           // somebody wants to be the landlord
    int robs() const;                // how often the role was taken over
    virtual bool isLead() const = 0; // there is no play that the seat on turn must beat
    // What the seat on turn can lay down, the mildest first. Empty when it can only pass.
    virtual std::vector<Cards> hints() const = 0;
    virtual bool hasWon(int seat) const = 0;
    // What every seat wins or loses; the sum is 0. Nobody loses more to another one than the cap (0 for none), nor more
    // than he has.
    virtual std::vector<std::int64_t> scores(int base, std::int64_t cap,
                                             const std::vector<std::int64_t>& wealth) const = 0;

protected:
    // Somebody is the landlord: the cards that are his go to his hand.
    virtual void giveBottom() = 0;

    // One seat plays against all others, and wins or loses so much with each. Who cannot pay all gives each his part.
    // Among friends, so does who could not have paid what he has won: the rest stays with those who would have paid it.
    std::vector<std::int64_t> shareOut(std::vector<std::int64_t> amounts, int alone, bool aloneWins,
                                       const std::vector<std::int64_t>& wealth) const;

    int mostRobs_ = 0; // of two players who both want the role; 0 when everybody is asked once

private:
    void decideLandlord(int seat);

    int first_;
    bool landlordInAnyCase_;
};

} // namespace hall::tables

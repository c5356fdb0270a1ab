// The round's data, without any table around them.
#include "landlord/table/Round.h"

#include <gtest/gtest.h>

#include <limits>

// Checks the arithmetic and bookkeeping of a round by calling Round directly and reading its
// fields back, with no window and no hall. Each test works on fresh rounds, so none depends on
// another.
TEST(Round, SeatsAreSeenFromTheOwnOne) {
    Round round;
    round.m_iPosition = 2;
    EXPECT_EQ(round.caclPosition(0), POS_RIGHT);
    EXPECT_EQ(round.caclPosition(1), POS_LEFT);
    EXPECT_EQ(round.caclPosition(2), POS_SELF);
    EXPECT_EQ(Round::caclNextPosition(2), 0);
    EXPECT_EQ(Round::caclNextPosition(3), 0);
    EXPECT_EQ(Round::caclPrevPosition(-1), 0);
}

// Rank decides and not the code: 16, 3 and 29 are the same card in different suits, 13 apart, and
// stay as they were dealt.
TEST(Round, ADealLiesHighestFirstAndEqualCardsKeepTheirOrder) {
    Round round;
    round.takeDeal({16, 3, 1, 15, 54, 29});
    EXPECT_EQ((std::vector<int>(round.m_arrCards.begin(), round.m_arrCards.begin() + 6)),
              (std::vector<int>{54, 15, 1, 16, 3, 29}));
}

// An empty play is a pass. With the own seat at 0, seat 2 is asked first, then seat 1, and if both
// have passed he leads.
TEST(Round, TheOwnSeatMustBeatThePlayBeforeItAndElseTheOneBeforeThat) {
    Round round;
    round.keepPlay(1, {{5}});
    EXPECT_EQ(round.toBeat().cards, std::vector<int>{5});
    round.keepPlay(2, {{7}});
    EXPECT_EQ(round.toBeat().cards, std::vector<int>{7});
    round.keepPlay(2, {});
    EXPECT_EQ(round.toBeat().cards, std::vector<int>{5});
    round.keepPlay(0, {{9}}); // the own play is never one to beat
    round.keepPlay(1, {});
    EXPECT_TRUE(round.isLead());
}

// The fifth card of rank 5 finds its counter at index 4 already at zero. Only 54 lowers index 14.
TEST(Round, TheCounterIgnoresWhatIsNoCardAndStopsAtZero) {
    Round round;
    round.takeDeal({});
    round.countPlayed({5, 18, 31, 44, 5, 0, -13, 99, 54});
    EXPECT_EQ(round.m_arrCardCounter[4], 0);
    EXPECT_EQ(round.m_arrCardCounter[14], 0);
    EXPECT_EQ(round.m_arrCardCounter[13], 1);
    EXPECT_EQ(round.m_arrCardCounter[12], 4);
}

TEST(Round, TheMultipleNeverRunsOver) {
    Round round;
    // Forty doublings make a factor of 2^40, far beyond an int.
    for (int bomb = 0; bomb < 40; ++bomb)
        round.raiseBet(2, "public_zd");
    EXPECT_EQ(round.m_iBet, std::numeric_limits<int>::max());
}

TEST(Round, AStakeCountsForWhoeverPlaysAgainstIt) {
    // As landlord he plays against both others, so 5 and 2 add up to 7. Otherwise only the
    // landlord's stake counts, and that of seat 2 changes nothing.
    const struct {
        int landlord;
        std::array<int, 3> stakes; // the own seat is 0, which counts for itself elsewhere
        int factor;
    } cases[] = {{0, {1, 1, 1}, 2}, {0, {1, 2, 1}, 3}, {0, {1, 5, 2}, 7},
                 {1, {1, 1, 1}, 1}, {1, {1, 2, 1}, 2}, {1, {1, 1, 2}, 1}};
    for (const auto& test : cases) {
        Round round;
        round.startBet(1);
        round.countOpposingStakes();
        EXPECT_EQ(round.m_iBet, 15) << "there is no landlord yet";
        round.m_iDizhuPosition = test.landlord;
        for (int seat : {1, 2})
            round.raiseStake(seat, test.stakes[std::size_t(seat)]);
        EXPECT_EQ(round.m_iBet, 15 * test.factor);
        EXPECT_EQ(round.m_mapBetDetail["self_dz"], test.factor);
    }
}

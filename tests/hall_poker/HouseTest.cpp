// The house plays against itself, at every table of the hall.
#include "bench/HouseRounds.h"
#include "support/Games.h"

#include <gtest/gtest.h>

namespace {

// The limits grow with the number of rounds, in whole numbers: 150 rounds want more than 30 for
// lastCards and allow 3 for letThrough, and 3 for the last three counts together.
template <class Family>
void play(const Family& family, int rounds) {
    house::Evening<Family> evening(family, 5);
    for (int i = 0; i < rounds; ++i) {
        evening.playRound();
        evening.tryHints();
    }
    const house::Verdict& verdict = evening.verdict;
    EXPECT_GT(verdict.winsAtOnce, 0);
    EXPECT_EQ(verdict.missedWins, 0);
    EXPECT_EQ(verdict.refused, 0);
    EXPECT_EQ(verdict.notHinted, 0);
    EXPECT_GT(verdict.lastCards, rounds / 5);
    EXPECT_LE(verdict.letThrough, rounds / 50);
    EXPECT_LE(verdict.keptBombs + verdict.neverPlayed + verdict.keptLeads, rounds / 50);
}

class HouseGame : public testing::TestWithParam<int> {};

TEST_P(HouseGame, IsWonWhenItCanBeLetsNobodyOutAndTakesWhatIsOffered) {
    constexpr int Rounds = 150;
    // A type that findGame() does not know is no poker game and goes to the landlord family.
    if (const hall::poker::Game* game = hall::poker::findGame(GetParam()))
        play(house::Poker{*game}, Rounds);
    else
        play(house::Landlord{GetParam() == hall::landlord::WildcardGame}, Rounds);
}

INSTANTIATE_TEST_SUITE_P(House, HouseGame, testing::ValuesIn(cardGames()),
                         [](const auto& info) { return "Game" + std::to_string(info.param); });

// With eights and threes wild, two threes are no pair of eights.
TEST(HouseTest, OffersAPairOfWildcardsAsWhatItIs) {
    using namespace hall::poker;
    const Rules rules(*findGame(23), {8, 3});
    const Combination fives{Kind::Pair, 5};
    // The same cards in two orders, so that the hints do not hang on which wildcard comes first.
    for (const Cards& hand : {Cards{8, 3, 16}, Cards{3, 16, 8}}) {
        const std::vector<Cards> hints = rules.hints(hand, &fives);
        EXPECT_FALSE(hints.empty());
        for (const Cards& hint : hints)
            EXPECT_TRUE(rules.read(hint, &fives).play.beats(fives)) << testing::PrintToString(hint);
    }
}

// Two wildcards in a row, raised in any order.
TEST(HouseTest, LaysWildcardsWhereTheyBelong) {
    using namespace hall::poker;
    std::mt19937 random(7);
    Round round(*findGame(23), Deal::shuffle(*findGame(23), random), true);
    round.wildcards = {9, 10};
    // Put straight into the middle of play. The 11 stays behind, so that the six cards do not
    // empty the hand.
    round.phase = Round::Phase::Playing;
    round.turn = 0;
    round.hands[0] = {3, 4, 5, 9, 10, 8, 11};
    // No complaint means that the play was taken.
    ASSERT_EQ(round.play(0, {9, 3, 4, 5, 10, 8}), nullptr);
    std::vector<int> points;
    std::ranges::transform(round.plays.back().shown, std::back_inserter(points), pointOf);
    // The 8, 5, 4 and 3 stand for themselves, which leaves 7 and 6 to the wildcards 9 and 10.
    EXPECT_EQ(points, (std::vector{8, 7, 6, 5, 4, 3}));
}

} // namespace

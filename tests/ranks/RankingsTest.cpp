// What playing brings besides coins: a place in the rankings, and a level.
#include "hall/Routes.h"

#include <gmock/gmock.h>

#include <algorithm>

using hall::Rankings;

namespace {

// Books rounds straight into a hall, without screens, and reads back rankings and levels. The hall
// takes its time from the fixture's clock, so a test reaches the next day by moving that forward.
struct RankingsTest : testing::Test {
    RankingsTest() {
        // Reads the member at each call, so a later change counts at once. Both accounts exist
        // before this body runs.
        hall.now = [this] { return now; };
    }
    std::int64_t wonBy(int player, int days) {
        // Both ends count: 1 day is today alone, 7 are today and the six before. Whoever is
        // missing has won 0.
        for (const Rankings::Winner& winner : hall.rankings.best(today(hall) - days + 1, today(hall)))
            if (winner.player == player) return winner.won;
        return 0;
    }
    // With coins enough for a bad evening.
    int create(const char* name) {
        hall::Account& account = hall.accounts.create(name, name);
        account.score = 1'000'000;
        return account.id;
    }
    hall::Hall hall;
    std::time_t now = 1'800'000'000;
    // Must stand below the hall, since members are initialised in the order they are declared.
    const int player = create("a");
    const int other = create("b");
};

} // namespace

TEST_F(RankingsTest, FollowTheScoresOfTheTables) {
    const auto evening = hall.rankings.best(today(hall), today(hall));
    EXPECT_GT(evening.size(), 5u) << "the house has played";
    // The player nets 500,000 - 100,000 = 400,000; the other ends at -400,000 and drops out.
    for (const std::int64_t score : {500'000, -100'000}) {
        bookRound(hall, player, score, score > 0, false);
        bookRound(hall, other, -score, score < 0, false);
    }
    EXPECT_EQ(hall.rankings.best(today(hall), today(hall)).at(0).player, player);
    EXPECT_EQ(wonBy(player, 1), 400'000);
    EXPECT_EQ(wonBy(other, 1), 0) << "a loser is in no ranking";

    now += 24 * 3600;
    bookRound(hall, player, 1000, true, false);
    EXPECT_EQ(wonBy(player, 1), 1000);
    EXPECT_EQ(wonBy(player, Rankings::DaysOfAWeek), 401'000);
    EXPECT_TRUE(std::ranges::is_sorted(hall.rankings.best(Rankings::AllTime, today(hall)), std::greater(),
                                       &Rankings::Winner::won));
}

TEST_F(RankingsTest, PlayersRiseByPlayingAndNeverFall) {
    bookRound(hall, player, 10, true, false);
    EXPECT_EQ(hall.accounts.byId(player)->level, 1);
    bookRound(hall, player, 10, true, false);
    EXPECT_EQ(hall.accounts.byId(player)->level, 2);
    EXPECT_EQ(hall.accounts.byId(player)->levelName, "长工");
    // Far above what three rounds earn, so a level simply recomputed would fall.
    hall.accounts.byId(player)->level = 7;
    bookRound(hall, player, 10, true, false);
    EXPECT_EQ(hall.accounts.byId(player)->level, 7);
}

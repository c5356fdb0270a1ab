/*
 * Keeps one sum of winnings for each day and account, and adds up these sums for a ranking.
 * Results of rounds come in through count(); best() first fills in the days on which the house has
 * not played yet, then reads. So the house needs no timer, but its results appear only once
 * somebody asks for a ranking.
 */
#include "hall/Rankings.h"

#include "hall/HousePlayers.h"

#include <random>

namespace hall {

namespace {

constexpr int LongestList = 100;

void add(Store& store, int player, std::int64_t score, int day) {
    // A second result on the same day is added to the first: 300 and then -100 leave 200.
    store.run("INSERT INTO winnings VALUES(?, ?, ?) ON CONFLICT DO UPDATE SET score = score + excluded.score", day,
              player, score);
}

} // namespace

void Rankings::count(int player, std::int64_t score, int day) { add(store_, player, score, day); }

// Whatever they have won on the days of this week while nobody looked.
void Rankings::letHousePlay(int today) {
    const int first = housePlayers().front().id;
    for (int day = today - DaysOfAWeek + 1; day <= today; ++day) {
        // The first house player stands for all of them, so there must be at least one. Once he
        // has a row, the day is not drawn again.
        if (!store_.run("SELECT 1 FROM winnings WHERE day = ? AND account = ?", day, first).empty()) continue;
        // Seeded with the day, so each day has its own luck.
        std::mt19937 luck{unsigned(day)};
        for (const HousePlayer& player : housePlayers()) {
            const int best = 1000 * player.level; // a newcomer's good evening beats half of them
            // Level 3 draws from 300 to 3000, and dividing and multiplying by 10 cuts the last
            // digit: 1234 becomes 1230.
            add(store_, player.id, std::uniform_int_distribution(best / 10, best)(luck) / 10 * 10, day);
        }
    }
}

std::vector<Rankings::Winner> Rankings::best(int firstDay, int today) {
    letHousePlay(today);
    std::vector<Winner> winners;
    // Whoever has lost as much as he won, or more, is left out; equal sums are ordered by account.
    for (const Row& row : store_.run("SELECT account, SUM(score) AS won FROM winnings WHERE day >= ? "
                                     "GROUP BY account HAVING won > 0 ORDER BY won DESC, account LIMIT ?",
                                     firstDay, LongestList))
        winners.push_back({int(row.number(0)), row.number(1)});
    return winners;
}

} // namespace hall

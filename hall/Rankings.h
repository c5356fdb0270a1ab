// Who has won how much, day by day. The rankings of a day, of a week and of all time are sums of it.
//
// The opponents of the house play every day as well, so that a ranking is never empty.
#pragma once

#include "hall/Store.h"

#include <cstdint>
#include <vector>

namespace hall {

class Rankings {
public:
    static constexpr int DaysOfAWeek = 7;
    static constexpr int AllTime = 0; // as a first day

    explicit Rankings(Store& store)
        : store_(store) {}

    // What a round has brought to a player, or cost him.
    void count(int player, std::int64_t score, int day);

    struct Winner {
        int player = 0;
        std::int64_t won = 0;
    };
    // Those who have won the most since that day, the best one first.
    std::vector<Winner> best(int firstDay, int today);

private:
    void letHousePlay(int today);

    Store& store_;
};

} // namespace hall

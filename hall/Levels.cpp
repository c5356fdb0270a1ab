/*
 * Turns rounds into points and points into a level from 1 to 11.
 */
#include "hall/Levels.h"

#include <algorithm>

namespace hall {

namespace {

struct Level {
    const char* name;
    int points;
};

constexpr Level levels[HighestLevel] = {
    {"短工", 0},   {"长工", 5},    {"佃户", 20},   {"贫农", 60},   {"渔夫", 150},     {"猎人", 400},
    {"中农", 900}, {"富农", 1800}, {"掌柜", 3500}, {"商人", 6500}, {"大财主", 12000},
};

} // namespace

int levelAfter(int roundsPlayed, int roundsWon) {
    const int points = roundsPlayed + 2 * roundsWon;
    // The first level needs 0 points, so the count is the level itself: 10 rounds with 4 won make
    // 18 points, level 2.
    return int(std::ranges::count_if(levels, [points](const Level& level) { return level.points <= points; }));
}

const char* levelName(int level) { return levels[std::clamp(level, 1, HighestLevel) - 1].name; }

} // namespace hall

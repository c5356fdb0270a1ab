// The levels that players rise by playing: each round counts, a won one three times.
#pragma once

namespace hall {

constexpr int HighestLevel = 11;

int levelAfter(int roundsPlayed, int roundsWon);
const char* levelName(int level);

} // namespace hall

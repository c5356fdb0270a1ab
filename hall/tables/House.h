// The opponents of the house, who take the seats for which nobody comes.
#pragma once

#include "hall/tables/Player.h"

#include <random>
#include <vector>

namespace hall::tables {

// One who is not there yet, with coins enough for the zone. Who was invited comes first.
Player findOpponent(const Zone& zone, const std::vector<Player>& present, const std::vector<int>& invited,
                    std::mt19937& random);

} // namespace hall::tables

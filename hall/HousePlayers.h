// The opponents of the house, who sit in at the tables where nobody else comes.
#pragma once

#include <span>

namespace hall {

struct HousePlayer {
    int id; // far from those of the accounts
    const char* name;
    int gender; // 1 female
    int level;

    // His rounds, as his card tells them everywhere.
    int played() const { return 200 * level + id % 100; }
    int won() const { return played() * 2 / 5; }
    int run() const { return id % 4; }
};

std::span<const HousePlayer> housePlayers();
bool isOfHouse(int player); // else he is a person, or customerService()
// Who answers for the hall itself. She sits at no table.
const HousePlayer& customerService();

} // namespace hall

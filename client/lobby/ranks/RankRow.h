// A player's row in a ranking: his place, with a medal for the first three, and who he is. A tap opens his card; a
// button asks him to be a friend. The rankings of the hall and the results of matches share it.
#pragma once

#include "framework/QELController.h"

#include <cstdint>
#include <string>

struct RankedPlayer {
    int place = 1;
    int id = 0;
    std::string name;
    std::string avatar;
    int gender = 0;
    int level = 0;
    std::string levelName;
    std::int64_t score = 0;
    bool isFriend = false; // as far as the hall says so
};

// The row belongs to the screen.
void fillRankRow(qel::QELReader* row, const RankedPlayer& player, qel::QELController* screen);

// The card of a player who stands in a list. He can be asked to be a friend there, but not be blocked.
void openCardFromList(int player, engine::Node* parent);

// The places in a room of friends, which there may be more of than seats: they take turns.
//
// A member keeps his place as long as he is at the table, as the others wait for him there, or as he is on his way.
// After that it is his until another friend wants it. He gets one again whenever there is one.
#pragma once

#include "hall/Hall.h"
#include "hall/tables/Player.h"

#include <vector>

namespace hall {

// Who was at the table as the hall died. Who has got up by himself is not among them.
std::vector<tables::Returner> returnersTo(Hall& hall, int room);

// False when all places are taken and kept.
bool takePlace(Hall& hall, int account, int room, int seats);

} // namespace hall

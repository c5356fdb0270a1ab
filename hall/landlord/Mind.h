// How an opponent thinks at a landlord table, and whoever plays for a player who is away: as every regular of the hall
// does (hall/tables/Regular.h), with one of the hints that players get.
#pragma once

#include "hall/landlord/Round.h"

namespace hall::landlord {

// Does this seat want to be the landlord? Eager ones take the role with less.
bool wantsRole(const Round& round, int seat, int eagerness);
bool wantsToDouble(const Round& round, int seat);

// What the seat on turn plays; empty for a pass.
Cards choosePlay(const Round& round, int seat);

} // namespace hall::landlord

// How an opponent of the house thinks at a poker table, and whoever plays for a player who is away: as every regular of
// the hall does (hall/tables/Regular.h), with one of the hints that players get.
#pragma once

#include "hall/poker/Round.h"

namespace hall::poker {

// Does this seat want to be the landlord? Eager ones take the role with less.
bool wantsRole(const Round& round, int seat, int eagerness);
bool wantsToDouble(const Round& round, int seat);

// All that the seat may lead, the wisest first.
std::vector<Cards> rankLeads(const Round& round, int seat);
// What the seat on turn plays; empty for a pass.
Cards choosePlay(const Round& round, int seat);

} // namespace hall::poker

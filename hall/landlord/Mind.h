// How an opponent thinks, and whoever plays for a player who is away. It looks at its own hand, at what lies open on
// the table and at how many cards the others hold, never at their cards.
//
// It plays with a little sense: it wants the role with a strong hand, gets rid of its low cards first, leaves the trick
// to its partner, and keeps bombs for when they matter.
#pragma once

#include "hall/landlord/Round.h"

namespace hall::landlord {

// Does this seat want to be the landlord? Eager ones take the role with less.
bool wantsRole(const Round& round, int seat, int eagerness);
bool wantsToDouble(const Round& round, int seat);

// What the seat on turn plays; empty for a pass.
Cards choosePlay(const Round& round, int seat);

} // namespace hall::landlord

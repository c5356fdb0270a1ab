// The clock of the poker tables is that of all card tables.
#pragma once

#include "tables/ClockSprite.h"

using PokerClockSprite = ClockSprite;
using PokerClockShake = ShakeAction;

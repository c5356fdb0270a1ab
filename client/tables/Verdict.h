// How a round has ended for the player himself. It comes down over the table, and what he has won or lost stands below
// it.
#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"

#include <cstdint>

namespace tables {

// Comes with its tune. The ribbon is the frame that says it in words. Where somebody sits at the top his cards lie open
// there: it is smaller, and hangs lower.
engine::Sprite* verdict(bool hasWon, const std::string& ribbon, bool isSkyFree = true);
// Where the picture comes to rest, and how large. A medal may take its place.
engine::Vec2 verdictPlace(bool isSkyFree);
constexpr float verdictScale(bool isSkyFree) { return isSkyFree ? 0.85f : 0.54f; }
// How far its ribbon reaches from the middle; that of the landlord tables is longer.
constexpr float halfVerdict(bool isSkyFree, float ribbon = 400) { return ribbon / 2 * verdictScale(isSkyFree); }

// The largest number of all, above the buttons that may stand there.
engine::Label* verdictAmount(std::int64_t change, bool isSkyFree = true);

} // namespace tables

// How a round has ended for the player himself. It comes down over the table, and what he has won or lost stands below
// it.
//
// All tables tell the end in steps: first one sees the verdict and the cards, then the names of those who pay and are
// paid, then all amounts together, and what everybody has now.
#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"

#include <cstdint>

namespace engine {
class FiniteAction;
}

namespace tables {

enum class Outcome { Lost, Even, Won }; // even: who has lost, and pays nothing for it
constexpr Outcome outcomeOf(std::int64_t change) {
    return change > 0 ? Outcome::Won : change < 0 ? Outcome::Lost : Outcome::Even;
}

// Seconds from the end of the round.
constexpr float UntilNames = 1.2f;
constexpr float UntilAmounts = 1.9f;
// At the end of a round: how long from now until a medal may follow the amounts.
float secondsUntilMedal();
// Brings an amount into view where it stands, when its time has come.
engine::FiniteAction* showInItsTurn(engine::Label* amount);

// Comes with its tune, after what the last play has sent across the table. The ribbon is the frame that says it in
// words. Where cards lie below it, it has less room and is smaller.
engine::Sprite* verdict(Outcome outcome, const std::string& ribbon, bool hasRoom = true);
// Where the picture comes to rest, and how large. A medal may take its place.
engine::Vec2 verdictPlace(bool hasRoom);
constexpr float verdictScale(bool hasRoom) { return hasRoom ? 0.85f : 0.66f; }
// Half the width of the verdict's ribbon: cards lie beside it. The ribbons of the landlord tables are longer.
constexpr float halfVerdict(float ribbon = 400) { return ribbon / 2 * verdictScale(true); }

// The largest number of all, above the buttons that may stand there.
engine::Label* verdictAmount(std::int64_t change);

} // namespace tables

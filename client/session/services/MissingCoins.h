// For whoever has too few coins for what he wants: how many he lacks and where there are some for nothing right now.
// Only then comes the shop.
//
// `needed` is what it takes, 0 when nobody has said it.
#pragma once

#include "framework/Owner.h"

#include <cstdint>
#include <functional>
#include <string>

namespace service {

struct Reply;

// Says so in a dialog that leads to the free ones or to the shop.
void tellMissingCoins(std::int64_t needed);
// The words alone, for a popup of one's own.
void describeMissingCoins(std::int64_t needed, std::function<void(const std::string& words)> tell, qel::Owner owner);

// Opens the screen where there are some for nothing.
void showFreeCoins();

// The codes by which the hall refuses a match or a room.
enum Refusal { ScoreTooLow = 1, ItemsMissing = 2 };
// Says what is missing, or what else the hall has against it.
void explainRefusal(const Reply& refusal);

} // namespace service

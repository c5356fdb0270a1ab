// For whoever has too few coins for what he wants: how many he lacks and where there are some for nothing right now.
// Only then comes the shop. Only a hall that knows wishes (see ServiceCall.h) is asked where; in any other, the shop is
// all there is.
//
// `needed` is what it takes, 0 when nobody has said it.
#pragma once

#include "framework/Owner.h"

#include <cstdint>
#include <functional>
#include <string>

namespace service {

struct Reply;

// Says so in a dialog that leads to the free ones or to the shop. Where the hall knows of no free ones it does what is
// to be done `otherwise`: unless told, it offers the shop.
void tellMissingCoins(std::int64_t needed, const std::function<void()>& otherwise = {});
// A tip with a text of the resource "main", which leads to the shop.
void offerShop(const char* text);
// The words alone, for a popup of one's own, if the hall has any.
void describeMissingCoins(std::int64_t needed, std::function<void(const std::string& words)> tell, qel::Owner owner);

// Opens the screen where there are some for nothing, or the shop.
void showFreeCoins();

// The codes by which the hall refuses a match or a room.
enum Refusal { ScoreTooLow = 1, ItemsMissing = 2 };
// Says what is missing, or what else the hall has against it.
void explainRefusal(const Reply& refusal);

} // namespace service

// For whoever has too few coins for what he wants: says how many are missing and where there are some for nothing right
// now, and leads there or to the shop.
#pragma once

#include <cstdint>

namespace ui {

void tellMissingCoins(std::int64_t needed);

} // namespace ui

// Ads of the phone's own network, which stand as rows in a list. The phone is asked for some and brings them later.
#pragma once

#include "framework/Owner.h"

#include <functional>
#include <string>
#include <vector>

namespace ui {

struct NativeAd {
    std::string title;
    std::string icon;
};

// Hears what the phone brings, as long as the owner is on screen. Call it before asking.
void hearNativeAds(qel::Owner owner, std::function<void(const std::vector<NativeAd>& ads)> onAds);
void askForNativeAds(int count);
// By its place in what was brought.
void clickNativeAd(std::size_t place);

} // namespace ui

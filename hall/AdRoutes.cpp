// The ads between the screens.
#include "hall/Routes.h"

#include "wire/ad2.h"

namespace hall {

namespace {

Reply ad(Call&) { return reply({{ad2::Code, 0}, {ad2::Message, ""}}); }

// The hall has none of its own to show when a game has ended.
Reply gameOverAd(Call&) { return reply(boost::json::object()); }

constexpr Route routes[] = {
    {"GET", "/rest/ad2/item", {ad2::Place}, true, gameOverAd},
    {"POST", "/rest/ad2/click", {ad2::Ad, ad2::Address, ad2::Device}, true, ad},
    {"GET", "/rest/ad2/item/{id}/action", {}, true, ad},
};

} // namespace

std::span<const Route> adRoutes() { return routes; }

} // namespace hall

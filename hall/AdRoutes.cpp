// The ads between the screens.
#include "hall/Routes.h"

namespace hall {

namespace {

Reply ad(Call&) { return reply({{"f", 0}, {"g", ""}}); }

// The hall has none of its own to show when a game has ended.
Reply gameOverAd(Call&) { return reply(boost::json::object()); }

constexpr Route routes[] = {
    {"GET", "/rest/ad2/item", "a", true, gameOverAd},
    {"POST", "/rest/ad2/click", "b c d", true, ad},
    {"GET", "/rest/ad2/item/{id}/action", "", true, ad},
};

} // namespace

std::span<const Route> adRoutes() { return routes; }

} // namespace hall

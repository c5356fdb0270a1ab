// The ads between the screens.
#include "hall/Routes.h"

namespace hall {

namespace {

Reply ad(Call&) { return reply({{"f", 0}, {"g", ""}}); }

constexpr Route routes[] = {
    {"POST", "/rest/ad2/click", "b c d", true, ad},
    {"GET", "/rest/ad2/item/{id}/action", "", true, ad},
};

} // namespace

std::span<const Route> adRoutes() { return routes; }

} // namespace hall

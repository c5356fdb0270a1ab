// What is played: the game data and the zones.
#include "hall/Routes.h"

namespace hall {

namespace json = boost::json;

namespace {

// Who has the membership for it sees twice the gifts, and gets them.
Reply gameData(Call& call) {
    json::object data = call.hall.world.gameData();
    for (json::value& notice : data.at("C").as_array()) // a page of the hall's own
        if (json::value* argument = notice.as_object().if_contains("q");
            argument && argument->as_string().starts_with("/mobile/"))
            *argument = call.hall.address + std::string(argument->as_string());
    data["M"] = giftDay(call.hall, *call.account);
    if (call.hall.memberships.has(call.account->id, Memberships::Vip))
        for (json::value& gift : data.at("B").as_array())
            gift.at("Z") = 2 * gift.at("Z").as_int64();
    return reply(data);
}

Reply zones(Call& call) { return reply(call.hall.world.zonesOf(call.request.number("40"))); }

constexpr Route routes[] = {
    {"GET", "/rest/game2/data", "", true, gameData},
    {"GET", "/rest/game2/dailydata", "", true, gameData},
    {"GET", "/rest/game2/zones", "40", true, zones},
};

} // namespace

std::span<const Route> gameRoutes() { return routes; }

} // namespace hall

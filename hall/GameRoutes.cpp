// What is played: the game data and the zones.
#include "hall/Routes.h"
#include "wire/game2.h"

namespace hall {

namespace json = boost::json;

namespace {

// Who has the membership for it sees twice the gifts, and gets them.
Reply gameData(Call& call) {
    json::object data = call.hall.world.gameData();
    for (json::value& notice : data.at(game2::data::Notices).as_array()) // a page of the hall's own
        if (json::value* argument = notice.as_object().if_contains(game2::notice::Argument);
            argument && argument->as_string().starts_with("/mobile/"))
            *argument = call.hall.address + std::string(argument->as_string());
    data[game2::data::GiftDay] = giftDay(call.hall, *call.account);
    if (call.hall.memberships.has(call.account->id, Memberships::Vip))
        for (json::value& gift : data.at(game2::data::Gifts).as_array())
            gift.at(game2::gift::Amount) = 2 * gift.at(game2::gift::Amount).as_int64();
    return reply(data);
}

Reply zones(Call& call) { return reply(call.hall.world.zonesOf(call.request.number(game2::zone::Game))); }

constexpr Route routes[] = {
    {"GET", "/rest/game2/data", {}, true, gameData},
    {"GET", "/rest/game2/dailydata", {}, true, gameData},
    {"GET", "/rest/game2/zones", {game2::zone::Game}, true, zones},
};

} // namespace

std::span<const Route> gameRoutes() { return routes; }

} // namespace hall

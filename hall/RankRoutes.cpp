// The rankings of those who have won the most today, this week and since the hall opened.
#include "hall/HousePlayers.h"
#include "hall/Levels.h"
#include "hall/Routes.h"

#include <algorithm>
#include <map>

namespace hall {

namespace json = boost::json;

void introduceHousePlayers(Hall& hall) {
    const auto introduce = [&hall](const HousePlayer& player) {
        const auto [known, isNew] = hall.opponents.try_emplace(player.id);
        if (!isNew) return;
        Account& opponent = known->second;
        opponent.id = player.id;
        opponent.name = player.name;
        opponent.gender = player.gender;
        opponent.level = player.level;
        opponent.levelName = levelName(player.level);
    };
    std::ranges::for_each(housePlayers(), introduce);
    introduce(customerService());
    hall.opponents[customerService().id].avatar = "icon_level_11_nv.png"; // clients know no level of the hall's own
}

namespace {

Reply scoreRank(Call& call) {
    const int day = today(call.hall);
    const std::map<std::string, int> firstDays = {
        {"day", day}, {"week", day - Rankings::DaysOfAWeek + 1}, {"total", Rankings::AllTime}};
    const auto period = firstDays.find(call.request.text("40"));
    if (period == firstDays.end()) return refuse(400);
    json::array rows;
    for (const Rankings::Winner& winner : call.hall.rankings.best(period->second, day)) {
        if (const Account* player = call.hall.findPlayer(winner.player))
            rows.push_back({player->name, winner.won, player->avatar, player->id, player->gender, player->level,
                            player->levelName});
    }
    return reply(rows);
}

constexpr Route routes[] = {
    {"GET", "/rest/game2/score_rank", "G 40", true, scoreRank},
};

} // namespace

std::span<const Route> rankRoutes() { return routes; }

} // namespace hall

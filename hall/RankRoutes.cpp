// The rankings of those who have won the most today, this week and since the hall opened.
#include "hall/Routes.h"
#include "wire/game2.h"

#include <map>

namespace hall {

namespace json = boost::json;

namespace {

// Each row is an array: see game2::ranking::Column.
Reply scoreRank(Call& call) {
    const int day = today(call.hall);
    const std::map<std::string, int> firstDays = {
        {"day", day}, {"week", day - Rankings::DaysOfAWeek + 1}, {"total", Rankings::AllTime}};
    const auto period = firstDays.find(call.request.text(game2::ranking::Period));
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
    {"GET", "/rest/game2/score_rank", {game2::ranking::Of, game2::ranking::Period}, true, scoreRank},
};

} // namespace

std::span<const Route> rankRoutes() { return routes; }

} // namespace hall

/*
 * Calls players to matches that have begun, then settles matches and tells players their places.
 * Both go out as messages with a command to open the match or its result. Prizes are paid here
 * too, just before the winner is told.
 */
#include "hall/MatchNews.h"

#include "hall/Calendar.h"
#include "hall/tables/Places.h"

namespace hall {

namespace {

std::string nameOf(const Matches::Match& match) { return match.offer->at("name").as_string().c_str(); }

constexpr std::time_t LastMinute = 60;

// He is in the hall, and has no cards in his hand. Who doesn't come at all finds in his chats that he was called.
bool canCome(const Hall& hall, int player, const Matches::Match& match) {
    if (hall.whereabouts.isInRound(player)) return false;
    // For a match that ends at 20:30, whoever is not in a round is called from 20:29 on, reachable
    // or not.
    return hall.now() >= match.ends - LastMinute || hall.whereabouts.isReachable(player);
}

void call(Hall& hall, const Matches::Missing& missing) {
    const Matches::Match& match = missing.match;
    // Nothing is noted for him here, so a later run can still call him.
    if (!canCome(hall, missing.player, match)) return;
    hall.matches.noteCalled(match.id, missing.player);
    hall.inhabitants.inform(missing.player,
                            "您报名的" + nameOf(match) + "开始了，" + clockText(match.ends) + " 之前点这里进场",
                            tables::ToMatch + std::to_string(match.id));
}

void tellPlace(Hall& hall, const Matches::Match& match, const Matches::Place& place) {
    const std::string won = "第 " + std::to_string(place.number) + " 名";
    std::string words = nameOf(match) + "打完了，您得了" + won + "，点这里看成绩";
    // A place without a prize keeps the plain words, and no coins are booked.
    if (place.reward > 0) {
        if (Account* winner = hall.accounts.byId(place.player)) winner->earn(place.reward, "比赛奖励");
        words = "恭喜！您在" + nameOf(match) + "里得了" + won + "，赢得 " + std::to_string(place.reward) +
                " 金币，点这里看成绩";
    }
    hall.inhabitants.inform(place.player, words, "showResult:" + std::to_string(match.id) + " match");
}

} // namespace

void tellOfMatches(Hall& hall) {
    const std::time_t now = hall.now();
    for (const Matches::Missing& missing : hall.matches.missing(now))
        call(hall, missing);
    hall.matches.settle(
        now, [&hall](const Matches::Match& match, const Matches::Place& place) { tellPlace(hall, match, place); });
}

} // namespace hall

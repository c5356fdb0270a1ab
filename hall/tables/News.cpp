/*
 * Keeps messages about rounds in the table round_news and hands them over once, either to whoever
 * asks with takeNews() or through deliverNews(), which goes over all waiting players. Each message
 * has a time when it is due and perhaps a way back, which is checked again on delivery.
 * callOffRounds() turns stakes left over from an interrupted hall into such messages, and
 * wayBack() turns a zone into the command that opens it.
 */
#include "hall/tables/News.h"

#include "hall/HousePlayers.h"
#include "hall/Message.h"
#include "hall/poker/Game.h"
#include "hall/tables/Places.h"

namespace hall::tables {

namespace {

constexpr std::time_t ToComeBack = 60;

// Who was in the middle of a round as the hall died has to start his program anew, or finds a table by himself. What is
// written before he is there would only leave a mark.
bool canReadInTheLobby(const Hall& hall, int player, bool isOverdue) {
    return hall.whereabouts.hasJustSignedIn(player) || (isOverdue && hall.whereabouts.isReachable(player));
}

std::string withWayBack(const std::string& words) { return "点这里回去接着打。" + words; }

// A room or a match may have ended since.
bool goesOn(const Hall& hall, int player, const std::string& way) {
    // Gives 0 when the way starts with another command, so that the tests below fall through to
    // the next kind.
    const auto numberAfter = [&](std::string_view command) {
        return way.starts_with(command) ? readNumber<int>(way.substr(command.size())) : 0;
    };
    if (const int number = numberAfter(ToRoom)) {
        const std::optional<FriendRoom> room = hall.rooms.find(number);
        return room && room->isOpen && hall.rooms.isIn(player, number);
    }
    if (const int match = numberAfter(ToMatch)) return hall.matches.mayPlay(match, player, hall.now());
    // Other ways, such as those to a zone, are not checked here and hold as long as they are not
    // empty.
    return !way.empty();
}

} // namespace

void keepNews(Hall& hall, int player, const std::string& words, const std::string& way) {
    hall.store.run("INSERT INTO round_news(player, due, text, way) VALUES(?, ?, ?, ?)", player, hall.now() + ToComeBack,
                   words, way);
}

bool callBack(Hall& hall, int player, const std::string& words, const std::string& way) {
    if (!hall.whereabouts.seesTheLobby(player)) return false;
    hall.inhabitants.inform(player, withWayBack(words), way);
    return true;
}

std::string takeNews(Hall& hall, int player) {
    std::string words;
    for (const Row& row : hall.store.run("SELECT text FROM round_news WHERE player = ? ORDER BY id", player))
        words += (words.empty() ? "" : "\n") + row.text(0);
    // All rows of the player go at once, so whoever calls this must pass the words on.
    if (!words.empty()) hall.store.run("DELETE FROM round_news WHERE player = ?", player);
    return words;
}

void deliverNews(Hall& hall) {
    // The earliest due time decides for all messages of a player: newer ones go out along with it.
    for (const Row& row : hall.store.run("SELECT player, min(due) FROM round_news GROUP BY player")) {
        const int player = int(row.number(0));
        const bool isOverdue = row.number(1) <= hall.now();
        std::string way; // the newest that there still is
        for (const Row& news : hall.store.run("SELECT way FROM round_news WHERE player = ? ORDER BY id", player))
            if (goesOn(hall, player, news.text(0))) way = news.text(0);
        // Without a way back he waits for the due time, with one until he can read it in the
        // lobby. Whoever sees the lobby waits for neither: a message due in 20 seconds reaches him
        // now.
        const bool canWait = way.empty() ? !isOverdue : !canReadInTheLobby(hall, player, isOverdue);
        if (canWait && !hall.whereabouts.seesTheLobby(player)) continue;
        hall.inhabitants.welcome(player); // which comes first
        const std::string words = takeNews(hall, player);
        hall.inhabitants.inform(player, way.empty() ? words : withWayBack(words), way);
    }
    for (const auto& [player, round] : hall.whereabouts.takeLeftRoundsToTell())
        hall.inhabitants.inform(player, round.words, round.action);
}

void callOffRounds(Hall& hall) {
    // This must come before keepNews() below: afterwards a due time above 0 marks just the new
    // messages, and these alone get the last place as their way.
    hall.store.run("UPDATE round_news SET due = 0"); // who has not heard of these by now has no table to come back to
    for (const Row& row : hall.store.run("SELECT id FROM accounts WHERE atStake != 0"))
        keepNews(hall, int(row.number(0)), "牌厅中断过，刚才那局不算数，金币没有变");
    hall.store.run(
        "UPDATE round_news SET way = coalesce((SELECT way FROM last_places WHERE player = round_news.player), "
        "'') WHERE due > 0");
    // The stakes are freed last, as the query above finds the players by them.
    hall.accounts.freeStakes();
}

std::string wayBack(const Hall& hall, int player, const std::string& way) {
    constexpr std::string_view ToZone = "zone";
    if (!way.starts_with(ToZone)) return "";
    const boost::json::object* zone = hall.world.find("zones", readNumber<int>(way.substr(ToZone.size())));
    if (!zone) return "";
    const int game = zone->at("game").to_number<int>();
    const Whereabouts::LeftRound* left = hall.whereabouts.leftRound(player);
    // The round must be the one in this very zone: "zone5" fits the action "doAction:zone5", as
    // wayTo() builds it. Otherwise he is led to the zones of the game, with " over" if he is in no
    // round at all.
    if (!left || left->action != "doAction:" + way)
        return "showZones:" + std::to_string(game) + (hall.whereabouts.isInRound(player) ? "" : " over");
    return std::string("launcher:") + (poker::findGame(game) ? "game_poker" : "game_ddz") + "  " +
           way.substr(ToZone.size()) + " -1 " + std::string(zone->at("address").as_string()) + " -1";
}

} // namespace hall::tables

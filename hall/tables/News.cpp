#include "hall/tables/News.h"

#include "hall/HousePlayers.h"
#include "wire/message2.h"

namespace hall::tables {

namespace {

constexpr std::time_t ToComeBack = 60;
constexpr std::time_t ToSeeTheLobby = 4; // where a message shows at once; one that was there before only leaves a mark
constexpr std::time_t ToNoticeADeadLine = 70; // of a program elsewhere, which has not signed in anew

void tellOfLeftRounds(Hall& hall) {
    std::erase_if(hall.signedInAt, [&hall](const auto& signedIn) {
        const auto& [player, time] = signedIn;
        if (hall.now() < time + ToSeeTheLobby) return false;
        const auto left = hall.leftRounds.extract(player);
        if (left) hall.inhabitants.inform(player, left.mapped().words, left.mapped().action);
        return left || hall.now() >= time + ToNoticeADeadLine;
    });
}

} // namespace

void keepNews(Hall& hall, int player, const std::string& words) {
    hall.store.run("INSERT INTO round_news(player, due, text) VALUES(?, ?, ?)", player, hall.now() + ToComeBack, words);
}

std::string takeNews(Hall& hall, int player) {
    std::string words;
    for (const Row& row : hall.store.run("SELECT text FROM round_news WHERE player = ? ORDER BY id", player))
        words += (words.empty() ? "" : "\n") + row.text(0);
    if (!words.empty()) hall.store.run("DELETE FROM round_news WHERE player = ?", player);
    return words;
}

void deliverNews(Hall& hall) {
    tellOfLeftRounds(hall);
    const std::time_t now = hall.now();
    for (const Row& row : hall.store.run("SELECT DISTINCT player FROM round_news WHERE due <= ?", now)) {
        const int player = int(row.number(0));
        hall.inhabitants.welcome(player); // which comes first
        hall.chats.write(customerService().id, ChatName{message2::chat::OfPlayer, player}.key(),
                         {.text = takeNews(hall, player)});
    }
}

void callOffRounds(Hall& hall) {
    hall.store.run("UPDATE round_news SET due = 0"); // who has not heard of these by now has no table to come back to
    for (const Row& row : hall.store.run("SELECT id FROM accounts WHERE atStake != 0"))
        keepNews(hall, int(row.number(0)), "牌厅中断过，刚才那局不算数，金币没有变");
    hall.accounts.freeStakes();
}

} // namespace hall::tables

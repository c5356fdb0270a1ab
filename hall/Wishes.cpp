/*
 * Stores answers by account, place and number, and finds them again for a week.
 */
#include "hall/Wishes.h"

namespace hall {

namespace {
constexpr std::time_t SecondsToKeep = 7 * 24 * 60 * 60;
} // namespace

std::optional<std::string> Wishes::answerTo(int account, const std::string& place, const std::string& number) const {
    const std::vector<Row> found =
        store_.run("SELECT answer FROM wishes WHERE account = ? AND place = ? AND number = ? AND time > ?", account,
                   place, number, now_() - SecondsToKeep);
    return found.empty() ? std::nullopt : std::optional(found.front().text(0));
}

void Wishes::keep(int account, const std::string& place, const std::string& number, const std::string& answer) {
    // Clears out, for all players, just those rows that answerTo no longer accepts: a row exactly
    // a week old is gone for both.
    store_.run("DELETE FROM wishes WHERE time <= ?", now_() - SecondsToKeep);
    store_.run("INSERT OR REPLACE INTO wishes(account, place, number, time, answer) VALUES(?, ?, ?, ?, ?)", account,
               place, number, now_(), answer);
}

} // namespace hall

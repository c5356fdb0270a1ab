#include "hall/Routes.h"

#include "hall/Levels.h"

#include <boost/json/serialize.hpp>

#include <algorithm>

namespace hall {

const Account* Hall::findPlayer(int id) {
    introduceHousePlayers(*this);
    const auto opponent = opponents.find(id);
    return opponent == opponents.end() ? accounts.byId(id) : &opponent->second;
}

int today(const Hall& hall) { return int((hall.now() + 8 * 3600) / 86400); }

void bookRound(Hall& hall, int player, std::int64_t score, bool won, bool ranAway) {
    Account* account = hall.accounts.byId(player);
    if (!account) return;
    account->book(score, "牌局");
    ++account->played;
    account->won += won;
    account->run += ranAway;
    hall.rankings.count(player, score, today(hall));
    if (const int level = levelAfter(account->played, account->won); level > account->level) {
        account->level = level;
        account->levelName = levelName(level);
    }
}

Reply reply(const boost::json::value& body) {
    Reply answer;
    answer.body = boost::json::serialize(body);
    return answer;
}

Reply refuse(int status) {
    Reply answer;
    answer.status = status;
    return answer;
}

} // namespace hall

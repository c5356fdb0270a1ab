/*
 * Gathers the rows of all services into one list and runs the handler of a matched row. Around a
 * signed-in player's request that is not a GET, it first looks for an answer kept for the same
 * wish, then checks the row's limit, and afterwards counts and keeps just what has had an effect.
 * The helpers at the end build the replies that handlers return.
 */
#include "hall/Routes.h"

#include <boost/json/serialize.hpp>

#include <algorithm>

namespace hall {

int Call::number() const {
    const int number = readNumber<int>(id);
    // Writing the number back and comparing it leaves one spelling for each id, so "007" gives 0
    // as well.
    return std::to_string(number) == id ? number : 0;
}

const std::vector<Route>& allRoutes() {
    // Built at the first call and kept, so references to its rows stay good.
    static const std::vector<Route> all = [] {
        std::vector<Route> routes;
        for (const auto& part : {accountRoutes(), gameRoutes(),    shopRoutes(),   tableRoutes(), giftRoutes(),
                                 adRoutes(),      chatRoutes(),    peopleRoutes(), groupRoutes(), codeRoutes(),
                                 postRoutes(),    fileRoutes(),    roomRoutes(),   rankRoutes(),  matchRoutes(),
                                 rewardRoutes(),  profileRoutes(), earnRoutes(),   pageRoutes(),  actionRoutes()})
            routes.insert(routes.end(), part.begin(), part.end());
        return routes;
    }();
    return all;
}

std::string whyUnpaid(const Account& account, std::int64_t amount) {
    // The command carries the whole amount: with 300 coins and a price of 500 it says 500.
    return account.score < amount ? "missingCoins:" + std::to_string(amount)
                                  : "tip:这些金币正押在牌局里，打完这一局再用吧";
}

namespace {

Reply refuseMore(const Route& route) {
    constexpr int TooMany = 429;
    return route.refusal ? route.refusal(route.whyRefused) : refuse(TooMany);
}

// Accounts cost nothing. Those that were made today fill the disk no faster than one player may.
int whoseBytes(const Call& call) {
    constexpr int Newcomers = 0;
    const auto firstDay = call.account->rewards.find("welcome");
    const bool isNew = firstDay != call.account->rewards.end() && firstDay->second == today(call.hall);
    return isNew ? Newcomers : call.account->id;
}

} // namespace

Reply fulfil(const Route& route, Call& call) {
    if (!call.account || call.request.method == "GET") return route.handle(call);
    const int player = call.account->id;
    const std::string& wish = call.request.wish;
    std::string place = call.request.method + ' ' + call.request.place();
    if (route.isDaily) place += " of day " + std::to_string(today(call.hall));
    // This comes before the limit, so a wish that is sent again gets its answer even when the
    // player has reached it.
    if (!wish.empty())
        if (const auto before = call.hall.wishes.answerTo(player, place, wish)) return {.body = *before};

    const Limit& limit = route.limit;
    const std::int64_t amount = limit.unit == Limit::Bytes ? std::ssize(call.request.body) : 1;
    const int counted = limit.unit == Limit::Bytes ? whoseBytes(call) : player;
    if (limit.most > 0 && call.hall.limits.secondsToWait(counted, limit, amount) > 0) return refuseMore(route);

    const auto countChanges = [&call] {
        // Handlers change accounts in memory. They are written before each count, so that older
        // changes are not taken for this call's and its own are not missed.
        call.hall.accounts.write();
        return call.hall.store.allChanges();
    };
    const std::int64_t changes = countChanges();
    Reply answer = route.handle(call);
    const bool hasChanged = countChanges() > changes; // else it was refused, and may come again
    // Work that is still to be done counts at once, as its effect cannot be seen yet.
    if (limit.most > 0 && (hasChanged || answer.work)) call.hall.limits.count(counted, limit, amount);
    if (!wish.empty() && hasChanged && !answer.work && answer.status == 200)
        call.hall.wishes.keep(player, place, wish, answer.body);
    return answer;
}

namespace {

constexpr std::size_t LongestPage = 4 << 20; // clients read no more than a few of these
constexpr std::size_t LongestEntry = 64 << 10;

void dropLongEntries(boost::json::value& page) {
    // Objects are searched to any depth, but entries are dropped from lists alone. A long value
    // directly under a key stays, and lists within a list's entries are not looked into.
    if (boost::json::object* object = page.if_object())
        for (auto& [key, value] : *object)
            dropLongEntries(value);
    boost::json::array* list = page.if_array();
    if (!list) return;
    const auto isLong = [](const auto& entry) { return boost::json::serialize(entry).size() > LongestEntry; };
    list->erase(std::remove_if(list->begin(), list->end(), isLong), list->end());
}

} // namespace

// One entry that is too long is left out: it does not take the others with it.
Reply reply(const boost::json::value& body) {
    Reply answer;
    answer.body = boost::json::serialize(body);
    if (answer.body.size() <= LongestPage) return answer;
    // The copy is needed because the body is const, and just pages beyond the limit pay for it.
    boost::json::value page = body;
    dropLongEntries(page);
    answer.body = boost::json::serialize(page);
    return answer;
}

Reply refuse(int status) {
    Reply answer;
    answer.status = status;
    return answer;
}

Reply later(Helper helper, std::function<Reply()> work) {
    Reply answer;
    answer.work = std::move(work);
    answer.helper = helper;
    return answer;
}

} // namespace hall

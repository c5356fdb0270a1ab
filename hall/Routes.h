// The services of the hall, a row each. A row says which keys a request may carry, so that a client that sends others
// is found out.
#pragma once

#include "hall/Calendar.h"
#include "hall/Hall.h"
#include "hall/HousePlayers.h"
#include "hall/Message.h"
#include "hall/RequestKeys.h"

#include <boost/json/value.hpp>

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

namespace hall {

// One request, with what its row has found out about it.
struct Call {
    const Request& request;
    Hall& hall;
    std::string id;             // what stands for "{id}" in the path
    Account* account = nullptr; // who is signed in
    std::string session;

    // The number that stands for "{id}"; 0 when it is none, so "7a" is not the number 7.
    int number() const;
};

using Refusal = Reply (*)(const char* command); // in the words of its service

struct Route {
    const char* method;
    const char* path; // "{id}" stands for one part
    RequestKeys keys;
    bool needsUser;
    Reply (*handle)(Call& call);
    std::size_t longestBody = LongestForm; // bytes; who has not signed in sends no more than a form
    bool isDaily = false;                  // what the player wishes for is there once more each day
    Limit limit{};                         // of the requests of one player that have done something
    Refusal refusal = nullptr;             // of those beyond it
    const char* whyRefused = "";
};

// The row for what players get once a day. Under yesterday's number, too, it is another wish today: whoever has heard
// no answer yesterday may have kept it.
constexpr Route daily(Route route) {
    route.isDaily = true;
    return route;
}

// The row for what takes something from others when one player does it without end.
constexpr Route limited(Route route, const Limit& limit, Refusal refusal = nullptr, const char* whyRefused = "") {
    route.limit = limit;
    route.refusal = refusal;
    route.whyRefused = whyRefused;
    return route;
}

// Handles the call, unless it is a player's wish that the hall has answered before: then he hears that answer again.
// Beyond the limit of the row he is refused.
Reply fulfil(const Route& route, Call& call);
const std::vector<Route>& allRoutes();

std::span<const Route> accountRoutes();
std::span<const Route> gameRoutes();
std::span<const Route> tableRoutes();
std::span<const Route> giftRoutes();
std::span<const Route> actionRoutes();
std::span<const Route> adRoutes();
std::span<const Route> peopleRoutes();
std::span<const Route> groupRoutes();
std::span<const Route> chatRoutes();
std::span<const Route> codeRoutes();
std::span<const Route> postRoutes();
std::span<const Route> fileRoutes();
std::span<const Route> roomRoutes();
std::span<const Route> matchRoutes();
std::span<const Route> rankRoutes();
std::span<const Route> shopRoutes();
std::span<const Route> rewardRoutes();
std::span<const Route> profileRoutes();
std::span<const Route> earnRoutes();
std::span<const Route> pageRoutes();

// Which of the daily gifts waits for the player, from 1 on; 0 when he has had today's.
int giftDay(const Hall& hall, const Account& account);
inline constexpr char DailyGift[] = "daygift"; // among the account's rewards: the day of the last one

// Gives the player his part of the gift whose number is the call's id, and tells him what it is or why he gets none.
Reply openGift(Call& call);

// What the panel for coins says and offers to this player: a part of his preferences.
boost::json::object coinLimits(const Account& account);

// Why Account::pay() refuses, as a command for the client: it says how many coins are missing. Who only waits for the
// end of a round to have his back is told so instead.
std::string whyUnpaid(const Account& account, std::int64_t amount);

Reply reply(const boost::json::value& body);
Reply refuse(int status);
// The reply that the work makes, in its own time: see Reply::work.
Reply later(Helper helper, std::function<Reply()> work);
// The reply of a sign-in: the user's record, and the cookie that later requests carry. Without a session it begins one.
Reply signIn(Hall& hall, Account& account, std::string session = {}, boost::json::object more = {{"D", 0}});

} // namespace hall

// The services of the hall, a row each. A row says which keys a request may carry, so that a client that sends others
// is found out.
#pragma once

#include "hall/Accounts.h"
#include "hall/Calendar.h"
#include "hall/Earnings.h"
#include "hall/Files.h"
#include "hall/FriendRooms.h"
#include "hall/HousePlayers.h"
#include "hall/Items.h"
#include "hall/Matches.h"
#include "hall/Memberships.h"
#include "hall/Message.h"
#include "hall/PasswordTries.h"
#include "hall/PhoneCodes.h"
#include "hall/Rankings.h"
#include "hall/Wishes.h"
#include "hall/World.h"
#include "hall/people/Chats.h"
#include "hall/people/Friends.h"
#include "hall/people/Groups.h"
#include "hall/people/Inhabitants.h"
#include "hall/people/Posts.h"
#include "hall/people/Refusals.h"

#include <boost/json/value.hpp>

#include <ctime>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace hall {

// All that a run of the hall knows. What lies outside the store is gone with the run.
struct Hall {
    std::function<std::time_t()> now = [] { return std::time(nullptr); };
    World world;
    Store store;
    Accounts accounts{store, now};
    FriendRooms rooms{store};
    Rankings rankings{store};
    Matches matches{store, world};
    Friends friends{*this};
    Refusals refusals{store, now};
    Groups groups{store, world};
    Posts posts{store, world};
    Files files;
    Items items{store, world, now};
    Memberships memberships{store, now};
    Wishes wishes{store, now};
    Earnings earnings{store, memberships, now};
    std::map<int, Account> opponents; // of the house, who sit in where people are missing
    PhoneCodes phoneCodes;
    PasswordTries passwordTries;
    std::string address; // "http://127.0.0.1:<port>" while it is open
    // For Reply::work that has something to do in the hall in the end: runs it as a change of its own.
    std::function<void(const std::function<void()>& task)> change;
    Chats chats{*this};
    Inhabitants inhabitants{*this};

    // A player of the house or one who has signed up; null when there is none of that id.
    const Account* findPlayer(int id);
};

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

inline constexpr std::size_t LongestForm = 64 << 10; // bytes

struct Route {
    const char* method;
    const char* path; // "{id}" stands for one part
    const char* keys; // words; one that ends in "?" may be missing
    bool needsUser;
    Reply (*handle)(Call& call);
    std::size_t longestBody = LongestForm; // bytes; who has not signed in sends no more than a form
};

// Handles the call, unless it is a player's wish that the hall has answered before: then he hears that answer again.
Reply fulfil(const Route& route, Call& call);
const std::vector<Route>& allRoutes();

// What every login tells of the device.
#define HALL_CLIENT_KEYS "11 k d 1 e h i l m c"

std::span<const Route> accountRoutes();
std::span<const Route> gameRoutes();
std::span<const Route> tableRoutes();
std::span<const Route> giftRoutes();
std::span<const Route> adRoutes();
std::span<const Route> peopleRoutes();
std::span<const Route> groupRoutes();
std::span<const Route> chatRoutes();
std::span<const Route> codeRoutes();
std::span<const Route> postRoutes();
std::span<const Route> fileRoutes();
std::span<const Route> roomRoutes();
// Whoever looks at a player of the house in a list finds him afterwards, as one who sits at a table.
void introduceHousePlayers(Hall& hall);

std::span<const Route> matchRoutes();
std::span<const Route> rankRoutes();
std::span<const Route> shopRoutes();
std::span<const Route> rewardRoutes();
std::span<const Route> profileRoutes();
std::span<const Route> earnRoutes();
std::span<const Route> pageRoutes();

int today(const Hall& hall); // the number of the day

// Which of the daily gifts waits for the player, from 1 on; 0 when he has had today's.
int giftDay(const Hall& hall, const Account& account);
inline constexpr char DailyGift[] = "daygift"; // among the account's rewards: the day of the last one

// A message for the player's mail, maybe with coins.
struct Mail {
    std::string title;
    std::string detail;
    std::int64_t coins = 0;
};
void sendMail(Hall& hall, int account, const Mail& mail);

// What the panel for coins says and offers to this player, as the client names it: "r" coins at a time, "s" gifts and
// "t" coins in a day.
boost::json::object coinLimits(const Account& account);

// What nobody has taken of a player's gifts comes back to him: after a day, or when the group, room or match has ended
// that it was for. The hall looks whenever he asks for anything.
void returnGifts(Hall& hall, int giver);

// What a round has brought to a player, at whatever table: coins, figures, his place in the rankings, maybe a level.
void bookRound(Hall& hall, int player, std::int64_t score, bool won, bool ranAway);

// Why Account::pay() refuses, as a command for the client: it says how many coins are missing. Who only waits for the
// end of a round to have his back is told so instead.
std::string whyUnpaid(const Account& account, std::int64_t amount);

Reply reply(const boost::json::value& body);
Reply refuse(int status);
// The reply that the work makes, in its own time: see Reply::work.
Reply later(std::function<Reply()> work);
// The reply of a sign-in: the user's record, and the cookie that later requests carry. Without a session it begins one.
Reply signIn(Hall& hall, Account& account, std::string session = {}, boost::json::object more = {{"D", 0}});

} // namespace hall

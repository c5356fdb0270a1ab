// The services of the hall, a row each. A row says which keys a request may carry, so that a client that sends others
// is found out.
#pragma once

#include "hall/Accounts.h"
#include "hall/Files.h"
#include "hall/FriendRooms.h"
#include "hall/HousePlayers.h"
#include "hall/Matches.h"
#include "hall/Message.h"
#include "hall/PhoneCodes.h"
#include "hall/Rankings.h"
#include "hall/World.h"
#include "hall/people/Chats.h"
#include "hall/people/Friends.h"
#include "hall/people/Groups.h"
#include "hall/people/Inhabitants.h"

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
    Friends friends{store};
    Groups groups{store, world};
    Files files;
    std::map<int, Account> opponents; // of the house, who sit in where people are missing
    PhoneCodes phoneCodes;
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
};

struct Route {
    const char* method;
    const char* path; // "{id}" stands for one part
    const char* keys; // words; one that ends in "?" may be missing
    bool needsUser;
    Reply (*handle)(Call& call);
};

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
std::span<const Route> fileRoutes();
std::span<const Route> roomRoutes();
// Whoever looks at a player of the house in a list finds him afterwards, as one who sits at a table.
void introduceHousePlayers(Hall& hall);

std::span<const Route> matchRoutes();
std::span<const Route> rankRoutes();

// The number of the day. It begins at midnight in Beijing, wherever the hall runs.
int today(const Hall& hall);
// What a round has brought to a player, at whatever table: coins, figures, his place in the rankings, maybe a level.
void bookRound(Hall& hall, int player, std::int64_t score, bool won, bool ranAway);

Reply reply(const boost::json::value& body);
Reply refuse(int status);
// The reply of a sign-in: the user's record, and the cookie that later requests carry.
Reply signIn(Call& call, Account& account, boost::json::object more = {{"D", 0}});

} // namespace hall

// All that a run of the hall knows, with what several of its services do for a player: they book his rounds, write to
// him and give his coins back.
#pragma once

#include "hall/Accounts.h"
#include "hall/Earnings.h"
#include "hall/Files.h"
#include "hall/FriendRooms.h"
#include "hall/Items.h"
#include "hall/KnownPrograms.h"
#include "hall/Limits.h"
#include "hall/Matches.h"
#include "hall/Memberships.h"
#include "hall/PasswordTries.h"
#include "hall/PhoneCodes.h"
#include "hall/Rankings.h"
#include "hall/Whereabouts.h"
#include "hall/Wishes.h"
#include "hall/World.h"
#include "hall/people/Chats.h"
#include "hall/people/Friends.h"
#include "hall/people/Groups.h"
#include "hall/people/Inhabitants.h"
#include "hall/people/Posts.h"
#include "hall/people/Refusals.h"

#include <cstdint>
#include <ctime>
#include <functional>
#include <map>
#include <string>

namespace hall {

// What lies outside the store is gone with the run.
struct Hall {
    std::function<std::time_t()> now = [] { return std::time(nullptr); };
    std::time_t openedAt = 0; // with a store that may know of an earlier run
    World world;
    Store store;
    Accounts accounts{store, now};
    FriendRooms rooms{store, now};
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
    Limits limits{store, now};
    Earnings earnings{store, memberships, now};
    std::map<int, Account> opponents; // of the house, who sit in where people are missing
    // Cuts the lines that a session has at the tables.
    std::function<void(const std::string& session)> leaveTables = [](const std::string&) {};
    KnownPrograms knownPrograms{store};
    PhoneCodes phoneCodes;
    PasswordTries passwordTries{knownPrograms};
    std::string address; // "http://127.0.0.1:<port>" while it is open
    // For Reply::work that has something to do in the hall in the end: runs it as a change of its own.
    std::function<void(const std::function<void()>& task)> change;
    Chats chats{*this};
    Whereabouts whereabouts{now, chats.playersThere};
    Inhabitants inhabitants{*this};

    // A player of the house or one who has signed up; null when there is none of that id.
    const Account* findPlayer(int id);
};

int today(const Hall& hall); // the number of the day

// What a round has brought to a player, at whatever table: coins, figures, his place in the rankings, maybe a level.
void bookRound(Hall& hall, int player, std::int64_t score, bool won, bool ranAway);

// A message for the player's mail, maybe with coins.
struct Mail {
    std::string title;
    std::string detail;
    std::int64_t coins = 0;
};
void sendMail(Hall& hall, int account, const Mail& mail);

// What nobody has taken of a gift comes back to its giver: after a day, or when the group, room or match has ended that
// it was for. The hall looks each second; whoever ends one of these looks at once.
void returnGifts(Hall& hall);

} // namespace hall

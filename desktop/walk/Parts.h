// The parts of the walk, in the order in which a player meets them. Each begins in the lobby and leads back to it, but
// for the first and the last.
#pragma once

#include "desktop/walk/Walk.h"

void walkSignIn(Walk& walk); // from the launch to the lobby
void walkFriendRooms(Walk& walk);
void walkPage(Walk& walk);
void walkContacts(Walk& walk);
void walkChats(Walk& walk);
void walkPosts(Walk& walk);
void walkLandlordTables(Walk& walk); // a round of the normal game, and one with wildcards
void walkLists(Walk& walk);
void walkPokerTables(Walk& walk);
void walkShop(Walk& walk); // buys with real coins, and with money that is none
void walkRewards(Walk& walk);
void walkProfile(Walk& walk);
void walkSettings(Walk& walk); // asks in the end whether to sign out

constexpr void (*walkParts[])(Walk& walk) = {
    walkSignIn, walkPage,        walkFriendRooms, walkContacts, walkChats,   walkPosts,    walkLandlordTables,
    walkLists,  walkPokerTables, walkShop,        walkRewards,  walkProfile, walkSettings,
};

// How long a table waits for people, in seconds. Waiting.h says what follows from that.
#pragma once

namespace hall::tables::deadlines {

// --- In a round
constexpr double Grace = 2;      // for an answer on its way, when the client's clock has run out
constexpr double ToReturn = 8;   // over a new line, before the house plays for him
constexpr double ToRunAway = 30; // who is away for less has only lost his line

// --- After it
constexpr double ToRead = 4;       // how it has ended, before the house leaves the chairs of friends
constexpr double ResultShown = 10; // until nobody is kept from ending the hall any more

// --- In a public zone, until others get the seat
constexpr double ToGetReady = 90;          // while nobody waits for him
constexpr double ToGetReadyForOthers = 25; // from when somebody does

// --- Until the house sits down
constexpr double ForWhoIsNear = 8;         // in a public zone: he may want the seat
constexpr double ForMoreFriends = 25;      // after each who has come to the room for the first time
constexpr double ForAnInvitedFriend = 45;  // he may be in the middle of something
constexpr double ForAReader = 60;          // of the last result, from when he knows who waits
constexpr double ForAFriendWhoIsAway = 45; // from the end of the round, or from when he was called back
constexpr double ForTheOnlyOther = 60;     // the same where there are two: nobody loses his opponent to a bad line
constexpr double ForWhoHasHadHisWait = 4;  // until he has played again; and for nobody in particular
constexpr double ForWhoseHallHasDied = 90; // he has to start his program first, and finds the way in the lobby
constexpr double ForAllFriends = 120;      // together, but for the one above

// --- In a room of friends, until another one may have the place
constexpr double ForWhoIsOnHisWay = 25; // he has asked for it, and may have to load the table first

// --- In a room of friends where the house does not play
constexpr double ForGood = 600; // then he has left the room

} // namespace hall::tables::deadlines

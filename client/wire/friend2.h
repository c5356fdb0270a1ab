// Friends, and the list of all that a player belongs to, under /rest/friend2/.
//
//     GET  contacts2         -> a bare array of entries: requests, rooms, matches, groups and friends
//     GET  friends           -> the same of friends alone
//     POST requestFriend     Player, Mode, Greeting
//     POST acceptFriend      Player: who has asked
//     POST acceptRelation    Relation: the same, of older clients
//     POST refuseFriend      Player -> Ended too
//     POST deleteFriend      Player -> Ended too; also takes back a request that has no answer yet
#pragma once

namespace friend2 {

// --- Each reply but the lists
inline constexpr char Code[] = "k";    // 0: it is done
inline constexpr char Message[] = "q"; // a command line, run when it is not
inline constexpr char Ended[] = "l";   // the code of those two that end something

// --- An entry
inline constexpr char Kind[] = "a";      // that of the chat with it (see message2::chat), or:
inline constexpr char IsAsking[] = "nu"; // somebody who wants to be a friend
inline constexpr char Id[] = "e";        // the kind and this name the chat with it: "u:100201"
inline constexpr char Name[] = "b";
inline constexpr char Avatar[] = "g";
inline constexpr char Gender[] = "c";
inline constexpr char Level[] = "i";
inline constexpr char IsBlocked[] = "d"; // the player wants to hear nothing from there

// --- Requests
inline constexpr char Player[] = "p";
inline constexpr char Relation[] = "o";
inline constexpr char Mode[] = "m"; // "0": the client tells the player that it has been sent

// --- An entry, and a request
inline constexpr char Greeting[] = "n"; // what came with somebody's wish to be a friend

} // namespace friend2

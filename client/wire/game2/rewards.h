// What comes for nothing, under /rest/game2/.
//
//     GET   activities               activity::Place -> those there; without one, all but those at the tables
//     GET   activity/{id}            activity::Place -> what it asks and does (activity, before it begins)
//     POST  activity/{id}            what its module has brought -> Coins, activity::HasMore. Code 3: to the shop
//     GET   activity/{id}/rewards    -> the wheel of that activity (wheel). The POST spins it -> wheel::Won, Coins
//     POST  daygift                  takes today's gift
//     GET   freecoins                -> where the player gets coins now that he has run out of them (freecoins)
//     GET   applications             application::Place -> other programs (application)
#pragma once

#include "wire/game2.h"

namespace game2 {

namespace activity {
inline constexpr char Place[] = "40"; // 1: the lobby; 2: a table between two rounds

// In a list
inline constexpr char Name[] = "W";
inline constexpr char Note[] = "11";
inline constexpr char Button[] = "13";     // its picture at a table
inline constexpr char IsTaken[] = "taken"; // today's reward

// Before it begins
inline constexpr char Question[] = "i"; // empty: none
inline constexpr char Look[] = "13";    // of the question: "vip", "package", "charge", else a plain one
inline constexpr char Mode[] = "h";     // 1: the reward is there at once; 2: when its module says so; 0: there is none

// In both
inline constexpr char Module[] = "K"; // the command that does its part
inline constexpr char Argument[] = "q";

inline constexpr char HasMore[] = "49"; // there is a new list
} // namespace activity

namespace wheel {
inline constexpr char Rewards[] = "j";
inline constexpr char SpinsLeft[] = "k";
inline constexpr char Note[] = "11"; // behind their number
// A reward. It may have an Icon of its own.
inline constexpr char Kind[] = "40"; // "score", "coupon", "redpack", "redgrouppack": which picture else
inline constexpr char Name[] = "W";
inline constexpr char Won[] = "31"; // the reward's id
} // namespace wheel

namespace freecoins {
inline constexpr char Words[] = "q";
inline constexpr char Screen[] = "k"; // the one that "show" opens
} // namespace freecoins

namespace application {
inline constexpr char Place[] = "41"; // "2"
inline constexpr char Name[] = "W";
inline constexpr char Address[] = "S";
} // namespace application

} // namespace game2

// Matches, under /rest/game2/. Their players are described as those of rooms.
//
//     GET   matches              match::ZoneOfList or match::Zone -> those that are open or running, or were played by
//                                the player (match)
//     GET   match/{id}           -> match
//     POST  match/{id}/member    signs up. Code 1: too few coins, as Needed says; 2: an item is missing
//     GET   match/{id}/members   -> player::Owner, player::List
//     GET   match/{id}/rank      -> players, the best first
//     GET   match/{id}/userank   -> player::Place
#pragma once

#include "wire/game2/rooms.h"

namespace game2 {

namespace match {
inline constexpr char ZoneOfList[] = "zoneId";

inline constexpr char State[] = "N"; // 0 open, 1 running, 2 played by the player, 3 counted
inline constexpr char IsMember[] = "22";
inline constexpr char Mode[] = "40"; // 1: it begins at its time; 2: when enough have signed up
inline constexpr char Name[] = "13";
inline constexpr char Detail[] = "15";
inline constexpr char Members[] = "21";     // in a list
inline constexpr char MembersOfOne[] = "8"; // by itself
inline constexpr char Rounds[] = "20";      // in mode 2, how many have to sign up
inline constexpr char Schedule[] = "16";    // "20:15 开始"
inline constexpr char Notice[] = "23";      // asked before one signs up; empty: nothing is
inline constexpr char Game[] = "19";
inline constexpr char Zone[] = "17";
inline constexpr char Room[] = "12"; // where it is played, when not just anywhere in its zone
} // namespace match

} // namespace game2

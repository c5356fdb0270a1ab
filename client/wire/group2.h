// Groups of players, under /rest/group2/. Whoever opens one owns it.
//
//     GET    Group/fee                    -> Limits, MostMembers: what holds for a new one
//     POST   Group                        Players -> NewGroup
//     GET    Group/{id}                   -> Name, Detail, CanChat, Owner
//     DELETE Group/{id}                   its end for all, by the owner
//     POST   Group/{id}/name              Name
//     GET    Group/{id}/members           -> Members, Owner, MostMembers
//     POST   Group/{id}/members/add       Players
//     POST   Group/{id}/members/remove    Players
//     POST   Group/{id}/members/leave
#pragma once

namespace group2 {

// --- Each reply; that of one group has neither
inline constexpr char Code[] = "p";    // 0: it is done
inline constexpr char Message[] = "t"; // a command line, run when it is not

// --- A group
inline constexpr char Name[] = "a";
inline constexpr char Detail[] = "l";
inline constexpr char CanChat[] = "s"; // true where it is missing
inline constexpr char Owner[] = "h";   // his number; 0 for groups of the hall
inline constexpr char Members[] = "i";
inline constexpr char MostMembers[] = "m"; // with the owner
inline constexpr char Limits[] = "l";      // in words, for who is about to open one
inline constexpr char NewGroup[] = "c";    // its number

// --- A member
inline constexpr char Member[] = "c"; // his number
inline constexpr char MemberName[] = "d";
inline constexpr char Avatar[] = "b";
inline constexpr char Gender[] = "e";
inline constexpr char Level[] = "j";

// --- Requests
inline constexpr char Players[] = "i"; // their numbers: "100201,100204"

} // namespace group2

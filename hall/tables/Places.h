// How the rooms of the card games speak of the place where somebody plays.
#pragma once

#include "hall/tables/Player.h"

#include <string>

namespace hall::tables {

// What a player hears who asks for another place while his hand still runs.
std::string unfinishedAt(const Zone& zone, const Occasion& occasion);
// The commands that lead to a room of friends and to a match, with its number.
inline constexpr char ToRoom[] = "joinRoom:";
inline constexpr char ToMatch[] = "joinMatch:";
// What he reads who signs in meanwhile, the way back first, as a notice has room for few words; and the command that
// brings him back. To a public zone it asks the hall, see wayBack() in News.h: where the round has ended by then, there
// is no seat for him.
std::string leftAt(const Zone& zone, const Occasion& occasion);
std::string wayTo(const Zone& zone, const Occasion& occasion);
// And who was not there at the end: how many coins it has brought him, and then where.
std::string endedAt(const Zone& zone, const Occasion& occasion, std::int64_t score);

} // namespace hall::tables

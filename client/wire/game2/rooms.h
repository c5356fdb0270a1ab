// The rooms that friends open for each other, under /rest/game2/.
//
//     GET     room_types             -> room::Games: where friends can play (game::Type, game::Name)
//     GET     room_fields            room::Form -> field::List: what is asked before a room is opened
//     POST    room                   room::Form with an answer to each field, or room::Zone alone -> Id
//     GET     rooms                  room::Zone -> those that the player is in or has opened (room, in a list)
//     GET     room/{id}              -> room, by itself
//     POST    room/{id}              takes a place there -> room, as its table needs it. Code 1: it is full
//     DELETE  room/{id}              leaves it; who has opened it ends it
//     GET     room/{id}/members      -> player::Owner, player::List
//     GET     room/{id}/rank         -> players, the best first
#pragma once

#include "wire/game2.h"

namespace game2 {

// What is asked before a room is opened.
namespace field {
inline constexpr char List[] = "3";
inline constexpr char Kind[] = "X"; // "radio", "checkbox", "label"
inline constexpr char Key[] = "13"; // of its answer in the request
inline constexpr char Name[] = "W";
inline constexpr char Chosen[] = "Z";  // to begin with, a line each; the text of a label
inline constexpr char Options[] = "Y"; // "value=text" in each line
inline constexpr char IsRequired[] = "1";
inline constexpr char Layout[] = "2"; // 0: in columns; 1: one after the other
} // namespace field

namespace room {
inline constexpr char Form[] = "48"; // the type of the game that the form is for
inline constexpr char Zone[] = "17";
inline constexpr char Games[] = "U";

inline constexpr char Game[] = "19";
inline constexpr char Detail[] = "11";
inline constexpr char Rounds[] = "10"; // 0: without end, or ended before the first one

// In a list
inline constexpr char Owner[] = "6";
inline constexpr char PlayedInList[] = "9";
inline constexpr char Value21[] = "21"; // not in use

// By itself
inline constexpr char Number[] = "13";
inline constexpr char Stake[] = "7";
inline constexpr char Cap[] = "8";
inline constexpr char Played[] = "5";

// As its table needs it
inline constexpr char OwnZone[] = "51";     // with the room's stake and cap
inline constexpr char Fee[] = "8";          // still due: it is taken with the first round
inline constexpr char IsFeeShared[] = "10"; // not 0: by all who play there
inline constexpr char Value7[] = "7";       // not in use
} // namespace room

// Somebody who is in a room or a match, or in its ranking.
namespace player {
inline constexpr char Owner[] = "h"; // beside the list: whose it is, 0 for nobody's
inline constexpr char List[] = "i";
inline constexpr char Name[] = "26";
inline constexpr char Avatar[] = "27";
inline constexpr char Gender[] = "28";
inline constexpr char Won[] = "30"; // in that room or match
inline constexpr char Reward[] = "31";
inline constexpr char Level[] = "32";
inline constexpr char LevelName[] = "33";
inline constexpr char IsFriend[] = "36"; // of who asks, in a match's ranking
inline constexpr char Place[] = "34";    // one's own in the ranking; 0: none
} // namespace player

} // namespace game2

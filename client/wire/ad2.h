// The ads between the screens, under /rest/ad2/.
//
//     GET  item                Place -> an ad, or an empty object
//     POST click               Ad, Address, Device: a player has followed it
//     GET  item/{id}/action    -> Message: what the ad does
#pragma once

namespace ad2 {

// --- Each reply
inline constexpr char Code[] = "f";    // 0: it is done
inline constexpr char Message[] = "g"; // a command line; that of an ad is run by a tap on it

// --- An ad
inline constexpr char Number[] = "h"; // from 1 on
inline constexpr char Text[] = "e";
inline constexpr char Kind[] = "j"; // 1: the picture fills its frame; 2: it keeps its proportions
inline constexpr char Picture[] = "k";

// --- Requests
inline constexpr char Place[] = "a"; // "gameover"
inline constexpr char Ad[] = "b";    // its number
inline constexpr char Address[] = "c";
inline constexpr char Device[] = "d";

} // namespace ad2

// What is played, and what the hall says about it, under /rest/game2/. The largest service of all: its words for rooms
// and matches, for the shop, and for what comes for nothing stand in game2/{rooms,matches,shop,rewards}.h.
//
//     GET  data          -> what the hall offers (data); asked for at each sign-in
//     GET  dailydata     the same, when a new day has begun
//     GET  zones         zone::Game -> the zones of that game (zone)
//     GET  score_rank    ranking::Of, ranking::Period -> a row for each player (ranking::Column), the best first
//     GET  scores        page::Start, page::Size -> how the player's coins have changed (page, change)
//     POST feedback      Text: what he wants to tell those who run the hall
//
// A record has a namespace of its own, as one letter means many things here. Where no other answer is named, it is a
// Code and a Message.
#pragma once

namespace game2 {

// --- Each reply
inline constexpr char Code[] = "N";        // 0: it is done
inline constexpr char Message[] = "K";     // a command line
inline constexpr char Coins[] = "25";      // what the player has now
inline constexpr char Needed[] = "needed"; // so many coins are: why the hall has refused

// --- What many records have
inline constexpr char Id[] = "24";
inline constexpr char Icon[] = "14";
inline constexpr char Tag[] = "P"; // a ribbon over the icon, by the number of its picture: 1 hot, 2 new, ...
inline constexpr char Text[] = "p";

// --- What the hall offers: lists of the records below, and some words
namespace data {
inline constexpr char Games[] = "U";
inline constexpr char Zones[] = "50";
inline constexpr char Payments[] = "w"; // providers
inline constexpr char Ads[] = "A";      // providers
inline constexpr char Notices[] = "C";
inline constexpr char Banners[] = "H";
inline constexpr char Gifts[] = "B";   // one for each day in a row
inline constexpr char GiftDay[] = "M"; // which of them waits, from 1 on; 0: none
inline constexpr char Marquee[] = "D";
inline constexpr char Version[] = "G"; // only while there is a newer one
} // namespace data

namespace game {
inline constexpr char Type[] = "24";
inline constexpr char Name[] = "W";
inline constexpr char Address[] = "42"; // where its zones are played that have no address of their own
inline constexpr char ValueP[] = "P";   // not in use
inline constexpr char ValueL[] = "L";   // not in use
} // namespace game

namespace zone {
inline constexpr char Game[] = "40";
inline constexpr char Kind[] = "r"; // from 1 on, the dearer the higher; -1: rooms of friends, -2: matches
inline constexpr char Minimum[] = "t";
inline constexpr char Maximum[] = "u"; // 0: none
inline constexpr char Online[] = "41";
inline constexpr char Stake[] = "7";
inline constexpr char Cap[] = "8";    // the most that one opponent takes or loses in a round
inline constexpr char Offset[] = "s"; // added to each change of coins that the table shows
inline constexpr char Address[] = "42";
inline constexpr char Settings[] = "Y"; // "name=value" in each line
inline constexpr char TextV[] = "v";    // these four are not in use
inline constexpr char Text11[] = "11";
inline constexpr char Text13[] = "13";
inline constexpr char ValueN[] = "N";
} // namespace zone

// What a phone takes payments with, or shows ads with. It is told its settings by the command of its name.
namespace provider {
inline constexpr char Name[] = "13";
inline constexpr char Title[] = "W";
inline constexpr char Settings[] = "Y";
inline constexpr char Place[] = "40";   // of ads: 1 between two screens, 3 a video
inline constexpr char CoolDown[] = "y"; // seconds without its ads after a tap on one
inline constexpr char Weight[] = "x";   // its share of the turns; 0: out of use
inline constexpr char ValueZ[] = "z";   // not in use
} // namespace provider

namespace notice {
inline constexpr char Kind[] = "40"; // 1 on the board, 2 the day's, 5 a popup, 6 between the lines of a chat
inline constexpr char Command[] = "K";
inline constexpr char Argument[] = "q";
inline constexpr char TextO[] = "o"; // not in use
} // namespace notice

namespace banner {
inline constexpr char Title[] = "W";
inline constexpr char Command[] = "K";
inline constexpr char Label[] = "15";
inline constexpr char Picture[] = "J";
inline constexpr char Kind[] = "40";
inline constexpr char Place[] = "I";
} // namespace banner

namespace gift {
inline constexpr char Amount[] = "Z";
inline constexpr char Title[] = "W";
inline constexpr char Kind[] = "40"; // "score"
} // namespace gift

namespace version {
inline constexpr char Name[] = "13";
inline constexpr char Number[] = "Z";
inline constexpr char Mode[] = "40"; // 1 asks, 2 tells, 3 insists
inline constexpr char Command[] = "E";
inline constexpr char TextF[] = "F"; // not in use
} // namespace version

// --- Who has won the most: an array of these for each player
namespace ranking {
inline constexpr char Of[] = "G";      // "2": coins
inline constexpr char Period[] = "40"; // "day", "week", "total"
enum Column { Name, Won, Avatar, Player, Gender, Level, LevelName, Columns };
} // namespace ranking

// --- The player's coins
namespace page {
inline constexpr char Start[] = "37";
inline constexpr char Size[] = "38";
inline constexpr char Changes[] = "n";
inline constexpr char Total[] = "l"; // of all pages
} // namespace page

namespace change {
inline constexpr char Time[] = "16";
inline constexpr char Reason[] = "13";
inline constexpr char Amount[] = "Z";
inline constexpr char Coins[] = "l"; // that he had after it
} // namespace change

} // namespace game2

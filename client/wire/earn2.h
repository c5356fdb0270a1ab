// What a player earns by those whom he has invited, under /rest/earn2/.
//
//     GET  invite                  -> Link, Text, Inviter, InviterNumber, AgentCommand
//     GET  invitees                Start, Count -> a list of players
//     GET  orders                  Start, Count -> a list of what they have bought
//     GET  statements              Start, Count -> a list of what it has earned him, a day each
//     POST settlement              Statement -> Code, Message: has one paid
#pragma once

namespace earn2 {

// --- A part of a list
inline constexpr char Start[] = "f";
inline constexpr char Count[] = "g";

// --- The invitation
inline constexpr char Link[] = "u";
inline constexpr char Text[] = "v";
inline constexpr char Inviter[] = "b"; // the name of who has invited the player; "": nobody
inline constexpr char InviterNumber[] = "a";
inline constexpr char AgentCommand[] = "c"; // leads to more; "" for who is an agent already

// --- Somebody whom he has invited
inline constexpr char Number[] = "d"; // also that of a statement
inline constexpr char Name[] = "k";
inline constexpr char LevelName[] = "l";
inline constexpr char Level[] = "m";
inline constexpr char Gender[] = "w"; // 1: female
inline constexpr char Avatar[] = "n";
inline constexpr char Rounds[] = "e"; // how many he has played, in words

// --- An order
inline constexpr char Time[] = "o";
inline constexpr char Earned[] = "r";   // in words
inline constexpr char Relation[] = "k"; // of the buyer to the player
inline constexpr char Buyer[] = "q";
inline constexpr char Product[] = "p";

// --- A statement
inline constexpr char Amount[] = "h"; // in words
inline constexpr char Day[] = "i";
inline constexpr char State[] = "s"; // 0 open, 1 asked for, 2 settled, 4 deleted

// --- A settlement
inline constexpr char Statement[] = "t"; // its number
inline constexpr char Code[] = "s";      // 0: it is done
inline constexpr char Message[] = "j";   // a command line

} // namespace earn2

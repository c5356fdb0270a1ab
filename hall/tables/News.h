// How a round has ended, for those who were not there. Who has lost his line and comes back to a table within a minute
// hears it there; else the customer service writes it to him, and at once to who is in the lobby. It is kept in the
// store: whoever closes the program that runs the hall finds it when he is back.
#pragma once

#include "hall/Hall.h"

#include <string>

namespace hall::tables {

// The way leads back to where he has played, for as long as it goes on there; "" for none. See wayTo() in Places.h.
void keepNews(Hall& hall, int player, const std::string& words, const std::string& way = "");
// Tells somebody who has gone to the lobby. False when he is not there.
bool callBack(Hall& hall, int player, const std::string& words, const std::string& way);
// What nobody has told him yet, and he hears now; "" for nothing.
std::string takeNews(Hall& hall, int player);
// Writes to everybody whose minute is over or who is in the lobby, and of a place with a way back only to who is there
// to take it. Who has gone there, or has signed in anew, while his round goes on, reads where it is.
void deliverNews(Hall& hall);

// No round outlives the hall in which it was played. Whose coins were still at stake hears that they are his: at his
// table, else as soon as he has signed in anew and sees the lobby. From there he finds the way back.
void callOffRounds(Hall& hall);

// The command for a player who follows such a way (see wayTo() in Places.h): it leads to his seat while his round runs,
// else to the zones of the game, where he reads that it is over. "" when it is no way to a zone.
std::string wayBack(const Hall& hall, int player, const std::string& way);

} // namespace hall::tables

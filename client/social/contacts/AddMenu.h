// The ways to new company, behind the add button of the contact list and of the chat: ask a player by his number, open
// a group, or read a player's code.
#pragma once

#include "framework/QELController.h"

#include <string>

// Opens the small menu below the button. Where the hall offers none, the dialog for a number comes at once.
void openAddMenu(qel::QELController* screen, const engine::Widget* button);

// Hears what the phone's camera has read, for as long as the screen is shown: the number of a player. What is no
// player's code is passed over.
void onScannedPlayer(qel::QELController* screen, std::function<void(const std::string& id)> handler);

// Asks for a greeting, and with it for the friendship.
void askToBeFriends(const std::string& id);

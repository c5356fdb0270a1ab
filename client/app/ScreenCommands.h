// Commands that open something: screens and popups by the name of their layout, and pages in a browser.
#pragma once

#include "app/CommandCall.h"

void show(const CommandCall& call);         // "<layout> [text]"
void replaceScene(const CommandCall& call); // "<layout> [transition]"
void pushScene(const CommandCall& call);    // "<layout> [transition]"
// Opens the layout as a popup that gets the whole text.
void openWithText(const char* layout, const CommandCall& call);

void showNotification(const CommandCall& call); // "<text without blanks> [chat session]"
void showMarket(const CommandCall& call);
void showPaymentCode(const CommandCall& call); // the payment text, "" to end the waiting only
void enterInviter(const CommandCall& call);
void requestFriend(const CommandCall& call); // "<user> [mode]"
// Opens the page when the player agrees, who sees whose it is: another one sends him there.
void offerPage(const CommandCall& call);
// The same with his session.
void openSignedIn(const CommandCall& call);

// The lobby: where a signed-in user arrives, and where every table leads back to. It brings in the strip of games, asks
// for the data of the day and then shows what the day has to say: a notice, a gift, a new version, a higher level. It
// does so again when a new day has begun and nothing lies over it.
//
// The other panels of the lobby (bar, notice board, promotion icons) have controllers of their own in the same layout.
#pragma once

#include "framework/QELController.h"

struct AppVersion;

class MainController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;

    // The dialogs of the day, one above the other.
    void onDialog();
    // The first notice of that kind, unless the user has seen it. True when something was shown.
    bool showNotice(int kind);
    void logout();

    QEL_COMPONENT(MainController)

private:
    void addDashboard();
    void confirmExit();
    void showDialogsSoon();
    void lookForNextDay();
    void announceVersion(const AppVersion& version);
    void checkLevel();
};

// The landlord table's top bar. The table drives it through GameBarLayer.
//
// A ticker in it shows the last notice of the room until an empty one comes, and else now and then a piece of advice.
#pragma once

#include "tables/TableTopController.h"

class BaseGameLayer;

class GameTopController : public TableTopController {
public:
    GameTopController();
    void onEnter() override;
    void onCommand(const std::string& command) override;

    // --- What the table is doing
    void doEnterRoom() { endRound(); }
    void doPlayerFinding() { endRound(); }
    void doPlayerWait() { endRound(); }
    void doPlaying();
    // Nobody knows what was played before the line was cut: there is no counting until the next deal.
    void doReconnection();
    // The verdict falls where the ticker is, which is quiet meanwhile.
    void doVerdict();
    // Whether the player can hand over to the server; he cannot while it plays for him.
    void setRobotEnable(bool enabled);
    void onNotice(const std::string& content, const std::string& action);

    void quitGame();

    QEL_COMPONENT(GameTopController)

protected:
    void everySecond() override;

private:
    BaseGameLayer* table() const;
    void endRound();
    void collectAdvice();
    void toggleAutoPlay();
    void askToQuit();
    bool isInRound() const override;
    void showHelp();

    std::vector<std::string> notices_; // the advice to draw from
    std::string pendingNotice_;
    bool showsNotices_ = false;
};

// The poker tables' top bar. The table drives it, and is told by it when the player hands over or goes.
#pragma once

#include "tables/TableTopController.h"

class PokerTableController;
struct PokerTable;

class PokerTableTopController : public TableTopController {
public:
    PokerTableTopController();
    void onEnter() override;
    void onCommand(const std::string& command) override;

    // Before the bar enters. Without a table it offers nothing.
    void setParent(PokerTableController* table) { table_ = table; }

    // --- What the table is doing
    void setTitle(const PokerTable* table);
    void setHelpEnable(bool enabled);
    // Whether the player can look at the last result again.
    void setResultBtnShow(bool shown);
    // Whether the player can hand over to the server; he cannot while it plays for him.
    void setRobotEnable(bool enabled);
    void doEnterRoom();
    void doPlaying() { showHideBtns(true); }
    void gameReconnection() { showHideBtns(true); }

    void quitGame();

    QEL_COMPONENT(PokerTableTopController)

private:
    void askToQuit();
    bool isInRound() const override;

    PokerTableController* table_ = nullptr;
};

/*
 * Connects the buttons of a table's top bar to the table's controller. On entering, the bar is
 * built from the table's zone, id and match, and each handler calls back through table_; after
 * that the setters only show, hide or enable buttons as the table asks. Both ways of leaving, the
 * button and the "quit" command, pass through askToQuit.
 */
#include "poker/kit/PokerTableTopController.h"

#include "poker/kit/PokerGameUtil.h"
#include "poker/kit/PokerTalk.h"
#include "poker/table/PokerTableController.h"
#include "ui/MainUtil.h"

PokerTableTopController::PokerTableTopController()
    : TableTopController(pokerTable) {}

void PokerTableTopController::onEnter() {
    TableTopController::onEnter();
    // Every handler below uses table_, so without a table none is installed.
    if (!table_) return;
    const PokerTable* table = table_->table();
    if (build({table->zone, table->tableId, table->matchId})) addPanel("langBtn", "language", "langNode", false);

    setRobotEnable(true);
    reader->addClickEventListener("robotBtn", [this] {
        // Disabled before the message goes, so that one press hands over once;
        // setRobotEnable(true) brings the button back.
        setRobotEnable(false);
        table_->onWebSocketSendAutoMsg(true);
        table_->viewAutoBtnShow();
    });
    reader->addClickEventListener("quitBtn", [this] { askToQuit(); });
    reader->addClickEventListener("helpBtn", [this] {
        PokerGameUtil::showHelp(table_->owner(), table_->table()->gameType, table_->table()->helpFlag);
    });
    reader->addClickEventListener("resultBtn", [this] { table_->viewResultHistory(); });
    setHelpEnable(false);
    setResultBtnShow(false);
    showHideBtns(false);
}

void PokerTableTopController::onCommand(const std::string& command) {
    if (command == "quit" && table_) askToQuit();
}

void PokerTableTopController::setTitle(const PokerTable* table) {
    TableTopController::setTitle(table->gameType, table->level);
}

void PokerTableTopController::setHelpEnable(bool enabled) { reader->setNodeVisiable("helpBtn", enabled); }
void PokerTableTopController::setResultBtnShow(bool shown) { reader->setNodeVisiable("resultBtn", shown); }
void PokerTableTopController::setRobotEnable(bool enabled) {
    MainUtil::setBtnEnableWithOpacity(button("robotBtn"), enabled);
}

void PokerTableTopController::doEnterRoom() {
    showHideBtns(false);
    hideChat();
}

void PokerTableTopController::askToQuit() {
    // Between hands the player goes at once; while inHand is true he has to confirm, and quitGame
    // runs from that question.
    if (!isInRound()) return quitGame();
    askToLeave(owner()->parent(), [this] { quitGame(); });
}

bool PokerTableTopController::isInRound() const { return table_ && table_->table()->inHand; }

void PokerTableTopController::quitGame() { table_->leaveTable(); }

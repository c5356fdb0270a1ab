#include "poker/table/PokerWindowController.h"

#include "poker/table/PokerTableController.h"

void PokerWindowController::onEnter() {
    QELController::onEnter();
    reader->addClickEventListener("close", [this] { leave(); });
}

void PokerWindowController::onCommand(const std::string& command) {
    if (command == "leave") leave();
}

void PokerWindowController::leave() {
    if (auto* table = qel::findController<PokerTableController>(owner()->parent())) table->leaveTable();
}

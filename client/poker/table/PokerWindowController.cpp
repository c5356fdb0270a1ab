#include "poker/table/PokerWindowController.h"

#include "poker/table/PokerTableController.h"

namespace {

constexpr int AboveThePopups = 100000;

} // namespace

void PokerWindowController::open(engine::Node* table, const char* layout, const char* name) {
    if (table->childByName(name)) return;
    engine::Node* window = qel::QELDirector::getInstance()->addNode(table, layout);
    if (!window) return;
    window->setName(name);
    window->setZOrder(AboveThePopups);
}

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

/*
 * Puts a named window into the table's scene, finds it again by that name and removes it. The
 * window is no child of the table, so it reaches the table's controller through a weak handle when
 * the player wants to leave.
 */
#include "poker/table/PokerWindowController.h"

#include "engine/scene/Scene.h"
#include "poker/table/PokerTableController.h"

// It stands beside the table, as the player's windows do: in front of what stands on the table.
engine::Node* PokerWindowController::find(const engine::Node* table, const char* name) {
    const engine::Scene* scene = table->scene();
    return scene ? scene->childByName(name) : nullptr;
}

void PokerWindowController::open(engine::Node* table, const char* layout, const char* name) {
    // A table that is in no scene has no place for a window, and a name that is already there is
    // not opened twice.
    if (!table->scene() || find(table, name)) return;
    engine::Node* window = qel::QELDirector::getInstance()->addNode(table->scene(), layout);
    if (!window) return;
    // The name is what find and close go by, and what stops a second open.
    window->setName(name);
    windows::putBefore(window);
    // The window may outlive the table, so it holds the table weakly and asks for its controller
    // at the click.
    qel::QELReader::of(window)->addClickEventListener("close", [table = engine::Weak<engine::Node>(table)] {
        if (auto* controller = qel::findController<PokerTableController>(table.get())) controller->leaveTable();
    });
}

void PokerWindowController::close(const engine::Node* table, const char* name) {
    if (engine::Node* window = find(table, name)) window->removeFromParent();
}

void PokerWindowController::onCommand(const std::string& command) {
    auto* close = reader->find<engine::Widget>("close");
    // The command goes through the button, so leaving has one path for both.
    if (command == "leave" && close) close->click();
}

/*
 * Puts overlays on a node or on the running scene and takes them away again. The public functions
 * go through dialog to showOverlay or hideOverlay, and both look the overlay up by its name, as no
 * pointer to it is kept. showDataNone also asks the screen around the node for its words and for a
 * button.
 */
#include "ui/WaitingController.h"

#include "engine/core/Log.h"
#include "engine/draw/Label.h"
#include "engine/scene/Action.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "framework/QELController.h"
#include "ui/ShortText.h"

namespace {

constexpr int OverlayZ = 100000; // above every popup
constexpr float LongestWait = 30;
constexpr const char* NothingHere = "waiting_datanone"; // which waits for nothing

std::string nodeName(const std::string& overlay) { return "node_" + overlay; }

engine::Node* findOverlay(const engine::Node* parent, const std::string& name) {
    if (!parent) parent = engine::director().runningScene();
    return parent ? parent->childByName(nodeName(name)) : nullptr;
}

void leaveLater(engine::Node* overlay) {
    if (overlay->name() == nodeName(NothingHere)) return;
    overlay->scheduleOnce(
        "longest wait", [overlay](float) { overlay->removeFromParent(); }, LongestWait);
}

void showOverlay(engine::Node* parent, const std::string& name, float delay, const std::string& text) {
    // An overlay that is there already keeps its text and its delay; only its time limit is set
    // again.
    if (engine::Node* shown = findOverlay(parent, name)) return leaveLater(shown);
    engine::Node* overlay = qel::QELDirector::getInstance()->addNode(parent, "layout/" + name + ".qel");
    if (!overlay) return;
    if (!text.empty()) ui::setShortText(engine::as<engine::Label>(overlay->childByName("msg")), text);
    // Has to come before leaveLater, which knows by this name what may stay without a limit.
    overlay->setName(nodeName(name));
    engine::Layout::markFixed(overlay); // stands still on a list
    if (parent) overlay->setPosition(engine::Vec2(parent->contentSize()) * 0.5f);
    overlay->setVisible(false);
    // With a delay of 0.5, an overlay that is hidden again within half a second is never seen.
    overlay->runAction(engine::sequence({engine::hide(), engine::wait(delay), engine::show()}));
    leaveLater(overlay);
    overlay->setZOrder(OverlayZ);
}

// The controller of the screen that the node belongs to.
const qel::QELController* screenOf(const engine::Node* node) {
    // Starts at the node itself and passes over controllers without a reader, since the callers
    // read properties from it.
    for (; node; node = node->parent())
        if (const auto* screen = qel::findController<qel::QELController>(node); screen && screen->reader) return screen;
    return nullptr;
}

// A screen that says "nothingHereButton" has a way to what is missing: it closes, and "nothingHereCommand" leads on.
void offerWay(engine::Node* overlay, const qel::QELController& screen) {
    const std::string& title = screen.reader->getProperty("nothingHereButton");
    auto* button = overlay ? engine::as<engine::Button>(overlay->childByName("way")) : nullptr;
    if (!button || title.empty()) return;
    button->setVisible(true);
    button->setTitle(title);
    const std::string& command = screen.reader->getProperty("nothingHereCommand");
    // The command is copied into the callback, because the screen it was read from closes before
    // it runs.
    button->setOnClick([window = screen.owner(), command](engine::Widget*) {
        window->removeFromParent();
        if (!command.empty()) fn::FunctionFactory::getInstance()->invoke(command, "");
    });
}

void hideOverlay(engine::Node* parent, const std::string& name) {
    if (engine::Node* overlay = findOverlay(parent, name)) {
        engine::log("here");
        overlay->removeFromParent();
    }
}

} // namespace

void WaitingController::dialog(engine::Node* parent, const std::string& name, float delay, bool show,
                               const std::string& text) {
    if (show)
        showOverlay(parent, name, delay, text);
    else
        hideOverlay(parent, name);
}

void WaitingController::showDataWaiting(engine::Node* parent) { dialog(parent, "waiting_data", 0, true, ""); }

void WaitingController::hideDataWaiting(engine::Node* parent) { dialog(parent, "waiting_data", 0, false, ""); }

void WaitingController::showDataNone(engine::Node* parent, float delay, bool show) {
    const qel::QELController* screen = show ? screenOf(parent) : nullptr;
    // If the screen has no words for this, the text is empty and showOverlay leaves those of the
    // layout.
    dialog(parent, NothingHere, delay, show, screen ? screen->reader->getProperty("nothingHere") : "");
    // Comes after dialog, as the button is a child of the overlay. On a hide `screen` is null, and
    // nothing is offered.
    if (screen) offerWay(findOverlay(parent, NothingHere), *screen);
}

void WaitingController::showGlobalWaitting(const std::string& text) {
    // Without this, an overlay still standing would stay with its old text, and the new one would
    // not be shown.
    hideGlobalWaitting();
    dialog(nullptr, "waiting_global", 0, true, text);
}

void WaitingController::hideGlobalWaitting() { dialog(nullptr, "waiting_global", 0, false, ""); }

/*
 * Watches how long the server has been silent and decides when to ping, reconnect or leave the
 * table. keepAlive measures the silence; in a hand it starts gameReconnect, which moves through
 * LineLost, GaveUp and LineBack with table_->reconnecting as its state, while outside a hand it
 * ends in gameExit. The two exits with a message share exitShown and go through leaveAfter,
 * leaveTable skips the box, and all of them lead to sceneExit.
 */
#include "engine/core/Log.h"
#include "engine/scene/Director.h"
#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "poker/table/PokerTableController.h"
#include "poker/table/PokerWindowController.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"

using namespace pokertable;

namespace {

constexpr int MostSilenceInHand = 13;
constexpr int MostSilence = 121;

constexpr const char* Overlay = "reconnectNode";
constexpr int AboveThePopups = 100000;
constexpr float SecondsBetweenAttempts = 5;
constexpr float SecondsToReconnect = 60;

std::string text(const char* key) { return qel::QELDirector::getInstance()->getResource("poker", key); }

} // namespace

// --- Signs of life

int PokerTableController::silence() const { return int(engine::director().time() - lastReceiveTime); }

// Silence is counted in whole seconds. In a hand the line is taken for lost at 13; between hands
// pings go out at 10, 15, 20 and so on up to 120, and at 121 the player is sent out.
void PokerTableController::keepAlive() {
    if (table_->inHand) {
        if (silence() > SilenceLimit) onWebSocketSendPingMsg(0, true);
        if (silence() >= MostSilenceInHand) gameReconnect(LineLost);
        return;
    }
    if (silence() >= 10 && silence() % 5 == 0) onWebSocketSendPingMsg(0, true);
    if (silence() >= MostSilence) gameExit(text("exit_timeout"));
}

// --- A lost line

void PokerTableController::gameReconnect(int step) {
    // keepAlive repeats LineLost on each check while the silence lasts; the reconnecting flag lets
    // only the first one begin.
    if (step == LineLost && table_->inHand && !table_->reconnecting) beginReconnect();
    if (step == GaveUp && table_->reconnecting) giveUpReconnect();
    if (step != LineBack) return;
    if (engine::Node* overlay = sceneRoot->childByName(Overlay)) overlay->removeFromParent();
    sceneRoot->unschedule("reconnecting");
    sceneRoot->unschedule("reconnecting_timeout");
    // The overlay and the timers above are cleared in any case; only the flag depends on a
    // reconnect having begun.
    if (!table_->reconnecting) return;
    engine::log("status==1 reconnect ok");
    table_->reconnecting = false;
}

void PokerTableController::beginReconnect() {
    engine::log("status==2 reconnect begin");
    if (tableSocket) tableSocket->close();
    openWindow("layout/poker_reconnect.qel", Overlay);
    table_->reconnecting = true;
    sceneRoot->schedule(
        "reconnecting",
        [this](float) {
            if (!tableSocket || !table_->reconnecting) return;
            // Only a fully closed socket is opened, so an attempt still under way is left alone
            // until a later round.
            if (tableSocket->state() == engine::WebSocket::State::Closed) tableSocket->open();
            engine::log("status==2 reconnect running");
        },
        SecondsBetweenAttempts);
    sceneRoot->scheduleOnce(
        "reconnecting_timeout", [this](float) { gameReconnect(GaveUp); }, SecondsToReconnect);
}

// The player reads that it has failed. A late success still brings him back.
void PokerTableController::giveUpReconnect() {
    if (const auto* window = qel::findController<PokerWindowController>(sceneRoot->childByName(Overlay))) {
        window->reader->setLabelString("text", text("reconnect_fail"));
        window->reader->setNodeVisiable("loading", false);
    }
    // Only the attempts stop. The flag stays true, so further silence starts no second round, and
    // a later LineBack still finds a state to end.
    sceneRoot->unschedule("reconnecting");
}

void PokerTableController::openWindow(const char* layout, const char* name) {
    if (sceneRoot->childByName(name)) return;
    engine::Node* window = qel::QELDirector::getInstance()->addNode(sceneRoot, layout);
    if (!window) return;
    window->setName(name);
    window->setZOrder(AboveThePopups);
}

// --- The way out

void PokerTableController::gameException() {
    // exchange returns the old value, so whichever of gameException and gameExit comes first shows
    // its box and the other does nothing.
    if (std::exchange(exitShown, true)) return;
    table_->closing = true;
    leaveAfter(sceneRoot, text("server_error"));
}

void PokerTableController::onExitGame(const Document& message) { gameExit(JsonUtil::getString(message, Reason)); }

void PokerTableController::gameExit(const std::string& text) {
    if (std::exchange(exitShown, true)) return;
    table_->closing = true;
    leaveAfter(nullptr, text);
    if (auto* clock = reader->find("clockLabel")) clock->unschedule(KeepAliveTimer);
    if (tableSocket) tableSocket->close();
}

// The box may also leave because another scene has taken the table's place: then there is no table to leave.
void PokerTableController::leaveAfter(engine::Node* parent, const std::string& text) {
    MessageController::show(parent, text, [table = engine::Weak<engine::Node>(sceneRoot)](engine::Node*) {
        if (table && table->isRunning()) sceneExit();
    });
}

void PokerTableController::leaveTable() {
    table_->closing = true;
    sceneExit();
}

// The table was pushed over the zones or the lobby. Both are built anew, and nothing waits beneath them.
void PokerTableController::sceneExit() {
    const bool cameFromZones = UserManager::getInstance()->getIntegerForKey("zone_type") != 0;
    qel::QELDirector::getInstance()->replaceAllScenes(cameFromZones ? "layout/zone.qel" : "layout/main.qel",
                                                      "TransitionMoveInR", 0.5f);
}

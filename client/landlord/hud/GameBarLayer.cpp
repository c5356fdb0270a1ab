/*
 * Loads the top bar's layout on entering and passes the table's states on to the controller found
 * in it. While there is no controller, as before onEnter, those calls do nothing.
 */
#include "landlord/hud/GameBarLayer.h"

#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"

void GameBarLayer::onEnter() {
    Layer::onEnter();
    // Entering again with the controller still there must not add a second bar.
    if (m_pTopController) return;
    engine::Node* bar = qel::QELDirector::getInstance()->addNode(this, "layout/ddz_game_top.qel");
    m_pTopController = qel::findController<GameTopController>(bar);
}

void GameBarLayer::doEnterRoom() {
    if (m_pTopController) m_pTopController->doEnterRoom();
}

void GameBarLayer::doPlayerFinding() {
    if (m_pTopController) m_pTopController->doPlayerFinding();
}

void GameBarLayer::doPlayerWait() {
    if (m_pTopController) m_pTopController->doPlayerWait();
}

void GameBarLayer::doPlaying() {
    if (m_pTopController) m_pTopController->doPlaying();
}

void GameBarLayer::doReconnection() {
    if (m_pTopController) m_pTopController->doReconnection();
}

void GameBarLayer::showCount(const int* counts) {
    if (m_pTopController) m_pTopController->showCount(counts);
}

void GameBarLayer::setRobotEnable(bool enable) {
    if (m_pTopController) m_pTopController->setRobotEnable(enable);
}

void GameBarLayer::doVerdict() {
    if (m_pTopController) m_pTopController->doVerdict();
}

void GameBarLayer::onNotice(const std::string& content, const std::string& action) {
    if (m_pTopController) m_pTopController->onNotice(content, action);
}

// The sound plays in any case, but changing tables works only while the parent is a BaseGameLayer.
void GameBarLayer::changetableCallback(engine::Node*) {
    tables::sound("sound/SpecOk.mp3");
    if (auto* table = engine::as<BaseGameLayer>(parent())) table->changetable();
}

// Goes straight to quitGame, without the question that the bar's own quit button puts during a
// round.
void GameBarLayer::quit() {
    if (m_pTopController) m_pTopController->quitGame();
}

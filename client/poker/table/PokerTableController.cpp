#include "poker/table/PokerTableController.h"

#include "engine/scene/Director.h"
#include "engine/scene/Notifications.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerPlayerManager.h"
#include "session/UserManager.h"

namespace {

constexpr int ChatPhrases = 12;
constexpr int FirstThinkSeconds = 10; // until the server tells

} // namespace

PokerCardManager* PokerTableController::cards() const { return PokerCardManager::getInstance(); }
PokerPlayerManager* PokerTableController::players() const { return PokerPlayerManager::getInstance(); }
PokerPlayer* PokerTableController::playerOf(const rapidjson::Value& message) const {
    return players()->getPlayerByPos(JsonUtil::getInt(message, pokertable::Position));
}

void PokerTableController::onEnter() {
    QELController::onEnter();
    onInitData();
    if (!tableNode) {
        onInitView();
    } else { // another scene has covered the table, which begins anew
        gameReconnect(LineBack);
        viewClearAll();
    }
    onInitEvent();
    onWebSocketInit(); // last: whatever a message shows itself on is there by now
}

// The bus handlers, requests and timers go with the controller.
void PokerTableController::onExit() {
    table_->closing = true;
    if (tableSocket) tableSocket->close();
    engine::notifications().removeAll(this);
    cards()->clear();
    players()->clear();
    QELController::onExit();
}

void PokerTableController::onInitData() {
    if (!table_) table_ = PokerTableManager::getInstance()->getTable();
    if (!table_) table_ = std::make_shared<PokerTable>(); // the layout is only looked at
    table_->actionSeconds = table_->playSeconds = FirstThinkSeconds;
    table_->inHand = table_->closing = table_->reconnecting = false;
    table_->state = PokerTable::Waiting;
    table_->playerCount = PokerTable::MostPlayers;
    exitShown = false;
    lastReceiveTime = engine::director().time();

    qel::QELDirector* director = qel::QELDirector::getInstance();
    UserManager* session = UserManager::getInstance();
    std::vector<std::string>& phrases = session->chatPhrases;
    if (phrases.empty())
        for (int i = 1; i <= ChatPhrases; ++i)
            phrases.push_back(director->getResource("poker", qel::StringUtil::formatInt("chat_msg%d", i)));

    director->addFunction(
        "ad_callback", [](const std::string&) {}, this);
    director->addFunction(
        "audioPlayer_callback", [this](const std::string& argument) { onVoiceStarts(argument); }, this);
    director->addFunction(
        "property_refreshscore_callback", [this](const std::string&) { refreshPlayerScore(); }, this);
    engine::notifications().observe(
        "refreshData", [this](const std::any&) { refreshData(); }, this);
    session->setStringForKey("cur_game_language", "");
    betReset();
}

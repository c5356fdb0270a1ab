#include "poker/table/PokerTableController.h"

#include "engine/scene/Notifications.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerPlayerManager.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "ui/MessageController.h"

namespace {

constexpr int ChatPhrases = 12;
constexpr int FirstThinkSeconds = 10; // until the server tells

} // namespace

PokerCardManager* PokerTableController::cards() const { return PokerCardManager::getInstance(); }
PokerPlayerManager* PokerTableController::players() const { return PokerPlayerManager::getInstance(); }
PokerPlayer* PokerTableController::playerOf(const rapidjson::Value& message) const {
    return players()->getPlayerByPos(JsonUtil::getInt(message, pokertable::Position));
}

std::string PokerTableController::text(const char* key) {
    return qel::QELDirector::getInstance()->getResource("poker", key);
}

void PokerTableController::onEnter() {
    QELController::onEnter();
    onInitData();
    if (!tableNode_) {
        onInitView();
    } else { // another scene has covered the table, which begins anew
        gameReconnect(poker::Line::Back);
        viewClearAll();
    }
    onInitEvent();
    onWebSocketInit(); // last: whatever a message shows itself on is there by now
}

// The bus handlers, requests and timers go with the controller.
void PokerTableController::onExit() {
    table_->closing = true;
    line_.close();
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

    qel::QELDirector* director = qel::QELDirector::getInstance();
    UserManager* session = UserManager::getInstance();
    std::vector<std::string>& phrases = session->chatPhrases;
    if (phrases.empty())
        for (int i = 1; i <= ChatPhrases; ++i)
            phrases.push_back(director->getResource("poker", qel::StringUtil::formatInt("chat_msg%d", i)));

    director->addFunction(
        "ad_callback", [](const std::string&) {}, this);
    director->addFunction(
        "audioPlayer_callback",
        [this](const std::string& argument) {
            if (table_->inHand) speech_.onVoiceStarts(argument);
        },
        this);
    director->addFunction(
        "property_refreshscore_callback", [this](const std::string&) { refreshPlayerScore(); }, this);
    engine::notifications().observe(
        "refreshData", [this](const std::any&) { refreshData(); }, this);
    engine::notifications().observe(
        "newPushMsg", [](const std::any&) { GameServices::refreshScore(); }, this); // a gift
    session->setStringForKey("cur_game_language", "");
    betReset();
}

// --- The way out

void PokerTableController::gameReconnect(int step) { line_.reconnect(step); }

void PokerTableController::gameException() {
    if (std::exchange(exitShown, true)) return;
    table_->closing = true;
    leaveAfter(scene_, text("server_error"));
}

void PokerTableController::onExitGame(const Document& message) {
    gameExit(JsonUtil::getString(message, pokertable::Reason));
}

void PokerTableController::gameExit(const std::string& why) {
    if (std::exchange(exitShown, true)) return;
    table_->closing = true;
    leaveAfter(nullptr, why);
    if (auto* clock = reader->find("clockLabel")) clock->unschedule(KeepAliveTimer);
    line_.close();
}

// The box may also leave because another scene has taken the table's place: then there is no table to leave.
void PokerTableController::leaveAfter(engine::Node* parent, const std::string& why) {
    MessageController::show(parent, why, [table = engine::Weak<engine::Node>(scene_)](engine::Node*) {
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

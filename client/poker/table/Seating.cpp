#include "engine/core/Log.h"
#include "framework/JsonUtil.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerGameUtil.h"
#include "poker/kit/PokerPlayerController.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/kit/PokerSoundUtil.h"
#include "poker/kit/PokerTableTopController.h"
#include "poker/table/PokerTableController.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "tables/SpentItems.h"
#include "tables/Waiting.h"
#include "ui/MainUtil.h"

#include <algorithm>

namespace {

constexpr const char* Runner = "anim_running";

} // namespace

// --- The table

void PokerTableController::onInfo(const Document& message) {
    if (table_->inHand) GameServices::refreshScore(); // the hand has ended while the line was cut
    viewClearAll();
    viewAutoBtnClose();
    players()->clear();
    PokerTable& table = *table_;
    table.gameType = JsonUtil::getInt(message, "O", 9);
    table.level = JsonUtil::getInt(message, "P", 1);
    table.baseScore = JsonUtil::getInt(message, "Q");
    table.ticketFirst = JsonUtil::getInt(message, "S");
    table.ticketSecond = JsonUtil::getInt(message, "R");
    table.helpFlag = JsonUtil::getInt(message, "17");
    table.noStartButton = JsonUtil::getInt(message, "N") != 0;
    table.receiptsOn = JsonUtil::getInt(message, "L") != 0;
    table.minScore = JsonUtil::getLong(message, "M");
    table.state = PokerTable::Waiting;
    table.inHand = false;

    showTicket();
    mTotalBet = 1;
    betReset();
    refreshBet(START_BET, JsonUtil::getInt(message, "4"));
    if (table.noStartButton)
        setPanelVisible("nodeBegin", false);
    else
        viewBeginBtnShow();
    viewInviteShow();
    gameNotice(PokerMessageKind::Notice, JsonUtil::getString(message, "16"));
    UserManager::getInstance()->setStringForKey("cur_game_language", PokerGameUtil::getGameFileName(table.gameType));
    if (topBar) {
        topBar->setTitle(&table);
        topBar->setHelpEnable(table.helpFlag >= 1);
        topBar->setRobotEnable(false);
        topBar->doEnterRoom();
    }
    if (engine::Node* runner = sceneRoot->childByName(Runner)) runner->removeFromParent();
    engine::log("PokerTableController onInfo");
}

void PokerTableController::showTicket() {
    reader->setLabelString("ticketLabel",
                           occasion().ticket(table_->ticketFirst, MainUtil::getStringByWan(table_->ticketSecond)));
}

void PokerTableController::onData(const Document& message) {
    std::vector<std::string> texts;
    for (const rapidjson::Value& text : JsonUtil::getArray(message, "T"))
        if (text.IsString()) texts.emplace_back(text.GetString(), text.GetStringLength());
    if (!texts.empty()) PokerTableManager::getInstance()->setTipDatas(table_->gameType, std::move(texts));
}

void PokerTableController::viewPlayerMatching() {
    if (engine::Node* runner = sceneRoot->childByName(Runner)) runner->removeFromParent();
    engine::Sprite* runner = AnimateRunner::create([this] { gameException(); });
    runner->setPosition(qel::QELVisibleRect::center() - engine::Vec2(0, 50));
    sceneRoot->addChild(runner, 9999, Runner);
}

// --- Somebody comes

void PokerTableController::onJoin(const rapidjson::Value& join) {
    const int position = JsonUtil::getInt(join, "e");
    if (position < 1) return;
    const bool isOwn = JsonUtil::getInt(join, "g") == UserManager::getInstance()->user.id;
    if (isOwn) {
        viewClearAll();
        players()->clear();
    }
    // Whoever had the seat, or sat elsewhere, has gone.
    for (PokerPlayer* old :
         {players()->getPlayerByPos(position), players()->getPlayerById(JsonUtil::getInt(join, "g"))})
        if (old && players()->isContain(old->id)) removeFromSeat(old);
    if (isOwn) readTable(join);
    takeSeat(join);
    for (const rapidjson::Value& present : JsonUtil::getArray(join, "f"))
        onJoin(present);
    if (isOwn) onReconnect(join);
    viewInviteShow();
    if (isOwn) tables::SpentItems::ofTheTable()->onSeated();
}

void PokerTableController::removeFromSeat(const PokerPlayer* player) {
    const PokerSeat seat = player->seat;
    removeChange(player->position); // what he has won or lost
    players()->deletePlayer(player);
    PokerCardGroup::inhandCardDelete(cardNode, seat);
    PokerCardGroup::discardCardDelete(cardNode, seat);
}

void PokerTableController::readTable(const rapidjson::Value& ownJoin) {
    table_->playerCount = std::clamp(JsonUtil::getInt(ownJoin, "F", 2), 2, 4);
    table_->actionSeconds = JsonUtil::getInt(ownJoin, "A", 20);
    table_->playSeconds = JsonUtil::getInt(ownJoin, "B", 20);
    table_->totalCards = JsonUtil::getInt(ownJoin, "J", 54);
    table_->handCards = JsonUtil::getInt(ownJoin, "l", 17);
    cards()->setPlayerCount(table_->playerCount);
    cards()->setCardData(table_->totalCards, table_->handCards);
    setPanelVisible("nodeBegin", false);
}

void PokerTableController::takeSeat(const rapidjson::Value& join) {
    PokerPlayer* player = PokerPlayer::create();
    const User& user = UserManager::getInstance()->user;
    player->id = JsonUtil::getInt(join, "g");
    if (player->id == user.id) {
        static_cast<User&>(*player) = user;
        player->nickname = user.realName;
    } else {
        player->gender = JsonUtil::getInt(join, "h");
        player->score = JsonUtil::getLong(join, "C");
        player->nickname = JsonUtil::getString(join, "j");
        player->avatar = JsonUtil::getString(join, "i");
        player->level = JsonUtil::getInt(join, "E", 1);
        player->levelName = JsonUtil::getString(join, "D");
    }
    player->extra = JsonUtil::getInt(join, "d");
    player->position = JsonUtil::getInt(join, "e");
    player->seat = players()->getPlayerSeat(player->position);
    players()->addPlayer(player);
    PokerPlayerController::create(sceneRoot, player);
    PokerSoundUtil::playPlayerComeInEffect();

    // Who was there already comes without a code, and perhaps with cards.
    const bool wasPresent = !join.HasMember("b") && player->seat != SEAT_ME;
    if (player->controller) player->controller->readyOK(player, !wasPresent);
    if (const int count = JsonUtil::getInt(join, "l"); wasPresent && count >= 1)
        PokerCardGroup::inhandCardShow(cardNode, player->seat, Cards(std::size_t(count), PokerCard::Hidden));
}

// --- Back in a hand that still runs

void PokerTableController::onReconnect(const rapidjson::Value& join) {
    if (!join.HasMember("m")) return;
    const PokerPlayer* player = players()->getPlayerByPos(JsonUtil::getInt(join, "e"));
    if (!player) return;
    if (player->seat != SEAT_ME) viewThinkingClockShow(player->seat);
    table_->inHand = true;
    table_->state = PokerTable::Running;
    if (engine::Node* runner = sceneRoot->childByName(Runner)) runner->removeFromParent();
    if (JsonUtil::getInt(join, "I") != 0)
        viewAutoBtnShow();
    else
        viewAutoBtnClose();
    viewActionTabClose();
    setPanelVisible("nodeInvite", false);
    closeHandNames();

    refreshCardsCount(-1);
    for (const rapidjson::Value& play : JsonUtil::getArray(join, "G"))
        for (int card : cardsOf(play))
            refreshCardsCount(card);
    if (JsonUtil::getValue(join, "m").IsArray()) {
        PokerCardGroup::inhandCardShow(cardNode, SEAT_ME, cardsOf(join, "m"));
        PokerCardGroup::inhandCardSort(cardNode, SEAT_ME);
    }
    mTotalBet = 1;
    betReset();
    for (const rapidjson::Value& bet : JsonUtil::getArray(join, "5"))
        refreshBet(JsonUtil::getInt(bet, "3"), JsonUtil::getInt(bet, "4"), false);
    onBanker(join);
    restorePlay(join);
    for (const rapidjson::Value& present : JsonUtil::getArray(join, "f"))
        restorePlay(present);
    if (topBar) topBar->gameReconnection();
}

// What somebody has played still lies before him.
void PokerTableController::restorePlay(const rapidjson::Value& join) {
    const PokerPlayer* player = players()->getPlayerByPos(JsonUtil::getInt(join, "e"));
    const Cards played = cardsOf(join, "w");
    if (player && !played.empty()) PokerCardGroup::discardCardRestore(cardNode, player->seat, played, shownCards(join));
}

// --- Somebody goes

void PokerTableController::onLeave(const Document& message) {
    PokerPlayer* player = players()->getPlayerByPos(JsonUtil::getInt(message, "e"));
    if (!player) return;
    player->left = true;
    // During a hand his seat and cards stay.
    if (table_->state == PokerTable::Waiting && player->controller) player->controller->leave(player);
    viewInviteShow();
}

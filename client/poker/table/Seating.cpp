/*
 * Fills the table from the server's messages: first its rules, then its people, then a hand that
 * is already running. onInfo empties the table and stores the rules in table_. Every later arrival
 * goes through onJoin, which seats the newcomer with takeSeat and calls itself for those listed as
 * present. The own join also reads the seat and card counts before anybody is seated, and lets
 * onReconnect rebuild a running hand once all are there. Somebody who leaves during a hand is only
 * marked, and his seat is cleared when another takes it.
 */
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

#include <algorithm>

using namespace pokertable;

namespace {

// The scene knows the waiting animation by this name: viewPlayerMatching adds it, and onInfo and
// onReconnect take it away.
constexpr const char* Runner = "anim_running";

} // namespace

// --- The table

void PokerTableController::onInfo(const Document& message) {
    if (table_->inHand) GameServices::refreshScore(); // the hand has ended while the line was cut
    viewClearAll();
    viewAutoBtnClose();
    players()->clear();
    PokerTable& table = *table_;
    table.gameType = JsonUtil::getInt(message, GameType, 9);
    table.level = JsonUtil::getInt(message, Place, 1);
    table.baseScore = JsonUtil::getInt(message, Base);
    table.ticketFirst = JsonUtil::getInt(message, Fee);
    table.ticketSecond = JsonUtil::getInt(message, Cap);
    table.helpFlag = JsonUtil::getInt(message, HasHelp);
    table.noStartButton = JsonUtil::getInt(message, NoStart) != 0;
    table.receiptsOn = JsonUtil::getInt(message, WantsReceipts) != 0;
    table.minScore = JsonUtil::getLong(message, Minimum);
    // Waiting lets onLeave take a leaver's figure away at once. inHand is cleared only now because
    // the first line of this method still needs its old value.
    table.state = PokerTable::Waiting;
    table.inHand = false;

    showTicket();
    // The reset has to come before the starting bet, or it would wipe out the factor just
    // received.
    betReset();
    refreshBet(StartBet, JsonUtil::getInt(message, Factor));
    setPanelVisible("nodeBegin", false);
    // Where the table has no start button, the player is not shown until his own join arrives.
    if (!table.noStartButton) {
        viewBeginBtnShow();
        sitAndWait();
    }
    viewInviteShow();
    gameNotice(PokerMessageKind::Notice, JsonUtil::getString(message, Notice));
    UserManager::getInstance()->setStringForKey("cur_game_language", PokerGameUtil::getGameFileName(table.gameType));
    if (topBar_) {
        topBar_->setTitle(&table);
        topBar_->setHelpEnable(table.helpFlag >= 1);
        topBar_->setRobotEnable(false);
        topBar_->doEnterRoom();
    }
    removeFromScene(Runner);
    engine::log("PokerTableController onInfo");
}

// The player is seen at the table before he has pressed the button. He has no position there yet.
void PokerTableController::sitAndWait() {
    // Builds a small join message so that takeSeat can serve here too. It is called directly, as
    // onJoin turns away every position below 1.
    rapidjson::Document join(rapidjson::kObjectType);
    join.AddMember(PlayerId, UserManager::getInstance()->user.id, join.GetAllocator());
    join.AddMember(Position, -1, join.GetAllocator());
    takeSeat(join);
    const PokerPlayer* mine = players()->getMine();
    // takeSeat marks the own seat as ready unless others are playing. That is taken back here,
    // because the button is still to be pressed.
    if (mine && mine->controller) mine->controller->readyOK(mine, false);
}

void PokerTableController::showTicket() {
    reader->setLabelString("ticketLabel", occasion().ticket(table_->ticketFirst, table_->ticketSecond));
}

// Entries that are not strings are skipped. If none is left, the tips stored before stay as they
// are. The tips are filed under the game type, so onInfo must have set it by then.
void PokerTableController::onData(const Document& message) {
    std::vector<std::string> texts;
    for (const rapidjson::Value& text : JsonUtil::getArray(message, Texts))
        if (text.IsString()) texts.emplace_back(text.GetString(), text.GetStringLength());
    if (!texts.empty()) PokerTableManager::getInstance()->setTipDatas(table_->gameType, std::move(texts));
}

void PokerTableController::viewPlayerMatching() {
    // Takes away a runner from an earlier call, so that there is one at most.
    removeFromScene(Runner);
    engine::Sprite* runner = AnimateRunner::create([this] { gameException(); });
    runner->setPosition(qel::QELVisibleRect::center() - engine::Vec2(0, 50));
    scene_->addChild(runner, 9999, Runner);
}

// --- Somebody comes

void PokerTableController::onJoin(const rapidjson::Value& join) {
    const int position = JsonUtil::getInt(join, Position);
    // Positions count from 1; a missing or lower one seats nobody.
    if (position < 1) return;
    const bool isOwn = JsonUtil::getInt(join, PlayerId) == UserManager::getInstance()->user.id;
    // The own join starts the table afresh, which also takes away the figure that sitAndWait put
    // there.
    if (isOwn) {
        viewClearAll();
        players()->clear();
    }
    // Whoever had the seat, or sat elsewhere, has gone.
    for (PokerPlayer* old :
         {players()->getPlayerByPos(position), players()->getPlayerById(JsonUtil::getInt(join, PlayerId))})
        if (old && players()->isContain(old->id)) removeFromSeat(old);
    // Comes before takeSeat, which reads othersPlay to decide whether the own player is shown as
    // ready.
    if (isOwn) readTable(join);
    takeSeat(join);
    // Those present are described like newcomers, so each runs through this same method and
    // replaces whoever is still held at his position.
    for (const rapidjson::Value& present : JsonUtil::getArray(join, Others))
        onJoin(present);
    // Waits until the others are seated, since restorePlay looks each of them up before laying out
    // his cards.
    if (isOwn) onReconnect(join);
    viewInviteShow();
    if (isOwn) tables::SpentItems::ofTheTable()->onSeated();
}

void PokerTableController::removeFromSeat(const PokerPlayer* player) {
    // The seat is copied first: it is still needed for the cards after the player has been
    // deleted.
    const PokerSeat seat = player->seat;
    result_.removeChange(player->position); // what he has won or lost
    players()->deletePlayer(player);
    PokerCardGroup::inhandCardDelete(cardNode_, seat);
    PokerCardGroup::discardCardDelete(cardNode_, seat);
}

void PokerTableController::readTable(const rapidjson::Value& ownJoin) {
    // A missing number of seats counts as 2, and a number outside 2 to 4 is pulled to the nearer
    // end, so 5 becomes 4.
    table_->playerCount = std::clamp(JsonUtil::getInt(ownJoin, Seats, 2), 2, 4);
    table_->actionSeconds = JsonUtil::getInt(ownJoin, Seconds, 20);
    table_->playSeconds = JsonUtil::getInt(ownJoin, PlaySeconds, 20);
    table_->totalCards = JsonUtil::getInt(ownJoin, Deck, 54);
    table_->handCards = JsonUtil::getInt(ownJoin, Count, 17);
    // Tells takeSeat that the others are in the middle of a hand, which the own player has not
    // joined as ready.
    table_->othersPlay = JsonUtil::getInt(ownJoin, IsPlaying) != 0;
    cards()->setPlayerCount(table_->playerCount);
    cards()->setCardData(table_->totalCards, table_->handCards);
    setPanelVisible("nodeBegin", false);
}

void PokerTableController::takeSeat(const rapidjson::Value& join) {
    PokerPlayer* player = PokerPlayer::create();
    const User& user = UserManager::getInstance()->user;
    player->id = JsonUtil::getInt(join, PlayerId);
    // The own data come from the session, not from the message, and the real name is shown as the
    // nickname. For the others the message is the source.
    if (player->id == user.id) {
        static_cast<User&>(*player) = user;
        player->nickname = user.realName;
    } else {
        player->gender = JsonUtil::getInt(join, Gender);
        player->score = JsonUtil::getLong(join, Coins);
        player->nickname = JsonUtil::getString(join, Name);
        player->avatar = JsonUtil::getString(join, Portrait);
        player->level = JsonUtil::getInt(join, Level, 1);
        player->levelName = JsonUtil::getString(join, Title);
    }
    player->extra = JsonUtil::getInt(join, Extra);
    player->position = JsonUtil::getInt(join, Position);
    player->seat = players()->getPlayerSeat(player->position);
    players()->addPlayer(player);
    PokerPlayerController::create(scene_, player);
    if (player->seat != SEAT_ME) PokerSoundUtil::playPlayerComeInEffect(); // he has pressed a button, which clicked

    // Who was there already comes without a code, and perhaps with cards.
    const bool wasPresent = !join.HasMember(MessageCode) && player->seat != SEAT_ME;
    // A newcomer counts as ready, somebody already present does not, and the own player does
    // unless the others are playing.
    const bool isReady = !wasPresent && !(player->seat == SEAT_ME && table_->othersPlay);
    if (player->controller) player->controller->readyOK(player, isReady);
    // The others' cards are unknown here, so a count of 17 is shown as 17 hidden cards. A newcomer
    // gets none, even if his message has a count.
    if (const int count = JsonUtil::getInt(join, Count); wasPresent && count >= 1)
        PokerCardGroup::inhandCardShow(cardNode_, player->seat, Cards(std::size_t(count), PokerCard::Hidden));
}

// --- Back in a hand that still runs

void PokerTableController::onReconnect(const rapidjson::Value& join) {
    // The hand cards are the sign of a running hand. Without them the join is an ordinary one and
    // nothing is restored.
    if (!join.HasMember(Hand)) return;
    const PokerPlayer* player = playerOf(join);
    if (!player) return;
    if (player->seat != SEAT_ME) viewThinkingClockShow(player->seat);
    table_->inHand = true;
    table_->state = PokerTable::Running;
    if (centerTitle_) centerTitle_->setVisible(false);
    removeFromScene(Runner);
    if (JsonUtil::getInt(join, IsAutomatic) != 0)
        viewAutoBtnShow();
    else
        viewAutoBtnClose();
    viewActionTabClose();
    setPanelVisible("nodeInvite", false);
    closeHandNames();

    // The call with -1, which is no card, comes before the cards already played are reported one
    // by one.
    refreshCardsCount(-1);
    for (const rapidjson::Value& play : JsonUtil::getArray(join, Plays))
        for (int card : cardsOf(play))
            refreshCardsCount(card);
    if (JsonUtil::getValue(join, Hand).IsArray()) {
        PokerCardGroup::inhandCardShow(cardNode_, SEAT_ME, cardsOf(join, Hand));
        PokerCardGroup::inhandCardSort(cardNode_, SEAT_ME);
    }
    betReset();
    // The earlier bets are replayed in their order on top of the reset, with the last argument
    // false, unlike the bet set in onInfo.
    for (const rapidjson::Value& bet : JsonUtil::getArray(join, Bets))
        refreshBet(JsonUtil::getInt(bet, Bet), JsonUtil::getInt(bet, Factor), false);
    // The join also carries what a banker message would, so the same handler reads it.
    onBanker(join);
    restorePlay(join);
    for (const rapidjson::Value& present : JsonUtil::getArray(join, Others))
        restorePlay(present);
    if (topBar_) topBar_->gameReconnection();
}

// What somebody has played still lies before him.
void PokerTableController::restorePlay(const rapidjson::Value& join) {
    const PokerPlayer* player = playerOf(join);
    // Somebody who is not found, or who has nothing lying before him, is passed over.
    const Cards played = cardsOf(join, Played);
    if (!player || played.empty()) return;
    PokerCardGroup::discardCardRestore(cardNode_, player->seat, played, shownCards(join));
}

// --- Somebody goes

void PokerTableController::onLeave(const Document& message) {
    PokerPlayer* player = playerOf(message);
    if (!player) return;
    // The player stays in the player list even when his figure goes; onJoin removes him when
    // somebody takes his position.
    player->left = true;
    // During a hand his seat and cards stay.
    if (table_->state == PokerTable::Waiting && player->controller) player->controller->leave(player);
    viewInviteShow();
}

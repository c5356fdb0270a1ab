/*
 * Leads the table from one hand to the next. onBegin sets the state to Running and closes what was
 * offered between hands, onDeal lays out each seat's cards, and onSync corrects a hand by what the
 * server says. After the result gameContinue checks whether the player may go on, reports him
 * ready and calls viewClearAll, which brings seats, cards and factors back to their start. If the
 * next hand begins while the state is still Ended, onBegin does that clearing itself.
 */
#include "engine/scene/Action.h"
#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerPlayerController.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/kit/PokerSoundUtil.h"
#include "poker/kit/PokerTableTopController.h"
#include "poker/table/PokerTableController.h"
#include "poker/table/PokerWindowController.h"
#include "session/GameTypes.h"
#include "session/UserManager.h"
#include "session/services/MissingCoins.h"
#include "tables/SpentItems.h"
#include "tables/TableParts.h"
#include "ui/ConfirmController.h"
#include "ui/MessageController.h"
#include "ui/PopupText.h"

using namespace pokertable;

namespace {

constexpr float SecondsOfDeal = 5;
constexpr int NewHand = -1;
constexpr int DealEnds = 1; // the tag of the step that lays out the dealt hand

} // namespace

void PokerTableController::onReady(const Document& message) {
    const PokerPlayer* player = playerOf(message);
    if (player && player->controller) player->controller->readyOK(player, true);
}

// --- The deal

void PokerTableController::onBegin(const Document&) {
    if (table_->state == PokerTable::Ended) viewClearAll(); // nobody has waited for the player
    if (table_->inHand) MessageController::tipRes("main", "dealt_again");
    windows::callPlayer();
    table_->inHand = true;
    table_->othersPlay = false;
    table_->state = PokerTable::Running;
    if (centerTitle_) centerTitle_->setVisible(false); // cards and calls would lie on half of it
    result_.removeMatchRank();
    setPanelVisible("nodeInvite", false);
    viewAutoBtnClose();
    viewActionTabClose();
    // Must come after viewClearAll, whose stopAllActions on tableNode_ would cancel this delayed
    // step.
    tableNode_->runAction(engine::sequence({engine::wait(1), engine::call([this] {
                                                PokerSoundUtil::playBeginEffect();
                                                closeHandNames();
                                            })}));
    // -1 equals NewHand, so unseen_ starts over from the deck of this game type; any other value
    // counts as a card seen.
    refreshCardsCount(-1);
    if (topBar_) {
        topBar_->setRobotEnable(true);
        topBar_->doPlaying();
    }
    if (auto* ticket = reader->find("ticketLabel")) ticket->setOpacity(tables::FeesInPlay);
    tables::SpentItems::ofTheTable()->onSeated();
}

// During a hand nobody needs to read who is who: the cards take the place.
void PokerTableController::closeHandNames() {
    for (const PokerPlayer* player : players()->getPlayers())
        if (player->controller) {
            player->controller->readyOK(player, false);
            player->controller->nickname("");
            player->controller->levelName("");
        }
}

void PokerTableController::onDeal(const Document& message) {
    const PokerPlayer* player = playerOf(message);
    if (!player) return;
    const PokerSeat seat = player->seat;
    // For other seats the hidden cards come as a number: with no open cards and a Count of 17 the
    // hand becomes 17 hidden ones, and open cards stay in front.
    Cards dealt = cardsOf(message, Dealt);
    PokerCardGroup::inhandCardDelete(cardNode_, seat);
    if (seat == SEAT_ME)
        PokerSoundUtil::playDealCardEffect();
    else
        dealt.resize(dealt.size() + std::size_t(JsonUtil::getInt(message, Count)), PokerCard::Hidden);
    PokerCardGroup::inhandCardDealAnimate(cardNode_, dealt, seat, 0);

    // Each seat's message cancels the last timer and starts a new one, so the own hand is sorted 5
    // s after the last deal, not once per seat.
    tableNode_->stopActionByTag(DealEnds); // once for all seats
    engine::Action* end = engine::sequence(
        {engine::wait(SecondsOfDeal), engine::call([this] { PokerCardGroup::inhandCardSort(cardNode_, SEAT_ME); })});
    end->setTag(DealEnds);
    tableNode_->runAction(end);
}

// The server has told how a hand really is.
void PokerTableController::onSync(const Document& message) {
    const PokerPlayer* player = playerOf(message);
    if (!player) return;
    const PokerSeat seat = player->seat;
    if (seat != SEAT_ME) {
        const int count = JsonUtil::getInt(message, Count);
        // An equal count leaves the seat alone, since a replacement would turn cards that are
        // already open into hidden ones.
        if (count < 1 || count == handSize(seat)) return;
        return replaceHand(seat, Cards(std::size_t(count), PokerCard::Hidden));
    }
    if (JsonUtil::getValue(message, Hand).IsArray()) {
        replaceHand(seat, cardsOf(message, Hand));
        PokerCardGroup::inhandCardSort(cardNode_, seat);
    }
    // Only a message for the own seat closes the sync window, with or without cards in it.
    closeSync();
}

void PokerTableController::closeSync() { PokerWindowController::close(scene_, SyncWindow); }

void PokerTableController::onAuto(const Document&) { viewAutoBtnShow(); }

// --- The cards that are still out

void PokerTableController::refreshCardsCount(int card) {
    if (card == NewHand)
        unseen_.begin(gameOfType(table_->gameType).deck);
    else
        unseen_.see(card);
    if (topBar_) topBar_->showCount(unseen_.counts().data());
}

// --- After a hand

void PokerTableController::viewClearAll() {
    viewResultClose();
    if (centerTitle_) centerTitle_->setVisible(true);
    closeSync();
    // Cancels delayed steps such as the sort after the deal, which would otherwise still run after
    // the finished hand has been cleared.
    tableNode_->stopAllActions();
    for (const char* timer : {NamesTimer, ButtonsTimer, CoinsTimer})
        tableNode_->unschedule(timer);
    showCoins();
    silenceAll();
    cards()->clear();
    cardNode_->removeAllChildren();
    viewActionTabClose();
    players()->clearLeave();
    for (const PokerPlayer* player : players()->getPlayers()) {
        PokerPlayerController* view = player->controller;
        if (!view) continue;
        view->base(player);
        view->avatar(player->avatar, player->gender, player->level);
        view->readyOK(player, player->seat == SEAT_ME);
        view->bankerMark(player, false);
    }
    if (const PokerPlayer* mine = players()->getMine(); !mine || mine->left) players()->clear();
    // Read before betReset, which puts every kind back to 1. With a start of 2 and a rob factor of
    // 3 the total falls from 6 to 2.
    const int start = bets_.of(StartBet); // is told once for all hands
    betReset();
    refreshBet(StartBet, start);
    cards()->setLaizis({});
    if (auto* ticket = reader->find("ticketLabel")) ticket->setOpacity(255);
}

void PokerTableController::gameContinue() {
    // The order matters: the last hand ends the table whatever the score is, and too few coins
    // stop the player before the server is told that he is ready.
    if (isLastHand_) return occasion().showEnd(scene_, [this] { leaveTable(); });
    if (UserManager::getInstance()->user.score < table_->minScore) return showLowScore();
    onWebSocketSendReadyMsg();
    viewClearAll();
    viewInviteShow();
    // With Waiting set, onBegin does not clear the table a second time.
    table_->state = PokerTable::Waiting;
}

// Who cannot go on may get coins, or leave. The question goes by itself when there are enough.
void PokerTableController::showLowScore() {
    if (scene_->childByName(LowScorePopup)) return;
    qel::QELDirector* director = qel::QELDirector::getInstance();
    engine::Node* popup = director->addNode(scene_, "layout/confirm.qel", director->getResource("poker", "score_low"));
    auto* question = qel::findController<ConfirmController>(popup);
    if (!question) return;
    popup->setName(LowScorePopup);
    // A title is changed only where the resource has text; otherwise the layout's own stays.
    for (const auto& [button, key] : {std::pair("ok", "score_low_get"), std::pair("cancel", "score_low_leave")})
        if (const std::string& title = director->getResource("poker", key); !title.empty())
            if (auto* found = question->reader->find<engine::Button>(button)) found->setTitle(title);
    // The text is built anew from score_low each time, so a repeated call replaces the earlier
    // words and does not add to them.
    const auto tellWays = [question](const std::string& words) {
        ui::setPopupText(question->reader.get(),
                         qel::QELDirector::getInstance()->getResource("poker", "score_low") + '\n' + words);
    };
    service::describeMissingCoins(table_->minScore, tellWays, popup);
    question->reader->addClickEventListener("ok", [] { service::showFreeCoins(); });
    // Takes a copy of table_ in place of the controller, as it needs only the closing flag and
    // sceneExit.
    question->cancelCallback = [table = table_](engine::Widget*) {
        table->closing = true;
        sceneExit();
    };
}

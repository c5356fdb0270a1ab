/*
 * Starts a round and deals the cards one by one. onBeginGame readies the table, checks the hand
 * and schedules dealNext, which lays a card before the player and in both columns on each tick
 * until the hand is full. finishDeal then stops the timer and settles hand and columns, and the
 * bidding opens. Messages that arrive during the deal call finishDeal too, which cuts it short. In
 * play, sortOtherCard keeps the counts of the other seats.
 */
#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "framework/FunctionFactory.h"
#include "framework/PlayerWindows.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/sprites/CardSprite.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/CardColumn.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OwnHand.h"
#include "room/NetworkManager.h"

#include <algorithm>

namespace {

constexpr float CardSeconds = 0.23f;

void trackException() { fn::FunctionFactory::getInstance()->invoke("track", "trackCustomKVEvent CardException"); }

} // namespace

void BaseGameLayer::onBeginGame(const protocol::RBeginCardResult& deal) {
    // Left scheduled, the restart would clear the table in the middle of the new round, so its
    // work is done here and its timer dropped.
    if (isScheduled("restart")) { // the next round is faster than the clearing of the last one
        unschedule("restart");
        clearTable();
        isBetKnown = false;
        m_bRobbed = m_bTuoguan = false;
        m_iDizhuPosition = NoSeat;
    }
    if (!isBetKnown) { // nobody has asked for a seat anew
        startBet(1);
        refreshBet();
    }
    m_bRoundRunning = true;
    showFeltTitle(false); // until the next round: cards and calls would lie on half of it
    GameBarLayer* bar = topBar();
    if (bar) {
        bar->doPlaying();
        bar->setRobotEnable(true);
        tables::remove(m_pButtonMenu, {tag::CancelAutoPlay});
        m_bTuoguan = false;
    }
    updateSelfBeforeRob();
    for (int seat : otherSeats())
        updateOtherPlayerBeforeRob(seat);

    const std::vector<int> cards(deal.cards().begin(), deal.cards().end());
    if (cards.size() != DealtCards) return trackException();
    // A single card with the point 0 spoils the hand: the player leaves the room before takeDeal
    // sees it.
    if (std::any_of(cards.begin(), cards.end(), [](int card) { return CardUtils::getCardCaclPoint(card) == 0; })) {
        trackException();
        return NetworkManager::sharedNetworkManager()->quitRoom();
    }
    takeDeal(cards);
    windows::callPlayer();
    if (bar) bar->showCount(m_arrCardCounter.data());

    closeTurn();
    clearCards();
    tables::remove(this, {tag::RoomNotice, tag::InviteButton, tag::MatchRank});
    tables::sound("sound/Special_Dispatch.mp3");
    // The first card comes at once, the next ones from the timer, 0.23 seconds apart.
    dealNext();
    schedule(
        "deal", [this](float) { dealNext(); }, CardSeconds);
    // The value starts at 4, falls to 3 with the sixth card and to 2 with the twelfth, and
    // finishDeal sets it to 0.
    updateButtonDubo(4);
}

// Lays one card more in front of everybody, and moves the others aside.
void BaseGameLayer::dealNext() {
    // Tested before a card is laid, so the deal ends one tick after the last card, which has had
    // its CardSeconds to arrive.
    if (m_pSelfCardNode->childCount() == DealtCards) {
        finishDeal();
        doRobAction(0); // the bidding always opens there
        return;
    }
    const int dealt = m_pSelfCardNode->dealNext(CardSeconds);
    for (CardColumn* column : {m_pPrevCardNode, m_pNextCardNode})
        column->deal(dealt, CardSeconds);
    // The sooner the own cards are shown to all, the more it is worth.
    if (dealt == 6) updateButtonDubo(3);
    if (dealt == 12) updateButtonDubo(2);
}

void BaseGameLayer::finishDeal() {
    // The running timer is the mark of a deal in progress. Bid results and the first lead call
    // this as well, and after the deal they must not sort the hand and lay out the columns again.
    if (!isScheduled("deal")) return;
    unschedule("deal");
    updateButtonDubo(0);
    m_pSelfCardNode->refresh();
    sortAllCards(0);
    for (int seat : otherSeats())
        column(seat)->show(cardsLeft[std::size_t(seat)]);
}

void BaseGameLayer::clearCards() {
    m_pSelfCardNode->removeAllChildren();
    for (CardColumn* column : {m_pPrevCardNode, m_pNextCardNode})
        column->clear();
}

CardColumn* BaseGameLayer::column(int seat) const {
    return caclPosition(seat) == POS_LEFT ? m_pPrevCardNode : m_pNextCardNode;
}

void BaseGameLayer::sortOtherCard(int seat, int delta) {
    if (isOwnSeat(seat)) return;
    // A reference, so the new count is stored in cardsLeft.
    int& count = cardsLeft[std::size_t(seat)];
    // Keeps a count that has drifted from going below zero: 2 cards and a delta of -3 give 0.
    count = std::clamp(count + delta, 0, HandSlots);
    // isLast is fixed now, since the count may have changed again when the warning sounds 0.8
    // seconds later.
    if (count == 1 || count == 2)
        runAction(engine::sequence({engine::wait(0.8f), engine::call([this, seat, isLast = count == 1] {
                                        tables::sound("sound/Special_alert.mp3");
                                        speak(seat, isLast ? "baojing1.mp3" : "baojing2.mp3");
                                    })}));
    column(seat)->show(count, 0.15f);
}

void BaseGameLayer::onCardMoveDone(engine::Node* node) {
    auto* card = engine::as<CardSprite>(node);
    if (!card) return engine::log("can't find CardSprite");
    card->setCanSelect(true);
    card->setPulled(false, false);
}

/*
 * Takes a round from its result to an empty table. onEndGame stops play, lays open the cards that
 * are left, settles each seat and sets timers that reveal names, coins and finally the restart.
 * settleOwn keeps the own outcome in medal_ and the session, and restart reads medal_ and isOver_
 * to decide what the player sees next. restart can also come early, from a new seat or a change of
 * table, so it and clearTable cancel the timers still pending.
 */
#include "engine/scene/Action.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/sprites/BalanceAnimLayer.h"
#include "landlord/sprites/SmallCards.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OtherPlayer.h"
#include "landlord/table/OwnPlayer.h"
#include "session/UserManager.h"
#include "tables/ThrownItems.h"
#include "tables/Verdict.h"

#include <algorithm>
#include <array>

namespace {

constexpr tables::Records records{"continue_win", "topbetcount"};

// The server counts from 1 and the enum from 0, so a wintype of 1 becomes the value 0.
EBalanceType balanceOf(const protocol::RCardEndResult::RScoreEnd& entry) { return EBalanceType(entry.wintype() - 1); }

EAvatarType faceOf(const protocol::RCardEndResult::RScoreEnd& entry) {
    return isWin(balanceOf(entry)) ? AVATAR_SMILE : AVATAR_CRY;
}

} // namespace

void BaseGameLayer::onEndGame(const protocol::RCardEndResult& result) {
    finishDeal();
    closeTurn();
    m_bRoundRunning = false;
    if (GameBarLayer* bar = topBar()) bar->doVerdict();
    tables::removeEmotes(this);
    // From here on isLandlord is false for every seat; the code below therefore takes the landlord
    // from result.dzpos().
    m_iDizhuPosition = NoSeat;
    // The doubling has to come before settleOwn, which hands m_iBet to the records.
    if (result.spring()) {
        raiseBet(2, "public_ct");
        refreshBet();
    }
    self().showLevel();
    clearCards();
    endTuoguan();
    tables::remove(this, {tag::BetsPanel});

    // A seat without an entry and a seat with an empty one both stay false, and both go to
    // keepLast.
    std::array<bool, Seats> hasRest{};
    for (const auto& left : result.leavecard()) {
        lastMoves_.layOpen(left.positionid(), {{left.cards().begin(), left.cards().end()}});
        hasRest[std::size_t(left.positionid())] = left.cards_size() > 0;
    }
    for (int seat = 0; seat < Seats; ++seat)
        if (!hasRest[std::size_t(seat)]) lastMoves_.keepLast(seat);
    lastMoves_.silenceAll();
    // settleOwn changes the score at once, but the coin label waits until the amounts are due.
    scheduleOnce(
        OwnCoins, [this](float) { refreshCoin(); }, tables::UntilAmounts);

    // Emptied first, so that a result without an entry for the own seat does not leave the last
    // round's medal for restart.
    medal_ = {};
    for (const auto& entry : result.scoreend()) {
        const int seat = entry.positionid();
        if (isOwnSeat(seat)) {
            settleOwn(entry, result.dzpos());
            continue;
        }
        other(seat).makeFace(character(seat, result.dzpos()), faceOf(entry));
        updateOtherPlayerAfterEnd(entry);
    }
    // If the table is already between rounds when the callback runs, it leads on by itself;
    // otherwise restart finds isOver_ set and does so.
    occasion().countRound(this, [this] {
        isOver_ = true;
        if (isBetweenRounds()) leadToPlaces();
    });
    // First one sees the cards, then the names of those who pay and are paid, then all amounts together.
    scheduleOnce(
        "names",
        [this](float) {
            for (int seat : otherSeats())
                other(seat).showName();
        },
        tables::UntilNames);
    scheduleOnce(
        "restart", [this](float) { restart(); }, 4);
}

void BaseGameLayer::settleOwn(const protocol::RCardEndResult::RScoreEnd& own, int landlord) {
    UserManager* session = UserManager::getInstance();
    medal_ = records.count(isWin(balanceOf(own)), m_iBet);
    self().makeFace(character(m_iPosition, landlord), faceOf(own));
    addChild(BalanceAnimLayer::create(balanceOf(own)), 860, tables::PartOfResult);

    const int change = own.score() + m_pZone->valueS;
    session->setIntegerForKey("game_win_score", change);
    self().showResult(change);

    // Without a total from the server the change is limited before it is added. With a capScore of
    // 1000 a farmer's -1500 counts as -1000, while a landlord's limit is 2000 and -1500 stays.
    const std::int64_t cap = std::int64_t(m_pZone->capScore) * (isOwnSeat(landlord) ? 2 : 1);
    session->takeScore(own.has_totalscore() ? own.totalscore()
                                            : session->user.score + std::clamp<std::int64_t>(own.score(), -cap, cap));
}

void BaseGameLayer::showFeltTitle(bool isShown) {
    if (engine::Node* title = m_pTableSprite->childByName(tables::FeltTitle)) title->setVisible(isShown);
}

void BaseGameLayer::clearTable() {
    showFeltTitle(true);
    finishDeal();
    closeTurn();
    lastMoves_.silenceAll();
    // Otherwise the names could still come up over a table that has been cleared.
    unschedule("names");
    // Several nodes may share this name and a lookup gives one, so it is repeated until none is
    // left.
    while (engine::Node* part = childByName(tables::PartOfResult))
        part->removeFromParent();
    lastMoves_.takeAwayPlays();
    lastMoves_.takeAwayRests();
    tables::remove<SmallCardSprite>(
        this, {tag::BottomCard, tag::BottomCard + 1, tag::BottomCard + 2, tag::WildcardIndicator});
    if (engine::Node* bonus = childByName("bottomBonus")) bonus->removeFromParent();
    endTuoguan();
    tables::remove(this, {tag::BetsPanel});
    removeLandlordMark();
    updateSelfRestore();
}

void BaseGameLayer::restart() {
    unschedule("restart");
    unschedule(OwnCoins);
    isBetKnown = false;
    onRestBets();
    UserManager::getInstance()->showInterstitialAd();
    if (m_pPlayerInfo) m_pPlayerInfo->removeFromParent();
    clearTable();
    clearCards();
    if (GameBarLayer* bar = topBar()) bar->doPlayerWait();

    // The data go back to their starting values before the refresh calls below draw from them.
    initPlayerAndCard();
    refreshTicket(true);
    refreshBet();
    refreshCoin();
    refreshMatchRank();
    for (int seat : otherSeats())
        deleteOtherPlayer(seat);
    amounts_.makeRoom();

    // A medal goes first, then the end of the series of rounds; the start buttons come only when
    // neither is due.
    if (medal_)
        showMedal(medal_);
    else if (isOver_)
        leadToPlaces();
    else
        updateButtonStart();
}

#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OwnHand.h"
#include "session/UserManager.h"

#include <algorithm>

void BaseGameLayer::onReconnectResult(const protocol::RReconnectResult& result) {
    removeLoading();
    unschedule("restart");
    clearTable();
    showFeltTitle(false);
    clearCards();
    updateButtonNone();
    initPlayerAndCard();
    m_vecLastCards = m_vecTipCards = {};
    m_bMingpai = m_bDuboChosen = result.dubo() == ShownCardsBet; // it counts until somebody calls

    m_iTableId = result.tableid();
    m_iPosition = result.positionid();
    m_arrPlayerId[std::size_t(m_iPosition)] = UserManager::getInstance()->user.id;
    for (const protocol::RPlayerJoin& join : result.otherplayer().player())
        createOtherPlayer(join.positionid(), join);
    m_bRoundRunning = true;
    if (GameBarLayer* bar = topBar()) {
        bar->doPlaying();
        bar->doReconnection();
    }
    restoreBet(result);
    restoreCards(result);
    updateSelfBeforeRob();
    for (int seat : otherSeats())
        updateOtherPlayerBeforeRob(seat);

    if (result.reconnectresulttype() == protocol::RReconnectResult::TABLENOROB) {
        m_bRobbed = result.hasjiaodizhu();
        if (!result.has_waitactionpositionid()) return;
        if (result.has_lastrobaction()) showBid(result.lastrobaction().positionid(), result.lastrobaction().rob());
        if (result.has_lastprevrobaction())
            showBid(result.lastprevrobaction().positionid(), result.lastprevrobaction().rob());
        return doRobAction(result.waitactionpositionid());
    }
    m_iDizhuPosition = result.dzpositionid();
    std::copy(result.stakes().begin(), result.stakes().end(), stakes.begin());
    countOpposingStakes();
    refreshBet();
    showRoles(false);
    showBottomCards(result.dipai(), result.dipaibet());
    restorePlays(result);
}

void BaseGameLayer::restoreBet(const protocol::RReconnectResult& result) {
    startBet(result.dubo());
    if (result.bet() >= 1) raiseBet(result.bet(), "public_qdz");
    if (result.jiabei()) raiseBet(2, "self_wd");
    if (result.dipaibet() >= 2) raiseBet(result.dipaibet(), "public_dp");
    constexpr int MostBombs = 14; // one of each rank, and the rocket
    for (int bomb = 0; bomb < std::min(result.bomb(), MostBombs); ++bomb)
        raiseBet(2, "public_zd");
    refreshBet();
    refreshTicket(false);
}

void BaseGameLayer::restoreCards(const protocol::RReconnectResult& result) {
    const auto& cards = result.mycards().card();
    std::copy_n(cards.begin(), std::min(cards.size(), HandSlots), m_arrCards.begin());
    m_pSelfCardNode->refresh();
    if (result.laizi() > 0) showWildcard(result.laizi());
    sortAllCards(1);
    for (const auto& left : result.othercardleave()) {
        if (!isSeat(left.positionid()) || isOwnSeat(left.positionid())) continue;
        cardsLeft[std::size_t(left.positionid())] = std::clamp(left.cardleave(), 0, HandSlots);
        sortOtherCard(left.positionid(), 0);
    }
}

// Of the last two plays only one lies on the table, and passes are told; but both count for who must beat what.
void BaseGameLayer::restorePlays(const protocol::RReconnectResult& result) {
    if (!result.has_waitactionpositionid()) return;
    if (!result.has_lastcardaction()) return doCardAction(result.dzpositionid(), true);
    const auto restore = [this](const protocol::RReconnectResult::RCardAction& action, bool isShown) {
        const int seat = action.positionid();
        if (!action.has_cards()) return showPass(seat);
        const Play play{{action.cards().card().begin(), action.cards().card().end()}, action.cardtype()};
        keepPlay(seat, play);
        if (!isShown) return;
        showFeltTitle(false);
        // The hall tells what his wildcards stood for, and not which cards they were.
        const bool isKnown = isOwnSeat(seat) && ownPlay_.cards == play.cards;
        lastMoves_.layDown(seat, isKnown ? ownPlay_ : play);
    };
    restore(result.lastcardaction(), true);
    if (result.has_lastprevcardaction()) restore(result.lastprevcardaction(), !result.lastcardaction().has_cards());
    doCardAction(result.waitactionpositionid(), isLead());
}

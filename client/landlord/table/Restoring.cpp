/*
 * Builds a running round up again from a single message after a reconnect. onReconnectResult
 * empties the table, takes over the ids, seats the others and restores bet and hands. Then it
 * divides: while there is no landlord the last bids are shown and doRobAction goes on, otherwise
 * roles, bottom cards and last plays follow and doCardAction opens the waiting turn. The table has
 * to be cleared before the rest, which would else be drawn over the old round.
 */
#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OwnHand.h"
#include "session/UserManager.h"

#include <algorithm>
#include <bit>

namespace {
std::vector<int> listOf(const protocol::RCards& cards) { return {cards.card().begin(), cards.card().end()}; }
} // namespace

void BaseGameLayer::onReconnectResult(const protocol::RReconnectResult& result) {
    removeLoading();
    // A restart that is still pending must not run into the round that is restored here.
    unschedule("restart");
    clearTable();
    showFeltTitle(false);
    clearCards();
    updateButtonNone();
    initPlayerAndCard();
    m_vecLastCards = m_vecTipCards = {};
    m_bMingpai = m_bDuboChosen = result.dubo() == ShownCardsBet; // it counts until somebody calls

    m_iTableId = result.tableid();
    // passCallback and sendPlay put this position and the table id into their requests, so both
    // must be set before a turn is opened.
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
        // With no seat to wait for, no bids are shown and no turn is opened.
        if (!result.has_waitactionpositionid()) return;
        restoreBids(result);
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
    // The bet is built up by the same steps as in play, each under its own name. A bet of 2, a
    // doubling and one bomb make three calls with 2 each; a factor for the bottom cards below 2 is
    // left out.
    if (result.bet() >= 1) raiseBet(result.bet(), "public_qdz");
    if (result.jiabei()) raiseBet(2, "self_wd");
    if (result.dipaibet() >= 2) raiseBet(result.dipaibet(), "public_dp");
    constexpr int MostBombs = 14; // one of each rank, and the rocket
    // The limit also bounds the loop: a message that tells of 40 bombs raises the bet 14 times.
    for (int bomb = 0; bomb < std::min(result.bomb(), MostBombs); ++bomb)
        raiseBet(2, "public_zd");
    refreshBet();
    refreshTicket(false);
}

// Whoever took the role over has doubled the bet, so it tells which of the last two spoke before anybody had called.
void BaseGameLayer::restoreBids(const protocol::RReconnectResult& result) {
    // The first yes makes the bet 1 and each further one doubles it, so bets of 1, 2 and 4 stand
    // for 1, 2 and 3 yeses.
    int yeses = !result.hasjiaodizhu() ? 0 : result.bet() < 1 ? Seats : std::bit_width(unsigned(result.bet()));
    const auto restore = [&](const protocol::RReconnectResult::RRobAction& answer) {
        // This goes backwards from the last answer, so what remains are the yeses before it. With
        // a bet of 2 and two yeses, the last leaves 1 and counts as spoken after a call, and the
        // one before leaves 0 and was the call itself. showBid is therefore called with m_bRobbed
        // as it was at that moment, and the flag gets its present value at the end.
        yeses -= answer.rob();
        m_bRobbed = yeses > 0;
        showBid(answer.positionid(), answer.rob());
    };
    if (result.has_lastrobaction()) restore(result.lastrobaction());
    if (result.has_lastprevrobaction()) restore(result.lastprevrobaction());
    m_bRobbed = result.hasjiaodizhu();
}

void BaseGameLayer::restoreCards(const protocol::RReconnectResult& result) {
    const auto& cards = result.mycards().card();
    std::copy_n(cards.begin(), std::min(cards.size(), HandSlots), m_arrCards.begin());
    // The sprites must exist before sortAllCards, since layOut moves only those that it finds.
    m_pSelfCardNode->refresh();
    if (result.laizi() > 0) showWildcard(result.laizi());
    sortAllCards(1);
    for (const auto& left : result.othercardleave()) {
        if (!isSeat(left.positionid()) || isOwnSeat(left.positionid())) continue;
        cardsLeft[std::size_t(left.positionid())] = std::clamp(left.cardleave(), 0, HandSlots);
        // The count has just been set and no card leaves the hand, hence 0, where a play hands
        // over the cards that go.
        sortOtherCard(left.positionid(), 0);
    }
}

// Of the last two plays only one lies on the table, and passes are told; but both count for who must beat what.
void BaseGameLayer::restorePlays(const protocol::RReconnectResult& result) {
    using Action = protocol::RReconnectResult::RCardAction;
    const auto layDown = [this](const Action& action) {
        showFeltTitle(false);
        const auto& held = action.held();
        lastMoves_.layDown(action.positionid(),
                           {listOf(action.cards()), action.cardtype(), {held.begin(), held.end()}});
    };
    if (!result.has_waitactionpositionid()) { // the round is over, and this play has ended it
        if (result.lastcardaction().has_cards()) layDown(result.lastcardaction());
        return;
    }
    // Nobody has played yet, so the landlord leads.
    if (!result.has_lastcardaction()) return doCardAction(result.dzpositionid(), true);
    const auto restore = [&](const Action& action, bool isShown) {
        // An action without cards is a pass: it is shown, but not kept as a play.
        if (!action.has_cards()) return showPass(action.positionid());
        keepPlay(action.positionid(), {listOf(action.cards()), action.cardtype()});
        if (isShown) layDown(action);
    };
    restore(result.lastcardaction(), true);
    // The play before is laid down only if the last action was a pass. If somebody played a pair
    // and the next seat passed, the pair lies on the table. isLead is asked after both have been
    // taken in.
    if (result.has_lastprevcardaction()) restore(result.lastprevcardaction(), !result.lastcardaction().has_cards());
    doCardAction(result.waitactionpositionid(), isLead());
}

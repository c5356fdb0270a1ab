/*
 * Takes the table from the end of the bidding into the round. onRobEndResult either has the cards
 * dealt again through doDraw, or stores the landlord's seat and the stakes, shows roles, bottom
 * cards and bet, opens the question of doubling and hands out the bottom cards. m_iDizhuPosition
 * is what these steps share, so it is set before them.
 */
#include "engine/scene/Action.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "landlord/sprites/SmallCards.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OpenTurn.h"
#include "landlord/table/OtherPlayer.h"
#include "landlord/table/OwnHand.h"
#include "landlord/table/OwnPlayer.h"
#include "landlord/table/VisibleRect.h"
#include "session/UserManager.h"
#include "tables/CardFace.h"
#include "tables/GameUtils.h"
#include "ui/MessageController.h"
#include "wire/landlordtable.h"

#include <algorithm>
#include <functional>

using engine::Node;
using engine::Sprite;
using engine::Vec2;

namespace {

// Where the mark stands, seen from the figure.
enum MarkKind { OwnMark = 0, RightMark = 1, LeftMark = 2 };

} // namespace

void BaseGameLayer::onRobEndResult(const protocol::RRobEndResult& result) {
    finishDeal();
    // Nothing else is read from a failed result, and faultOf does not look at the rest of it
    // either.
    if (result.robendtype() == protocol::RRobEndResult::ROB_FAIL) return doDraw();
    closeTurn();
    m_iDizhuPosition = result.robpositionid();
    lastMoves_.silenceAll();
    // faultOf admits no more factors than there are seats. A shorter list leaves the remaining
    // stakes as they were.
    std::copy(result.stakes().begin(), result.stakes().end(), stakes.begin());
    countOpposingStakes();
    showRoles(true);
    showBottomCards(result.dipai(), result.dipaibet());
    // A bonus below 2 neither changes the bet nor appears among its details; showBottomCards draws
    // no mark for it either.
    if (result.dipaibet() >= 2) {
        multiplyBet(result.dipaibet());
        m_mapBetDetail["public_dp"] = result.dipaibet();
    }
    refreshBet();
    openDoubleChoice();
    self().dimLevel();
    for (int seat : otherSeats())
        other(seat).dimLevel();
    // Has to come before the bottom cards are taken, since the sorting at the end of that step
    // depends on the wildcard.
    if (result.laizi() > 0) showWildcard(result.laizi());
    takeBottomCards(result);
}

// The landlord gets the bottom cards. The own ones come raised, so that the player sees which they are.
void BaseGameLayer::takeBottomCards(const protocol::RRobEndResult& result) {
    if (isLandlord(m_iPosition)) {
        m_pSelfCardNode->raise({}, false);
        // The qualified name is needed: without it the lookup would find this very method.
        Round::takeBottomCards({result.dipai().card().begin(), result.dipai().card().end()});
        m_pSelfCardNode->refresh();
        // These are slots, not card codes: the three that follow the dealt cards.
        m_pSelfCardNode->raise({DealtCards, DealtCards + 1, DealtCards + 2}, false);
    } else {
        // For another seat only the number of additional cards is passed on, not which they are.
        sortOtherCard(m_iDizhuPosition, HandSlots - DealtCards);
    }
    // Any layout but 0 makes LaiziGameLayer::sortPoint move the wildcards to their special place.
    sortAllCards(wildcard > 0 ? 2 : 0);
}

void BaseGameLayer::showRoles(bool isLive) {
    const Vec2 place = self().takeRole(character(m_iPosition, m_iDizhuPosition), isLive);
    if (isLandlord(m_iPosition)) dizhuMark(OwnMark, place);

    for (int seat : otherSeats()) {
        OtherPlayer player = other(seat);
        player.takeRole(character(seat, m_iDizhuPosition), isLive);
        // A seat without a figure still takes its role, but there is nothing to place the mark by.
        if (const Node* figure = player.figure(); figure && isLandlord(seat))
            dizhuMark(caclPosition(seat) == POS_LEFT ? LeftMark : RightMark, figure->position());
    }
}

void BaseGameLayer::showBottomCards(const protocol::RCards& cards, int bonus) {
    std::vector<int> sorted(cards.card().begin(), cards.card().end());
    // Sorts a copy, highest point first; cards of equal points keep the order in which they came.
    std::ranges::stable_sort(sorted, std::greater(), CardUtils::getCardCaclPoint);
    const int count = std::min(int(sorted.size()), HandSlots - DealtCards);
    for (int i = 0; i < count; ++i) {
        tables::remove<SmallCardSprite>(this, {tag::BottomCard + i});
        SmallCardSprite* card = SmallCardSprite::create(sorted[std::size_t(i)], false);
        card->setPosition(VisibleRect::leftTop() + Vec2(135 + 30 * float(i), -130));
        // Each card partly covers the one before it, so only the last is treated differently. The
        // tray hangs on the first and is widened to reach under all: by 60 for three cards.
        CardFace::showCorner(card, i + 1 == count);
        if (i == 0) card->layOnTray(30 * float(count - 1));
        addChild(card, 850 + i, tag::BottomCard + i);
    }
    if (bonus < 2) return;
    Sprite* mark = tables::picture("dipaibet.png", VisibleRect::leftTop() + Vec2(235, -85));
    engine::Label* factor = tables::text(bonus == 2 ? "2" : "3", 28, {184, 57, 47}, {25, 27});
    factor->setFontName("arial bold");
    factor->setRotation(-25);
    mark->addChild(factor);
    mark->setName("bottomBonus");
    addChild(mark, 853, tag::BottomBonus);
}

void BaseGameLayer::openDoubleChoice() {
    const User& user = UserManager::getInstance()->user;
    // In a friend room, and with a score below the zone's capScore, the answer is no without
    // asking. Only the second case tells the player why.
    if (m_pZone->kind == Zone::FriendRoomKind) return nodoubleCallback();
    if (user.score < m_pZone->capScore) {
        nodoubleCallback();
        constexpr float OverTheMultiple = 62; // that the others' answers make
        engine::Label* tip = tables::plateText(qel::StringUtil::fill(tables::resource("msg13"), m_pZone->capScore), 27,
                                               VisibleRect::center() + Vec2(0, OverTheMultiple));
        tip->runAction(engine::sequence({engine::wait(2), engine::fadeIn(0.5f), engine::removeSelf()}));
        return addChild(tip, 1880, tag::NoDoubling);
    }
    OpenTurn asked = turn();
    asked.ask({0, tables::OverTheHand}, landlordtable::DoubleSeconds, OpenTurn::BehindCards);
    asked.offer(tables::button("btn_nodouble", {}, [this](engine::MenuItem* sender) { nodoubleCallback(sender); }), 160,
                tag::NoDouble);
    asked.offer(tables::button("btn_double", {}, [this](engine::MenuItem* sender) { doubleCallback(sender); }), -160,
                tag::Double);
    wakeDouble();
    showAnswers();
}

void BaseGameLayer::doDraw() {
    MessageController::tipRes("main", "dealt_again");
    closeTurn();
    lastMoves_.silenceAll();
    clearCards();
    // A code of 0 stands for an empty slot.
    m_arrCards = {};
    m_bRobbed = false;
    // The choice to play with open cards outlasts the new deal, so the bet starts at its higher
    // value again and m_bDuboChosen follows it.
    startBet(m_bMingpai ? ShownCardsBet : 1);
    m_bDuboChosen = m_bMingpai;
    refreshBet();
}

void BaseGameLayer::removeLandlordMark() {
    if (Node* mark = childByName("dizhuMark")) mark->removeFromParent();
}

void BaseGameLayer::dizhuMark(int kind, Vec2 position) {
    // On his shoulder, which no table covers: beside him lie his cards.
    if (kind == OwnMark) position += Vec2(0, -72);
    if (kind == LeftMark) position += Vec2(-42, -55);
    if (kind == RightMark) position += Vec2(42, -55);
    // Removing the old mark first means that a call for another landlord moves it and never leaves
    // two.
    removeLandlordMark();
    Sprite* mark = tables::picture("icon_tag_dz.png", position);
    mark->setScale(0.85f);
    addChild(mark, 843, "dizhuMark");
}

void BaseGameLayer::onExcitingEnd() {
    m_bExciting = false;
    const bool isFirst = GameUtils::getRandomInt(1, 2) == 1;
    qel::QELDirector::getInstance()->playMusic(isFirst ? "sound/MusicEx_Normal.mp3" : "sound/MusicEx_Normal2.mp3");
}

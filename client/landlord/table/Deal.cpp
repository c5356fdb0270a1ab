#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "framework/FunctionFactory.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/sprites/CardSprite.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/VisibleRect.h"
#include "room/NetworkManager.h"

#include <algorithm>

using engine::Label;
using engine::Sprite;
using engine::Vec2;

namespace {

constexpr float CardSeconds = 0.23f;

// The columns of card backs are laid out around one of their slots.
constexpr float DealtMiddle = 8;
constexpr float PlayedMiddle = 7.5f;

void trackException() { fn::FunctionFactory::getInstance()->invoke("track", "trackCustomKVEvent CardException"); }

} // namespace

void BaseGameLayer::onBeginGame(const protocol::RBeginCardResult& deal) {
    if (isScheduled("restart")) { // the next round is faster than the clearing of the last one
        unschedule("restart");
        unschedule("selfRestore");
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
    GameBarLayer* bar = topBar();
    if (bar) {
        bar->doPlaying();
        bar->setRobotEnable(true);
        tables::remove(m_pButtonMenu, {tag::CancelAutoPlay});
        m_bTuoguan = false;
    }
    updateSelfBeforeRob();
    updateOtherPlayerBeforeRob(caclPrevPosition(m_iPosition));
    updateOtherPlayerBeforeRob(caclNextPosition(m_iPosition));

    const std::vector<int> cards(deal.cards().begin(), deal.cards().end());
    if (cards.size() != DealtCards) return trackException();
    if (std::any_of(cards.begin(), cards.end(), [](int card) { return CardUtils::getCardCaclPoint(card) == 0; })) {
        trackException();
        return NetworkManager::sharedNetworkManager()->quitRoom();
    }
    takeDeal(cards);
    if (bar) bar->showCount(m_arrCardCounter.data());

    closeTurn();
    for (engine::Node* container : {m_pSelfCardNode, m_pPrevCardNode, m_pNextCardNode})
        container->removeAllChildren();
    tables::remove(this, {tag::RoomNotice, tag::InviteButton});
    tables::sound("sound/Special_Dispatch.mp3");
    m_iDealt = 0;
    dealNext();
    schedule(
        "deal", [this](float) { dealNext(); }, CardSeconds);
    updateButtonDubo(4);
}

// Lays one card more in front of everybody, and moves the others aside.
void BaseGameLayer::dealNext() {
    if (m_iDealt == DealtCards) {
        finishDeal();
        doRobAction(0); // the bidding always opens there
        return;
    }
    const int slot = m_iDealt++;
    const CardSprite* last = handCard(slot - 1);
    CardSprite* next = CardSprite::create(m_arrCards[std::size_t(slot)]);
    next->setPosition(last ? last->position() : VisibleRect::bottom() + Vec2(0, CardSprite::RestingY));
    next->setCanSelect(true);
    m_pSelfCardNode->addChild(next, tag::HandCard + slot, tag::HandCard + slot);

    // The hand is centred on the middle slot of a whole one.
    const float width = next->contentSize().width;
    const float step = (float(int(VisibleRect::getVisibleSize().width - 110)) - 20 - width) / (DealtCards - 1);
    for (int i = 0; i < m_iDealt; ++i)
        if (CardSprite* card = handCard(i)) {
            const float place = float(i) + DealtMiddle - float(m_iDealt - 1) / 2;
            card->runAction(engine::moveTo(CardSeconds, {120 + width / 2 + place * step, card->position().y}));
        }
    for (int seat : {caclPrevPosition(m_iPosition), caclNextPosition(m_iPosition)}) {
        showCount(seat, m_iDealt);
        moveBacks(seat, m_iDealt, DealtMiddle, CardSeconds);
    }
    // The sooner the own cards are shown to all, the more it is worth.
    if (m_iDealt == 6) updateButtonDubo(3);
    if (m_iDealt == 12) updateButtonDubo(2);
}

void BaseGameLayer::finishDeal() {
    if (!isScheduled("deal")) return;
    unschedule("deal");
    m_iDealt = 0;
    updateButtonDubo(0);
    syncHand();
    sortAllCards(0);
    showBacks(caclPrevPosition(m_iPosition));
    showBacks(caclNextPosition(m_iPosition));
}

CardSprite* BaseGameLayer::handCard(int slot) const {
    return m_pSelfCardNode->childByTag<CardSprite>(tag::HandCard + slot);
}

void BaseGameLayer::syncHand() {
    for (int slot = 0; slot < HAND_SLOTS; ++slot) {
        const int code = m_arrCards[std::size_t(slot)];
        CardSprite* card = handCard(slot);
        if (card && card->card() == code) continue;
        if (card) card->removeFromParent();
        if (code == 0) continue;
        card = CardSprite::create(code);
        card->setPosition(VisibleRect::bottom() + Vec2(0, CardSprite::RestingY));
        card->setCanSelect(true);
        if (wildcard > 0) card->changeLaiziShow(wildcard);
        m_pSelfCardNode->addChild(card, tag::HandCard + slot, tag::HandCard + slot);
    }
}

void BaseGameLayer::showBacks(int seat) {
    const int count = cardsLeft[std::size_t(seat)];
    showCount(seat, count);
    moveBacks(seat, count, PlayedMiddle, 0);
}

void BaseGameLayer::showCount(int seat, int count) {
    const SideTags& where = side(seat);
    auto* label = childByTag<Label>(where.count);
    if (!label) {
        label = tables::number("font/num_leave.png", 26, 50, U'0', "");
        addChild(label, where.count, where.count);
    }
    label->setText(std::to_string(count));
    const bool isLeft = where.inward > 0;
    label->setPosition(isLeft ? VisibleRect::left() + Vec2(172, -50)
                              : VisibleRect::right() + Vec2(-172 - label->contentSize().width, -50));
}

// Gives a seat's column so many backs, the lowest nearest to the edge of the screen, and moves them to their places.
void BaseGameLayer::moveBacks(int seat, int count, float middleSlot, float seconds) {
    const SideTags& where = side(seat);
    engine::Node* column = where.inward > 0 ? m_pPrevCardNode : m_pNextCardNode;
    const engine::Size visible = VisibleRect::getVisibleSize();
    const float edge = where.inward > 0 ? VisibleRect::left().x : VisibleRect::right().x;
    const Vec2 begin(edge + 172 * where.inward, VisibleRect::left().y - 50);

    for (int i = int(column->childCount()); i > count; --i)
        tables::remove(column, {where.back + i - 1});
    for (int i = 0; i < count; ++i) {
        auto* back = column->childByTag<Sprite>(where.back + i);
        if (!back) {
            const engine::Node* last = column->childByTag(where.back + i - 1);
            back = tables::picture("othercard.png", last ? last->position() : begin);
            back->setFlipX(where.inward < 0);
            column->addChild(back, where.back + i, where.back + i);
        }
        const float height = back->contentSize().height;
        const float top = float(int(visible.height / 3 + 50));
        const float bottom = float(int(visible.height / 3 + 20));
        const float step = (visible.height - top - bottom - height) / float(count > HAND_SLOTS ? count : 16);
        const float slot = float(i) + middleSlot - float(count - 1) / 2;
        const Vec2 place(edge + (192 + (9 - slot) * m_fCardGap) * where.inward,
                         visible.height - top - height / 2 - slot * step);
        back->stopAllActions();
        if (seconds > 0)
            back->runAction(engine::moveTo(seconds, place));
        else
            back->setPosition(place);
    }
}

void BaseGameLayer::sortOtherCard(int seat, int delta) {
    if (isOwnSeat(seat)) return;
    int& count = cardsLeft[std::size_t(seat)];
    count = std::clamp(count + delta, 0, HAND_SLOTS);
    if (count == 1 || count == 2)
        runAction(engine::sequence({engine::wait(0.8f), engine::call([this, seat, isLast = count == 1] {
                                        tables::sound("sound/Special_alert.mp3");
                                        speak(seat, isLast ? "baojing1.mp3" : "baojing2.mp3");
                                    })}));
    showCount(seat, count);
    moveBacks(seat, count, PlayedMiddle, 0.15f);
}

void BaseGameLayer::onCardMoveDone(engine::Node* node) {
    auto* card = engine::as<CardSprite>(node);
    if (!card) return engine::log("can't find CardSprite");
    card->setCanSelect(true);
    card->setPulled(false, false);
}

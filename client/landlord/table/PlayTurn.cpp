#include "engine/device/Device.h"
#include "engine/scene/Action.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/sprites/CardSprite.h"
#include "landlord/sprites/SmallCards.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/VisibleRect.h"
#include "tables/ClockSprite.h"

#include <algorithm>

using engine::Sprite;
using engine::Vec2;

namespace {

constexpr int TurnSeconds = 30;

void showNotice(BaseGameLayer* table, const char* frame, int noticeTag) {
    table->addChild(tables::picture(frame, VisibleRect::bottom() + Vec2(0, 110)), 880, noticeTag);
}

} // namespace

// --- The turn

void BaseGameLayer::doCardAction(int seat, bool lead) {
    closeTurn();
    hideAction(seat);
    tables::remove<CardShowSprite>(this, {tag::PlayedCards + caclPosition(seat)});
    if (isOwnSeat(seat))
        openOwnTurn(lead);
    else
        showOtherClock(seat);
}

void BaseGameLayer::openOwnTurn(bool lead) {
    ClockSprite* clock = ClockSprite::create(TurnSeconds, true);
    const Vec2 place = VisibleRect::bottom() + Vec2(-85, 280);
    clock->setPosition(place);
    addChild(clock, 840, tag::Clock); // raised cards would cover its foot

    const auto add = [&](const char* name, float x, int itemTag, engine::MenuItem::Handler handler) {
        m_pButtonMenu->addChild(tables::button(name, place + Vec2(x, 0), std::move(handler)), 3, itemTag);
    };
    const auto play = [this](engine::MenuItem* sender) { chuCallback(sender); };
    if (lead) {
        tables::remove<CardShowSprite>(this, {tag::PlayedCards + POS_LEFT, tag::PlayedCards + POS_RIGHT});
        return add("gameb_chupai", 150, tag::Play, play);
    }
    add("gameb_buchu", -150, tag::Pass, [this](engine::MenuItem* sender) { passCallback(sender); });
    add("gameb_tishi", 150, tag::Hint, [this](engine::MenuItem* sender) { tishiCallback(sender); });
    add("gameb_chupai", 360, tag::Play, play);
    if (!canFollow()) waitToPass();
}

// Nothing in the hand beats what lies there: the turn passes by itself, unless the player does so first.
void BaseGameLayer::waitToPass() {
    const Vec2 place = VisibleRect::bottom() + Vec2(0, 280);
    childByTag(tag::Clock)->setPosition(place);
    m_pButtonMenu->childByTag(tag::Pass)->setPosition(place + Vec2(150, 0));
    m_pButtonMenu->childByTag(tag::Hint)->setPosition(place + Vec2(-150, 0));
    engine::Node* play = m_pButtonMenu->childByTag(tag::Play);
    play->setPosition(place + Vec2(150, 0));
    play->setVisible(false);
    tables::passSoon(play, [this] { passCallback(nullptr); });
    if (!m_bTuoguan) showNotice(this, "noovercard.png", tag::NoOverCard);
}

std::vector<int> BaseGameLayer::raisedCards() const {
    std::vector<int> cards;
    for (int slot = 0; slot < HAND_SLOTS; ++slot)
        if (const CardSprite* card = handCard(slot); card && card->isPulled()) cards.push_back(card->card());
    return cards;
}

void BaseGameLayer::chuCallback(engine::MenuItem*) {
    const std::vector<int> cards = raisedCards();
    if (isAllowed(cards)) return sendPlay(cards);
    deleteNorules();
    showNotice(this, "norules.png", tag::NoRules);
    childByTag(tag::NoRules)
        ->runAction(engine::sequence({engine::wait(2), engine::fadeIn(0.5f), engine::removeSelf()}));
}

void BaseGameLayer::sendPlay(const std::vector<int>& cards) {
    closeTurn();
    tables::send(protocol::RMessageWrapper::RCardRequest, [&](protocol::RMessageWrapper& message) {
        protocol::RCardRequest* request = message.mutable_cardrequest();
        request->set_positionid(m_iPosition);
        request->set_tableid(m_iTableId);
        request->set_cardrequesttype(protocol::RCardRequest::CARD_CHU);
        request->mutable_cardchu()->mutable_card()->Add(cards.begin(), cards.end());
    });
}

void BaseGameLayer::tishiCallback(engine::MenuItem*) {
    if (isLead()) return;
    const std::vector<int> slots = nextHint();
    if (slots.empty()) {
        if (!canFollow()) passCallback(nullptr);
        return;
    }
    for (int slot = 0; slot < HAND_SLOTS; ++slot)
        if (CardSprite* card = handCard(slot)) card->setPulled(CardUtils::contain(slots, slot), true);
    deleteNorules();
}

// --- What a seat has played

void BaseGameLayer::onCardActionResult(const protocol::RCardActionResult& result) {
    finishDeal();
    closeTurn();
    const int seat = result.positionid();
    const std::vector<int> cards(result.cardchu().card().begin(), result.cardchu().card().end());
    const bool isPass = result.cardactiontype() == protocol::RCardActionResult::CARD_PASS;
    // What has left the own hand, wildcards as themselves.
    const std::vector<int> own = isOwnSeat(seat) && !isPass ? ownCardsOf(cards) : cards;
    countPlayed(own);
    if (GameBarLayer* bar = topBar()) bar->showCount(m_arrCardCounter.data());
    hideAction(seat);
    hideAction(caclPrevPosition(seat));

    if (isOwnSeat(seat)) {
        for (int slot = 0; slot < HAND_SLOTS; ++slot)
            if (CardSprite* card = handCard(slot); card && card->isPulled()) card->setPulled(false, false);
        if (!isPass) removeFromHand(own);
    } else {
        keepPlay(seat, isPass ? Play{} : Play{cards, result.cardtype()});
        // The message tells how many cards the seat holds after its play.
        const bool isCount = result.tableid() >= 0 && result.tableid() <= HAND_SLOTS;
        const int played = isCount ? cardsLeft[std::size_t(seat)] - result.tableid() : int(cards.size());
        if (!isPass) sortOtherCard(seat, -played);
    }
    if (isPass) {
        showPass(seat);
    } else {
        checkCardType(seat, cards, result.cardtype(), result.isfirstcard());
        showFan(seat, {cards, result.cardtype()});
    }
    if (result.end()) return;
    if (isOwnSeat(seat) && !isPass) sortAllCards(1);
    doCardAction(caclNextPosition(seat), isLead());
}

void BaseGameLayer::showFan(int seat, const Play& play) {
    const int position = caclPosition(seat);
    tables::remove<CardShowSprite>(this, {tag::PlayedCards + position});
    CardShowSprite* fan = CardShowSprite::create(play, EPosition(position), false, wildcard);
    addChild(fan, 841, tag::PlayedCards + position);
}

void BaseGameLayer::removeFromHand(const std::vector<int>& cards) {
    for (int card : cards) {
        const auto slot = std::find(m_arrCards.begin(), m_arrCards.end(), card);
        if (card != 0 && slot != m_arrCards.end()) *slot = 0;
    }
    syncHand();
}

// --- The order of the hand

void BaseGameLayer::sortAllCards(int layout) {
    std::vector<SCard> sorted;
    for (int slot = 0; slot < HAND_SLOTS; ++slot)
        if (const int card = m_arrCards[std::size_t(slot)]) sorted.push_back({sortPoint(card, layout), slot, card});
    std::stable_sort(sorted.begin(), sorted.end(), comparison);

    const int count = int(sorted.size());
    const CardSprite* any = count ? handCard(sorted.front().index) : nullptr;
    if (!any) return;
    const float width = any->contentSize().width;
    const float room = float(int(VisibleRect::getVisibleSize().width - 110)) - 20 - width;
    const float whole = room / float(std::max(count, DealtCards) - 1);
    const bool isSpread = layout != 1;
    const float step = isSpread ? whole : whole - 5;
    // A hand in the middle leaves as many places free on either side.
    const int free = count <= DealtCards ? (HAND_SLOTS - 2 - (count + count % 2)) / 2 - 1 : 0;
    const float first = isSpread ? 120 + width / 2 : 140 + width / 2 + step * float(free) + (count % 2 ? step / 2 : 0);

    for (int place = 0; place < count; ++place) {
        CardSprite* card = handCard(sorted[std::size_t(place)].index);
        if (!card) continue;
        card->stopAllActions();
        card->setZOrder(tag::HandCard + place);
        const Vec2 home(first + step * float(place), card->isPulled() ? CardSprite::RaisedY : CardSprite::RestingY);
        card->setPosition(home);
        card->setTargetPosition(home);
        card->setCanSelect(true); // but not while it waits to sink: a card that moves takes no touches
        if (isSpread && card->isPulled())
            card->runAction(engine::sequence({engine::wait(2), engine::moveTo(0.1f, {home.x, CardSprite::RestingY}),
                                              engine::call([this, card] { onCardMoveDone(card); })}));
    }
    for (const SCard& card : sorted)
        if (CardSprite* sprite = handCard(card.index)) sprite->caclVisibleRect();
}

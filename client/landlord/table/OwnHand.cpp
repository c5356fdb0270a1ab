/*
 * Keeps a sprite for each filled slot of the round, under the tag tag::HandCard plus the slot.
 * That tag stays with the card while layOut changes its place and z order, so a slot can be looked
 * up however the hand is sorted. dealNext adds the slots one by one, and refresh brings the
 * sprites in line with m_arrCards after the round has changed. The round itself is only read here.
 */
#include "landlord/table/OwnHand.h"

#include "engine/scene/Action.h"
#include "landlord/sprites/CardSprite.h"
#include "landlord/table/TableTags.h"
#include "landlord/table/VisibleRect.h"
#include "tables/CardFace.h"
#include "tables/TableParts.h"

#include <algorithm>

using engine::Vec2;

namespace {

constexpr float BesideFigure = 126; // there the own figure ends

// From one card to the next, when a whole hand of them takes all the room that there is.
float widestStep(float cardWidth, int cards) {
    // A card's position is its centre, so one card width goes off the room, and n cards have n - 1
    // steps. With 1280 visible and cards 150 wide, 1000 is left to share. A hand smaller than the
    // dealt one is divided as if it were whole, so it is not spread wider.
    const float room = float(int(VisibleRect::getVisibleSize().width - 110)) - 20 - cardWidth;
    return tables::wholePixels(room / float(std::max(cards, Round::DealtCards) - 1));
}

} // namespace

CardSprite* OwnHand::card(int slot) const { return childByTag<CardSprite>(tag::HandCard + slot); }

std::vector<int> OwnHand::raised() const {
    std::vector<int> cards;
    for (int slot = 0; slot < HandSlots; ++slot)
        if (const CardSprite* card = this->card(slot); card && card->isPulled()) cards.push_back(card->card());
    return cards;
}

void OwnHand::raise(const std::vector<int>& slots, bool animated) {
    for (int slot = 0; slot < HandSlots; ++slot) {
        const bool isWanted = CardUtils::contain(slots, slot);
        // Cards that are down and not wanted are left alone, and an empty list lowers whatever is
        // raised.
        if (CardSprite* card = this->card(slot); card && (isWanted || card->isPulled()))
            card->setPulled(isWanted, animated);
    }
}

std::vector<std::pair<int, engine::Rect>> OwnHand::areas() const {
    std::vector<std::pair<int, engine::Rect>> areas;
    // The position is the centre of the card, so half the size leads to its corner: centre (200,
    // 100) and size 80 by 120 give (160, 40).
    for (int slot = 0; slot < HandSlots; ++slot)
        if (const CardSprite* card = this->card(slot))
            areas.emplace_back(card->card(),
                               engine::Rect(card->position() - Vec2(card->contentSize()) * 0.5f, card->contentSize()));
    return areas;
}

int OwnHand::dealNext(float seconds) {
    // The number of children is the next slot only as long as the slots fill from 0 without gaps
    // and nothing else hangs in this node.
    const int slot = int(childCount());
    const CardSprite* last = card(slot - 1);
    add(slot, last ? last->position() : VisibleRect::bottom() + Vec2(0, CardSprite::RestingY));

    // The hand is centred on the middle slot of a whole one.
    const float width = card(slot)->contentSize().width;
    const float step = widestStep(width, Round::DealtCards);
    for (int i = 0; i <= slot; ++i)
        if (CardSprite* card = this->card(i)) {
            // If DealtCards were 17, the first card would go to place 8, and after the second the
            // two would lie at 7.5 and 8.5. With the whole hand dealt the shift is 0.
            const float place = float(i) + float(Round::DealtCards - 1 - slot) / 2;
            card->runAction(engine::moveTo(seconds, {BesideFigure + width / 2 + place * step, card->position().y}));
        }
    return slot + 1;
}

void OwnHand::add(int slot, Vec2 place) {
    // The card before is no longer the last one, and layOut too keeps the corner for the last.
    if (const CardSprite* last = card(slot - 1)) CardFace::showCorner(last, false);
    CardSprite* card = CardSprite::create(round_.m_arrCards[std::size_t(slot)]);
    card->setPosition(place);
    card->setCanSelect(true);
    addChild(card, tag::HandCard + slot, tag::HandCard + slot);
}

void OwnHand::refresh() {
    for (int slot = 0; slot < HandSlots; ++slot) {
        CardSprite* last = card(slot);
        // A sprite that still shows the right code stays as it lies. A new one starts in the
        // middle of the lower edge and waits there for layOut.
        if (last && last->card() == round_.m_arrCards[std::size_t(slot)]) continue;
        if (last) last->removeFromParent();
        if (round_.existCard(slot)) add(slot, VisibleRect::bottom() + Vec2(0, CardSprite::RestingY));
    }
    markWildcards();
}

void OwnHand::markWildcards() {
    if (round_.wildcard == 0) return;
    for (int slot = 0; slot < HandSlots; ++slot)
        if (CardSprite* card = this->card(slot)) card->changeLaiziShow(round_.wildcard);
}

void OwnHand::layOut(const std::vector<SCard>& order) {
    const int count = int(order.size());
    const CardSprite* any = count ? card(order.front().index) : nullptr;
    if (!any) return;
    const float width = any->contentSize().width;
    const float step = widestStep(width, count);
    const float inTheMiddle = VisibleRect::center().x - step * float(count - 1) / 2;
    // Five cards with a step of 40 begin 80 left of the middle. A longer row would reach the
    // figure, so the first card's left edge stops at BesideFigure.
    const float first = std::max(BesideFigure + width / 2, inTheMiddle);

    for (int place = 0; place < count; ++place) {
        CardSprite* card = this->card(order[std::size_t(place)].index);
        if (!card) continue;
        card->setZOrder(tag::HandCard + place);
        card->settle({first + step * float(place), CardSprite::RestingY});
        CardFace::showCorner(card, place + 1 == count);
        card->setCanSelect(true); // but not while it waits to sink: a card that moves takes no touches
    }
    // A second loop, so that each card has its new place and z order before the first rectangle is
    // worked out.
    for (const SCard& next : order)
        if (CardSprite* card = this->card(next.index)) card->caclVisibleRect();
}

/*
 * Groups the hand's slots into one bit set per card point, so that searches can combine them with
 * bit operations. Chosen slots go back through read(), which counts them by point for CardRules.
 */
#include "landlord/rules/HandCards.h"

#include "landlord/rules/CardRules.h"

#include <algorithm>

SlotSet lowestSlots(SlotSet slots, int count) {
    SlotSet rest = slots;
    // Each round clears the lowest bit left, and the cleared bits are the result: 1011 with count
    // 2 leaves 1000 and gives 0011.
    for (; count > 0 && rest; --count)
        rest &= rest - 1;
    return slots & ~rest;
}

std::vector<int> slotList(SlotSet slots) {
    std::vector<int> list;
    list.reserve(std::popcount(slots));
    for (; slots; slots &= slots - 1)
        list.push_back(std::countr_zero(slots));
    return list;
}

HandCards::HandCards(const int* hand) {
    for (int slot = 0; slot < HandSlots; ++slot) {
        const int point = CardUtils::getCardCaclPoint(hand[slot]);
        if (point > 0) add(slot, point);
    }
}

SlotSet HandCards::all() const {
    SlotSet cards = 0;
    for (const SlotSet ofPoint : slots_)
        cards |= ofPoint;
    return cards;
}

PointSet HandCards::held(int abovePoint, int least, int most) const {
    PointSet points = 0;
    for (int point = std::max(abovePoint + 1, LowestPoint); point <= BigJokerPoint; ++point)
        if (count(point) >= least && count(point) <= most) points |= pointBit(point);
    return points;
}

SlotSet HandCards::pick(SlotSet from, int count) const {
    const SlotSet natural = lowestSlots(from & ~wildcards_, count);
    // Wildcards fill only the shortfall: three cards from two naturals take one wildcard.
    return natural | lowestSlots(from & wildcards_, count - std::popcount(natural));
}

SlotSet HandCards::lowest(SlotSet from, int count, int ofOnePoint) const {
    SlotSet taken = 0;
    for (int point = LowestPoint; point <= BigJokerPoint && count > 0; ++point) {
        const SlotSet cards = pick(slots_[point] & from, std::min(count, ofOnePoint));
        taken |= cards;
        // A point may give fewer cards than asked, so only those really taken are subtracted.
        count -= std::popcount(cards);
    }
    return taken;
}

SPaiType HandCards::read(SlotSet cards) const {
    PointCounts counts;
    for (int point = LowestPoint; point <= BigJokerPoint; ++point) {
        // A wildcard counts at the point it was added under.
        for (int left = std::popcount(slots_[point] & cards); left > 0; --left)
            counts.add(point);
    }
    return CardRules::checkCards(counts);
}

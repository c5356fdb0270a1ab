/*
 * Finds the cards of a hand that beat the last play, and picks a sequence out of cards swept over
 * when the player leads. The hand is turned into HandCards, and getAllOverCards() sends each type
 * of play to a search that adds its hints as sets of slots, that is, places in the hand. A search
 * that finds nothing falls back to bombs and then to the rocket, if the list allows it. The
 * methods that take the play as a vector go through lookAtTable(), which also moves the shared
 * cycle by which getOverCards() offers one hint after the other.
 */
#include "landlord/rules/CardPhase.h"

#include "landlord/rules/CardRules.h"

// There is one cycle for all hands and callers, so a look made for one of them also counts for the
// others.
HintCycle CardPhase::cycle;

namespace {

// Each is the only card of its point in the hand: playing it breaks nothing up.
SlotSet loneCards(const HandCards& cards) {
    SlotSet lone = 0;
    // points & (points - 1) clears the lowest bit, 10100 becoming 10000, so the loop visits each
    // point once, from the lowest up. The loops below use the same step.
    for (PointSet points = cards.held(0, 1, 1); points; points &= points - 1)
        lone |= cards.of(lowestPoint(points));
    return lone;
}

// Calls found(cards) with the first cards of each of these points, lowest point first.
template <class Found>
void forEachPoint(const HandCards& cards, PointSet points, int count, Found found) {
    for (; points; points &= points - 1)
        found(cards.first(lowestPoint(points), count));
}

// Calls found(card) for every single card of a set, lowest point first.
template <class Found>
void forEachCard(const HandCards& cards, SlotSet set, Found found) {
    // Goes by the points of the hand and not by the bits of the set, since a bit stands for a
    // place in the hand and says nothing of the card's rank.
    for (PointSet points = cards.held(0, 1); points; points &= points - 1) {
        for (SlotSet rest = cards.of(lowestPoint(points)) & set; rest;) {
            const SlotSet card = cards.pick(rest, 1);
            found(card);
            rest &= ~card;
        }
    }
}

// Calls found(cards) for every run of that many neighbouring points, taking the first cards of each point.
template <class Found>
void forEachRun(const HandCards& cards, PointSet points, int length, int count, Found found) {
    // One bit for each point of the run: a length of 5 gives 11111, which is then shifted to each
    // possible start.
    const PointSet run = pointBit(length) - 1;
    // The highest point of a run may be the ace at most, which keeps the two and the jokers out of
    // every sequence.
    for (int first = LowestPoint; first + length - 1 <= AcePoint; ++first) {
        // One missing point is enough to rule out this start.
        if ((run << first) & ~points) continue;
        SlotSet body = 0;
        forEachPoint(cards, run << first, count, [&](SlotSet unit) { body |= unit; });
        found(body);
    }
}

// The lowest pairs outside the body, one a point, or nothing when there are too few.
SlotSet lowestPairs(const HandCards& cards, SlotSet body, int count) {
    SlotSet pairs = 0;
    // count runs down as pairs are taken and so also tells in the end whether there were enough. A
    // pair that shares a card with the body is passed over.
    forEachPoint(cards, cards.held(0, 2), 2, [&](SlotSet pair) {
        if (count > 0 && (pair & body) == 0) {
            pairs |= pair;
            --count;
        }
    });
    return count == 0 ? pairs : 0;
}

// The lowest single cards outside the body, lone ones if there are enough, or nothing when there are too few.
SlotSet lowestSingles(const HandCards& cards, SlotSet body, int count) {
    // The second try takes from all the cards and may break up pairs. With a lone 4 and two sixes,
    // two cards are not to be had from the lone ones, so the 4 and one 6 are taken.
    for (const SlotSet outside : {loneCards(cards) & ~body, cards.all() & ~body})
        if (std::popcount(outside) >= count) return cards.lowest(outside, count);
    return 0;
}

// When nothing of the asked type was found, a bomb will do, or else the rocket.
void addBombsIfNothingElse(const HandCards& cards, HintList& list) {
    // The 0 asks for a bomb of whatever point, since each of them beats a play that is not a bomb.
    if (list.withBombs && list.empty()) CardPhase::getBomb(cards, list, 0);
}

} // namespace

// Lone cards above the point come first. Only without them are pairs and larger groups broken up:
// against a 6, a hand of 5, 7, 7 offers the sevens.
void CardPhase::getSingle(const HandCards& cards, HintList& list, int point) {
    forEachPoint(cards, cards.held(point, 1, 1), 1, [&](SlotSet card) { list.add(card); });
    if (list.empty()) {
        // HandSlots is more than a point can have, so the callback gets all its cards at once.
        forEachPoint(cards, cards.held(point, 1), HandSlots,
                     [&](SlotSet equals) { forEachCard(cards, equals, [&](SlotSet card) { list.add(card); }); });
    }
    addBombsIfNothingElse(cards, list);
}

// Takes the first two cards of a point even if it has three or four, so a triple or a bomb may be
// split.
void CardPhase::getOnePair(const HandCards& cards, HintList& list, int point) {
    forEachPoint(cards, cards.held(point, 2), 2, [&](SlotSet pair) { list.add(pair); });
    addBombsIfNothingElse(cards, list);
}

// A point with four cards counts too and gives three of them.
void CardPhase::getThreeRepeated(const HandCards& cards, HintList& list, int point) {
    forEachPoint(cards, cards.held(point, 3, 4), 3, [&](SlotSet triple) { list.add(triple); });
    addBombsIfNothingElse(cards, list);
}

// Every triple is joined with every card it may carry: two triples and three lone cards make six
// hints. Other cards are considered only if the hand has no lone one.
void CardPhase::getThreeAndOne(const HandCards& cards, HintList& list, int point) {
    const SlotSet lone = loneCards(cards);
    forEachPoint(cards, cards.held(point, 3, 4), 3, [&](SlotSet triple) {
        const SlotSet carried = lone ? lone : cards.all() & ~triple;
        forEachCard(cards, carried, [&](SlotSet card) { list.add(triple | card); });
    });
    addBombsIfNothingElse(cards, list);
}

void CardPhase::getThreeAndPair(const HandCards& cards, HintList& list, int point) {
    forEachPoint(cards, cards.held(point, 3, 4), 3, [&](SlotSet triple) {
        forEachPoint(cards, cards.held(0, 2), 2, [&](SlotSet pair) {
            // The pair of the triple's own point shares cards with it and must be left out. A pair
            // taken from another triple is allowed.
            if ((pair & triple) == 0) list.add(triple | pair);
        });
    });
    addBombsIfNothingElse(cards, list);
}

void CardPhase::getFlower(const HandCards& cards, HintList& list, int point, int length) {
    // point is the top of the last run, and its lowest point is worked out from it: a top of 9 and
    // a length of 5 give 5. Only points above 5 are asked for, so the first run that can be found
    // is 6 to 10, and the length stays the same. The other sequences do likewise.
    forEachRun(cards, cards.held(point - length + 1, 1), length, 1, [&](SlotSet run) { list.add(run); });
    addBombsIfNothingElse(cards, list);
}

void CardPhase::getFlowerPair(const HandCards& cards, HintList& list, int point, int length) {
    forEachRun(cards, cards.held(point - length + 1, 2), length, 2, [&](SlotSet run) { list.add(run); });
    addBombsIfNothingElse(cards, list);
}

void CardPhase::getThreeFlower(const HandCards& cards, HintList& list, int point, int length) {
    // Exactly three cards are asked for, so a four is not broken up for a plane, unlike in
    // getThreeRepeated().
    forEachRun(cards, cards.held(point - length + 1, 3, 3), length, 3, [&](SlotSet run) { list.add(run); });
    addBombsIfNothingElse(cards, list);
}

void CardPhase::getPlaneAndOne(const HandCards& cards, HintList& list, int point, int length) {
    // The last play is put together again, with 1 for single wings, so that CardRules can compare
    // it with each candidate.
    const SPaiType last{PAI_PLANE_AND_WINGS, point, length, 1};
    forEachRun(cards, cards.held(point - length + 1, 3, 3), length, 3, [&](SlotSet body) {
        // Wings that are a triple themselves can lengthen the plane or move it down, so that it no longer beats the
        // last one. Then no more than two cards of a point may go along.
        for (const SlotSet wings : {lowestSingles(cards, body, length), cards.lowest(cards.all() & ~body, length, 2)})
            if (CardRules::isBigType(last, cards.read(body | wings))) return list.add(body | wings);
    });
    addBombsIfNothingElse(cards, list);
}

void CardPhase::getPlaneAndPair(const HandCards& cards, HintList& list, int point, int length) {
    forEachRun(cards, cards.held(point - length + 1, 3, 3), length, 3, [&](SlotSet body) {
        // Each run gets one hint, with the lowest pairs. Too few pairs give an empty set, and then
        // the run is no hint.
        if (const SlotSet wings = lowestPairs(cards, body, length)) list.add(body | wings);
    });
    addBombsIfNothingElse(cards, list);
}

void CardPhase::getFourAndOne(const HandCards& cards, HintList& list, int point) {
    forEachPoint(cards, cards.held(point, 4), 4, [&](SlotSet four) {
        // Two single cards go along, and without two cards outside the four there is no hint.
        if (const SlotSet carried = lowestSingles(cards, four, 2)) list.add(four | carried);
    });
    addBombsIfNothingElse(cards, list);
}

void CardPhase::getFourAndPair(const HandCards& cards, HintList& list, int point) {
    forEachPoint(cards, cards.held(point, 4), 4, [&](SlotSet four) {
        if (const SlotSet carried = lowestPairs(cards, four, 2)) list.add(four | carried);
    });
    addBombsIfNothingElse(cards, list);
}

// The rocket is offered only if no four was found, so a player who has both is led to the bomb
// first.
void CardPhase::getBomb(const HandCards& cards, HintList& list, int point) {
    forEachPoint(cards, cards.held(point, 4), 4, [&](SlotSet four) { list.add(four); });
    if (list.empty()) getRocket(cards, list);
}

// Both jokers are needed, and a missing one gives an empty set.
void CardPhase::getRocket(const HandCards& cards, HintList& list) {
    const SlotSet small = cards.of(SmallJokerPoint);
    const SlotSet big = cards.of(BigJokerPoint);
    if (small && big) list.add(small | big);
}

void CardPhase::getAllOverCards(const HandCards& cards, const SPaiType& last, HintList& list) {
    // The names are bound by position, so they depend on the order of the fields in SPaiType, as
    // does the list in getPlaneAndOne().
    const auto [type, point, length, with] = last;
    switch (type) {
    case PAI_SINGLE:
        return getSingle(cards, list, point);
    case PAI_PAIR:
        return getOnePair(cards, list, point);
    case PAI_STRAIGHT:
        return getFlower(cards, list, point, length);
    case PAI_PAIR_STRAIGHT:
        return getFlowerPair(cards, list, point, length);
    case PAI_THREE:
        return getThreeRepeated(cards, list, point);
    case PAI_THREE_AND_ONE:
        return getThreeAndOne(cards, list, point);
    case PAI_THREE_AND_PAIR:
        return getThreeAndPair(cards, list, point);
    case PAI_PLANE:
        return getThreeFlower(cards, list, point, length);
    case PAI_PLANE_AND_WINGS:
        return with == 2 ? getPlaneAndPair(cards, list, point, length) : getPlaneAndOne(cards, list, point, length);
    case PAI_FOUR_AND_ONE:
        return getFourAndOne(cards, list, point);
    case PAI_FOUR_AND_PAIR:
        return getFourAndPair(cards, list, point);
    case PAI_SOFT_BOMB:
        // A soft bomb loses to a four of whatever point, so its own point is not passed on.
        return getBomb(cards, list, 0);
    case PAI_BOMB:
        return getBomb(cards, list, point);
    case PAI_LAIZI_BOMB:
        return getRocket(cards, list);
    default:
        return; // nothing beats the rocket, and what cannot be read cannot be beaten
    }
}

// The hints are added behind what out already holds. They are slots, not card values.
void CardPhase::getAllOverCards(const int* hand, const SPaiType& last, std::vector<std::vector<int>>& out) {
    HintList list;
    getAllOverCards(HandCards(hand), last, list);
    for (const SlotSet hint : list.hints)
        out.push_back(slotList(hint));
}

namespace {

// All hints against the play on the table. Every such look moves the cycle on.
HintList lookAtTable(const int* hand, const std::vector<int>& last) {
    HintList list;
    const HandCards cards(hand);
    // With no play on the table or no cards in the hand, the cycle is not moved.
    if (last.empty() || cards.empty()) return list;
    CardPhase::cycle.step(last);
    CardPhase::getAllOverCards(cards, CardRules::getType(last), list);
    return list;
}

} // namespace

void CardPhase::getAllOverCards(const int* hand, const std::vector<int>& last, std::vector<std::vector<int>>& out) {
    for (const SlotSet hint : lookAtTable(hand, last).hints)
        out.push_back(slotList(hint));
}

void CardPhase::getOverCards(const int* hand, const std::vector<int>& last, std::vector<int>& out) {
    const HintList list = lookAtTable(hand, last);
    if (list.empty()) return;
    // After the last hint the first one follows: with three hints, position 3 becomes 0. This also
    // catches a position left from a longer list.
    if (cycle.position >= int(list.hints.size())) cycle.position = 0;
    out = slotList(list.hints[cycle.position]);
    // Noted only when a hint has been handed out. The other looks move the cycle but leave this
    // play as it was.
    cycle.lastPlay = last;
}

// canFollow is false only if there is a play on the table and no hint against it; a player who
// leads can go on. out must come in empty, because the result is read from it.
bool CardPhase::getTipOverCards(const int* hand, const std::vector<int>& last, const std::vector<int>& selected,
                                std::vector<int>& out, bool& canFollow) {
    canFollow = true;
    if (last.empty()) return false;
    const HintList list = lookAtTable(hand, last);
    canFollow = !list.empty();
    if (selected.empty() || list.empty()) return false;

    const SlotSet raised = raisedSlots(hand, selected);
    for (const SlotSet hint : list.hints) {
        // The first hint that fits the raised cards is taken, so the order in which the searches
        // add them decides.
        if (isIncludeVector(hint, raised)) {
            out = slotList(hint);
            break;
        }
    }
    return !out.empty();
}

// Goes from card values to places in the hand. A 0 marks an empty slot and is skipped, even if
// selected holds a 0 as well.
SlotSet CardPhase::raisedSlots(const int* hand, const std::vector<int>& selected) {
    SlotSet raised = 0;
    for (int slot = 0; slot < HandSlots; ++slot)
        if (hand[slot] != 0 && CardUtils::contain(selected, hand[slot])) raised |= slotBit(slot);
    return raised;
}

// Looks for a plane of two or more triples, then for three or more pairs in a row, then for five
// or more single cards. The first kind that fits wins and leaves the rest behind: from 3, 3, 3, 4,
// 4, 4, 5 come the six cards of the two triples. The result is added to out as slots.
bool CardPhase::getFirstTipCards(const int* hand, const std::vector<int>& selected, std::vector<int>& out) {
    static constexpr struct { int unit, shortest; } sequences[] = {{3, 2}, {2, 3}, {1, 5}};

    HandCards swept;
    for (SlotSet raised = raisedSlots(hand, selected); raised; raised &= raised - 1) {
        const int slot = std::countr_zero(raised);
        // Each card keeps the slot it has in the hand, so the slots found below are valid for the
        // whole hand.
        swept.add(slot, CardUtils::getCardCaclPoint(hand[slot]));
    }
    for (const auto& sequence : sequences) {
        // The mask drops the two and the jokers before the test, so they do not spoil a sequence:
        // 10, J, Q, K, A, 2 gives the five up to the ace. A gap among the other points does: 3, 4,
        // 5, 6, 7, 9 gives nothing.
        const PointSet points = swept.held(0, sequence.unit) & (pointBit(TwoPoint) - 1);
        if (std::popcount(points) < sequence.shortest || !isConsecutive(points)) continue;
        forEachPoint(swept, points, sequence.unit, [&](SlotSet unit) {
            for (const int slot : slotList(unit))
                out.push_back(slot);
        });
        return true;
    }
    return false;
}

#pragma once

#include "landlord/rules/CardUtils.h"
#include "landlord/rules/PointCounts.h"

#include <array>
#include <cstdint>
#include <vector>

// A set of hand slots, one bit a slot. Every hint is one.
using SlotSet = std::uint32_t;

constexpr SlotSet slotBit(int slot) { return SlotSet{1} << slot; }

// The lowest slots of a set, as many as asked for, or all when there are fewer.
SlotSet lowestSlots(SlotSet slots, int count);

std::vector<int> slotList(SlotSet slots);

// The own hand as the hint searches look at it: the slots of every card point. A wildcard is put in at the point that
// it is to stand for.
class HandCards {
public:
    HandCards() = default;

    // Takes every card of the hand at its own point.
    explicit HandCards(const int* hand);

    void add(int slot, int point) { slots_[point] |= slotBit(slot); }
    void addWildcard(int slot, int point) {
        add(slot, point);
        wildcards_ |= slotBit(slot);
    }

    bool empty() const { return all() == 0; }
    SlotSet all() const;
    SlotSet of(int point) const { return slots_[point]; }
    int count(int point) const { return std::popcount(slots_[point]); }

    // The points above the given one that are held at least and at most so many times.
    PointSet held(int abovePoint, int least, int most = HandSlots) const;

    // So many cards of a set. Natural cards come first: a hint spends as few wildcards as it can.
    SlotSet pick(SlotSet from, int count) const;

    // So many cards of a point.
    SlotSet first(int point, int count) const { return pick(slots_[point], count); }

    // So many cards out of a set, lowest points first, and no more than so many of one point.
    SlotSet lowest(SlotSet from, int count, int ofOnePoint = HandSlots) const;

    // What the rules make of these cards.
    SPaiType read(SlotSet cards) const;

private:
    std::array<SlotSet, BigJokerPoint + 1> slots_{};
    SlotSet wildcards_ = 0;
};

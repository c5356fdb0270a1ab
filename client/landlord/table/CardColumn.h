// The cards of one of the other seats: their backs in a column that leans towards the seat, and how many there are.
#pragma once

#include "engine/scene/Node.h"
#include "landlord/table/TableTags.h"

class CardColumn : public engine::Node {
public:
    static CardColumn* create(const SideTags& side) { return engine::make<CardColumn>(side); }
    explicit CardColumn(const SideTags& side);

    // So many cards, on their way to the whole column that is dealt.
    void deal(int count, float seconds);
    // So many cards, in the middle of their side of the table.
    void show(int count, float seconds = 0);
    void clear();

private:
    void showCount(int count, float middleSlot, bool isDealing = false);
    engine::Vec2 place(float slot, int count) const;
    void layOut(int count, float middleSlot, float seconds);

    const SideTags& side_;
    float m_fCardGap; // how far the column leans from one card to the next
};

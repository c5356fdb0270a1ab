/*
 * Lays out the backs of another seat's cards as a leaning column, with the number of cards on top.
 * Both deal and show set the number first, then let layOut add or drop backs and send each to the
 * spot that place works out for its slot. The backs are children tagged side_.back + i, while the
 * number hangs on the parent, so the column needs a parent before it is dealt or shown.
 */
#include "landlord/table/CardColumn.h"

#include "engine/scene/Action.h"
#include "engine/scene/Screen.h"
#include "landlord/rules/CardUtils.h"
#include "landlord/table/VisibleRect.h"
#include "tables/TableParts.h"

using engine::Label;
using engine::Sprite;
using engine::Vec2;

namespace {

// The slot around which a column is laid out.
constexpr float DealtMiddle = 8;
constexpr float PlayedMiddle = 7.5f;
constexpr float BackHeight = 34;
constexpr int AboveTheClock = 842;

} // namespace

CardColumn::CardColumn(const SideTags& side)
    : side_(side) {
    const engine::Size window = engine::screen().frameSize();
    const float ratio = window.width / window.height;
    // A 1024 x 768 window has the ratio 1.33 and gets 8.5, a 1280 x 720 one has 1.78 and gets 7.
    m_fCardGap = ratio < 1.4 || ratio > 1.8 ? 8.5f : 7;
}

void CardColumn::deal(int count, float seconds) {
    showCount(count, DealtMiddle, true);
    layOut(count, DealtMiddle, seconds);
}

void CardColumn::show(int count, float seconds) {
    showCount(count, PlayedMiddle);
    layOut(count, PlayedMiddle, seconds);
}

void CardColumn::clear() {
    removeAllChildren();
    // The number is a child of the parent, so removeAllChildren does not reach it.
    tables::remove<Label>(parent(), {side_.count});
}

// The number stands on the cards, over whatever lies there.
void CardColumn::showCount(int count, float middleSlot, bool isDealing) {
    auto* label = parent()->childByTag<Label>(side_.count);
    if (!label) {
        label = tables::number("font/num_leave.png", 26, 50, U'0', "");
        label->setAnchorPoint({0.5f, 0.5f});
        parent()->addChild(label, AboveTheClock, side_.count);
    }
    // A deal passes through low counts on its way up, so isDealing keeps the mark for few cards
    // off.
    tables::showCardsLeft(label, count, count <= tables::FewCards && !isDealing);
    label->setPosition(place(middleSlot, count));
}

// The lowest card is the nearest to the edge of the screen.
Vec2 CardColumn::place(float slot, int count) const {
    const engine::Size visible = VisibleRect::getVisibleSize();
    const float edge = side_.inward > 0 ? VisibleRect::left().x : VisibleRect::right().x;
    const float top = float(int(visible.height / 3 + 50));
    const float bottom = float(int(visible.height / 3 + 20));
    // Up to HandSlots cards keep the same step, so a shrinking hand does not spread; a longer one
    // is squeezed by its count. At a visible height of 720, top is 290, bottom 260 and the step
    // (720 - 290 - 260 - 34) / 16 = 8.5.
    const float step = (visible.height - top - bottom - BackHeight) / float(count > HandSlots ? count : 16);
    return {edge + (192 + (9 - slot) * m_fCardGap) * side_.inward, visible.height - top - BackHeight / 2 - slot * step};
}

void CardColumn::layOut(int count, float middleSlot, float seconds) {
    const float inward = side_.inward;
    const float edge = inward > 0 ? VisibleRect::left().x : VisibleRect::right().x;
    const Vec2 begin(edge + 172 * inward, VisibleRect::left().y - 50);

    // Surplus backs go from the end, which keeps the tags without gaps: with 5 backs and a count
    // of 3, offsets 4 and 3 go.
    for (int i = int(childCount()); i > count; --i)
        tables::remove(this, {side_.back + i - 1});
    for (int i = 0; i < count; ++i) {
        auto* back = childByTag<Sprite>(side_.back + i);
        if (!back) {
            const engine::Node* last = childByTag(side_.back + i - 1);
            back = tables::picture("othercard.png", last ? last->position() : begin);
            back->setFlipX(inward < 0);
            addChild(back, side_.back + i, side_.back + i);
        }
        // Centres the cards on middleSlot: three cards around 7.5 take the slots 6.5, 7.5 and 8.5.
        const Vec2 target = place(float(i) + middleSlot - float(count - 1) / 2, count);
        // A back may still be under way from the last call, and that move would pull it off its
        // new target.
        back->stopAllActions();
        if (seconds > 0)
            back->runAction(engine::moveTo(seconds, target));
        else
            back->setPosition(target);
    }
}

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
constexpr int AboveTheClock = 842;

} // namespace

CardColumn::CardColumn(const SideTags& side)
    : side_(side) {
    const engine::Size window = engine::screen().frameSize();
    const float ratio = window.width / window.height;
    m_fCardGap = ratio < 1.4 || ratio > 1.8 ? 8.5f : 7;
}

void CardColumn::deal(int count, float seconds) {
    showCount(count, true);
    layOut(count, DealtMiddle, seconds);
}

void CardColumn::show(int count, float seconds) {
    showCount(count);
    layOut(count, PlayedMiddle, seconds);
}

void CardColumn::clear() {
    removeAllChildren();
    tables::remove<Label>(parent(), {side_.count});
}

// The number stands on the table, over whatever lies there.
void CardColumn::showCount(int count, bool isDealing) {
    auto* label = parent()->childByTag<Label>(side_.count);
    if (!label) {
        label = tables::number("font/num_leave.png", 26, 50, U'0', "");
        parent()->addChild(label, AboveTheClock, side_.count);
    }
    tables::showCardsLeft(label, count, count <= tables::FewCards && !isDealing);
    const bool isLeft = side_.inward > 0;
    label->setPosition(isLeft ? VisibleRect::left() + Vec2(172, -50)
                              : VisibleRect::right() + Vec2(-172 - label->contentSize().width, -50));
}

// The lowest card is the nearest to the edge of the screen.
void CardColumn::layOut(int count, float middleSlot, float seconds) {
    const float inward = side_.inward;
    const engine::Size visible = VisibleRect::getVisibleSize();
    const float edge = inward > 0 ? VisibleRect::left().x : VisibleRect::right().x;
    const Vec2 begin(edge + 172 * inward, VisibleRect::left().y - 50);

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
        const float height = back->contentSize().height;
        const float top = float(int(visible.height / 3 + 50));
        const float bottom = float(int(visible.height / 3 + 20));
        const float step = (visible.height - top - bottom - height) / float(count > HandSlots ? count : 16);
        const float slot = float(i) + middleSlot - float(count - 1) / 2;
        const Vec2 place(edge + (192 + (9 - slot) * m_fCardGap) * inward,
                         visible.height - top - height / 2 - slot * step);
        back->stopAllActions();
        if (seconds > 0)
            back->runAction(engine::moveTo(seconds, place));
        else
            back->setPosition(place);
    }
}

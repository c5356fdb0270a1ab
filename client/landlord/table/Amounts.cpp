/*
 * Puts amounts on the table as labels, each carrying in its own user data the place and scale it
 * is to take later. These are worked out when the label is shown, and clearing the table only
 * reads them back and starts the move. No list is kept here: the labels are found again by name
 * among the table's children.
 */
#include "landlord/table/Amounts.h"

#include "engine/scene/Action.h"
#include "tables/TableParts.h"
#include "tables/Verdict.h"
#include "ui/ShortText.h"

#include <algorithm>

using engine::Label;
using engine::Vec2;

namespace {

struct Later {
    Vec2 place;
    float scale;
    bool isAtRight;
};

} // namespace

void Amounts::show(Label* amount, const std::string& player, const Aside& aside) {
    const engine::Size size = amount->contentSize();
    // With a width of 300, a scale of 0.8 and room for 150 this gives min(0.8, 0.5) = 0.5. The 1
    // keeps an empty label from dividing by zero.
    const float scale = std::min(aside.scale, aside.widest / std::max(1.f, size.width));
    const float side = aside.isAtRight ? 1 : 0;
    if (!player.empty()) {
        constexpr float OverTheAmount = 46;
        constexpr float PlateMargin = 11; // the plate begins where the amount does
        Label* name = tables::plateText(player, 26, {});
        ui::cutToWidth(name, aside.widest);
        name->setAnchorPoint({side, 0.5f});
        // The name shrinks with its parent, so size and offsets are divided by that scale: at 0.5
        // it is doubled here and ends at its normal size.
        name->setScale(1 / scale);
        name->setPosition(side * size.width + (1 - 2 * side) * PlateMargin / scale,
                          size.height / 2 + OverTheAmount / scale);
        name->setVisible(false);
        amount->addChild(name, 0, Player);
    }
    amount->setUserData(
        Later{aside.end + Vec2((amount->anchorPoint().x - side) * size.width * scale, 0), scale, aside.isAtRight});
    amount->runAction(tables::showInItsTurn(amount));
    table_.addChild(amount, 899, Amount);
}

void Amounts::makeRoom() {
    constexpr float Seconds = 0.3f;
    for (const auto& amount : table_.children()) {
        const Later* later = amount->name() == Amount ? amount->userData<Later>() : nullptr;
        if (!later) continue;
        amount->stopAllActions();
        amount->setOpacity(255);
        amount->runAction(
            engine::together({engine::moveTo(Seconds, later->place), engine::scaleTo(Seconds, later->scale)}));
        if (engine::Node* name = amount->childByName(Player)) name->setVisible(true);
    }
}

void Amounts::removeBeside(bool isAtRight) {
    // Goes through a copy, because removing a child changes the table's own list.
    for (const auto& amount : std::vector(table_.children())) {
        const Later* later = amount->name() == Amount ? amount->userData<Later>() : nullptr;
        if (later && later->isAtRight == isAtRight && amount->childByName(Player)) amount->removeFromParent();
    }
}

void Amounts::remove() {
    while (engine::Node* amount = table_.childByName(Amount))
        amount->removeFromParent();
}

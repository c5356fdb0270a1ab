/*
 * Fills the panel that splits a round's multiple into its factors, and hands it to the player's
 * windows.
 */
#include "tables/BetsPanel.h"

#include "engine/draw/Label.h"
#include "framework/PlayerWindows.h"
#include "framework/animation/QELAnimationManager.h"
#include "framework/layout/QELReader.h"

#include <algorithm>

engine::Node* tables::showBets(engine::Node* table, const Bets& bets) {
    qel::QELReader* reader = qel::QELReader::create();
    auto* panel = engine::as<engine::Node>(reader->read(table, "layout/ddz_bet.qel"));
    if (!panel) return nullptr;
    if (reader->animationManager) reader->animationManager->play("animation");
    // A factor below 2 changes nothing, so its row shows dashes.
    for (const auto& [row, factor] : bets.shared)
        reader->setLabelString(row, factor >= 2 ? "x" + std::to_string(factor) : "---");
    // What all share is found by dividing the rest out: a total of 48 with landlord 2 and own 2
    // leaves 12. The lower bound of 1 prevents a division by zero.
    const int everybodys = bets.total / std::max(1, bets.landlord) / std::max(1, bets.own);
    reader->setLabelString("self_gg", std::to_string(everybodys));
    reader->setLabelString("self_dz", "x" + std::to_string(bets.landlord));
    reader->setLabelString("self_wd", "x" + std::to_string(bets.own));
    reader->setLabelString("self_z", "=" + std::to_string(bets.total));
    return windows::ofPlayer(panel);
}

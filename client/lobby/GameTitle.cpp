/*
 * Shows a game's title picture in a list row and can place a sprite right behind the row's text.
 */
#include "lobby/GameTitle.h"

#include "framework/layout/QELReader.h"
#include "session/GameTypes.h"

void showGameTitle(qel::QELReader* row, std::string_view sprite, int type, float scale) {
    const std::string title = letteringOfGame(type);
    const bool isForRows = engine::spriteFrames().find("row_" + title) != nullptr;
    const std::string frame = isForRows ? "row_" + title : title;
    row->setNodeVisiable(sprite, engine::spriteFrames().find(frame) != nullptr);
    if (auto* shown = row->setSpriteFrameName(sprite, frame)) shown->setScale(isForRows ? 1 : scale);
}

void standBehind(qel::QELReader* row, std::string_view sprite, std::string_view label) {
    const float gap = row->getPropertyFloat("typeBehindTitle");
    engine::Node* shown = row->find(sprite);
    auto* text = row->find<engine::Label>(label);
    if (gap <= 0 || !shown || !text) return;
    text->setBox({}); // as wide as what it says, which has been cut to its room
    // The position is that of a centred sprite, hence half its width: text ending at 200, a gap of
    // 10 and a sprite 60 wide give 240.
    shown->setPositionX(text->boundingBox().maxX() + gap + shown->boundingBox().width / 2);
}

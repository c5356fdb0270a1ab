/*
 * Puts up the verdict with a ribbon picked by m_eType, whose values index the ribbons in order,
 * and leaves after four seconds.
 */
#include "landlord/sprites/BalanceAnimLayer.h"

#include "engine/scene/Action.h"
#include "tables/Verdict.h"

void BalanceAnimLayer::onEnter() {
    Layer::onEnter();
    constexpr const char* ribbons[] = {"dizhu_win.png", "dizhu_lose.png", "nongming_win.png", "nongming_lose.png"};
    addChild(tables::verdict(isWin(m_eType) ? tables::Outcome::Won : tables::Outcome::Lost, ribbons[m_eType]), 5);
    runAction(engine::sequence({engine::wait(4), engine::removeSelf()}));
}

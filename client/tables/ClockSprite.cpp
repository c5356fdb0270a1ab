/*
 * The end is fixed when the clock is made, and each tick works out the seconds left from it, so
 * missed ticks do not make the clock run late. The same tick calls the player at the marks that
 * callPlayer has set, and starts the trembling once.
 */
#include "tables/ClockSprite.h"

#include "engine/device/Device.h"
#include "engine/draw/Label.h"
#include "engine/scene/Director.h"
#include "framework/PlayerWindows.h"
#include "framework/layout/QELReader.h"
#include "session/UserManager.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr int NumberTag = 5;
constexpr int WarnAfter = 10;
constexpr int LastCall = 5; // seconds before the end
} // namespace

ClockSprite::ClockSprite(int seconds, bool shakes)
    : m_iSecond(seconds)
    , m_iTotal(seconds)
    , end_(engine::director().clock() + seconds)
    , m_bShake(shakes) {
    initWithSpriteFrame(engine::spriteFrames().find("clock.png"));
    engine::Label* number =
        engine::Label::create(std::to_string(seconds), qel::QELReader::getFontName(), 28, contentSize(),
                              engine::HorizontalAlign::Center, engine::VerticalAlign::Center);
    number->setFontName("arial bold");
    number->setColor({184, 57, 47});
    number->setPosition(contentSize().width / 2, contentSize().height / 2 - 4);
    addChild(number, 1, NumberTag);
    schedule(
        "tick", [this](float) { onUpdateSystemTimer(); }, 1);
}

void ClockSprite::callPlayer() {
    // Two thirds are still left at the first call: a clock of 15 seconds calls at 10.
    if (m_iTotal >= LeastToCall) callsAt_ = 2 * m_iTotal / 3;
}

void ClockSprite::onUpdateSystemTimer() {
    // 0 stays visible for one tick, and the next one removes the clock.
    if (m_iSecond < 1) return removeFromParent();
    const int before = m_iSecond;
    // Drops by at least one per tick, so rounding can't make a number stand still. If 14 is shown
    // and 7.2 seconds are left, it jumps to 7. As before is at least 1 here, the bounds stay in
    // order.
    m_iSecond = std::clamp(int(std::lround(end_ - engine::director().clock())), 0, before - 1);
    if (auto* number = childByTag<engine::Label>(NumberTag)) number->setText(std::to_string(m_iSecond));
    if (m_iSecond <= callsAt_) {
        const bool isLast = m_iSecond <= LastCall;
        // After the first call the last one is due, and after that none. A jump past both marks
        // calls just once.
        callsAt_ = isLast ? NoCall : LastCall;
        // Windows that have just opened are spared by the first call, but not by the last.
        if (isLast || !windows::hasJustOpened()) windows::callPlayer();
    }
    // Tests for crossing the mark, so a skipped second can't miss it: of 15 seconds the mark is 5,
    // and a jump from 8 to 3 still shakes once. Clocks of 10 seconds or less never do.
    const int warning = m_iTotal - WarnAfter;
    if (!m_bShake || m_iSecond == 0 || before <= warning || m_iSecond > warning) return;
    if (UserManager::getInstance()->getBoolForKey("enable_vibrate", true)) engine::device::vibrate(1);
    runAction(ShakeAction::create(1, 10));
}

ShakeAction::ShakeAction(float seconds, engine::Vec2 strength)
    : FiniteAction(seconds)
    , strength_(strength) {}

void ShakeAction::start(engine::Node* target) {
    FiniteAction::start(target);
    m_startPosition = target->position();
}

void ShakeAction::update(float progress) {
    // The swing grows with progress and is measured from the starting place, so the node does not
    // drift away.
    const auto jitter = [progress](float strength) { return engine::randomFloat(-strength, strength) * progress; };
    target()->setPosition(m_startPosition + engine::Vec2(jitter(strength_.x), jitter(strength_.y)));
}

void ShakeAction::stop() {
    if (target()) target()->setPosition(m_startPosition);
    FiniteAction::stop();
}

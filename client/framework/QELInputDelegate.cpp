/*
 * Turns the switches for touches and keys into listeners registered with the engine's input, and
 * hands what they hear to the virtual handlers. A setter that finds its value unchanged does
 * nothing. A change drops the old listener by its handle and, if input is still wanted, registers
 * a new one; a handle of 0 stands for none.
 */
#include "framework/QELInputDelegate.h"

namespace qel {

namespace {

// Keys keep this priority, whatever setTouchPriority() is given.
constexpr int KeyPriority = -1;

}

// The listeners capture `this`, so both have to be gone before the object is.
QELInputDelegate::~QELInputDelegate() {
    engine::input().removeListener(touchListener_);
    engine::input().removeListener(keyListener_);
}

void QELInputDelegate::setTouchEnabled(bool enabled) {
    if (touchEnabled_ == enabled) return;
    touchEnabled_ = enabled;
    updateTouches();
}

void QELInputDelegate::setTouchMode(TouchMode mode) {
    if (touchMode_ == mode) return;
    touchMode_ = mode;
    updateTouches();
}

void QELInputDelegate::setTouchPriority(int priority) {
    if (touchPriority_ == priority) return;
    touchPriority_ = priority;
    updateTouches();
}

// Mode and priority are handed over when a listener is added, so a change needs a new one. While
// touches are off, this ends with handle 0, and the values set meanwhile apply at the next
// setTouchEnabled(true).
void QELInputDelegate::updateTouches() {
    engine::input().removeListener(touchListener_);
    touchListener_ = 0;
    if (touchEnabled_) touchListener_ = touchMode_ == TouchMode::OneByOne ? listenOneByOne() : listenToAll();
}

engine::Input::Handle QELInputDelegate::listenOneByOne() {
    engine::TouchListener listener;
    listener.swallows = true;
    listener.onBegan = [this](const engine::Touch& touch) { return onTouchBegan(touch); };
    listener.onMoved = [this](const engine::Touch& touch) { onTouchMoved(touch); };
    listener.onEnded = [this](const engine::Touch& touch) { onTouchEnded(touch); };
    listener.onCancelled = [this](const engine::Touch& touch) { onTouchCancelled(touch); };
    return engine::input().addListener(touchPriority_, std::move(listener));
}

engine::Input::Handle QELInputDelegate::listenToAll() {
    engine::AllTouchesListener listener;
    listener.onBegan = [this](const std::vector<engine::Touch>& touches) { onTouchesBegan(touches); };
    listener.onMoved = [this](const std::vector<engine::Touch>& touches) { onTouchesMoved(touches); };
    listener.onEnded = [this](const std::vector<engine::Touch>& touches) { onTouchesEnded(touches); };
    listener.onCancelled = [this](const std::vector<engine::Touch>& touches) { onTouchesCancelled(touches); };
    return engine::input().addListener(touchPriority_, std::move(listener));
}

void QELInputDelegate::setKeypadEnabled(bool enabled) {
    if (keypadEnabled_ == enabled) return;
    keypadEnabled_ = enabled;
    // Switching off needs this too, hence it comes before the early return.
    engine::input().removeListener(keyListener_);
    keyListener_ = 0;
    if (!enabled) return;
    engine::KeyListener listener;
    listener.onPressed = [this](engine::KeyEvent& event) { onKeyPressed(event); };
    listener.onReleased = [this](engine::KeyEvent& event) { onKeyReleased(event); };
    keyListener_ = engine::input().addListener(KeyPriority, std::move(listener));
}

} // namespace qel

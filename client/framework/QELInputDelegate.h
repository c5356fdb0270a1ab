// Hears touches and keys without being a node: whatever lies on screen, at a priority of its own. Derive from it and
// switch on what is wanted.
//
// Touches come one by one, and nobody below sees them, or all fingers at once. Changing the mode or the priority takes
// effect at once.
#pragma once

#include "engine/scene/Input.h"

#include <vector>

namespace qel {

class QELInputDelegate {
public:
    enum class TouchMode { AllAtOnce, OneByOne };

    QELInputDelegate() = default;
    QELInputDelegate(const QELInputDelegate&) = delete;
    QELInputDelegate& operator=(const QELInputDelegate&) = delete;
    virtual ~QELInputDelegate();

    virtual bool isTouchEnabled() const { return touchEnabled_; }
    virtual void setTouchEnabled(bool enabled);
    // A machine without an accelerometer reports nothing.
    virtual bool isAccelerometerEnabled() const { return accelerometerEnabled_; }
    virtual void setAccelerometerEnabled(bool enabled) { accelerometerEnabled_ = enabled; }
    virtual bool isKeypadEnabled() const { return keypadEnabled_; }
    virtual void setKeypadEnabled(bool enabled);
    virtual void setTouchMode(TouchMode mode);
    virtual TouchMode getTouchMode() const { return touchMode_; }
    // Negative: before the nodes on screen.
    virtual void setTouchPriority(int priority);
    virtual int getTouchPriority() const { return touchPriority_; }

    virtual void onKeyPressed(engine::KeyEvent& event) {}
    virtual void onKeyReleased(engine::KeyEvent& event) {}
    // False leaves the touch to others.
    virtual bool onTouchBegan(const engine::Touch& touch) { return true; }
    virtual void onTouchMoved(const engine::Touch& touch) {}
    virtual void onTouchEnded(const engine::Touch& touch) {}
    virtual void onTouchCancelled(const engine::Touch& touch) {}
    virtual void onTouchesBegan(const std::vector<engine::Touch>& touches) {}
    virtual void onTouchesMoved(const std::vector<engine::Touch>& touches) {}
    virtual void onTouchesEnded(const std::vector<engine::Touch>& touches) {}
    virtual void onTouchesCancelled(const std::vector<engine::Touch>& touches) {}

private:
    engine::Input::Handle listenOneByOne();
    engine::Input::Handle listenToAll();
    // Listens anew as it is now wanted.
    void updateTouches();

    bool touchEnabled_ = false;
    bool accelerometerEnabled_ = false;
    bool keypadEnabled_ = false;
    int touchPriority_ = -1;
    TouchMode touchMode_ = TouchMode::AllAtOnce;
    engine::Input::Handle touchListener_ = 0;
    engine::Input::Handle keyListener_ = 0;
};

} // namespace qel

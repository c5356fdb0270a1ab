// What moves a node over time. Run one with Node::runAction; the free functions below make them.
//
// The first step comes in the frame after runAction. An action may run again once it is done, also from inside its own
// last callback, where it counts as done already. Parts of length 0 get exactly one update at 1, in order, in the same
// frame. An action that is still running cannot be given to a second node; clone() it.
#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/core/Object.h"
#include "engine/scene/Easing.h"

#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

namespace engine {

class Node;
class SpriteAnimation;

class Action : public Object {
public:
    int tag() const { return tag_; }
    void setTag(int tag) { tag_ = tag; }
    Node* target() const { return target_; }

    // The node is about to be moved from where it stands now. Overrides call the base first.
    virtual void start(Node* target) {
        target_ = target;
        ++runNumber_;
    }
    virtual void step(float seconds) = 0;
    virtual bool isDone() const = 0;
    // The target is let go, done or not.
    virtual void stop() {
        target_ = nullptr;
        ++runNumber_;
    }
    virtual Action* clone() const = 0;

protected:
    // Changes with every start and stop. What is called while an action steps may end the action or run it again; a
    // step that goes on after such a call compares.
    unsigned runNumber() const { return runNumber_; }

private:
    int tag_ = -1;
    unsigned runNumber_ = 0;
    Node* target_ = nullptr;
};

// An action with an end: it is told how far it has come, from 0 to 1 (easings may go beyond).
class FiniteAction : public Action {
public:
    float duration() const { return duration_; }
    float elapsed() const { return float(elapsed_); }

    void start(Node* target) override;
    void step(float seconds) override;
    bool isDone() const override;
    virtual void update(float progress) = 0;
    FiniteAction* clone() const override = 0;

protected:
    explicit FiniteAction(float duration = 0)
        : duration_(duration) {}
    void setDuration(float duration) { duration_ = duration; }

private:
    float duration_;
    double elapsed_ = 0;
    bool stepped_ = false;
};

// Base of actions that happen in one moment.
class InstantAction : public FiniteAction {
public:
    void update(float progress) override { run(); }
    virtual void run() = 0;
};

// Base of actions that bend the time of another one. Where a curve swings back, a sequence inside stays in the part
// that it has reached.
class EasingAction : public FiniteAction {
public:
    explicit EasingAction(FiniteAction* inner)
        : FiniteAction(inner->duration())
        , inner_(inner) {}
    void start(Node* target) override;
    void stop() override;
    void update(float progress) override { inner_->update(bend(progress)); }
    virtual float bend(float progress) const = 0;
    FiniteAction* inner() const { return inner_; }

private:
    Ref<FiniteAction> inner_;
};

// Null entries are left out.
using Actions = std::vector<FiniteAction*>;

FiniteAction* wait(float seconds);
FiniteAction* call(std::function<void()> function);
FiniteAction* call(std::function<void(Node* node)> function);
FiniteAction* sequence(const Actions& actions);
FiniteAction* together(const Actions& actions);
FiniteAction* repeat(FiniteAction* action, int times);
Action* repeatForever(FiniteAction* action);
FiniteAction* show();
FiniteAction* hide();
FiniteAction* setVisible(bool visible);
FiniteAction* toggleVisible();
FiniteAction* flip(bool x, bool y); // sprites only
FiniteAction* removeSelf(bool cleanUp = true);
FiniteAction* blink(float seconds, int times); // ends as visible as it began
// Whatever moves a node adds up: it may jump while it travels.
FiniteAction* moveTo(float seconds, Vec2 position);
FiniteAction* moveBy(float seconds, Vec2 way);
FiniteAction* jumpTo(float seconds, Vec2 position, float height, int jumps);
FiniteAction* jumpBy(float seconds, Vec2 way, float height, int jumps);
FiniteAction* scaleTo(float seconds, float x, float y);
inline FiniteAction* scaleTo(float seconds, float scale) { return scaleTo(seconds, scale, scale); }
FiniteAction* rotateTo(float seconds, float degrees); // the shorter way round
FiniteAction* rotateBy(float seconds, float degrees);
FiniteAction* fadeIn(float seconds);
FiniteAction* fadeOut(float seconds);
FiniteAction* fadeTo(float seconds, int opacity);
FiniteAction* tintTo(float seconds, Color3 color);
FiniteAction* animate(SpriteAnimation* animation); // sprites only; see draw/Sprite.h
struct Bezier {
    Vec2 control1;
    Vec2 control2;
    Vec2 end;
};
FiniteAction* bezierTo(float seconds, Bezier curve);
FiniteAction* bezierBy(float seconds, Bezier curve);
// Through all points, from the first one on. A tension of 0 is a round curve, 1 straight lines.
FiniteAction* splineTo(float seconds, std::vector<Vec2> points, float tension);
FiniteAction* splineBy(float seconds, std::vector<Vec2> points, float tension);
FiniteAction* progressFromTo(float seconds, float from, float to); // progress timers only
FiniteAction* ease(Ease kind, FiniteAction* action);
// Speeds up and slows down by the power `rate`.
FiniteAction* easePower(PowerEase kind, FiniteAction* action, float rate);
FiniteAction* easeBezier(FiniteAction* action, float p0, float p1, float p2, float p3);

} // namespace engine

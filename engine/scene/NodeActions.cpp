// The actions that change a node itself.
#include "engine/draw/ProgressTimer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Action.h"
#include "engine/scene/Node.h"

namespace engine {

namespace {

// Each clone gets its own copy of the function, so values captured in it are copied too, while
// captured pointers still lead to the same object.
class Instant : public InstantAction {
public:
    explicit Instant(std::function<void(Node*)> function)
        : function_(std::move(function)) {}
    void run() override { function_(target()); }
    FiniteAction* clone() const override { return make<Instant>(function_); }

private:
    std::function<void(Node*)> function_;
};

// Most of what takes time looks at the node once, when it starts, and then changes it as far as the progress says.
class Change : public FiniteAction {
public:
    using Step = std::function<void(Node* node, float progress)>;
    using Begin = std::function<Step(Node* node)>;

    Change(float seconds, Begin begin)
        : FiniteAction(seconds)
        , begin_(std::move(begin)) {}
    // The step is built anew at each start, so an action that runs again measures from the node as
    // it is then, not as it was the first time.
    void start(Node* target) override {
        FiniteAction::start(target);
        step_ = begin_(target);
    }
    void update(float progress) override {
        // The step is empty before the first start, and also for wait(), whose begin function
        // returns null; such an action does nothing but use up its time.
        if (step_) step_(target(), progress);
    }
    // Only the recipe is passed on. The step holds values read from this action's target and would
    // be wrong for another one.
    FiniteAction* clone() const override { return make<Change>(duration(), begin_); }

private:
    Begin begin_;
    Step step_;
};

// Moves a node along a path. What else moves the node meanwhile is added to the way.
class Travel : public FiniteAction {
public:
    using Path = std::function<Vec2(float progress)>;
    using Begin = std::function<Path(Vec2 start)>;

    Travel(float seconds, Begin begin)
        : FiniteAction(seconds)
        , begin_(std::move(begin)) {}
    void start(Node* target) override {
        FiniteAction::start(target);
        last_ = target->position();
        // Without this a second run would start with the shift that was gathered in the first.
        added_ = {};
        path_ = begin_(last_);
    }
    void update(float progress) override {
        // Any difference from the place set last time was made by something else and is kept. A
        // moveBy of (100, 0) from (0, 0) has set (50, 0) halfway; if another action then lifts the
        // node to (50, 10), added_ becomes (0, 10) and the way ends at (100, 10). So two of these
        // can run on one node together.
        if (const Vec2 now = target()->position(); now != last_) added_ += now - last_;
        target()->setPosition(path_(progress) + added_);
        // Read back from the node rather than taken from the sum, so that the next comparison is
        // with what the node really holds.
        last_ = target()->position();
    }
    FiniteAction* clone() const override { return make<Travel>(duration(), begin_); }

private:
    Begin begin_;
    Path path_;
    Vec2 last_;
    Vec2 added_;
};

class Blink : public FiniteAction {
public:
    Blink(float seconds, int times)
        : FiniteAction(seconds)
        , times_(times) {}
    void start(Node* target) override {
        FiniteAction::start(target);
        wasVisible_ = target->isVisible();
    }
    void update(float progress) override {
        // Each blink is hidden in its first half and visible in its second. With 2 times the node
        // is hidden up to progress 0.25, visible up to 0.5, hidden up to 0.75 and then visible
        // again.
        const float phase = progress * float(times_);
        // At progress 1 the phase is a whole number, which would count as hidden, so the end is
        // handled apart and gives back the visibility found at the start.
        target()->setVisible(progress >= 1 ? wasVisible_ : phase - std::floor(phase) >= 0.5f);
    }
    void stop() override {
        // A blink cut short in a hidden half would otherwise leave the node invisible.
        if (target()) target()->setVisible(wasVisible_);
        FiniteAction::stop();
    }
    FiniteAction* clone() const override { return make<Blink>(duration(), times_); }

private:
    int times_;
    bool wasVisible_ = true;
};

class Animate : public FiniteAction {
public:
    // The animation is read right here for its duration, so it must not be null; animate() checks
    // that beforehand.
    explicit Animate(SpriteAnimation* animation)
        : FiniteAction(animation->duration())
        , animation_(animation) {}
    void start(Node* target) override {
        FiniteAction::start(target);
        // No picture has the index -1, so the first update sets one even if it is picture 0.
        shown_ = -1;
        const Sprite* sprite = as<Sprite>(target);
        before_ = sprite ? sprite->spriteFrame() : nullptr;
    }
    void update(float progress) override {
        const int count = int(animation_->frames.size());
        // The pictures of all loops are counted in one row. With 4 pictures and 2 loops, progress
        // 0.625 gives 5 of 8, which is picture 1 of the second loop. Progress 1 gives 8, which is
        // clamped to 7, so the animation ends on picture 3 and doesn't wrap round to picture 0.
        const int total = count * animation_->loops;
        // No pictures or no loops: the clamp below would get an upper limit under its lower one,
        // and the remainder could divide by zero.
        if (total <= 0) return;
        // A picture is due at its time, not a rounding error later.
        const int index = std::clamp(int(progress * float(total) + 0.001f), 0, total - 1) % count;
        if (index == shown_) return;
        shown_ = index;
        show(animation_->frames[std::size_t(index)]);
    }
    void stop() override {
        // before_ is null when the target is no sprite or had no frame at the start; then there is
        // nothing to go back to.
        if (target() && animation_->restoresFirstPicture && before_) show(before_);
        FiniteAction::stop();
    }
    FiniteAction* clone() const override { return make<Animate>(animation_); }

private:
    void show(SpriteFrame* frame) {
        if (auto* sprite = as<Sprite>(target())) sprite->setSpriteFrame(frame);
    }
    // Clones share this animation; what is particular to a run is kept in before_ and shown_.
    Ref<SpriteAnimation> animation_;
    Ref<SpriteFrame> before_;
    int shown_ = -1;
};

// At 1 exactly the end, whatever the rounding.
float mix(float from, float to, float progress) { return progress == 1 ? to : from + (to - from) * progress; }
Vec2 mix(Vec2 from, Vec2 to, float progress) { return {mix(from.x, to.x, progress), mix(from.y, to.y, progress)}; }

// Rounds to the nearest value, so halfway from 0 to 255 is 128. The clamp comes before the cast
// because a target or a progress out of range would wrap round in a byte: from 200 to 255 at
// progress 1.1 gives 260.5, which stays at 255.
std::uint8_t mixByte(int from, int to, float progress) {
    return std::uint8_t(std::clamp(std::lround(mix(float(from), float(to), progress)), 0l, 255l));
}

// The height above the straight way, a parabola for each jump. With 2 jumps, progress 0.25 is the
// middle of the first one, where 4 * 0.5 * 0.5 gives the full height. At progress 1 the part is 0,
// so the node lands exactly on its goal.
Vec2 hop(float progress, float height, int jumps) {
    const float phase = progress * float(jumps);
    const float part = phase - std::floor(phase);
    return {0, height * 4 * part * (1 - part)};
}

Vec2 bezierPoint(Vec2 from, const Bezier& curve, float progress) {
    if (progress == 1) return curve.end;
    const auto along = [&](float a, float b, float c, float d) { return easeBezier(progress, a, b, c, d); };
    return {along(from.x, curve.control1.x, curve.control2.x, curve.end.x),
            along(from.y, curve.control1.y, curve.control2.y, curve.end.y)};
}

// A curve through all the points, with the same share of the time for each section however long it
// is. With 5 points, progress 0.5 gives way 2 and so lies exactly on the third point.
Vec2 splinePoint(const std::vector<Vec2>& points, float tension, float progress) {
    if (points.empty()) return {};
    const int last = int(points.size()) - 1;
    if (progress == 1 || last == 0) return points.back();
    const float way = progress * float(last);
    // A progress outside 0 to 1 stays in the first or last section; t then leaves its range and
    // the curve runs on beyond its end.
    const int section = std::clamp(int(std::floor(way)), 0, last - 1);
    const float t = way - float(section);
    // The ends have no neighbour on one side, so the end point itself stands in for it.
    const auto at = [&](int index) { return points[std::size_t(std::clamp(index, 0, last))]; };
    const Vec2 from = at(section), to = at(section + 1);
    // The slope at a point follows the line between its two neighbours. Tension 0 gives a
    // Catmull-Rom spline; tension 1 makes the slopes zero, so each section is straight.
    const Vec2 leaving = (to - at(section - 1)) * ((1 - tension) / 2);
    const Vec2 arriving = (at(section + 2) - from) * ((1 - tension) / 2);
    const float t2 = t * t, t3 = t2 * t;
    // The cubic Hermite weights: at t = 0 only `from` counts, at t = 1 only `to`, so neighbouring
    // sections meet.
    return from * (2 * t3 - 3 * t2 + 1) + leaving * (t3 - 2 * t2 + t) + to * (3 * t2 - 2 * t3) + arriving * (t3 - t2);
}

FiniteAction* instant(std::function<void(Node*)> function) { return make<Instant>(std::move(function)); }
FiniteAction* change(float seconds, Change::Begin begin) { return make<Change>(seconds, std::move(begin)); }
FiniteAction* travel(float seconds, Travel::Begin begin) { return make<Travel>(seconds, std::move(begin)); }

} // namespace

// --- In one moment

FiniteAction* call(std::function<void()> function) {
    return instant([function = std::move(function)](Node*) { function(); });
}
FiniteAction* call(std::function<void(Node* node)> function) { return instant(std::move(function)); }
FiniteAction* show() { return setVisible(true); }
FiniteAction* hide() { return setVisible(false); }
FiniteAction* setVisible(bool visible) {
    return instant([=](Node* node) { node->setVisible(visible); });
}
FiniteAction* toggleVisible() {
    return instant([](Node* node) { node->setVisible(!node->isVisible()); });
}
FiniteAction* removeSelf(bool cleanUp) {
    return instant([=](Node* node) { node->removeFromParent(cleanUp); });
}
FiniteAction* flip(bool x, bool y) {
    return instant([=](Node* node) {
        // Other kinds of node are left as they are.
        auto* sprite = as<Sprite>(node);
        if (!sprite) return;
        sprite->setFlipX(x);
        sprite->setFlipY(y);
    });
}

// --- Place

FiniteAction* moveTo(float seconds, Vec2 position) {
    return travel(seconds, [=](Vec2 start) { return [=](float progress) { return mix(start, position, progress); }; });
}
FiniteAction* moveBy(float seconds, Vec2 way) {
    return travel(seconds, [=](Vec2 start) { return [=](float progress) { return start + way * progress; }; });
}
FiniteAction* jumpTo(float seconds, Vec2 position, float height, int jumps) {
    return travel(seconds, [=](Vec2 start) {
        return [=](float progress) { return mix(start, position, progress) + hop(progress, height, jumps); };
    });
}
FiniteAction* jumpBy(float seconds, Vec2 way, float height, int jumps) {
    return travel(seconds, [=](Vec2 start) {
        return [=](float progress) { return start + way * progress + hop(progress, height, jumps); };
    });
}
FiniteAction* bezierTo(float seconds, Bezier curve) {
    return travel(seconds,
                  [=](Vec2 start) { return [=](float progress) { return bezierPoint(start, curve, progress); }; });
}
FiniteAction* bezierBy(float seconds, Bezier curve) {
    // The curve starts at zero here, so its control points and end are distances from the node's
    // start, not positions.
    return travel(seconds,
                  [=](Vec2 start) { return [=](float progress) { return start + bezierPoint({}, curve, progress); }; });
}
FiniteAction* splineTo(float seconds, std::vector<Vec2> points, float tension) {
    return travel(seconds, [points = std::move(points), tension](Vec2 start) {
        // The start counts only when there are no points. Otherwise the path begins at the first
        // point, wherever the node stood.
        return [=](float progress) { return points.empty() ? start : splinePoint(points, tension, progress); };
    });
}
FiniteAction* splineBy(float seconds, std::vector<Vec2> points, float tension) {
    return travel(seconds, [points = std::move(points), tension](Vec2 start) {
        // The points are distances from the start. An empty list gives zero, so the node stays
        // where it is.
        return [=](float progress) { return start + splinePoint(points, tension, progress); };
    });
}

// --- Size and turn

FiniteAction* scaleTo(float seconds, float x, float y) {
    return change(seconds, [=](Node* node) {
        return [=, fromX = node->scaleX(), fromY = node->scaleY()](Node* node, float progress) {
            node->setScale(mix(fromX, x, progress), mix(fromY, y, progress));
        };
    });
}
FiniteAction* rotateTo(float seconds, float degrees) {
    return change(seconds, [=](Node* node) {
        // Takes the shorter way round, between -180 and 180 degrees. From 350 to 10 the way is 20,
        // so the turn runs from -10, which looks the same as 350, up to exactly 10.
        const float way = std::remainder(degrees - node->rotation(), 360.f);
        return [=](Node* node, float progress) { node->setRotation(mix(degrees - way, degrees, progress)); };
    });
}
FiniteAction* rotateBy(float seconds, float degrees) {
    // The angle is not shortened as in rotateTo(): 720 makes two full turns.
    return change(seconds, [=](Node* node) {
        return
            [=, from = node->rotation()](Node* node, float progress) { node->setRotation(from + degrees * progress); };
    });
}

// --- Looks

FiniteAction* blink(float seconds, int times) { return make<Blink>(seconds, times); }
// Starts from the opacity that the node has, so a node that is already opaque shows no change.
FiniteAction* fadeIn(float seconds) { return fadeTo(seconds, 255); }
FiniteAction* fadeOut(float seconds) { return fadeTo(seconds, 0); }
FiniteAction* fadeTo(float seconds, int opacity) {
    return change(seconds, [=](Node* node) {
        return [=, from = node->opacity()](Node* node, float progress) {
            node->setOpacity(mixByte(from, opacity, progress));
        };
    });
}
FiniteAction* tintTo(float seconds, Color3 color) {
    return change(seconds, [=](Node* node) {
        return [=, from = node->color()](Node* node, float progress) {
            node->setColor({mixByte(from.r, color.r, progress), mixByte(from.g, color.g, progress),
                            mixByte(from.b, color.b, progress)});
        };
    });
}
// Passes null on as a null action, which the caller has to expect.
FiniteAction* animate(SpriteAnimation* animation) { return animation ? make<Animate>(animation) : nullptr; }
FiniteAction* progressFromTo(float seconds, float from, float to) {
    return change(seconds, [=](Node* node) {
        // The cast is made once, at the start. The first value is the given `from`, not what the
        // timer shows at that moment.
        return [=, timer = as<ProgressTimer>(node)](Node*, float progress) {
            if (timer) timer->setPercentage(mix(from, to, progress));
        };
    });
}

FiniteAction* wait(float seconds) {
    return change(seconds, [](Node*) { return nullptr; });
}

} // namespace engine

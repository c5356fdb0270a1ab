/*
 * Joins actions into larger ones and bends their time. FiniteAction::step() turns seconds into a
 * progress from 0 to 1 and hands it to update(); from there Sequence, Together, Repeat and the
 * easings pass a progress on to their parts, whose own elapsed time stays at 0. RepeatForever has
 * no end and steps its inner action by seconds instead. Since a part's update may call code that
 * stops or restarts the whole, the containers compare runNumber() after such a call and return if
 * it has changed.
 */
#include "engine/scene/Action.h"

#include <algorithm>

namespace engine {

namespace {

// What the sum of many frame times may fall short of the time that it stands for.
constexpr double Rounding = 1e-6;

std::vector<Ref<FiniteAction>> withoutNulls(const Actions& actions) {
    std::vector<Ref<FiniteAction>> found;
    for (FiniteAction* action : actions)
        if (action) found.push_back(action);
    return found;
}

Actions clones(const std::vector<Ref<FiniteAction>>& actions) {
    Actions copies;
    for (const Ref<FiniteAction>& action : actions)
        copies.push_back(action->clone());
    return copies;
}

// One part after the other. A part starts when the one before has made its last update.
class Sequence : public FiniteAction {
public:
    explicit Sequence(const Actions& actions)
        : parts_(withoutNulls(actions)) {
        // Running sums: parts of 1, 2 and 0.5 seconds end at 1, 3 and 3.5.
        double end = 0;
        for (const Ref<FiniteAction>& part : parts_)
            ends_.push_back(end += part->duration());
        setDuration(float(end));
    }

    void start(Node* target) override {
        FiniteAction::start(target);
        current_ = 0;
        // The others start when they are reached, from where the parts before have left the
        // target.
        if (!parts_.empty()) parts_[0]->start(target);
    }

    void stop() override {
        // Only the current part is running; after the last one `current_` is past the end.
        if (target() && current_ < parts_.size()) parts_[current_]->stop();
        FiniteAction::stop();
    }

    // Counts as done from the last part's last update on.
    bool isDone() const override { return FiniteAction::isDone() && current_ + 1 >= parts_.size(); }

    void update(float progress) override {
        const unsigned run = runNumber();
        const double now = progress * (ends_.empty() ? 0 : ends_.back());
        while (current_ < parts_.size()) {
            FiniteAction* part = parts_[current_];
            const double begin = current_ ? ends_[current_ - 1] : 0;
            const bool isLast = current_ + 1 == parts_.size();
            // The last part ends by a progress of exactly 1, not by the time, which rounding may
            // put on either side of the end. With parts of 1 and 2 seconds, a progress of 0.5 is
            // 1.5 seconds: the first gets 1 and stops, the second starts and gets 0.25.
            if (part->duration() > 0 && (isLast ? progress != 1 : now < ends_[current_] - Rounding)) {
                part->update(float((now - begin) / part->duration()));
                return;
            }
            part->update(1);
            // After a restart `current_` belongs to the new run and must not be moved on.
            if (run != runNumber()) return;
            part->stop();
            if (++current_ < parts_.size()) parts_[current_]->start(target());
        }
    }

    FiniteAction* clone() const override { return make<Sequence>(clones(parts_)); }

private:
    std::vector<Ref<FiniteAction>> parts_;
    std::vector<double> ends_; // when each part ends
    std::size_t current_ = 0;
};

// All parts at the same time; done with the longest.
class Together : public FiniteAction {
public:
    explicit Together(const Actions& actions)
        : parts_(withoutNulls(actions))
        , finished_(parts_.size()) {
        for (const Ref<FiniteAction>& part : parts_)
            setDuration(std::max(duration(), part->duration()));
    }

    void start(Node* target) override {
        FiniteAction::start(target);
        std::fill(finished_.begin(), finished_.end(), false);
        current_ = 0;
        for (const Ref<FiniteAction>& part : parts_)
            part->start(target);
    }

    void stop() override {
        for (std::size_t i = 0; target() && i < parts_.size(); ++i)
            if (!finished_[i]) parts_[i]->stop();
        FiniteAction::stop();
    }

    // `current_` is the part being updated, so the whole counts as done from the last part's
    // update on, and not while later parts still wait for theirs.
    bool isDone() const override { return FiniteAction::isDone() && current_ + 1 >= parts_.size(); }

    void update(float progress) override {
        const unsigned run = runNumber();
        const double now = double(progress) * duration();
        for (current_ = 0; current_ < parts_.size(); ++current_) {
            const std::size_t i = current_;
            FiniteAction* part = parts_[i];
            if (finished_[i]) continue;
            // Exact comparison works because the duration is a copy of the longest part's.
            const bool isLongest = part->duration() == duration();
            if (part->duration() > 0 && (isLongest ? progress != 1 : now < part->duration() - Rounding)) {
                part->update(float(now / part->duration()));
                if (run != runNumber()) return;
                continue;
            }
            part->update(1);
            if (run != runNumber()) return;
            // Set before stop(), so that the whole, if stopped from in there, does not stop this
            // part twice.
            finished_[i] = true;
            part->stop();
        }
    }

    FiniteAction* clone() const override { return make<Together>(clones(parts_)); }

private:
    std::vector<Ref<FiniteAction>> parts_;
    std::vector<bool> finished_;
    std::size_t current_ = 0;
};

// Plays the inner action `times_` times, restarting it between rounds. It needs at least one
// round, which repeat() ensures.
class Repeat : public FiniteAction {
public:
    Repeat(FiniteAction* inner, int times)
        : FiniteAction(inner->duration() * float(times))
        , inner_(inner)
        , times_(times) {}

    void start(Node* target) override {
        FiniteAction::start(target);
        completed_ = 0;
        inner_->start(target);
    }

    void stop() override {
        if (target()) inner_->stop();
        FiniteAction::stop();
    }

    bool isDone() const override { return FiniteAction::isDone() && completed_ + 1 >= times_; }

    void update(float progress) override {
        const unsigned run = runNumber();
        const double rounds = double(progress) * times_;
        // The tolerance in rounds instead of seconds; rounds without a length need none.
        const double rounding = inner_->duration() > 0 ? Rounding / inner_->duration() : 0;
        // Leaves out the last round, which ends by a progress of exactly 1. With 3 rounds, a
        // progress of 0.5 is 1.5 rounds: one is finished, the next gets 0.5.
        while (completed_ + 1 < times_ && rounds + rounding >= completed_ + 1) {
            inner_->update(1);
            if (run != runNumber()) return;
            inner_->stop();
            inner_->start(target());
            ++completed_;
        }
        inner_->update(progress == 1 ? 1 : float(rounds - completed_));
    }

    FiniteAction* clone() const override { return make<Repeat>(inner_->clone(), times_); }

private:
    Ref<FiniteAction> inner_;
    int times_;
    int completed_ = 0;
};

// Not a FiniteAction, as it has no duration; so it cannot be part of a sequence.
class RepeatForever : public Action {
public:
    explicit RepeatForever(FiniteAction* inner)
        : inner_(inner) {}

    void start(Node* target) override {
        Action::start(target);
        inner_->start(target);
    }

    void stop() override {
        if (target()) inner_->stop();
        Action::stop();
    }

    void step(float seconds) override {
        const unsigned run = runNumber();
        inner_->step(seconds);
        // With rounds of 0.5 seconds, a first step of 1.3 plays two whole rounds and puts the
        // third at 0.3 seconds.
        while (run == runNumber() && inner_->isDone()) {
            // What the round took too long goes to the next one; a round without a length comes once a frame.
            const float over = inner_->elapsed() - inner_->duration();
            inner_->stop();
            inner_->start(target());
            // Rounds under a millisecond also come once a frame, or a long frame could loop
            // through a great many.
            if (over <= 0 || inner_->duration() < 0.001f) return;
            inner_->step(over);
        }
    }

    bool isDone() const override { return false; }
    Action* clone() const override { return make<RepeatForever>(inner_->clone()); }

private:
    Ref<FiniteAction> inner_;
};

// Bends time by any curve.
class Curve : public EasingAction {
public:
    Curve(FiniteAction* inner, std::function<float(float)> curve)
        : EasingAction(inner)
        , curve_(std::move(curve)) {}

    float bend(float progress) const override { return curve_(progress); }
    FiniteAction* clone() const override { return make<Curve>(inner()->clone(), curve_); }

private:
    std::function<float(float)> curve_;
};

// Null passes through, for sequence() and together() to leave out.
FiniteAction* curved(FiniteAction* action, std::function<float(float)> curve) {
    return action ? make<Curve>(action, std::move(curve)) : nullptr;
}

} // namespace

void FiniteAction::start(Node* target) {
    Action::start(target);
    elapsed_ = 0;
    // Keeps an action of length 0 from counting as done before its first step.
    stepped_ = false;
}

void FiniteAction::step(float seconds) {
    stepped_ = true;
    elapsed_ += seconds;
    // A duration of 0 takes the first branch, so nothing is divided by 0. `elapsed_` may run past
    // the end; RepeatForever uses the rest.
    update(elapsed_ >= duration_ - Rounding ? 1 : float(elapsed_ / duration_));
}

bool FiniteAction::isDone() const { return stepped_ && elapsed_ >= duration_ - Rounding; }

void EasingAction::start(Node* target) {
    FiniteAction::start(target);
    inner_->start(target);
}

void EasingAction::stop() {
    if (target()) inner_->stop();
    FiniteAction::stop();
}

FiniteAction* sequence(const Actions& actions) { return make<Sequence>(actions); }
FiniteAction* together(const Actions& actions) { return make<Together>(actions); }

FiniteAction* repeat(FiniteAction* action, int times) {
    return action ? make<Repeat>(action, std::max(times, 1)) : nullptr;
}

Action* repeatForever(FiniteAction* action) { return action ? make<RepeatForever>(action) : nullptr; }

FiniteAction* ease(Ease kind, FiniteAction* action) {
    // The inner call takes the overload for a number, which is the curve itself.
    return curved(action, [=](float time) { return ease(kind, time); });
}

FiniteAction* easePower(PowerEase kind, FiniteAction* action, float rate) {
    return curved(action, [=](float time) { return easePower(kind, time, rate); });
}

FiniteAction* easeBezier(FiniteAction* action, float p0, float p1, float p2, float p3) {
    return curved(action, [=](float time) { return easeBezier(time, p0, p1, p2, p3); });
}

} // namespace engine

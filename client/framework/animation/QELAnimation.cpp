/*
 * Joins the channels of a timeline into one action at the first play, keeps it and runs it on the
 * animated node. The action waits for the delay, runs all channels side by side and ends with a
 * call to onAnimationEnd(), which tells the listeners and lets the manager play the next
 * animation. stopAction() only reports "Stop" and starts no successor.
 */
#include "framework/animation/QELAnimation.h"

#include "engine/core/Log.h"
#include "engine/scene/Node.h"
#include "framework/animation/QELAnimationManager.h"
#include "framework/animation/QELChannel.h"

using namespace engine;

namespace qel {

namespace {

// Runs an action at its own speed, but only for its first `seconds`.
class CutShort : public EasingAction {
public:
    // `whole` must have a length above 0. Cut to 1 second, an action of 4 has a share of 0.25, so
    // full progress here is a quarter of it.
    CutShort(FiniteAction* whole, float seconds)
        : EasingAction(whole)
        , share_(seconds / whole->duration()) {
        setDuration(seconds);
    }
    float bend(float progress) const override { return progress * share_; }
    CutShort* clone() const override { return make<CutShort>(inner()->clone(), duration()); }

private:
    float share_;
};

} // namespace

QELAnimation::QELAnimation() = default;
QELAnimation::~QELAnimation() = default;

Node* QELAnimation::getActionNode() const { return as<Node>(object); }

QELChannel* QELAnimation::getOrCreateChannel(const std::string& type) {
    for (const auto& channel : channels)
        if (channel->type == type) return channel;
    QELChannel* channel = QELChannel::create();
    channel->type = type;
    // Copied once: a later change of the animation's own values does not reach this channel.
    channel->loop = loop;
    channel->unitTime = unitTime;
    channels.push_back(channel);
    return channel;
}

FiniteAction* QELAnimation::createActions() {
    Actions actions;
    for (const auto& channel : channels)
        if (FiniteAction* action = channel->getActions())
            actions.push_back(action);
        else
            engine::log("invalid action for %s", channel->type.c_str());
    // Holds shorter channels open until `duration` is over. Longer ones are cut by playAction().
    if (duration > 0) actions.push_back(wait(duration));
    return actions.empty() ? nullptr : together(actions);
}

void QELAnimation::playAction() {
    if (isStarting_) return; // whoever hears that it starts has asked for it again
    if (!action_) {
        FiniteAction* all = createActions();
        // Something has to run even without channels, so that the end is still reported.
        if (!all) all = wait(0);
        cutShort_ = duration > 0 && all->duration() > duration;
        if (cutShort_) all = make<CutShort>(all, duration);
        // The animation holds the action, so a strong reference back would keep both alive for
        // ever.
        action_ = sequence({wait(delay), all, call([self = Weak(this)] {
                                if (self) self->onAnimationEnd();
                            })});
    }
    // Runs before "Start" is reported, so a listener that calls stopAction() finds the action on
    // its node.
    runAction();
    isStarting_ = true;
    fireAnimationEvent("Start");
    isStarting_ = false;
}

void QELAnimation::runAction() {
    Node* node = getActionNode();
    if (!node) return engine::log("invalid action node");
    if (!action_->isDone()) node->stopAction(action_);
    node->runAction(action_);
}

void QELAnimation::stopAction() {
    Node* node = getActionNode();
    if (node && action_) node->stopAction(action_);
    fireAnimationEvent("Stop");
}

void QELAnimation::showBeginning() {
    // Holds the action while its step runs, whatever that sets off.
    const Ref action = action_;
    // The first check also rules out a null action, so it must stay in front. A step of 0 lets no
    // time pass.
    if (!isActionDoneOnce() && action->elapsed() == 0) action->step(0);
}

bool QELAnimation::isActionDoneOnce() const { return !action_ || !action_->target() || action_->isDone(); }

void QELAnimation::onAnimationEnd() {
    fireAnimationEvent("End");
    // An animation cut short reports both, "End" first.
    if (cutShort_) fireAnimationEvent("Stop");
    if (manager && manager->playNext && !next.empty()) manager->play(next);
}

void QELAnimation::fireAnimationEvent(const std::string& event) {
    // A copy: a listener may add another one.
    for (const AnimationCallback& listener : std::vector(listeners_))
        listener(this, event);
}

} // namespace qel

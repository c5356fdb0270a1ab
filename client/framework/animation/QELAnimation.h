// A timeline that a layout declares for one of its nodes: channels that run side by side, each with its keyframes.
//
// The actions are built at the first play and used again by every later one: what changes in the channels afterwards
// does not reach them. Playing a running animation starts it over. The animation watches its node without holding it.
#pragma once

#include "engine/core/Object.h"
#include "engine/scene/Action.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace qel {

class QELAnimationManager;
class QELChannel;

// Hears of the events "Start", "End" and "Stop", or of a callback keyframe by its name.
using AnimationCallback = std::function<void(engine::Object* sender, const std::string& text)>;

class QELAnimation : public engine::Object {
public:
    static QELAnimation* create() { return engine::make<QELAnimation>(); }
    QELAnimation();
    ~QELAnimation() override;

    void playAction();
    void stopAction();
    // Does what has no length at the beginning of an animation that was just played, such as a keyframe at index 0,
    // instead of in the next frame.
    void showBeginning();
    // True whenever it does not run: also when it was never played, or was stopped.
    bool isActionDoneOnce() const;

    // All channels as one action, for whoever runs it on a node of his own; null when no channel yields one.
    engine::FiniteAction* createActions();
    engine::Node* getActionNode() const;

    // Listeners are never removed; they hear every event in the order in which they came.
    void setCallback(AnimationCallback listener) { listeners_.push_back(std::move(listener)); }
    // The channel of that type, made on first use.
    QELChannel* getOrCreateChannel(const std::string& type);

    engine::Weak<QELAnimationManager> manager;
    engine::Weak<engine::Object> object; // what it animates; only a node can be
    std::vector<engine::Ref<QELChannel>> channels;
    std::string name;
    std::string next; // the animation that follows this one
    int actionTag = 0;
    bool autoPlay = false; // starts when the layout is shown
    float unitTime = 0.1f; // seconds between two frame indices
    int loop = 1;          // of each channel that does not say so itself
    float delay = 0;       // before the channels start
    float duration = 0;    // above 0: the animation ends then, whatever still runs

private:
    void runAction();
    void onAnimationEnd();
    void fireAnimationEvent(const std::string& event);

    std::vector<AnimationCallback> listeners_;
    engine::Ref<engine::FiniteAction> action_;
    bool cutShort_ = false;   // the channels are longer than `duration`
    bool isStarting_ = false; // while the listeners hear of it
};

} // namespace qel

// The animations of one layout: plays and stops them by name or by tag.
#pragma once

#include "engine/core/Object.h"
#include "engine/scene/Action.h"
#include "framework/animation/QELAnimation.h"

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace qel {

class QELAnimationManager : public engine::Object {
public:
    static QELAnimationManager* create() { return engine::make<QELAnimationManager>(); }

    void addAnimation(QELAnimation* animation);
    // Every animation of that name, in the order of the file.
    void play(std::string_view name);
    void stop(std::string_view name);
    void stop(int tag);
    void stopAll();

    std::vector<engine::Ref<QELAnimation>> animations;
    // What callback keyframes and the layout action "callback" call by name.
    std::unordered_map<std::string, AnimationCallback> callbacks;
    std::unordered_map<std::string, engine::Ref<engine::FiniteAction>> callActions;
    // Whether an animation that ends starts its `next`.
    bool playNext = true;

private:
    std::unordered_map<int, engine::Weak<QELAnimation>> tagIndex_;
};

} // namespace qel

/*
 * Names are found by a walk through the list, so several animations may share one, while a tag
 * leads through an index to one animation at most.
 */
#include "framework/animation/QELAnimationManager.h"

namespace qel {

void QELAnimationManager::addAnimation(QELAnimation* animation) {
    // A later animation with the same tag takes over the entry. Tags of 0 and below are not
    // indexed.
    if (animation->actionTag > 0) tagIndex_[animation->actionTag] = animation;
    animation->manager = this;
    animations.push_back(animation);
}

void QELAnimationManager::play(std::string_view name) {
    // The loop walks a copy, so playing an animation may change the list.
    for (const auto& animation : std::vector(animations))
        if (animation->name == name) animation->playAction();
}

void QELAnimationManager::stop(std::string_view name) {
    for (const auto& animation : std::vector(animations))
        if (animation->name == name && !animation->isActionDoneOnce()) animation->stopAction();
}

void QELAnimationManager::stop(int tag) {
    const auto entry = tagIndex_.find(tag);
    if (entry == tagIndex_.end()) return;
    if (QELAnimation* animation = entry->second.get(); animation && !animation->isActionDoneOnce())
        animation->stopAction();
}

void QELAnimationManager::stopAll() {
    for (const auto& animation : std::vector(animations))
        if (!animation->isActionDoneOnce()) animation->stopAction();
}

} // namespace qel

#include "ui/PopupShade.h"

#include "engine/scene/Node.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int Full = 190; // the opacity that the layouts give it

std::vector<PopupShade*> shades; // on screen

bool holds(const engine::Node* node, const PopupShade* shade) {
    const engine::Node* up = shade->owner();
    while (up && up != node)
        up = up->parent();
    return up;
}

} // namespace

void PopupShade::onEnter() {
    isLeaving_ = wasFull_ = false;
    shades.push_back(this);
    arrange();
}

void PopupShade::onExit() {
    std::erase(shades, this);
    arrange();
}

void PopupShade::update(float) {
    isLeaving_ = wasFull_ && !isFull();
    wasFull_ |= isFull();
    if (this == shades.back()) arrange();
}

bool PopupShade::isFull() const { return owner()->opacity() >= Full; }

bool PopupShade::isBehind(const PopupShade* other) const {
    return !other->isLeaving_ && other->owner()->isAbove(owner());
}

void PopupShade::arrange() {
    for (const PopupShade* shade : shades) {
        // Two scenes may be on screen while one gives way to the other.
        std::vector<PopupShade*> others;
        std::ranges::copy_if(shades, std::back_inserter(others), [shade](const PopupShade* other) {
            return other != shade && other->owner()->scene() == shade->owner()->scene() &&
                   other->owner()->isVisibleInTree();
        });
        const auto isInFront = [shade](const PopupShade* other) { return shade->isBehind(other); };
        const auto takesItsPlace = [shade](const PopupShade* other) {
            return other->isFull() && (!shade->isFull() || shade->isBehind(other));
        };
        shade->owner()->setDrawn(std::ranges::none_of(others, takesItsPlace));
        const bool isCovered = std::ranges::any_of(others, isInFront);
        for (const auto& part : shade->owner()->parent()->children()) {
            const auto isInside = [&part](const PopupShade* other) { return holds(part, other); };
            if (part != shade->owner()) part->setDrawn(!isCovered || std::ranges::any_of(others, isInside));
        }
    }
}

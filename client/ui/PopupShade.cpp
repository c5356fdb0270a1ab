/*
 * Decides for all popups on screen together which shades and which popup parts are drawn. Shades
 * enter and leave a shared list, and each change arranges them anew. In between, every shade
 * follows its own opacity in update, and the last one in the list arranges them all once a frame.
 */
#include "ui/PopupShade.h"

#include "engine/scene/Node.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int Full = 222; // the opacity that the layouts give it

// Bare pointers, so onExit has to take a shade out before it is destroyed.
std::vector<PopupShade*> shades; // on screen

// Climbs from the shade's node to the root; true if `node` is that node or one above it.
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
    // Less than full means leaving only after the shade has once been full. While it fades in,
    // wasFull_ is still false, so 100 on the way up is coming and 100 on the way down is leaving.
    isLeaving_ = wasFull_ && !isFull();
    wasFull_ |= isFull();
    if (this == shades.back()) arrange();
}

bool PopupShade::isFull() const { return owner()->opacity() >= Full; }

// Two scenes may be on screen while one gives way to the other.
bool PopupShade::isStandingWith(const PopupShade* other) const {
    // A leaving shade no longer counts for the others, which lets the popup behind it come back
    // while it fades.
    return this != other && !isLeaving_ && owner()->scene() == other->owner()->scene() && owner()->isVisibleInTree();
}

void PopupShade::arrange() {
    for (const PopupShade* shade : shades) {
        // With A behind B behind C, all standing, only A's shade is drawn, as all others are in
        // front of it, and only C's parts, as nothing covers them. Once C leaves, B's parts are
        // drawn again beside those of C.
        bool isFirst = true, isCovered = false;
        for (const PopupShade* other : shades) {
            if (!other->isStandingWith(shade)) continue;
            const bool isInFront = other->owner()->isAbove(shade->owner());
            isCovered |= isInFront;
            isFirst &= isInFront;
        }
        shade->owner()->setDrawn(isFirst);
        for (const auto& part : shade->owner()->parent()->children()) {
            const auto isInside = [&part](const PopupShade* other) { return holds(part, other); };
            // A covered part that itself contains a shade stays drawn, or the popup inside it
            // would vanish too.
            if (part != shade->owner()) part->setDrawn(!isCovered || std::ranges::any_of(shades, isInside));
        }
    }
}

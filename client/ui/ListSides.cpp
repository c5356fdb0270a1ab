/*
 * Compares the box of each item with the visible part of the list on every update, and sets
 * opacity or tint by the share that is seen. Nothing is remembered between updates, so items may
 * come and go.
 */
#include "ui/ListSides.h"

#include "engine/ui/ListView.h"

#include <algorithm>
#include <cmath>

using engine::Color3;

namespace {

constexpr Color3 NoColor{255, 255, 255};
constexpr float Palest = 0.25f;
constexpr float NearTheEnd = 50;

// The parts of an item look like the item.
void passOn(engine::Node* node, void (engine::Node::*look)(bool)) {
    (node->*look)(true);
    for (const auto& child : node->children())
        passOn(child, look);
}

} // namespace

void ListSides::onEnter() {
    if (auto* list = engine::as<engine::ListView>(owner())) list->setRestsAtItems(true);
}

void ListSides::update(float) {
    const auto* list = engine::as<engine::ListView>(owner());
    if (!list) return;
    // The inner node moves left as the list scrolls: at x = -300 a list 1122 wide shows 300 to
    // 1422 of it, the coordinates the items' boxes are in.
    const float left = -list->innerPosition().x;
    const float right = left + list->contentSize().width;
    if (engine::Node* more = list->parent()->childByName("more"))
        more->setVisible(list->innerSize().width - right > NearTheEnd);
    const Color3 shade = list->color();
    for (engine::Node* item : list->items()) {
        const engine::Rect box = item->boundingBox();
        // Negative for an item that lies wholly outside; the clamp below makes that 0.
        const float seen = std::min(right, box.maxX()) - std::max(left, box.x);
        const float share = std::clamp(seen / std::max(1.f, box.width), 0.f, 1.f);
        if (shade == NoColor) {
            // An item seen by half gets 0.625 of full opacity, which is 159; one out of view keeps
            // a quarter.
            item->setOpacity(int(std::lround(255 * std::lerp(Palest, 1.f, share))));
            // Needed only while the item is cut; at full opacity there is nothing to pass on.
            if (share < 1) passOn(item, &engine::Node::setPassesOpacity);
        } else {
            // Runs from the list's colour at share 0 to 255, which is no tint, at share 1: a dark
            // value of 55 gives 155 at half.
            const auto mix = [share](int dark) { return std::uint8_t(std::lround(std::lerp(dark, 255, share))); };
            item->setColor({mix(shade.r), mix(shade.g), mix(shade.b)});
            if (share < 1) passOn(item, &engine::Node::setPassesColor);
        }
    }
}

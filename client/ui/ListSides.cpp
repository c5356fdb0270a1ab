#include "ui/ListSides.h"

#include "engine/ui/ListView.h"

#include <algorithm>
#include <cmath>

using engine::Color3;

namespace {

constexpr Color3 NoColor{255, 255, 255};
constexpr float Palest = 0.25f;

// The parts of an item look like the item.
void passLooksOn(engine::Node* node) {
    node->setPassesOpacity(true);
    node->setPassesColor(true);
    for (const auto& child : node->children())
        passLooksOn(child);
}

} // namespace

void ListSides::update(float) {
    const auto* list = engine::as<engine::ListView>(owner());
    if (!list) return;
    const float left = -list->innerPosition().x;
    const float right = left + list->contentSize().width;
    for (engine::Node* item : list->items()) {
        const engine::Rect box = item->boundingBox();
        const float seen = std::min(right, box.maxX()) - std::max(left, box.x);
        const float share = std::clamp(seen / std::max(1.f, box.width), 0.f, 1.f);
        const auto mix = [share](int dark) { return std::uint8_t(std::lround(std::lerp(float(dark), 255.f, share))); };
        const Color3 dark = list->color();
        const Color3 color{mix(dark.r), mix(dark.g), mix(dark.b)};
        const int opacity = dark == NoColor ? int(std::lround(255 * std::lerp(Palest, 1.f, share))) : 255;
        if (item->opacity() == opacity && item->color() == color) continue;
        item->setOpacity(opacity);
        item->setColor(color);
        passLooksOn(item);
    }
}

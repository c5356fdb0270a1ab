#include "ui/ListEnds.h"

#include "engine/scene/Screen.h"
#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

using engine::Color3;

namespace {

constexpr Color3 NoColor{255, 255, 255};
constexpr float Height = 48; // of the drawing
constexpr float Margin = 6;  // rows end inside their list, which may reach to the rim of its ground

// The paper of a dialog, which grows darker downwards. Dialogs stand in the middle of the window.
Color3 paperAt(float worldY) {
    constexpr Color3 upper{252, 245, 229};
    constexpr Color3 lower{245, 234, 210};
    constexpr float between = 600;
    const float way = std::clamp(0.5f - (worldY - engine::screen().visibleSize().height / 2) / between, 0.f, 1.f);
    const auto mix = [way](int from, int to) { return std::uint8_t(std::lround(std::lerp(from, to, way))); };
    return {mix(upper.r, lower.r), mix(upper.g, lower.g), mix(upper.b, lower.b)};
}

// The view that stands right before the node.
const engine::ScrollView* findList(const engine::Node* node) {
    const engine::ScrollView* list = nullptr;
    if (!node->parent()) return list;
    for (const auto& sibling : node->parent()->children()) {
        if (sibling == node) break;
        if (const auto* view = engine::as<engine::ScrollView>(sibling)) list = view;
    }
    return list;
}

} // namespace

void ListEnds::onEnter() { update(0); }

void ListEnds::update(float) {
    const engine::ScrollView* list = findList(owner());
    owner()->setVisible(list && list->isVisible());
    if (!owner()->isVisible()) return;
    const engine::Rect box = list->boundingBox();
    const float below = -list->innerPosition().y;
    const float above = list->innerSize().height - list->contentSize().height - below;
    const auto show = [&](engine::Node* end, float y, float hidden) {
        end->setPosition(box.x + box.width / 2, y);
        end->setContentSize({box.width - 2 * Margin, Height});
        end->setOpacity(int(255 * std::clamp(hidden / Height, 0.f, 1.f)));
        end->setColor(owner()->color() != NoColor ? owner()->color() : paperAt(end->toWorldSpace({}).y));
    };
    show(owner()->children()[0], box.maxY() - Height / 2, above);
    show(owner()->children()[1], box.y + Height / 2, below);
}

#include "ui/ListEnds.h"

#include "engine/draw/Sprite.h"
#include "engine/ui/ScrollView.h"

#include <algorithm>

using engine::Vec2;

namespace {

constexpr engine::Color3 AsDrawn{255, 255, 255};
constexpr float Softness = 48; // of the drawing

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

// Over the end of the list to that side, below which the content goes on for `beyond`. It is drawn for the lower one.
void place(engine::Node* end, const engine::Rect& list, Vec2 side, float beyond) {
    const Vec2 middle(list.x + list.width / 2, list.y + list.height / 2);
    end->setPosition(middle + Vec2(side.x * (list.width - Softness), side.y * (list.height - Softness)) / 2);
    end->setRotation(side.x != 0 ? -90 * side.x : side.y > 0 ? 180 : 0);
    end->setContentSize({side.x != 0 ? list.height : list.width, Softness});
    end->setOpacity(int(255 * std::clamp(beyond / Softness, 0.f, 1.f)));
}

} // namespace

void ListEnds::onEnter() {
    if (owner()->color() != AsDrawn)
        for (const auto& end : owner()->children())
            end->setColor(owner()->color());
    update(0);
}

void ListEnds::update(float) {
    const engine::ScrollView* list = findList(owner());
    owner()->setVisible(list && list->isVisible());
    if (!owner()->isVisible() || owner()->childCount() < 2) return;
    engine::Node* first = owner()->children()[0];
    engine::Node* last = owner()->children()[1];
    const engine::Rect box = list->boundingBox();
    const Vec2 shift = list->innerPosition();
    const Vec2 hidden = Vec2(list->innerSize()) - Vec2(list->contentSize());
    if (list->direction() == engine::ScrollView::Direction::Horizontal) {
        place(first, box, {-1, 0}, -shift.x);
        place(last, box, {1, 0}, hidden.x + shift.x);
    } else {
        place(first, box, {0, 1}, hidden.y + shift.y);
        place(last, box, {0, -1}, -shift.y);
    }
}

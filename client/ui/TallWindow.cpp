/*
 * Stretches a window to a screen higher than its design. onEnter takes the middle of the first
 * vertical list as the cut, and pullApart moves or enlarges the children around it, going down
 * into panels that grow. Places are changed by amounts, not set anew, so a second run would pull
 * the window apart again.
 */
#include "ui/TallWindow.h"

#include "engine/draw/Sprite.h"
#include "engine/scene/Screen.h"
#include "engine/ui/ListView.h"
#include "framework/QELController.h"
#include "ui/ListEnds.h"

#include <algorithm>
#include <utility>

namespace {

bool isColumn(const engine::Node* node) {
    const auto* list = engine::as<const engine::ListView>(node);
    return list && list->direction() == engine::ScrollView::Direction::Vertical;
}

const engine::Node* findList(const engine::Node* node) {
    if (isColumn(node)) return node;
    for (const auto& child : node->children())
        if (const engine::Node* list = findList(child)) return list;
    return nullptr;
}

// Lists, panels, and nodes that hold others.
bool canGrow(const engine::Node* node) {
    if (engine::as<const engine::ScrollView>(node) || engine::as<const engine::NineSliceSprite>(node)) return true;
    return node->childCount() > 0 && !engine::as<const engine::Widget>(node);
}

// `below`: the way of what stands below the cut. What stands above goes `spare` further up than that.
void pullApart(const engine::Node* parent, float cut, float spare, float below) {
    for (const auto& child : parent->children()) {
        if (qel::findController<ListEnds>(child)) continue; // finds its place by itself
        const engine::Rect box = child->boundingBox();
        float way = below;
        if (box.y >= cut) {
            way += spare;
        } else if (box.maxY() > cut && canGrow(child)) {
            // Inside the child its own units count: at a scale of 0.5, a spare height of 100 is a
            // growth of 200.
            const float inside = child->toNodeSpace(parent->toWorldSpace({0, cut})).y;
            const float growth = spare / child->scaleY();
            // A node grows around its anchor. With the anchor at 0.5 and 100 to spare it goes up
            // by 50, which keeps its lower edge in place.
            way += spare * child->anchorPoint().y;
            child->setContentSize({child->contentSize().width, child->contentSize().height + growth});
            if (!engine::as<engine::ScrollView>(child)) pullApart(child, inside, growth, 0);
        } else if (box.maxY() > cut) {
            // What cannot grow stays in the middle of the gap.
            way += spare / 2;
        }
        child->setPositionY(child->position().y + way);
    }
}

} // namespace

float TallWindow::spareHeight() {
    const engine::Screen& screen = engine::screen();
    return std::max(0.f, screen.visibleSize().height - screen.designSize().height);
}

float TallWindow::spareHeightOf(const engine::Node* screen) {
    return qel::findController<TallWindow>(screen) ? spareHeight() : 0;
}

void TallWindow::onEnter() {
    const float spare = spareHeight();
    // The height is checked first, so an entry with nothing to spare doesn't use up the single
    // run.
    if (spare == 0 || std::exchange(isDone_, true)) return;
    const engine::Node* stage = owner();
    const engine::Node* list = findList(stage);
    float cut = stage->contentSize().height / 2;
    if (list) {
        for (stage = list; stage->parent() != owner();)
            stage = stage->parent();
        const engine::Vec2 middle = list->toWorldSpace(engine::Vec2(list->contentSize()) / 2);
        cut = stage->toNodeSpace(middle).y;
    }
    // With 200 to spare, the lower part goes down by 100 and the upper one up by -100 + 200 = 100.
    pullApart(stage, cut, spare, -spare / 2);
}

#include "ui/ListEnds.h"

#include "engine/scene/Screen.h"
#include "engine/ui/ListView.h"

#include <algorithm>
#include <cmath>

using engine::Color3;

namespace {

constexpr Color3 NoColor{255, 255, 255};
constexpr float Height = 48; // of the drawing
constexpr float Least = 14;  // less of a row cannot be seen, and less that is hidden is nothing to scroll for
constexpr float Margin = 6;  // rows end inside their list, which may reach to the rim of its ground

constexpr float ChangesASecond = 12; // rows that scroll by make no leaps

// The paper of a dialog grows darker downwards. Dialogs stand in the middle of the window.
struct Shade {
    float aboveMiddle;
    Color3 color;
};
constexpr Shade Paper[] = {
    {275, {255, 249, 237}}, {205, {251, 244, 228}}, {-245, {247, 237, 215}}, {-290, {244, 233, 207}}};

Color3 paperAt(float worldY) {
    const float y = std::clamp(worldY - engine::screen().visibleSize().height / 2, std::end(Paper)[-1].aboveMiddle,
                               Paper[0].aboveMiddle);
    const auto* lower = Paper + 1;
    while (y < lower->aboveMiddle)
        ++lower;
    const Shade& upper = lower[-1];
    const float way = (upper.aboveMiddle - y) / (upper.aboveMiddle - lower->aboveMiddle);
    const auto mix = [way](int from, int to) { return std::uint8_t(std::lround(std::lerp(from, to, way))); };
    return {mix(upper.color.r, lower->color.r), mix(upper.color.g, lower->color.g), mix(upper.color.b, lower->color.b)};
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

// How much is to be seen of the row that the list cuts at that place of its inner node: 0 when it cuts none.
float seenOfRow(const engine::ScrollView* view, float cut, bool isFarEnd, bool isColumn) {
    const auto* list = engine::as<const engine::ListView>(view);
    for (const engine::Node* row : list ? list->items() : std::vector<engine::Node*>()) {
        const engine::Rect box = row->boundingBox();
        const float from = isColumn ? box.y : box.x, to = isColumn ? box.maxY() : box.maxX();
        if (from < cut && cut < to) return isFarEnd ? cut - from : to - cut;
    }
    return 0;
}

} // namespace

void ListEnds::onEnter() { update(0); }

void ListEnds::update(float seconds) {
    const engine::ScrollView* list = findList(owner());
    owner()->setVisible(list && list->isVisible());
    if (!owner()->isVisible()) return;
    const engine::Rect box = list->boundingBox();
    const bool isColumn = list->direction() != engine::ScrollView::Direction::Horizontal;
    const float length = isColumn ? box.height : box.width, breadth = isColumn ? box.width : box.height;
    const float before = isColumn ? -list->innerPosition().y : -list->innerPosition().x;
    const float behind = (isColumn ? list->innerSize().height : list->innerSize().width) - length - before;
    // The far end is the upper one, or the right one.
    const auto show = [&](engine::Node* end, bool isFarEnd, float hidden) {
        // Rows that stand in full are left clear, as long as there is another one to fade.
        const float seen = seenOfRow(list, before + (isFarEnd ? length : 0), isFarEnd, isColumn);
        const float wanted = seen < Least ? Height : std::min(seen, Height);
        const float shown = end->opacity() > 0 ? end->contentSize().height : wanted;
        const float height = std::lerp(shown, wanted, std::min(1.f, ChangesASecond * seconds));
        const float place = isFarEnd ? length - height / 2 : height / 2;
        const engine::Vec2 edge(box.x, isFarEnd ? box.maxY() : box.y);
        end->setPosition(box.origin() +
                         (isColumn ? engine::Vec2(breadth / 2, place) : engine::Vec2(place, breadth / 2)));
        end->setRotation((isFarEnd ? 180.f : 0.f) + (isColumn ? 0.f : 90.f));
        end->setContentSize({breadth - (isColumn ? 2 * Margin : 0), height});
        end->setOpacity(int(255 * std::clamp((hidden - Least) / (Height - Least), 0.f, 1.f)));
        end->setColor(owner()->color() != NoColor ? owner()->color() : paperAt(owner()->toWorldSpace(edge).y));
    };
    show(owner()->children()[0], true, behind);
    show(owner()->children()[1], false, before);
}

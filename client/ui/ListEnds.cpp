#include "ui/ListEnds.h"

#include "engine/draw/Sprite.h"
#include "engine/ui/ListView.h"

#include <algorithm>
#include <cmath>

using engine::Color3;

namespace {

constexpr Color3 NoColor{255, 255, 255};
constexpr float Height = 48; // of the drawing
constexpr float Least = 14;  // less of a row cannot be seen, and less that is hidden is nothing to scroll for
constexpr float SignHeight = 18;
constexpr float BelowTheRows = 5; // hangs the sign, clear of the last line
constexpr float EdgeOfARow = 24;  // where it has no words yet
constexpr float Margin = 6;       // rows end inside their list, which may reach to the rim of its ground
constexpr float Beyond = 1;       // a list is cut at whole pixels, which may lie a little further out

constexpr float ChangesASecond = 12; // rows that scroll by make no leaps

// The paper of a dialog grows darker downwards: so much at its ends, which keep their height, and the rest between.
struct Shade {
    float end;   // 0 at its lower edge, 1 at the upper one
    float above; // that end
    Color3 color;
};
constexpr Shade Paper[] = {
    {1, -25, {255, 249, 237}}, {1, -80, {251, 244, 228}}, {0, 80, {247, 237, 215}}, {0, 33, {244, 233, 207}}};

// The lowest thing that stretches behind that place: a dialog, before which panels may lie.
const engine::Node* findPaper(const engine::Node* node, engine::Vec2 place) {
    const auto isPaper = [place](const engine::Node* each) {
        return engine::as<const engine::NineSliceSprite>(each) &&
               engine::Rect({}, each->contentSize()).contains(each->toNodeSpace(place));
    };
    for (; node; node = node->parent()) {
        if (isPaper(node)) return node;
        for (const auto& child : node->children())
            if (isPaper(child)) return child;
    }
    return nullptr;
}

Color3 paperAt(const engine::Node* node, engine::Vec2 place) {
    const engine::Node* paper = findPaper(node, place);
    if (!paper) return NoColor;
    const auto heightOf = [paper](const Shade& shade) { return shade.end * paper->contentSize().height + shade.above; };
    const float y = std::clamp(paper->toNodeSpace(place).y, heightOf(std::end(Paper)[-1]), heightOf(Paper[0]));
    const auto* lower = Paper + 1;
    while (y < heightOf(*lower))
        ++lower;
    const Shade& upper = lower[-1];
    const float way = (heightOf(upper) - y) / (heightOf(upper) - heightOf(*lower));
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

// How much is to be seen of the row that the list cuts at that height of its inner node: 0 when it cuts none.
float seenOfRow(const engine::ScrollView* view, float cut, bool isUpperEnd) {
    const auto* list = engine::as<const engine::ListView>(view);
    for (const engine::Node* row : list ? list->items() : std::vector<engine::Node*>())
        if (const engine::Rect box = row->boundingBox(); box.y < cut && cut < box.maxY())
            return isUpperEnd ? cut - box.y : box.maxY() - cut;
    return 0;
}

} // namespace

void ListEnds::onEnter() { update(0); }

void ListEnds::update(float seconds) {
    const engine::ScrollView* list = findList(owner());
    owner()->setVisible(list && list->isVisible());
    if (!owner()->isVisible()) return;
    const engine::Rect box = list->boundingBox();
    const float below = -list->innerPosition().y;
    const float above = list->innerSize().height - list->contentSize().height - below;
    // `edge`: where it covers all; `way`: from there into the list.
    const auto* rows = engine::as<const engine::ListView>(list);
    const bool hasRows = rows && rows->itemCount() > 0;
    const auto show = [&](engine::Node* end, float edge, float way, float hidden) {
        // Rows that stand in full are left clear, as long as there is another one to fade.
        const float seen = seenOfRow(list, way < 0 ? below + box.height : below, way < 0);
        const float wanted = hasRows ? std::clamp(seen, SignHeight, Height) : Height;
        const float before = end->opacity() > 0 ? end->contentSize().height - Beyond : wanted;
        const float height = std::lerp(before, wanted, std::min(1.f, ChangesASecond * seconds));
        end->setPosition(box.x + box.width / 2, edge + way * (height - Beyond) / 2);
        end->setContentSize({box.width - 2 * Margin, height + Beyond});
        end->setOpacity(int(255 * std::clamp((hidden - Least) / (Height - Least), 0.f, 1.f)));
        end->setColor(
            owner()->color() != NoColor
                ? owner()->color()
                : paperAt(owner()->parent(), end->parent()->toWorldSpace({box.x + box.width / 2, edge + way})));
    };
    show(owner()->children()[0], box.maxY(), -1, above);
    show(owner()->children()[1], box.y, 1, below);

    // Where a list opens with hardly anything of the next row, a sign tells that there is one.
    const bool isHint = hasRows && above < 1 && below > Least && seenOfRow(list, below, false) < EdgeOfARow;
    engine::Node* sign = owner()->children()[2];
    sign->setVisible(isHint);
    sign->setPosition(box.x + box.width / 2, box.y + SignHeight / 2 - BelowTheRows);
}

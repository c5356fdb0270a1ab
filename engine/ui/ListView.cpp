/*
 * Keeps the order of the items in items_, beside the inner container that holds them, and puts
 * them in a row or a column. Adding and removing only change that vector and ask for a layout;
 * layOut() then sums the lengths, sets the inner size and places each item. When the list rests at
 * items, the end of a touch and the wheel use those positions to scroll to an item's place.
 */
#include "engine/ui/ListView.h"

#include <algorithm>
#include <cassert>

namespace engine {

namespace {

constexpr float RestSeconds = 0.3f;

} // namespace

ListView::ListView() = default;

// The index reaches onContentAdded() through insertAt_. It is reset afterwards too, so that a
// child that never became an item leaves no index for the next one.
void ListView::insertItem(Node* item, std::size_t index) {
    insertAt_ = index;
    addChild(item);
    insertAt_ = std::size_t(-1);
}

void ListView::removeItem(std::size_t index) {
    if (Node* found = item(index)) removeChild(found);
}

std::size_t ListView::indexOf(const Node* item) const {
    return std::size_t(std::find(items_.begin(), items_.end(), item) - items_.begin());
}

void ListView::onContentAdded(Node* child) {
    // An index past the end appends: with 3 items, 10 becomes 3, and so does the -1 that stands
    // for a plain addChild().
    const std::size_t index = std::min(std::exchange(insertAt_, std::size_t(-1)), items_.size());
    items_.insert(items_.begin() + std::ptrdiff_t(index), child);
    requestLayout();
}

void ListView::onContentRemoved(Node* child) {
    std::erase(items_, child);
    requestLayout();
}

void ListView::setGravity(Gravity gravity) {
    if (gravity_ == gravity) return;
    gravity_ = gravity;
    requestLayout();
}

void ListView::layOut() {
    ScrollView::layOut();
    assert(items_.size() == innerContainer()->childCount());
    const bool horizontal = direction() == Direction::Horizontal;
    float length = 0;
    for (const Node* item : items_)
        length += horizontal ? item->contentSize().width : item->contentSize().height;
    setInnerSize(horizontal ? Size{length, 0} : Size{0, length});

    // The share of the free room across the axis that lies before an item, from the left or from below.
    float before = horizontal ? 1 : 0;
    // A gravity along the axis matches neither test and keeps the default. In a column 200 wide,
    // an item 80 wide starts at 0, 60 or 120 for left, centre and right.
    if (gravity_ == (horizontal ? Gravity::CenterVertical : Gravity::CenterHorizontal)) before = 0.5f;
    if (gravity_ == (horizontal ? Gravity::Bottom : Gravity::Right)) before = horizontal ? 0 : 1;

    const Size inner = innerSize();
    float way = 0;
    for (Node* item : items_) {
        const Size size = item->contentSize();
        // A column is filled from the top while y grows upwards: with an inner height of 300,
        // items 100 and 50 high get their lower edges at 200 and 150.
        const Vec2 corner = horizontal ? Vec2(way, (inner.height - size.height) * before)
                                       : Vec2((inner.width - size.width) * before, inner.height - way - size.height);
        // A position is that of the anchor point, so its offset is added to the lower left corner.
        const Vec2 anchor(item->anchorPoint().x * size.width, item->anchorPoint().y * size.height);
        item->setPosition(corner + anchor);
        way += horizontal ? size.width : size.height;
    }
}

// --- Where it comes to rest

Vec2 ListView::placeOf(const Node* item) const {
    const Rect box = item->boundingBox();
    const Size view = contentSize(), inner = innerSize();
    // Limited so that the end of the content does not come inside the view: with a view of 300 and
    // an inner width of 1000, an item at 800 gives -700, not -800.
    if (direction() == Direction::Horizontal) return {std::max(-box.x, view.width - inner.width), 0};
    return {0, std::min(view.height - box.maxY(), 0.f)};
}

// Among equal distances the first item wins. Callers check for an empty list first, as the result
// would then be no valid index.
std::size_t ListView::nearestTo(Vec2 place) const {
    const auto distance = [&](const Node* item) { return placeOf(item).distance(place); };
    return std::size_t(std::ranges::min_element(items_, {}, distance) - items_.begin());
}

void ListView::comeToRest() {
    if (!restsAtItems_ || items_.empty()) return;
    // Measured from where the glide would end, not from where the finger let go.
    const Vec2 rest = placeOf(items_[nearestTo(glideTarget())]);
    if (rest != innerPosition()) scrollTo(rest, RestSeconds);
}

void ListView::onTouchEnded(const Touch& touch) {
    ScrollView::onTouchEnded(touch);
    comeToRest();
}

void ListView::onTouchCancelled(const Touch& touch) {
    ScrollView::onTouchCancelled(touch);
    comeToRest();
}

bool ListView::onWheel(Vec2 way) {
    if (!restsAtItems_ || items_.empty()) return ScrollView::onWheel(way);
    // A turn of the wheel may come in many small steps: they move it by one item.
    const std::size_t first = nearestTo(innerPosition());
    // Between two places, as during a scroll started below, further steps are used up without
    // effect.
    if (innerPosition() != placeOf(items_[first])) return true;
    const float forward = direction() == Direction::Horizontal ? way.y - way.x : way.y;
    // For the first item the subtraction wraps to the largest index, for which item() returns
    // null.
    const Node* next = item(forward > 0 ? first + 1 : first - 1); // before the first there is none
    // The last items can share one limited place; then there is nothing left to scroll.
    if (forward == 0 || !next || placeOf(next) == innerPosition()) return false;
    scrollTo(placeOf(next), RestSeconds);
    return true;
}

} // namespace engine

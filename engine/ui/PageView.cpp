/*
 * Snaps a list to whole pages. When a finger lets go, the base class first sets the gliding speed,
 * then turn() picks the page nearest to where that glide would end, at most one away from
 * current_, and replaces the glide by a timed journey. current_ names the page headed for, also
 * before it is reached.
 */
#include "engine/ui/PageView.h"

namespace engine {

namespace {

constexpr float TurnSeconds = 0.3f;

} // namespace

PageView::PageView() {
    setDirection(Direction::Horizontal);
    setScrollBarEnabled(false);
}

void PageView::layOut() {
    // Pages get their size before the list places them by it.
    for (Node* page : items())
        page->setContentSize(contentSize());
    ListView::layOut();
    if (current_ >= pageCount()) current_ = pageCount() ? pageCount() - 1 : 0;
}

Vec2 PageView::positionOf(std::size_t page) const {
    if (direction() == Direction::Horizontal) return {-float(page) * contentSize().width, 0};
    // The first page is at the lowest y: with three pages 400 high it is -800, then -400 and 0.
    return {0, contentSize().height - innerSize().height + float(page) * contentSize().height};
}

void PageView::scrollToPage(std::size_t index) {
    layOutIfWanted();
    if (index >= pageCount()) return;
    current_ = index;
    scrollTo(positionOf(index), TurnSeconds);
}

void PageView::onTouchEnded(const Touch& touch) {
    ListView::onTouchEnded(touch);
    turn();
}

void PageView::onTouchCancelled(const Touch& touch) {
    ListView::onTouchCancelled(touch);
    turn();
}

void PageView::turn() {
    if (!pageCount() || innerPosition() == positionOf(current_)) return;
    const auto distance = [this](std::size_t page) { return positionOf(page).distance(glideTarget()); };
    std::size_t nearest = current_;
    if (current_ > 0 && distance(current_ - 1) < distance(nearest)) nearest = current_ - 1;
    if (current_ + 1 < pageCount() && distance(current_ + 1) < distance(nearest)) nearest = current_ + 1;
    scrollToPage(nearest);
}

bool PageView::onWheel(Vec2 way) {
    // A turn of the wheel may come in many small steps: they turn one page.
    if (innerPosition() != positionOf(current_)) return true;
    const float forward = direction() == Direction::Horizontal ? way.y - way.x : way.y;
    // At page 0 the unsigned subtraction wraps to a huge number, which the check below rejects.
    const std::size_t page = forward > 0 ? current_ + 1 : current_ - 1; // before the first there is none
    if (forward == 0 || page >= pageCount()) return false;
    scrollToPage(page);
    return true;
}

} // namespace engine

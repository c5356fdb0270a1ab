/*
 * Keeps the visible part of the screen in one static rectangle and derives its edges, corners and
 * centre from it. All public methods pass through getVisibleRect(), which fills the rectangle when
 * needed.
 */
#include "framework/QELVisibleRect.h"

#include "engine/scene/Screen.h"

namespace qel {

engine::Rect QELVisibleRect::s_visibleRect;

void QELVisibleRect::lazyInit() {
    // A size of 0 by 0 means "not asked yet". If the screen itself answers that, the next call
    // asks again.
    if (s_visibleRect.width == 0 && s_visibleRect.height == 0)
        s_visibleRect = {engine::screen().visibleOrigin(), engine::screen().visibleSize()};
}

engine::Rect QELVisibleRect::getVisibleRect() {
    lazyInit();
    return s_visibleRect;
}

namespace {

// The point that stands at these shares of the visible width and height.
engine::Vec2 at(float x, float y) {
    const engine::Rect rect = QELVisibleRect::getVisibleRect();
    // With origin (0, 60) and size 960 by 520, at(1, 0.5) gives (960, 320).
    return {rect.x + rect.width * x, rect.y + rect.height * y};
}

} // namespace

engine::Size QELVisibleRect::getVisibleSize() { return getVisibleRect().size(); }
engine::Vec2 QELVisibleRect::left() { return at(0, 0.5f); }
engine::Vec2 QELVisibleRect::right() { return at(1, 0.5f); }
engine::Vec2 QELVisibleRect::top() { return at(0.5f, 1); }
engine::Vec2 QELVisibleRect::bottom() { return at(0.5f, 0); }
engine::Vec2 QELVisibleRect::center() { return at(0.5f, 0.5f); }
engine::Vec2 QELVisibleRect::leftTop() { return at(0, 1); }
engine::Vec2 QELVisibleRect::rightTop() { return at(1, 1); }
engine::Vec2 QELVisibleRect::leftBottom() { return at(0, 0); }
engine::Vec2 QELVisibleRect::rightBottom() { return at(1, 0); }

} // namespace qel

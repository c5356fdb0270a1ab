// The edges and corners of what the screen shows, in design units. They are asked of the engine once, on first use.
#pragma once

#include "engine/core/Geometry.h"

namespace qel {

class QELVisibleRect {
public:
    static engine::Rect getVisibleRect();
    static engine::Size getVisibleSize();
    static engine::Vec2 left();
    static engine::Vec2 right();
    static engine::Vec2 top();
    static engine::Vec2 bottom();
    static engine::Vec2 center();
    static engine::Vec2 leftTop();
    static engine::Vec2 rightTop();
    static engine::Vec2 leftBottom();
    static engine::Vec2 rightBottom();

private:
    static void lazyInit();
    static engine::Rect s_visibleRect;
};

} // namespace qel

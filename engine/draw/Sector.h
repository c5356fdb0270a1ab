// The part of a rectangle that a clock hand has passed, for round progress and round wipes.
#pragma once

#include "engine/core/Geometry.h"

#include <vector>

namespace engine {

// The outline from the top of the rectangle to the hand, which has gone `share` of its way around `center`. Each pair
// of neighbours forms a triangle with the centre.
std::vector<Vec2> sectorOutline(const Rect& rect, Vec2 center, float share, bool clockwise);

} // namespace engine

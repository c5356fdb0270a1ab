#pragma once

#include "engine/scene/Screen.h"

#include <cmath>

namespace tables {

// The length without its last part of a pixel. The thin edges of cards in a row look alike when the first card, and the
// step to the next, are at whole pixels.
inline float wholePixels(float length) {
    const float pixels = engine::screen().scaleX();
    return std::floor(length * pixels) / pixels;
}

} // namespace tables

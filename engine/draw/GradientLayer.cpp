/*
 * Draws one quad without a texture and gives each corner its own colour, so that the graphics chip
 * fills in the gradient between them.
 */
#include "engine/draw/GradientLayer.h"

#include <cmath>

namespace engine {

GradientLayer::GradientLayer(Color4 start, Color4 end, Vec2 direction)
    : ColorLayer(Color4{255, 255, 255, 255})
    , start_(start)
    , end_(end)
    , direction_(direction) {}

// Only the colour changes; the alpha given at creation stays.
void GradientLayer::setStartColor(Color3 color) { start_ = Color4(color, start_.a); }
void GradientLayer::setEndColor(Color3 color) { end_ = Color4(color, end_.a); }
void GradientLayer::setDirection(Vec2 direction) { direction_ = direction; }

void GradientLayer::draw(Renderer& renderer) {
    // The colours run from the corner that the direction comes from to the opposite one.
    const float reach = std::abs(direction_.x) + std::abs(direction_.y);
    const Color3 tint = displayedColor();
    // Blends first, then tints: half way from 0 to 255 with a factor of 128 gives 127.5 * 128 /
    // 255 = 64.
    const auto mix = [&](int from, int to, float way, int factor) {
        return int(std::lround((float(from) + float(to - from) * way) * float(factor) / 255));
    };
    Vertex corners[4];
    for (int corner = 0; corner < 4; ++corner) {
        const Vec2 side(corner % 2 ? 0.5f : -0.5f, corner / 2 ? 0.5f : -0.5f);
        const Vec2 place((side.x + 0.5f) * contentSize().width, (side.y + 0.5f) * contentSize().height);
        // Dividing by reach keeps way between 0 and 1: for (1, 1) the corners get 0, 0.5, 0.5 and
        // 1. Without a direction all four take the start colour.
        const float way = reach > 0 ? (side.x * direction_.x + side.y * direction_.y) / reach + 0.5f : 0;
        const Color4 color(mix(start_.r, end_.r, way, tint.r), mix(start_.g, end_.g, way, tint.g),
                           mix(start_.b, end_.b, way, tint.b), mix(start_.a, end_.a, way, displayedOpacity()));
        corners[corner] = {worldTransform().apply(place), 0, 0, color};
    }
    renderer.quad(nullptr, blend_, corners);
}

} // namespace engine

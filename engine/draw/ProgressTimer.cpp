/*
 * Draws part of the sprite's picture with this node's own size and transform. draw() works out
 * where the picture lies within the node, then cuts out a bar as one quad or a sector as a fan of
 * triangles. Both take their corners from one helper, which turns a point of the node into a
 * vertex with the matching place in the texture.
 */
#include "engine/draw/ProgressTimer.h"

#include "engine/draw/Sector.h"
#include "engine/draw/TexturePlace.h"

namespace engine {

ProgressTimer::ProgressTimer(Sprite* sprite) {
    setAnchorPoint({0.5f, 0.5f});
    setSprite(sprite);
}

void ProgressTimer::setSprite(Sprite* sprite) {
    sprite_ = sprite;
    // Taken over only now: a later change of the sprite's size does not reach this node. Without a
    // sprite the old size stays.
    if (sprite) setContentSize(sprite->contentSize());
}

void ProgressTimer::setPercentage(float percentage) { percentage_ = std::clamp(percentage, 0.f, 100.f); }

namespace {

// The share of an axis that a bar covers: around the midpoint, pushed back inside where it would reach out.
struct Span {
    float from;
    float to;
};
Span barSpan(float share, float midpoint, float changeRate) {
    const float length = 1 - changeRate + share * changeRate;
    // A half from midpoint 0 would start at -0.25 and is pushed to 0, giving 0 to 0.5; from
    // midpoint 0.5 it gives 0.25 to 0.75. With a change rate of 0 the length is 1 at any share, so
    // that axis is always full.
    const float from = std::clamp(midpoint - length / 2, 0.f, std::max(0.f, 1 - length));
    return {from, from + length};
}

} // namespace

void ProgressTimer::draw(Renderer& renderer) {
    const SpriteFrame* frame = sprite_ ? sprite_->spriteFrame() : nullptr;
    if (!frame || !frame->texture || percentage_ <= 0 || displayedOpacity() == 0) return;
    const Size size = contentSize();
    const float stretchX = size.width / frame->originalSize.width;
    const float stretchY = size.height / frame->originalSize.height;
    // The frame may be trimmed, so the picture can be smaller than the node: 60 of 100 wide with
    // an offset of 5 begins at 20 + 5 = 25, before stretching.
    const Rect shown(((frame->originalSize.width - frame->rect.width) / 2 + frame->offset.x) * stretchX,
                     ((frame->originalSize.height - frame->rect.height) / 2 + frame->offset.y) * stretchY,
                     frame->rect.width * stretchX, frame->rect.height * stretchY);

    const TexturePlace place(*frame);
    const Color3 own = sprite_->color();
    const Color3 tint = displayedColor();
    const Color4 color(own.r * tint.r / 255, own.g * tint.g / 255, own.b * tint.b / 255,
                       displayedOpacity() * sprite_->opacity() / 255);
    const auto vertex = [&](Vec2 point) -> Vertex {
        // Back to the frame's own pixels. A flip mirrors only this lookup, so the bar or sector
        // still grows in the same direction.
        const float x = (point.x - shown.x) / stretchX;
        const float y = (point.y - shown.y) / stretchY;
        const Vec2 texture =
            place.at(sprite_->isFlipX() ? frame->rect.width - x : x, sprite_->isFlipY() ? frame->rect.height - y : y);
        return {worldTransform().apply(point), texture.x, texture.y, color};
    };

    const float share = percentage_ / 100;
    if (kind_ == Kind::Bar) {
        const Span x = barSpan(share, midpoint_.x, barChangeRate_.x);
        const Span y = barSpan(share, midpoint_.y, barChangeRate_.y);
        // The share counts over the whole node with its trimmed margins; a bar that ends within a
        // margin shrinks to no width here.
        const float left = std::clamp(x.from * size.width, shown.x, shown.maxX());
        const float right = std::clamp(x.to * size.width, shown.x, shown.maxX());
        const float bottom = std::clamp(y.from * size.height, shown.y, shown.maxY());
        const float top = std::clamp(y.to * size.height, shown.y, shown.maxY());
        renderer.quad(frame->texture, sprite_->blend(),
                      {vertex({left, bottom}), vertex({right, bottom}), vertex({left, top}), vertex({right, top})});
        return;
    }
    // A midpoint outside the picture moves to its edge, so the fan starts from a point that has a
    // place in the texture.
    const Vec2 center(std::clamp(midpoint_.x * size.width, shown.x, shown.maxX()),
                      std::clamp(midpoint_.y * size.height, shown.y, shown.maxY()));
    const std::vector<Vec2> outline = sectorOutline(shown, center, share, !reversed_);
    // Adding 1 to i, rather than taking 1 from the size, keeps an empty outline from wrapping
    // around.
    for (std::size_t i = 0; i + 1 < outline.size(); ++i) {
        const Vertex last = vertex(outline[i + 1]);
        // A triangle passed as a quad: the last corner stands twice, so the other half has no
        // area.
        renderer.quad(frame->texture, sprite_->blend(), {vertex(center), vertex(outline[i]), last, last});
    }
}

} // namespace engine

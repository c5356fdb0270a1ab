// Where the points of a frame lie in its texture: the frame may stand there turned.
#pragma once

#include "engine/draw/SpriteFrame.h"

namespace engine {

class TexturePlace {
public:
    explicit TexturePlace(const SpriteFrame& frame) {
        const Texture& texture = *frame.texture;
        const float x = texture.density() / float(texture.pixelWidth());
        const float y = texture.density() / float(texture.pixelHeight());
        if (frame.rotated) {
            corner_ = {frame.rect.x * x, frame.rect.y * y};
            right_ = {0, y};
            up_ = {x, 0};
        } else {
            corner_ = {frame.rect.x * x, frame.rect.maxY() * y};
            right_ = {x, 0};
            up_ = {0, -y};
        }
    }

    // The texture coordinates of a point of the trimmed picture, from its lower left corner.
    Vec2 at(float x, float y) const { return corner_ + right_ * x + up_ * y; }

private:
    Vec2 corner_;
    Vec2 right_;
    Vec2 up_;
};

} // namespace engine

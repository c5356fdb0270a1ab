/*
 * Turns frames into textured quads. Setting a picture also sets the content size; draw() later
 * fits the trimmed picture into that size, carries it through the world transform and writes it,
 * with coordinates from TexturePlace, into vertices that the renderer hands out. The nine-slice
 * sprite does the same with nine quads, whose borders cut() finds for each axis.
 */
#include "engine/draw/Sprite.h"

#include "engine/core/Log.h"
#include "engine/draw/TexturePlace.h"

#include <array>

namespace engine {

// --- Sprite

Sprite::Sprite() { setAnchorPoint({0.5f, 0.5f}); }

Sprite* Sprite::create(const std::string& file) { return create(textures().load(file)); }

Sprite* Sprite::create(SpriteFrame* frame) {
    Sprite* sprite = create();
    sprite->setSpriteFrame(frame);
    return sprite;
}

Sprite* Sprite::create(Texture* texture) {
    Sprite* sprite = create();
    if (texture) sprite->setTexture(texture);
    return sprite;
}

Sprite* Sprite::createWithFrameName(const std::string& name) {
    SpriteFrame* frame = spriteFrames().find(name);
    if (!frame) log("there is no frame %s", name.c_str());
    return create(frame);
}

void Sprite::setSpriteFrame(SpriteFrame* frame) {
    // Null changes nothing, not even the count, and the old picture stays. It is setTexture() that
    // empties a sprite when given null, and it leaves the content size alone.
    if (!frame) return;
    ++pictureChanges_;
    frame_ = frame;
    setContentSize(frame->originalSize);
}

void Sprite::setTexture(Texture* texture) {
    if (texture) return setSpriteFrame(SpriteFrame::create(texture));
    ++pictureChanges_;
    frame_ = nullptr;
}

void Sprite::initWithSpriteFrame(SpriteFrame* frame) {
    setAnchorPoint({0.5f, 0.5f});
    flipX_ = flipY_ = false;
    blend_ = Blend::Normal;
    setSpriteFrame(frame);
}

void Sprite::draw(Renderer& renderer) {
    const SpriteFrame* frame = frame_;
    if (!frame || !frame->texture || displayedOpacity() == 0) return;
    const Size original = frame->originalSize;
    const float stretchX = contentSize().width / original.width;
    const float stretchY = contentSize().height / original.height;

    // Edges that run across the pixels take in the transparent ones around the picture, and so get smooth.
    const Affine& world = worldTransform();
    // The rim is one texture pixel in design units, 0.5 at a density of 2. Without a margin it
    // would bring in pixels of the neighbours.
    const float rim = frame->hasMargin && (world.b != 0 || world.c != 0) ? 1 / frame->texture->density() : 0;

    // The trimmed picture inside the original one. A flip mirrors the original.
    const Rect& rect = frame->rect;
    const float offsetX = flipX_ ? -frame->offset.x : frame->offset.x;
    const float offsetY = flipY_ ? -frame->offset.y : frame->offset.y;
    const float width = (rect.width + 2 * rim) * stretchX;
    const float height = (rect.height + 2 * rim) * stretchY;
    // An original 100 wide, trimmed to 60 with an offset of 10, starts at 20 + 10 = 30. Flipped,
    // it starts at 20 - 10 = 10: the empty borders have changed sides.
    Vec2 corner = world.apply({(original.width * stretchX - width) / 2 + offsetX * stretchX,
                               (original.height * stretchY - height) / 2 + offsetY * stretchY});
    Vec2 right(world.a * width, world.b * width);
    Vec2 up(world.c * height, world.d * height);
    // The quad starts at its other side and runs back, so the texture coordinates stay as they
    // are.
    if (flipX_) {
        corner += right;
        right = -right;
    }
    if (flipY_) {
        corner += up;
        up = -up;
    }

    // This is for a picture with a texture to itself, once it is shown at fewer than 0.6 screen
    // pixels for each of its own. Textures of sheets are made shrinkable as they are loaded.
    if (rect.size() == frame->texture->size() &&
        std::hypot(world.a, world.b) * stretchX * renderer.pixelScale() < 0.6f * frame->texture->density())
        frame->texture->makeShrinkable();

    const Color4 color(displayedColor(), displayedOpacity());
    const TexturePlace place(*frame);
    // The coordinates reach out by the same rim as the quad, so the picture itself does not grow.
    const Vec2 low = place.at(-rim, -rim);
    const Vec2 high = place.at(rect.width + rim, rect.height + rim);
    // Turned in the texture, the picture's upward way runs along u.
    const Vec2 upperLeft = frame->rotated ? Vec2(high.x, low.y) : Vec2(low.x, high.y);
    const Vec2 lowerRight = frame->rotated ? Vec2(low.x, high.y) : Vec2(high.x, low.y);
    Vertex* vertex = renderer.quads(frame->texture, blend_, 1).data();
    vertex[0] = {corner, low.x, low.y, color};
    vertex[1] = {corner + right, lowerRight.x, lowerRight.y, color};
    vertex[2] = {corner + up, upperLeft.x, upperLeft.y, color};
    vertex[3] = {corner + right + up, high.x, high.y, color};
}

// --- SpriteAnimation

SpriteAnimation* SpriteAnimation::create(std::vector<Ref<SpriteFrame>> frames, float secondsPerFrame, int loops) {
    SpriteAnimation* animation = make<SpriteAnimation>();
    animation->frames = std::move(frames);
    animation->secondsPerFrame = secondsPerFrame;
    animation->loops = loops;
    return animation;
}

// --- NineSliceSprite

NineSliceSprite::NineSliceSprite() { setAnchorPoint({0.5f, 0.5f}); }

NineSliceSprite* NineSliceSprite::create(SpriteFrame* frame, Rect capInsets) {
    NineSliceSprite* sprite = create();
    sprite->setSpriteFrame(frame, capInsets);
    return sprite;
}

void NineSliceSprite::setSpriteFrame(SpriteFrame* frame, Rect capInsets) {
    // Unlike in Sprite, null is taken, and then nothing is drawn. A frame resets the content size,
    // so a preferred size has to be set after it.
    frame_ = frame;
    capInsets_ = capInsets;
    if (frame) setContentSize(frame->originalSize);
}

void NineSliceSprite::setCapInsets(Rect capInsets) { capInsets_ = capInsets; }

namespace {

// The four cuts along one axis: in the trimmed picture, and where they go in the stretched one.
struct Cuts {
    std::array<float, 4> picture;
    std::array<float, 4> shown;
};

// `length` is that of the whole picture, of which the trimmed one has the part from `begin` to `end`.
Cuts cut(float length, float begin, float end, float first, float middle, float shownLength) {
    // Without a middle, a length of 100 is cut into 33, 34 and 33.
    if (middle <= 0) {
        first = std::floor(length / 3);
        middle = length - 2 * first;
    }
    // Insets that reach beyond the picture are cut back, so that no part gets a negative length:
    // 15 and 10 in a length of 20 become 15, 5 and 0.
    first = std::clamp(first, 0.f, length);
    middle = std::min(middle, length - first);
    const float last = length - first - middle;
    // What is smaller than its corners shrinks them in step.
    const float shrink = first + last > shownLength ? shownLength / (first + last) : 1;

    const std::array<float, 4> whole = {0, first, first + middle, length};
    // Corners of 30 each, shown in a length of 40, shrink to 20, and both inner cuts meet there.
    const std::array<float, 4> place = {0, first * shrink, shownLength - last * shrink, shownLength};
    Cuts cuts;
    for (std::size_t i = 0; i < 4; ++i) {
        // A cut in the trimmed border moves to the picture's edge and is placed in proportion
        // within its part. Take 90 in thirds, shown at 150, with the trimmed picture beginning at
        // 40: the first two cuts both come to 0 in the picture and 30 + 90 / 3 = 60 shown, so the
        // first column is empty.
        const float at = std::clamp(whole[i], begin, end);
        std::size_t part = 0;
        while (part < 2 && at > whole[part + 1])
            ++part;
        const float size = whole[part + 1] - whole[part];
        const float share = size > 0 ? (at - whole[part]) / size : 0;
        cuts.picture[i] = at - begin;
        cuts.shown[i] = place[part] + share * (place[part + 1] - place[part]);
    }
    return cuts;
}

} // namespace

void NineSliceSprite::draw(Renderer& renderer) {
    if (!frame_ || !frame_->texture || displayedOpacity() == 0) return;
    const SpriteFrame& frame = *frame_;
    const Size whole = frame.originalSize;
    const float left = (whole.width - frame.rect.width) / 2 + frame.offset.x;
    const float bottom = (whole.height - frame.rect.height) / 2 + frame.offset.y;
    const Cuts x = cut(whole.width, left, left + frame.rect.width, capInsets_.x, capInsets_.width, contentSize().width);
    // Insets count from the top while this axis runs upwards, so the first part is what lies below
    // the middle.
    const Cuts y = cut(whole.height, bottom, bottom + frame.rect.height, whole.height - capInsets_.maxY(),
                       capInsets_.height, contentSize().height);

    const Affine& world = worldTransform();
    const Color4 color(displayedColor(), displayedOpacity());
    const TexturePlace place(frame);
    Vertex* vertex = renderer.quads(frame.texture, Blend::Normal, 9).data();
    for (std::size_t row = 0; row < 3; ++row)
        for (std::size_t column = 0; column < 3; ++column)
            for (std::size_t corner = 0; corner < 4; ++corner) {
                // The corners come in the order that Sprite::draw() uses too: lower left, lower
                // right, upper left, upper right.
                const std::size_t i = column + corner % 2;
                const std::size_t j = row + corner / 2;
                const Vec2 texture = place.at(x.picture[i], y.picture[j]);
                *vertex++ = {world.apply({x.shown[i], y.shown[j]}), texture.x, texture.y, color};
            }
}

} // namespace engine

/*
 * Puts RGBA pictures into OpenGL textures with the alpha multiplied into the colours. A Texture
 * made from an Image is filled at once; a PreparedPicture does the slow work without touching
 * OpenGL, and a TextureUpload then sends it level by level, a strip for each advance(). A handle
 * belongs to the graphics session it was made in; without a session it stays 0 and nothing is
 * sent. The upload keeps its pixels, so it can begin again in a new session.
 */
#include "engine/draw/Texture.h"

#include "engine/core/Log.h"
#include "engine/draw/Graphics.h"

#include <GLES2/gl2.h>
#include <algorithm>
#include <cmath>
#include <cstring>

namespace engine {

namespace {

// Edges blend rightly, and glowing pictures share their draw calls with the others, when the alpha is in the colour.
void multiply(std::span<const std::uint8_t> pixels, std::uint8_t* multiplied) {
    // Two channels at a time, each in 16 bits. The sum with its own upper half divides by 255 and rounds.
    constexpr std::uint32_t Low = 0x00ff00ff;
    const auto scale = [](std::uint32_t channels, std::uint32_t alpha) {
        // 200 at alpha 128: 25600 + 128 is 25728, plus 100 is 25828, and that over 256 gives 100.
        // The largest sum is 65407, so the lower channel never carries into the upper.
        const std::uint32_t product = channels * alpha + 0x00800080;
        return (product + (product >> 8 & Low)) >> 8 & Low;
    };
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4) {
        std::uint32_t pixel = 0;
        std::memcpy(&pixel, &pixels[i], 4);
        const std::uint32_t alpha = pixels[i + 3];
        // The 255 in the place of the alpha brings it out unchanged; times itself, 128 would
        // become 64. This takes the fourth byte for the highest one, as on little-endian
        // processors. A pixel is read whole before it is written, so both buffers may be the same.
        pixel = scale(pixel & Low, alpha) | scale((pixel >> 8 & Low) | 0x00ff0000, alpha) << 8;
        std::memcpy(multiplied + i, &pixel, 4);
    }
}

bool isWhole(const Image& image) {
    return image.width > 0 && image.height > 0 &&
           image.pixels.size() == std::size_t(image.width) * std::size_t(image.height) * 4;
}

int changes = 0;
int living = 0;

// Each pixel is the mean of four; a last odd row or column is left out.
Image halve(const Image& image) {
    Image half{std::max(1, image.width / 2), std::max(1, image.height / 2), {}};
    half.pixels.resize(std::size_t(half.width) * std::size_t(half.height) * 4);
    // A side of one pixel has no neighbour, so the same pixel counts twice.
    const std::size_t right = image.width > 1 ? 4 : 0;
    const std::size_t down = image.height > 1 ? std::size_t(image.width) * 4 : 0;
    std::uint8_t* to = half.pixels.data();
    for (int y = 0; y < half.height; ++y) {
        const std::uint8_t* from = image.at(0, y * 2);
        for (int x = 0; x < half.width; ++x, from += 8, to += 4)
            for (std::size_t i = 0; i < 4; ++i)
                to[i] = std::uint8_t((from[i] + from[i + right] + from[i + down] + from[i + right + down] + 2) / 4);
    }
    return half;
}

} // namespace

int textureChanges() { return changes; }

Texture* Texture::create(const Image& image) { return isWhole(image) ? make<Texture>(image) : nullptr; }

Texture::Texture(const Image& image)
    : Texture(image.width, image.height) {
    update(0, 0, image);
}

Texture::Texture(int width, int height, bool withSmaller)
    : width_(width)
    , height_(height)
    , session_(graphicsSession()) {
    // Counted without a session too, since the destructor always counts down.
    ++living;
    if (!session_) return;
    ++changes;
    glGenTextures(1, &handle_);
    glBindTexture(GL_TEXTURE_2D, handle_);
    // Tells drivers whether to find room for smaller versions now, or to move the picture when they come.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, withSmaller ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    if (glGetError() != GL_NO_ERROR) log("no room for a texture of %d x %d", width, height);
    // A filter that asks for smaller versions would leave the texture incomplete until they are
    // there, so this sets the plain one. Clamping is needed as well: plain OpenGL ES 2 cannot
    // repeat sides that are no powers of two, and repeating is its default.
    setSmooth(true);
    setRepeats(false);
}

int Texture::count() { return living; }

Texture::~Texture() {
    --living;
    // In a new session the same number may belong to another texture.
    if (handle_ && session_ == graphicsSession()) glDeleteTextures(1, &handle_);
}

void Texture::setDensity(float density) {
    if (density > 0) density_ = density;
}

void Texture::setSmooth(bool smooth) {
    if (!handle_) return;
    ++changes;
    smooth_ = smooth;
    const GLint filter = smooth ? GL_LINEAR : GL_NEAREST;
    glBindTexture(GL_TEXTURE_2D, handle_);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, smooth && shrinkable_ ? GL_LINEAR_MIPMAP_LINEAR : filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
}

void Texture::setRepeats(bool repeats) {
    if (!handle_) return;
    ++changes;
    const GLint wrap = repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glBindTexture(GL_TEXTURE_2D, handle_);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

void Texture::makeShrinkable() {
    // Once only, whether it works or not. A TextureUpload sets the mark too, so that its own
    // versions are not made over again.
    if (!handle_ || askedToShrink_) return;
    askedToShrink_ = true;
    glBindTexture(GL_TEXTURE_2D, handle_);
    glGenerateMipmap(GL_TEXTURE_2D);
    // Old chips do that only for sides that are powers of two. There the picture stays as it is.
    shrinkable_ = glGetError() == GL_NO_ERROR;
    setSmooth(smooth_);
}

void Texture::update(int x, int y, const Image& part) {
    if (!handle_ || !isWhole(part)) return;
    // A part that sticks out is dropped whole, not cut.
    if (x < 0 || y < 0 || x + part.width > width_ || y + part.height > height_) return;
    ++changes;
    glBindTexture(GL_TEXTURE_2D, handle_);
    // In strips that stay in the processor's cache.
    const int rows = std::clamp(65536 / part.width, 1, part.height);
    const std::size_t row = std::size_t(part.width) * 4;
    std::vector<std::uint8_t> strip(row * std::size_t(rows));
    for (int top = 0; top < part.height; top += rows) {
        const int count = std::min(rows, part.height - top);
        multiply({part.at(0, top), row * std::size_t(count)}, strip.data());
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y + top, part.width, count, GL_RGBA, GL_UNSIGNED_BYTE, strip.data());
    }
}

// --- Pictures that come in parts

PreparedPicture::PreparedPicture(Image image, float density, int longestSide)
    : density_(density) {
    if (!isWhole(image)) return;
    // Before any halving: a mean of colours without their alpha would let invisible pixels tint
    // the edges.
    multiply(image.pixels, image.pixels.data());
    // 3000 pixels at density 2 with a limit of 2048 become 1500 at density 1, and both measure
    // 1500 units. The limit must be at least 1, since halve() stops there and the loop would not
    // end.
    for (; std::max(image.width, image.height) > longestSide; density_ /= 2)
        image = halve(image);
    levels_.push_back(std::move(image));
    // OpenGL wants every level down to 1 x 1, each side halved and rounded down, as halve() does:
    // 300 x 200 gives nine levels.
    while (std::max(levels_.back().width, levels_.back().height) > 1)
        levels_.push_back(halve(levels_.back()));
}

TextureUpload::TextureUpload(PreparedPicture picture)
    : picture_(std::move(picture)) {}

void TextureUpload::begin() {
    const Image& whole = picture_.levels_.front();
    Texture* texture = new Texture(whole.width, whole.height, true);
    ReleasePool::add(texture);
    texture_ = texture;
    texture_->setDensity(picture_.density_);
    level_ = 0;
    row_ = 0;
}

bool TextureUpload::advance() {
    if (picture_.empty()) return true;
    if (!texture_ || texture_->session_ != graphicsSession()) begin();
    if (!texture_->handle_ || level_ == picture_.levels_.size()) return true;
    constexpr int PixelsAtOnce = 1 << 18;
    const Image& level = picture_.levels_[level_];
    glBindTexture(GL_TEXTURE_2D, texture_->handle_);
    if (row_ == 0 && level_ > 0) {
        glTexImage2D(GL_TEXTURE_2D, GLint(level_), GL_RGBA, level.width, level.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     nullptr);
        texture_->askedToShrink_ = true;
        // Old chips have smaller versions only where the sides are powers of two. Elsewhere the picture goes without.
        if (glGetError() != GL_NO_ERROR) return true;
    }
    // A level 2048 wide goes 128 rows at a time, so 2048 rows take 16 calls. No call crosses into
    // the next level.
    const int count = std::min(std::max(1, PixelsAtOnce / level.width), level.height - row_);
    glTexSubImage2D(GL_TEXTURE_2D, GLint(level_), 0, row_, level.width, count, GL_RGBA, GL_UNSIGNED_BYTE,
                    level.at(0, row_));
    row_ += count;
    if (row_ < level.height) return false;
    row_ = 0;
    if (++level_ < picture_.levels_.size()) return false;
    // Only now is every level there; with the other filter set earlier the texture would be drawn
    // black.
    texture_->shrinkable_ = true;
    texture_->setSmooth(texture_->smooth_);
    return true;
}

} // namespace engine

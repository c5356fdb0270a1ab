#include "engine/draw/Texture.h"

#include "engine/core/Log.h"
#include "engine/draw/Graphics.h"
#include "engine/store/Files.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <map>

namespace engine {

namespace {

// Edges blend rightly, and glowing pictures share their draw calls with the others, when the alpha is in the colour.
void multiply(std::span<const std::uint8_t> pixels, std::uint8_t* multiplied) {
    // Two channels at a time, each in 16 bits. The sum with its own upper half divides by 255 and rounds.
    constexpr std::uint32_t low = 0x00ff00ff;
    const auto scale = [](std::uint32_t channels, std::uint32_t alpha) {
        const std::uint32_t product = channels * alpha + 0x00800080;
        return (product + (product >> 8 & low)) >> 8 & low;
    };
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4) {
        std::uint32_t pixel = 0;
        std::memcpy(&pixel, &pixels[i], 4);
        const std::uint32_t alpha = pixels[i + 3];
        pixel = scale(pixel & low, alpha) | scale((pixel >> 8 & low) | 0x00ff0000, alpha) << 8;
        std::memcpy(multiplied + i, &pixel, 4);
    }
}

bool isWhole(const Image& image) {
    return image.width > 0 && image.height > 0 &&
           image.pixels.size() == std::size_t(image.width) * std::size_t(image.height) * 4;
}

} // namespace

Texture* Texture::create(const Image& image) { return isWhole(image) ? make<Texture>(image) : nullptr; }

Texture::Texture(const Image& image)
    : Texture(image.width, image.height) {
    update(0, 0, image);
}

Texture::Texture(int width, int height)
    : width_(width)
    , height_(height)
    , session_(graphicsSession()) {
    if (!session_) return;
    glGenTextures(1, &handle_);
    glBindTexture(GL_TEXTURE_2D, handle_);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    if (glGetError() != GL_NO_ERROR) log("no room for a texture of %d x %d", width, height);
    setSmooth(true);
    setRepeats(false);
}

Texture::~Texture() {
    if (handle_ && session_ == graphicsSession()) glDeleteTextures(1, &handle_);
}

void Texture::setDensity(float density) {
    if (density > 0) density_ = density;
}

void Texture::setSmooth(bool smooth) {
    if (!handle_) return;
    smooth_ = smooth;
    const GLint filter = smooth ? GL_LINEAR : GL_NEAREST;
    glBindTexture(GL_TEXTURE_2D, handle_);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, smooth && shrinkable_ ? GL_LINEAR_MIPMAP_LINEAR : filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
}

void Texture::setRepeats(bool repeats) {
    if (!handle_) return;
    const GLint wrap = repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glBindTexture(GL_TEXTURE_2D, handle_);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

void Texture::makeShrinkable() {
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
    if (x < 0 || y < 0 || x + part.width > width_ || y + part.height > height_) return;
    write(x, y, part.width, part.height, part.pixels.data(), std::size_t(part.width) * 4);
}

void Texture::write(int x, int y, int width, int height, const std::uint8_t* pixels, std::size_t pitch) {
    if (!handle_) return;
    glBindTexture(GL_TEXTURE_2D, handle_);
    // In strips that stay in the processor's cache.
    const int rows = std::clamp(65536 / width, 1, height);
    const std::size_t row = std::size_t(width) * 4;
    std::vector<std::uint8_t> strip(row * std::size_t(rows));
    for (int top = 0; top < height; top += rows) {
        const int count = std::min(rows, height - top);
        for (int i = 0; i < count; ++i, pixels += pitch)
            multiply({pixels, row}, &strip[row * std::size_t(i)]);
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y + top, width, count, GL_RGBA, GL_UNSIGNED_BYTE, strip.data());
    }
}

struct TextureCache::State {
    std::map<std::string, Ref<Texture>> textures;
};

TextureCache& textures() {
    // Never destroyed: textures outlive the order in which statics go.
    static TextureCache& cache = *new TextureCache;
    return cache;
}

TextureCache::TextureCache()
    : state_(std::make_unique<State>()) {}
TextureCache::~TextureCache() = default;

namespace {

float densityOf(const std::string& picture) {
    const std::string note = picture + ".density";
    float density = 1;
    // A note in another search path is about another picture.
    if (const std::string path = files().find(note); !path.empty() && path == files().find(picture) + ".density") {
        const std::string text = files().readText(note);
        std::from_chars(text.data(), text.data() + text.size(), density);
    }
    return density;
}

} // namespace

Texture* TextureCache::load(const std::string& file) {
    if (Texture* known = find(file)) return known;
    const std::vector<std::uint8_t> bytes = files().readBytes(file);
    Texture* texture = bytes.empty() ? nullptr : Texture::decode(bytes);
    if (!texture) {
        log("%s the picture %s", bytes.empty() ? "cannot find" : "cannot read", file.c_str());
        return nullptr;
    }
    texture->setDensity(densityOf(file));
    state_->textures[file] = texture;
    return texture;
}

Texture* TextureCache::add(const std::string& key, const Image& image) {
    Texture* texture = Texture::create(image);
    if (texture) state_->textures[key] = texture;
    return texture;
}

Texture* TextureCache::find(const std::string& key) const {
    const auto entry = state_->textures.find(key);
    return entry == state_->textures.end() ? nullptr : entry->second.get();
}

void TextureCache::remove(const std::string& key) { state_->textures.erase(key); }

void TextureCache::removeUnused() {
    std::erase_if(state_->textures, [](const auto& entry) { return entry.second->holdCount() == 1; });
}

void TextureCache::removeAll() { state_->textures.clear(); }

std::string TextureCache::describe() const {
    std::string text;
    std::size_t bytes = 0;
    char line[64];
    for (const auto& [key, texture] : state_->textures) {
        const std::size_t size = std::size_t(texture->pixelWidth()) * std::size_t(texture->pixelHeight()) * 4;
        std::snprintf(line, sizeof line, ": %d x %d, %zu KB\n", texture->pixelWidth(), texture->pixelHeight(),
                      size / 1024);
        text += key + line;
        bytes += size;
    }
    std::snprintf(line, sizeof line, "%zu textures, %zu KB", state_->textures.size(), bytes / 1024);
    return text + line;
}

} // namespace engine

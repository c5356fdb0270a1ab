#include "engine/draw/Texture.h"

#include "engine/core/Log.h"
#include "engine/draw/Graphics.h"
#include "engine/store/Files.h"

#include <cstdio>
#include <map>

namespace engine {

namespace {

// Edges blend rightly, and glowing pictures share their draw calls with the others, when the alpha is in the colour.
std::vector<std::uint8_t> multiplied(const Image& image) {
    std::vector<std::uint8_t> pixels(image.pixels.size());
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4) {
        const unsigned alpha = image.pixels[i + 3];
        for (std::size_t channel = 0; channel < 3; ++channel)
            pixels[i + channel] = std::uint8_t((image.pixels[i + channel] * alpha + 127) / 255);
        pixels[i + 3] = std::uint8_t(alpha);
    }
    return pixels;
}

bool isWhole(const Image& image) {
    return image.width > 0 && image.height > 0 &&
           image.pixels.size() == std::size_t(image.width) * std::size_t(image.height) * 4;
}

} // namespace

Texture* Texture::create(const Image& image) { return isWhole(image) ? make<Texture>(image) : nullptr; }

Texture::Texture(const Image& image)
    : Texture(image.width, image.height, isWhole(image) ? multiplied(image).data() : nullptr) {}

Texture::Texture(int width, int height, const std::uint8_t* pixels)
    : width_(width)
    , height_(height)
    , session_(graphicsSession()) {
    if (!session_) return;
    glGenTextures(1, &handle_);
    glBindTexture(GL_TEXTURE_2D, handle_);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    if (glGetError() != GL_NO_ERROR) log("no room for a texture of %d x %d", width, height);
    setSmooth(true);
    setRepeats(false);
}

Texture::~Texture() {
    if (handle_ && session_ == graphicsSession()) glDeleteTextures(1, &handle_);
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
    if (!handle_ || shrinkable_) return;
    shrinkable_ = true;
    glBindTexture(GL_TEXTURE_2D, handle_);
    glGenerateMipmap(GL_TEXTURE_2D);
    // Old chips do that only for sides that are powers of two. There the picture stays as it is.
    if (glGetError() == GL_NO_ERROR) setSmooth(smooth_);
}

void Texture::update(int x, int y, const Image& part) {
    if (!handle_ || !isWhole(part)) return;
    if (x < 0 || y < 0 || x + part.width > width_ || y + part.height > height_) return;
    glBindTexture(GL_TEXTURE_2D, handle_);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE,
                    multiplied(part).data());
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

Texture* TextureCache::load(const std::string& file) {
    if (Texture* known = find(file)) return known;
    const std::vector<std::uint8_t> bytes = files().readBytes(file);
    const Image image = bytes.empty() ? Image{} : Image::decode(bytes);
    if (image.empty()) {
        log("%s the picture %s", bytes.empty() ? "cannot find" : "cannot read", file.c_str());
        return nullptr;
    }
    return add(file, image);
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

#include "engine/core/Log.h"
#include "engine/draw/Texture.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>

namespace engine {

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

bool endsIn(const std::string& path, std::string_view ending) {
    return path.size() >= ending.size() && std::equal(ending.rbegin(), ending.rend(), path.rbegin(),
                                                      [](char a, char b) { return a == std::tolower(b); });
}

// Null when the bytes are no picture.
Surface read(std::span<const std::uint8_t> bytes) {
    SDL_RWops* source = SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
    Surface surface(source ? IMG_Load_RW(source, 1) : nullptr, SDL_FreeSurface);
    if (surface && surface->format->format != SDL_PIXELFORMAT_RGBA32)
        surface.reset(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
    return surface;
}

} // namespace

Image Image::decode(std::span<const std::uint8_t> bytes) {
    const Surface surface = read(bytes);
    if (!surface) return {};
    Image image{surface->w, surface->h, {}};
    image.pixels.resize(std::size_t(image.width) * image.height * 4);
    for (int y = 0; y < image.height; ++y)
        std::copy_n(static_cast<const std::uint8_t*>(surface->pixels) + std::size_t(y) * surface->pitch,
                    image.width * 4, &image.pixels[std::size_t(y) * image.width * 4]);
    return image;
}

Texture* Texture::decode(std::span<const std::uint8_t> bytes) {
    const Surface surface = read(bytes);
    if (!surface || surface->w < 1 || surface->h < 1) return nullptr;
    auto* texture = new Texture(surface->w, surface->h);
    ReleasePool::add(texture);
    texture->write(0, 0, surface->w, surface->h, static_cast<const std::uint8_t*>(surface->pixels),
                   std::size_t(surface->pitch));
    return texture;
}

bool Image::save(const std::string& path) const {
    if (empty()) return false;
    const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<std::uint8_t*>(pixels.data()), width, height,
                                                             32, width * 4, SDL_PIXELFORMAT_RGBA32),
                          SDL_FreeSurface);
    if (!surface) return false;
    const bool jpeg = endsIn(path, ".jpg") || endsIn(path, ".jpeg");
    const int result = jpeg ? IMG_SaveJPG(surface.get(), path.c_str(), 90) : IMG_SavePNG(surface.get(), path.c_str());
    if (result != 0) log("cannot write the picture %s: %s", path.c_str(), IMG_GetError());
    return result == 0;
}

} // namespace engine

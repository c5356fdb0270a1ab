#include "engine/core/Log.h"
#include "engine/draw/Texture.h"

#include <SDL.h>
#include <SDL_image.h>
#include <algorithm>
#include <png.h>

namespace engine {

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

bool endsIn(const std::string& path, std::string_view ending) {
    return path.size() >= ending.size() && std::equal(ending.rbegin(), ending.rend(), path.rbegin(),
                                                      [](char a, char b) { return a == std::tolower(b); });
}

// More than any picture of the hall has. A broken file of a few bytes may claim billions, which take minutes to fill.
constexpr std::size_t MostPixels = 8192 * 8192;

Surface readPng(std::span<const std::uint8_t> bytes) {
    Surface surface(nullptr, SDL_FreeSurface);
    png_image file{};
    file.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&file, bytes.data(), bytes.size())) return surface;
    file.format = PNG_FORMAT_RGBA;
    if (std::size_t(file.width) * file.height <= MostPixels)
        surface.reset(SDL_CreateRGBSurfaceWithFormat(0, int(file.width), int(file.height), 32, SDL_PIXELFORMAT_RGBA32));
    if (surface && !png_image_finish_read(&file, nullptr, surface->pixels, surface->pitch, nullptr)) surface.reset();
    png_image_free(&file);
    return surface;
}

// A JPEG file is a row of segments, each behind a marker and its length; that of the frame holds height and width.
bool isHugeJpeg(std::span<const std::uint8_t> bytes) {
    const auto number = [&](std::size_t at) { return std::size_t(bytes[at]) << 8 | bytes[at + 1]; };
    if (bytes.size() < 2 || number(0) != 0xffd8) return false;
    for (std::size_t at = 2; at + 9 <= bytes.size();) {
        const std::uint8_t marker = bytes[at + 1];
        if (bytes[at] != 0xff || marker == 0xff) {
            ++at; // filled up
            continue;
        }
        const bool isFrame = marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
        if (isFrame) return number(at + 5) * number(at + 7) > MostPixels;
        at += 2 + number(at + 2);
    }
    return false;
}

// Null when the bytes are no picture.
Surface read(std::span<const std::uint8_t> bytes) {
    if (bytes.size() >= 8 && png_sig_cmp(bytes.data(), 0, 8) == 0) return readPng(bytes);
    if (isHugeJpeg(bytes)) return {nullptr, SDL_FreeSurface};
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

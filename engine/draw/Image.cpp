/*
 * Turns picture files into rows of RGBA bytes and back. PNG is read by libpng and the other kinds
 * through SDL_image, whose surfaces copy() brings into one form. decodePhoto() checks size and
 * structure before it decodes a JPEG, then turns the pixels as the Exif notes ask; decode() does
 * neither. For writing, save() and toJpeg() lend the pixels to SDL through lookAt().
 */
#include "engine/core/Limits.h"
#include "engine/core/Log.h"
#include "engine/draw/Photo.h"

#include <SDL.h>
#include <SDL_image.h>
#include <algorithm>
#include <array>
#include <fstream>
#include <limits>
#include <png.h>

namespace engine {

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
using Bytes = std::span<const std::uint8_t>;

// Compares from the back and puts only the path in lower case, so the ending must be given in
// lower case: "A.JPG" ends in ".jpg".
bool endsIn(const std::string& path, std::string_view ending) {
    return path.size() >= ending.size() && std::equal(ending.rbegin(), ending.rend(), path.rbegin(),
                                                      [](char a, char b) { return a == std::tolower(b); });
}

// What all threads share in the picture library is there before two of them read at once: its reader of JPEG files, and
// the kinds of pixels that it would else make and forget with each picture.
bool isLibraryReady() {
    // A static is set up once even when several threads arrive together; the others wait, and
    // later calls get the first result, a failure too.
    static const bool isReady = [] {
        for (const SDL_PixelFormatEnum kind : {SDL_PIXELFORMAT_RGB24, SDL_PIXELFORMAT_RGBA32})
            SDL_AllocFormat(kind);
        return IMG_Init(IMG_INIT_JPG) != 0;
    }();
    return isReady;
}

bool isPng(Bytes bytes) { return bytes.size() >= 8 && png_sig_cmp(bytes.data(), 0, 8) == 0; }

Image readPng(Bytes bytes, int longestSide = std::numeric_limits<int>::max()) {
    png_image file{};
    file.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&file, bytes.data(), bytes.size())) return {};
    file.format = PNG_FORMAT_RGBA;
    Image image;
    // The header alone gives the size, so a picture with too long a side is turned down before
    // memory is taken for its pixels.
    if (std::max(file.width, file.height) <= unsigned(longestSide)) {
        image = {int(file.width), int(file.height), {}};
        image.pixels.resize(std::size_t(file.width) * file.height * 4);
        if (!png_image_finish_read(&file, nullptr, image.pixels.data(), 0, nullptr)) image = {};
    }
    png_image_free(&file);
    return image;
}

// The same pixels, for as long as the picture lives.
Surface lookAt(const Image& image) {
    isLibraryReady();
    return {SDL_CreateRGBSurfaceWithFormatFrom(const_cast<std::uint8_t*>(image.pixels.data()), image.width,
                                               image.height, 32, image.width * 4, SDL_PIXELFORMAT_RGBA32),
            SDL_FreeSurface};
}

Image copy(Surface surface) {
    // The converted surface is made before reset() frees the old one. A null surface, from a
    // failed load or conversion, ends as an empty image.
    if (surface) surface.reset(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!surface) return {};
    Image image{surface->w, surface->h, {}};
    image.pixels.resize(std::size_t(image.width) * std::size_t(image.height) * 4);
    // Row by row, because a surface may pad its rows: pitch can be more than width * 4.
    for (int y = 0; y < image.height; ++y)
        std::copy_n(static_cast<const std::uint8_t*>(surface->pixels) + std::size_t(y) * std::size_t(surface->pitch),
                    image.width * 4, &image.pixels[std::size_t(y) * std::size_t(image.width) * 4]);
    return image;
}

// A JPEG file is a row of segments, each behind a marker and its length; that of the frame holds height and width.
// The rows of pixels that follow it hold no marker but those of further passes, and of the end. Where that is missing,
// the library would make up the rest of the picture.
bool isSoundJpeg(Bytes bytes, const PhotoLimits& limits) {
    const auto number = [&](std::size_t at) { return int(bytes[at]) << 8 | bytes[at + 1]; };
    // Starts behind the two bytes that open the file. Nine bytes must be left, as the frame's
    // width ends at at + 8.
    for (std::size_t at = 2; at + 9 <= bytes.size();) {
        const std::uint8_t marker = bytes[at + 1];
        const bool isAlone = marker == 0x01 || (marker >= 0xd0 && marker <= 0xd7); // has no length
        if (bytes[at] != 0xff || marker == 0xff || marker == 0) {
            ++at; // filled up
        } else if (isAlone) {
            at += 2;
        } else if (marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc) {
            // Counted from the frame on, so that the end marker of a small preview in the notes
            // before it does not pass for the picture's own.
            int passes = 0, ends = 0;
            for (std::size_t i = at; i + 1 < bytes.size(); ++i) {
                passes += number(i) == 0xffda;
                ends += number(i) == 0xffd9;
            }
            return std::max(number(at + 5), number(at + 7)) <= limits.side && passes <= limits.passes && ends > 0;
        } else {
            // The length counts its own two bytes but not the marker: 16 at position 2 leads to
            // 20. Even a length of 0 moves on by two, so the loop ends.
            at += 2 + std::size_t(number(at + 2));
        }
    }
    return false;
}

// --- Photos are kept as the camera was held, with a note that says how to turn them.

enum Turn { AcrossDiagonal = 4, LeftRight = 1, TopBottom = 2 }; // the diagonal first
// Indexed by the orientation number in the notes, 1 to 8; 0 and 1 leave the picture as it is, and
// 6 is a quarter turn clockwise.
constexpr int TurnsByNote[] = {0,
                               0,
                               LeftRight,
                               LeftRight | TopBottom,
                               TopBottom,
                               AcrossDiagonal,
                               AcrossDiagonal | LeftRight,
                               AcrossDiagonal | LeftRight | TopBottom,
                               AcrossDiagonal | TopBottom};

// The notes are a directory of numbered entries, in the byte order that they begin with.
int turnsInNotes(Bytes notes) {
    constexpr std::size_t Orientation = 0x112;
    // Gives 0 when the number would reach past the end of the notes. Looks at their first byte, so
    // they must not be empty, which turnsOf() ensures.
    const auto number = [notes](std::size_t at, std::size_t size) {
        std::size_t value = 0;
        for (std::size_t i = 0; i < size && at + size <= notes.size(); ++i)
            value = value << 8 | notes[at + (notes[0] == 'I' ? size - 1 - i : i)];
        return value;
    };
    const std::size_t directory = number(4, 4);
    const std::size_t entries = number(directory, 2);
    // An entry takes twelve bytes, its number first and its value from the ninth on: a directory
    // at 8 has entries at 10, 22 and so on. The remainder keeps the index inside the table.
    for (std::size_t entry = directory + 2; entry < directory + 2 + 12 * entries; entry += 12)
        if (number(entry, 2) == Orientation) return TurnsByNote[number(entry + 8, 2) % std::size(TurnsByNote)];
    return 0;
}

int turnsOf(Bytes jpeg) {
    constexpr std::string_view Mark("Exif\0\0", 6);
    // Only the application segments, 0xe0 to 0xef, at the head of the file are searched; the first
    // other marker ends the search with no turn.
    for (std::size_t at = 2; at + 4 <= jpeg.size() && jpeg[at] == 0xff && (jpeg[at + 1] & 0xf0) == 0xe0;) {
        // Cut to what the file still holds, so that subspan() stays inside it; a length below 2
        // gives empty content.
        const std::size_t length = std::min(std::size_t(jpeg[at + 2] << 8 | jpeg[at + 3]), jpeg.size() - at - 2);
        const Bytes content = jpeg.subspan(at + 4, std::max<std::size_t>(length, 2) - 2);
        if (content.size() > Mark.size() && std::equal(Mark.begin(), Mark.end(), content.begin()))
            return turnsInNotes(content.subspan(Mark.size()));
        at += 2 + length;
    }
    return 0;
}

// Goes through the target in order and looks up the source of each pixel, so the mirrors are
// undone before the diagonal. With note 6 a picture of 3 by 2 becomes 2 by 3, and its top left
// pixel comes from column 0, row 1.
Image turn(Image image, int turns) {
    if (image.empty() || turns == 0) return image;
    Image turned{image.width, image.height, {}};
    if (turns & AcrossDiagonal) std::swap(turned.width, turned.height);
    turned.pixels.reserve(image.pixels.size());
    for (int y = 0; y < turned.height; ++y)
        for (int x = 0; x < turned.width; ++x) {
            int column = turns & LeftRight ? turned.width - 1 - x : x;
            int row = turns & TopBottom ? turned.height - 1 - y : y;
            if (turns & AcrossDiagonal) std::swap(column, row);
            const std::uint8_t* pixel = image.at(column, row);
            turned.pixels.insert(turned.pixels.end(), pixel, pixel + 4);
        }
    return turned;
}

} // namespace

Image Image::decode(Bytes bytes) {
    if (isPng(bytes)) return readPng(bytes);
    isLibraryReady();
    SDL_RWops* source = SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
    return copy({source ? IMG_Load_RW(source, 1) : nullptr, SDL_FreeSurface});
}

Image Image::decodeForeign(Bytes bytes) { return decodePhoto(bytes, {}); }

Image decodePhoto(Bytes bytes, const PhotoLimits& limits) {
    if (bytes.size() > limits.bytes) return {};
    if (isPng(bytes)) return readPng(bytes, limits.side);
    const bool isJpeg = bytes.size() > 2 && bytes[0] == 0xff && bytes[1] == 0xd8;
    if (!isJpeg || !isSoundJpeg(bytes, limits)) return {};
    SDL_RWops* source = isLibraryReady() ? SDL_RWFromConstMem(bytes.data(), int(bytes.size())) : nullptr;
    // Names the kind outright, so that no other reader of the library gets the bytes. Unlike the
    // call in decode(), this one leaves the source open, hence the close below.
    Surface surface(source ? IMG_LoadJPG_RW(source) : nullptr, SDL_FreeSurface);
    if (source) SDL_RWclose(source);
    return turn(copy(std::move(surface)), turnsOf(bytes));
}

// A pixel of the smaller picture is the average of those that it covers.
Image Image::fitInto(int mostWidth, int mostHeight) const {
    if (empty() || (width <= mostWidth && height <= mostHeight)) return *this;
    // The smaller scale keeps the proportions and both limits: 300 by 200 into 100 by 100 gives
    // 1/3, hence 100 by 67. Neither side falls below 1.
    const double scale = std::min(double(mostWidth) / width, double(mostHeight) / height);
    Image small{std::max(1, int(width * scale + 0.5)), std::max(1, int(height * scale + 0.5)), {}};
    small.pixels.resize(std::size_t(small.width) * std::size_t(small.height) * 4);
    std::uint8_t* to = small.pixels.data();
    for (int y = 0; y < small.height; ++y)
        for (int x = 0; x < small.width; ++x, to += 4) {
            // Each block ends where the next begins, so no source pixel is left out or counted
            // twice: from 200 rows to 67, row 0 covers rows 0 and 1, and row 1 covers rows 2 to 4.
            const int left = x * width / small.width, right = std::max(left + 1, (x + 1) * width / small.width);
            const int top = y * height / small.height, bottom = std::max(top + 1, (y + 1) * height / small.height);
            std::array<unsigned, 4> sum{};
            for (int row = top; row < bottom; ++row)
                for (int column = left; column < right; ++column)
                    for (std::size_t i = 0; i < 4; ++i)
                        sum[i] += at(column, row)[i];
            for (std::size_t i = 0; i < 4; ++i)
                to[i] = std::uint8_t(sum[i] / unsigned((right - left) * (bottom - top)));
        }
    return small;
}

bool Image::save(const std::string& path) const {
    if (empty()) return false;
    if (endsIn(path, ".jpg") || endsIn(path, ".jpeg")) {
        const bool isWritten = bool((std::ofstream(path, std::ios::binary) << toJpeg(*this)).flush());
        if (!isWritten) log("cannot write the picture %s", path.c_str());
        return isWritten;
    }
    // Any other ending is written as PNG too.
    const Surface surface = lookAt(*this);
    const bool isWritten = surface && IMG_SavePNG(surface.get(), path.c_str()) == 0;
    if (!isWritten) log("cannot write the picture %s: %s", path.c_str(), IMG_GetError());
    return isWritten;
}

// --- For others

Image onWhite(Image picture) {
    for (std::size_t i = 0; i + 3 < picture.pixels.size(); i += 4) {
        const unsigned alpha = picture.pixels[i + 3];
        if (alpha == 255) continue;
        // Adding 127 rounds to the nearest: 100 at alpha 128 gives (12800 + 32385 + 127) / 255 =
        // 177.
        for (std::size_t channel = i; channel < i + 3; ++channel)
            picture.pixels[channel] = std::uint8_t((picture.pixels[channel] * alpha + 255 * (255 - alpha) + 127) / 255);
        picture.pixels[i + 3] = 255;
    }
    return picture;
}

std::string toJpeg(const Image& picture) {
    constexpr int Quality = 90;
    constexpr std::size_t HeadSize = 1 << 16;
    if (picture.empty()) return {};
    // JPEG has no alpha, so the colours hidden beneath clear pixels would show. Declared before
    // the surface, which borrows these pixels and must go first.
    const Image opaque = onWhite(picture);
    std::string bytes(HeadSize + opaque.pixels.size(), '\0'); // more than any picture needs
    const Surface surface = lookAt(opaque);
    SDL_RWops* file = SDL_RWFromMem(bytes.data(), int(bytes.size()));
    // The 0 keeps the file open, because its position afterwards tells how many bytes were
    // written; the string is then cut to that, or to nothing after a failure.
    const bool isWritten = surface && file && IMG_SaveJPG_RW(surface.get(), file, 0, Quality) == 0;
    bytes.resize(isWritten ? std::size_t(SDL_RWtell(file)) : 0);
    if (file) SDL_RWclose(file);
    return bytes;
}

} // namespace engine

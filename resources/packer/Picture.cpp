/*
 * Turns SVG drawings into cairo surfaces with librsvg and finds the part of each that is not
 * transparent. The constructor reads the text, draws it and then measures it; this order matters,
 * because findContent needs the surface and the size that draw sets. Helpers throw messages
 * without a file name, and the constructor puts the name in front. drawAll runs many constructors
 * at once, and they share nothing but their arguments.
 */
#include "Picture.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <fstream>
#include <librsvg/rsvg.h>
#include <optional>
#include <sstream>
#include <stdexcept>
#include <thread>

namespace fs = std::filesystem;

namespace {

template <class T>
using GlibPointer = std::unique_ptr<T, decltype(&g_object_unref)>;

std::string readText(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw std::runtime_error("cannot be read");
    return {std::istreambuf_iterator<char>(stream), {}};
}

[[noreturn]] void fail(GError* error) {
    const std::string message = error ? error->message : "unknown error";
    // Frees the error, so the message has to be copied before. A null error is fine for both
    // lines.
    g_clear_error(&error);
    throw std::runtime_error(message);
}

// Grows the span where its length and the whole length are not both even or both odd. It may begin at every `step`-th
// unit.
void matchParity(int& begin, int& length, int whole, int step) {
    // With an even difference the borders on both sides can be halved without a rest, which the
    // sheet's offsets rely on.
    if ((whole - length) % 2 == 0) return;
    // There is room at the end: begin 2, length 5 of 10 becomes length 6.
    if (begin + length < whole) {
        ++length;
    } else {
        // The span ends at the edge, so begin equals whole - length and is odd. Being a multiple
        // of step, it is at least step, and step is odd as well: the move changes the parity and
        // does not go below 0. Begin 3, length 7 of 10 with step 1 becomes begin 2, length 8.
        begin -= step;
        length += step;
    }
}

// A picture that ends within a pixel covers only a part of it. The pixel gets the colour of that part: the edge would
// look worn otherwise.
void fillLastPixels(cairo_surface_t* surface, double exactWidth, double exactHeight) {
    const int width = cairo_image_surface_get_width(surface);
    const int height = cairo_image_surface_get_height(surface);
    // The share of the last column that is covered: 101 units at density 1.5 are 151.5 pixels on a
    // surface of 152, which leaves 0.5. A share of 1 skips the loop below.
    const double shareX = 1 - (width - exactWidth);
    const double shareY = 1 - (height - exactHeight);
    const auto fill = [&](int x, int y, double share) {
        auto* pixel = cairo_image_surface_get_data(surface) + y * cairo_image_surface_get_stride(surface) + x * 4;
        // Colours are premultiplied, so all four channels grow by the same factor and the hue
        // stays. A value of 100 at share 0.5 becomes 200. The corner pixel is divided by both
        // shares, as it is covered by their product.
        for (int channel = 0; channel < 4; ++channel)
            pixel[channel] = uint8_t(std::min(255.0, pixel[channel] / share + 0.5));
    };
    for (int y = 0; shareX < 1 && y < height; ++y)
        fill(width - 1, y, shareX);
    for (int x = 0; shareY < 1 && x < width; ++x)
        fill(x, height - 1, shareY);
    // cairo has to be told about pixels that were changed behind its back.
    cairo_surface_mark_dirty(surface);
}

} // namespace

Picture::Picture(const fs::path& file, const fs::path& artFolder, double density)
    : name_(file.stem().string() + ".png") {
    try {
        const auto text = readText(file);
        // A plain text search: the attribute has to be written exactly so, with a space before it
        // and double quotes.
        stretches_ = text.find(" data-stretch=\"thirds\"") != std::string::npos;
        draw(text, artFolder, density);
        content_ = stretches_ ? Box{0, 0, width(), height()} : findContent(density);
    } catch (const std::exception& error) {
        throw std::runtime_error(file.string() + ": " + error.what());
    }
}

void Picture::draw(const std::string& text, const fs::path& artFolder, double density) {
    GError* error = nullptr;
    // References are resolved against the folder of this name; the name itself only fills the
    // place of the drawing.
    GlibPointer<GFile> base(g_file_new_for_path((fs::absolute(artFolder) / "art.svg").c_str()), g_object_unref);
    // The stream does not copy the text, which therefore has to outlive it.
    GlibPointer<GInputStream> stream(g_memory_input_stream_new_from_data(text.data(), text.size(), nullptr),
                                     g_object_unref);
    GlibPointer<RsvgHandle> drawing(
        rsvg_handle_new_from_stream_sync(stream.get(), base.get(), RSVG_HANDLE_FLAGS_NONE, nullptr, &error),
        g_object_unref);
    if (!drawing) fail(error);

    double width = 0;
    double height = 0;
    if (!rsvg_handle_get_intrinsic_size_in_pixels(drawing.get(), &width, &height) || width < 1 || height < 1)
        throw std::runtime_error("the root element names no width and height in pixels");

    // Rounded up twice, to whole units and then to whole pixels: a width of 10.2 makes 11 units,
    // and at density 1.5 these 16.5 pixels make 17.
    width_ = int(std::ceil(width));
    height_ = int(std::ceil(height));
    surface_.reset(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, int(std::ceil(width_ * density)),
                                              int(std::ceil(height_ * density))));
    std::unique_ptr<cairo_t, decltype(&cairo_destroy)> canvas(cairo_create(surface_.get()), cairo_destroy);
    cairo_scale(canvas.get(), density, density);
    const RsvgRectangle whole{0, 0, width, height};
    if (!rsvg_handle_render_document(drawing.get(), canvas.get(), &whole, &error)) fail(error);
    // Drawing has to be finished before the pixels are touched directly.
    cairo_surface_flush(surface_.get());
    fillLastPixels(surface_.get(), width_ * density, height_ * density);
}

int unitsToWholePixels(double density) {
    // At density 1.25 the products are 1.25, 2.5, 3.75 and 5, so the answer is 4. At 1.1 it would
    // take 10, and the call throws, as it does for a density of 0 or less.
    for (int units = 1; units < 10; ++units)
        if (density > 0 && units * density == std::floor(units * density)) return units;
    throw std::runtime_error("no whole number of units below 10 has whole pixels at this density");
}

Box Picture::findContent(double density) const {
    const auto* pixels = cairo_image_surface_get_data(surface());
    const int stride = cairo_image_surface_get_stride(surface());
    const int columns = cairo_image_surface_get_width(surface());
    const int rows = cairo_image_surface_get_height(surface());
    // The bounds start crossed over, so left stays beyond right when no pixel is visible. Right
    // and bottom are exclusive.
    int left = columns, top = rows, right = 0, bottom = 0;
    for (int y = 0; y < rows; ++y) {
        const auto* row = reinterpret_cast<const uint32_t*>(pixels + size_t(y) * stride);
        for (int x = 0; x < columns; ++x) {
            if (row[x] >> 24 == 0) continue;
            left = std::min(left, x);
            right = std::max(right, x + 1);
            top = std::min(top, y);
            bottom = std::max(bottom, y + 1);
        }
    }
    if (left >= right) throw std::runtime_error("the drawing is empty");

    const int step = unitsToWholePixels(density);
    // Rounds down to a unit where a pixel begins: at density 1.5, with step 2, pixel 8 lies in
    // unit 5 and the box begins at 4, which is pixel 6.
    const auto begin = [&](int pixel) { return int(pixel / density) / step * step; };
    // Rounds up, but not past the picture: with 11 units on 17 pixels, the end at pixel 17 would
    // give 12.
    const auto end = [&](int pixel, int whole) { return std::min(int(std::ceil(pixel / density)), whole); };
    Box box{begin(left), begin(top)};
    box.width = end(right, width()) - box.x;
    box.height = end(bottom, height()) - box.y;
    matchParity(box.x, box.width, width(), step);
    matchParity(box.y, box.height, height(), step);
    return box;
}

bool Picture::looksLike(const Picture& other) const {
    if (this == &other) return true;
    if (width() != other.width() || height() != other.height()) return false;
    // Equal sizes in units mean equally large surfaces only if both pictures were drawn at the
    // same density.
    const auto bytes = size_t(cairo_image_surface_get_stride(surface())) * cairo_image_surface_get_height(surface());
    return std::memcmp(cairo_image_surface_get_data(surface()), cairo_image_surface_get_data(other.surface()), bytes) ==
           0;
}

std::vector<Picture> drawAll(const std::vector<fs::path>& files, const fs::path& artFolder, double density) {
    // Pictures get finished in any order and have no default constructor, so each waits in the
    // slot of its file.
    std::vector<std::optional<Picture>> pictures(files.size());
    std::vector<std::string> errors(files.size());
    std::atomic<size_t> next = 0;
    {
        // hardware_concurrency may be 0 when the number is unknown.
        std::vector<std::jthread> workers(std::clamp<size_t>(std::thread::hardware_concurrency(), 1, 8));
        for (auto& worker : workers)
            worker = std::jthread([&] {
                // The counter hands out each index once. No two threads write to the same slot,
                // and no lock is needed.
                for (size_t index = next++; index < files.size(); index = next++) {
                    try {
                        // An exception that left the thread would end the program, so it is kept
                        // as text for later.
                        pictures[index].emplace(files[index], artFolder, density);
                    } catch (const std::exception& error) {
                        errors[index] = error.what();
                    }
                }
            });
    }
    // The block above has joined all threads, so the slots can be read. All failures are reported
    // together, a line each, in the order of the files.
    std::string message;
    for (const auto& error : errors)
        if (!error.empty()) message += (message.empty() ? "" : "\n") + error;
    if (!message.empty()) throw std::runtime_error(message);

    std::vector<Picture> result;
    for (auto& picture : pictures)
        result.push_back(std::move(*picture));
    return result;
}

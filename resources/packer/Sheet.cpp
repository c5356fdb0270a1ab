/*
 * Packs pictures row by row onto one texture and writes it with a property list that tells where
 * each one lies. The constructor does all the planning: it sorts, finds pictures that look alike,
 * tries sheet widths and settles on the smallest area. Afterwards the layout is fixed, and the
 * writing methods only read it. Places and sizes are in units and become pixels only when the
 * texture is drawn.
 */
#include "Sheet.h"

#include "Output.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace fs = std::filesystem;

namespace {

std::string pair(int first, int second) { return "{" + std::to_string(first) + "," + std::to_string(second) + "}"; }

// Takes only the size from the box; the position comes separately, as it may be that on the sheet
// or that in the picture.
std::string box(int x, int y, const Box& size) { return "{" + pair(x, y) + "," + pair(size.width, size.height) + "}"; }

} // namespace

Sheet::Sheet(std::vector<Picture> pictures, double density)
    : density_(density)
    , step_(unitsToWholePixels(density))
    , pictures_(std::move(pictures))
    , places_(pictures_.size()) {
    // Similar heights next to each other waste little of a row, and the name settles ties, so that
    // the order does not depend on that of the input. Places and originals are indexes into this
    // order: nothing may be sorted after it.
    std::sort(pictures_.begin(), pictures_.end(), [](const Picture& a, const Picture& b) {
        if (a.content().height != b.content().height) return a.content().height > b.content().height;
        return a.name() < b.name();
    });
    for (size_t index = 0; index < pictures_.size(); ++index)
        originals_.push_back(original(index));
    // The larger limit gets its turn only if no width fits within the smaller one.
    for (int pixels : {kGoodPixels, kMostPixels}) {
        // The limit is in pixels, the sheet in units: 2048 pixels at density 1.5 would be 1365
        // units.
        const int largest = std::min(kLargestSide, int(pixels / density));
        for (int width = 128; width <= largest; width += 64) {
            const int height = arrange(width);
            if (height > largest) continue;
            // On equal areas the narrower sheet stays, as it was tried first.
            if (width_ == 0 || width * height < width_ * height_) {
                width_ = width;
                height_ = height;
            }
        }
        if (width_ != 0) break;
    }
    if (width_ == 0) throw std::runtime_error("the pictures do not fit on one sheet: move some to another folder");
    // The places are still those of the last width that was tried, so they are set again for the
    // chosen one.
    arrange(width_);
}

size_t Sheet::original(size_t index) const {
    const auto& picture = pictures_[index];
    size_t other = index;
    // Goes back to the first picture of the same content height; the sorting has put them all side
    // by side.
    while (other > 0 && pictures_[other - 1].content().height == picture.content().height)
        --other;
    // Needs no bound: it stops at the picture itself at the latest. The result is never above
    // index, so arrange has already placed it.
    while (!pictures_[other].looksLike(picture))
        ++other;
    return other;
}

int Sheet::arrange(int width) {
    Place next{onPixel(kGap), onPixel(kGap)};
    int rowHeight = 0;
    for (size_t index = 0; index < pictures_.size(); ++index) {
        if (originals_[index] != index) {
            places_[index] = places_[originals_[index]];
            continue;
        }
        const auto& content = pictures_[index].content();
        // Too wide even for a row of its own. The result is above every limit that the constructor
        // compares with, so this width is dropped.
        if (content.width + 2 * kGap > width) return kLargestSide + 1;
        if (next.x + content.width + kGap > width)
            next = {onPixel(kGap), onPixel(next.y + std::exchange(rowHeight, 0) + kGap)};
        places_[index] = next;
        next.x = onPixel(next.x + content.width + kGap);
        rowHeight = std::max(rowHeight, content.height);
    }
    return onPixel(next.y + rowHeight + kGap);
}

void Sheet::write(const fs::path& folder, const std::string& name) const {
    // Rounds up, so that a pixel that is only partly covered is kept.
    const auto pixels = [this](int units) { return int(std::ceil(units * density_)); };
    std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> texture(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, pixels(width_), pixels(height_)), cairo_surface_destroy);
    std::unique_ptr<cairo_t, decltype(&cairo_destroy)> canvas(cairo_create(texture.get()), cairo_destroy);
    for (size_t index = 0; index < pictures_.size(); ++index) {
        const auto& content = pictures_[index].content();
        const auto& place = places_[index];
        // Shifts the picture so that its content, not its transparent border, lands on the place:
        // place 4 and content 2 at density 1.5 give 6 - 3 = 3. Whole pixels keep the copy sharp.
        cairo_set_source_surface(canvas.get(), pictures_[index].surface(), pixels(place.x) - pixels(content.x),
                                 pixels(place.y) - pixels(content.y));
        cairo_rectangle(canvas.get(), pixels(place.x), pixels(place.y), pixels(content.width), pixels(content.height));
        cairo_fill(canvas.get());
    }
    cairo_surface_flush(texture.get());
    writePicture(folder / (name + ".png"), texture.get());
    writeFile(folder / (name + ".plist"), propertyList(name + ".png"));
}

std::string Sheet::propertyList(const std::string& textureName) const {
    std::ostringstream out;
    const auto text = [&](const char* key, const std::string& value) {
        out << "<key>" << key << "</key><string>" << value << "</string>\n";
    };
    out << R"(<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple Computer//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
<key>frames</key>
<dict>
)";
    for (size_t index = 0; index < pictures_.size(); ++index) {
        const auto& picture = pictures_[index];
        const auto& content = picture.content();
        // From the centre of the picture to that of its content. A width of 20 with content at 2,
        // 10 wide, gives 2 + (10 - 20) / 2 = -3. The division leaves no rest, as findContent makes
        // the difference even.
        const int offsetX = content.x + (content.width - picture.width()) / 2;
        // Counts upwards, while content.y counts down from the top: the same numbers give 5 - 2 =
        // 3.
        const int offsetY = (picture.height() - content.height) / 2 - content.y;
        out << "<key>" << picture.name() << "</key>\n<dict>\n";
        text("frame", box(places_[index].x, places_[index].y, content));
        text("offset", pair(offsetX, offsetY));
        out << "<key>rotated</key><false/>\n";
        text("sourceColorRect", box(content.x, content.y, content));
        text("sourceSize", pair(picture.width(), picture.height()));
        out << "</dict>\n";
    }
    out << "</dict>\n<key>metadata</key>\n<dict>\n";
    if (density_ != 1) out << "<key>density</key><real>" << density_ << "</real>\n";
    out << "<key>format</key><integer>2</integer>\n";
    text("realTextureFileName", textureName);
    // In units like the frames; the texture itself has density times as many pixels.
    text("size", pair(width_, height_));
    text("textureFileName", textureName);
    out << "</dict>\n</dict>\n</plist>\n";
    return out.str();
}

void Sheet::writeList(const fs::path& file) const {
    std::vector<std::string> lines;
    for (const auto& picture : pictures_) {
        auto line = picture.name() + "  " + std::to_string(picture.width()) + " x " + std::to_string(picture.height());
        if (picture.stretches()) line += "  stretches";
        lines.push_back(line + "\n");
    }
    // Sorts by name instead of height, so that a redrawn picture does not move in the list.
    std::sort(lines.begin(), lines.end());
    std::string text;
    for (const auto& line : lines)
        text += line;
    writeFile(file, text);
}

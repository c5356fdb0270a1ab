/*
 * Copies each picture into the current row of the last page, starts a new row when the width runs
 * out and a new page when the height does; earlier pages are not filled further.
 */
#include "engine/draw/GlyphPages.h"

namespace engine {

GlyphPages::Spot GlyphPages::add(const Image& picture) {
    // Neighbours must not shine in when a glyph is drawn between pixels.
    constexpr int Gap = 1;
    // The gap counts on both sides, so 1022 pixels is the longest side that fits.
    const int width = picture.width + 2 * Gap;
    const int height = picture.height + 2 * Gap;
    if (width > PageSize || height > PageSize) return {};

    if (pages_.empty()) open();
    if (pages_.back().x + width > PageSize) {
        pages_.back().y += pages_.back().rowHeight;
        pages_.back().x = pages_.back().rowHeight = 0;
    }
    if (pages_.back().y + height > PageSize) open();

    // Taken only now, since open() may move the pages in memory.
    Page& page = pages_.back();
    const Spot spot{page.texture, page.x + Gap, page.y + Gap};
    page.texture->update(spot.x, spot.y, picture);
    page.x += width;
    page.rowHeight = std::max(page.rowHeight, height);
    return spot;
}

void GlyphPages::open() {
    const Image blank{PageSize, PageSize, std::vector<std::uint8_t>(std::size_t(PageSize) * PageSize * 4)};
    pages_.push_back({Texture::create(blank)});
}

} // namespace engine

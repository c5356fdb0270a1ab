#include "engine/draw/GlyphPages.h"

namespace engine {

GlyphPages::Spot GlyphPages::add(const Image& picture) {
    // Neighbours must not shine in when a glyph is drawn between pixels.
    constexpr int gap = 1;
    const int width = picture.width + 2 * gap;
    const int height = picture.height + 2 * gap;
    if (width > pageSize || height > pageSize) return {};

    if (pages_.empty()) open();
    if (pages_.back().x + width > pageSize) {
        pages_.back().y += pages_.back().rowHeight;
        pages_.back().x = pages_.back().rowHeight = 0;
    }
    if (pages_.back().y + height > pageSize) open();

    Page& page = pages_.back();
    const Spot spot{page.texture, page.x + gap, page.y + gap};
    page.texture->update(spot.x, spot.y, picture);
    page.x += width;
    page.rowHeight = std::max(page.rowHeight, height);
    return spot;
}

void GlyphPages::open() {
    const Image blank{pageSize, pageSize, std::vector<std::uint8_t>(std::size_t(pageSize) * pageSize * 4)};
    pages_.push_back({Texture::create(blank)});
}

} // namespace engine

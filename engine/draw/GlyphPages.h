// Packs small pictures onto shared textures, row by row, and opens a new page when the last one is full.
#pragma once

#include "engine/draw/Texture.h"

#include <vector>

namespace engine {

class GlyphPages {
public:
    static constexpr int PageSize = 1024;

    struct Spot {
        Texture* page = nullptr; // null when the picture is larger than a page
        int x = 0;
        int y = 0;
    };
    Spot add(const Image& picture);
    void clear() { pages_.clear(); }
    std::size_t count() const { return pages_.size(); }

private:
    struct Page {
        Ref<Texture> texture;
        int x = 0; // where the current row goes on
        int y = 0;
        int rowHeight = 0;
    };
    void open();
    std::vector<Page> pages_;
};

} // namespace engine

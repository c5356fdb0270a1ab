// Where the glyphs of a label come from: a font that is rasterised at any size, or a picture with all of them on it.
//
// Measures are in design units and the same on every screen; only the pixels behind them differ.
#pragma once

#include "engine/draw/Texture.h"

#include <memory>
#include <string>

namespace engine {

class Typeface {
public:
    // A glyph's picture. `area` counts from the pen, which moves along the lower edge of the line.
    struct Glyph {
        Texture* page = nullptr; // null: nothing to draw
        Rect area;
        Rect place; // on the page, 0 to 1, from its upper left corner
        bool hasOwnColors = false;
    };

    virtual ~Typeface() = default;
    virtual float lineHeight(float size) const = 0;
    virtual float advance(char32_t character, float size) = 0;
    // How far a character moves towards the one before it, for the few fonts that say so.
    virtual float kerning(char32_t before, char32_t character, float size) { return 0; }
    // `scale` is in pixels a design unit; `outline` in design units.
    virtual Glyph glyph(char32_t character, float size, float scale, float outline) = 0;
};

} // namespace engine

// A font whose glyphs stand ready on a picture: described by a ".fnt" text file, or in cells of one size that follow
// the order of the character table.
#pragma once

#include "engine/draw/Typeface.h"

#include <unordered_map>
#include <vector>

namespace engine {

class BitmapFont : public Typeface {
public:
    // Null, with a log line, when the file or its picture cannot be read.
    static std::shared_ptr<BitmapFont> load(const std::string& file);
    static std::shared_ptr<BitmapFont> cells(const std::string& picture, int width, int height, char32_t first);

    // The size at which the glyphs are shown as they are.
    float naturalSize() const { return naturalSize_; }

    float lineHeight(float size) const override { return lineHeight_ * size / naturalSize_; }
    float advance(char32_t character, float size) override;
    float kerning(char32_t before, char32_t character, float size) override;
    Glyph glyph(char32_t character, float size, float scale, float outline) override;

private:
    struct Character {
        Rect rect;   // on the page, in pixels from its upper left corner
        Vec2 offset; // of the picture from the pen at the top of the line, downwards
        float advance = 0;
        std::size_t page = 0;
    };
    void readLine(const std::string& line, const std::string& folder);

    float naturalSize_ = 1;
    float lineHeight_ = 0;
    std::vector<Ref<Texture>> pages_;
    std::unordered_map<char32_t, Character> characters_;
    std::unordered_map<std::uint64_t, float> kernings_;
};

} // namespace engine

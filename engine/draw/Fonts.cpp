/*
 * Finds font files through fontconfig, renders their glyphs with FreeType and keeps the pictures
 * in pages that all typefaces share. A typeface remembers which face draws a character and how
 * wide it is, and for each pixel size and outline where the picture lies. It asks its own face
 * first, then the emoji font, then other installed fonts. When endFrame() finds too many pages it
 * clears them and raises the generation number, by which each typeface notices at its next glyph()
 * that its remembered places are void.
 */
#include "engine/draw/Fonts.h"

#include "engine/core/Log.h"
#include "engine/draw/GlyphPages.h"
#include "engine/store/Files.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include <algorithm>
#include <cmath>
#include <map>
#include <unordered_map>

namespace engine {

namespace {

// The line of every font is the Chinese em square with a little air, so that a text does not move when a character of
// another font comes in. Capitals and Chinese characters stand in its middle.
constexpr float LineHeightInEm = 1.2f;
constexpr float BaselineInEm = 0.22f;
// 0.6 - 0.22 = 0.38 em; colored() centres emoji at this height.
constexpr float MiddleInEm = LineHeightInEm / 2 - BaselineInEm; // above the baseline
// Larger glyphs are stretched: they would fill a page.
constexpr float LargestPixelSize = 320;

FT_Library library() {
    static const FT_Library library = [] {
        FT_Library opened = nullptr;
        if (FT_Init_FreeType(&opened) != 0) log("the font library does not start");
        return opened;
    }();
    return library;
}

// One font file, or one of the fonts in it.
class Face {
public:
    // FreeType goes on reading from this memory while the face is open, so the face takes the
    // bytes over before it opens them.
    static std::shared_ptr<Face> open(std::vector<std::uint8_t> bytes) {
        auto face = std::make_shared<Face>();
        face->bytes_ = std::move(bytes);
        FT_New_Memory_Face(library(), face->bytes_.data(), FT_Long(face->bytes_.size()), 0, &face->face_);
        return face->face_ ? face : nullptr;
    }
    static std::shared_ptr<Face> open(const std::string& path, int index) {
        auto face = std::make_shared<Face>();
        FT_New_Face(library(), path.c_str(), index, &face->face_);
        return face->face_ ? face : nullptr;
    }
    Face() = default;
    Face(const Face&) = delete;
    ~Face() {
        // This runs before the members go, so the face is closed while its bytes still exist. A
        // copy would close the same handle twice, hence the deleted constructor.
        if (face_) FT_Done_Face(face_);
    }

    // 0 when the font lacks the character; that index draws the font's own box for missing ones.
    unsigned index(char32_t character) const { return FT_Get_Char_Index(face_, character); }

    // In em.
    float advance(unsigned index) const {
        // Emoji fill the square of a Chinese character, though their fonts count them wider.
        if (FT_HAS_COLOR(face_)) return 1;
        if (!FT_IS_SCALABLE(face_)) return face_->num_fixed_sizes ? strikeAdvance() : 0;
        // Unscaled loading gives font units, so the result does not depend on the size that the
        // last rasterize() left in the face: 500 of 1000 units are 0.5 em.
        if (FT_Load_Glyph(face_, index, FT_LOAD_NO_SCALE) != 0 || face_->units_per_EM == 0) return 0;
        return float(face_->glyph->metrics.horiAdvance) / float(face_->units_per_EM);
    }

    struct Raster {
        Image image;
        float left = 0; // of the pen, in pixels
        float top = 0;  // above the baseline
        bool hasOwnColors = false;
    };
    Raster rasterize(unsigned index, float pixels, float outline) const;

private:
    float strikeAdvance() const {
        // The width is in whole pixels but y_ppem in 64ths: width 10 at 20 pixels an em gives 10 *
        // 64 / 1280 = 0.5.
        const FT_Bitmap_Size& strike = face_->available_sizes[0];
        return strike.y_ppem ? float(strike.width) * 64 / float(strike.y_ppem) : 1;
    }
    Raster colored(unsigned index, float pixels) const;

    std::vector<std::uint8_t> bytes_;
    FT_Face face_ = nullptr;
};

Image whiteWithAlpha(const FT_Bitmap& bitmap) {
    Image image{int(bitmap.width), int(bitmap.rows), {}};
    // All bytes start at 255 and only the alpha is written below, so the glyph is white and can
    // take any text colour.
    image.pixels.resize(std::size_t(image.width) * std::size_t(image.height) * 4, 255);
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) {
            // Rows lie `pitch` bytes apart, which can be more than the width.
            const unsigned char* row = bitmap.buffer + std::ptrdiff_t(y) * bitmap.pitch;
            const bool bits = bitmap.pixel_mode == FT_PIXEL_MODE_MONO;
            // One-bit pictures hold eight pixels a byte, the leftmost in the highest bit: x = 10
            // is byte 1, shifted right by 5.
            const std::uint8_t alpha = bits ? (row[x / 8] >> (7 - x % 8) & 1) * 255 : row[x];
            image.pixels[(std::size_t(y) * std::size_t(image.width) + std::size_t(x)) * 4 + 3] = alpha;
        }
    return image;
}

// Averages what falls into each pixel: pictures of emoji come in one large size.
Image shrunk(const FT_Bitmap& bitmap, int width, int height) {
    Image image{width, height, std::vector<std::uint8_t>(std::size_t(width) * std::size_t(height) * 4)};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            unsigned sum[4] = {};
            // From 136 rows to 32, row 1 averages the source rows 4 to 7. The + 1 takes in at
            // least one row when the picture is enlarged, which also keeps `count` above 0.
            const int bottom = std::max((y + 1) * int(bitmap.rows) / height, y * int(bitmap.rows) / height + 1);
            const int right = std::max((x + 1) * int(bitmap.width) / width, x * int(bitmap.width) / width + 1);
            int count = 0;
            for (int row = y * int(bitmap.rows) / height; row < bottom; ++row)
                for (int column = x * int(bitmap.width) / width; column < right; ++column, ++count)
                    for (int channel = 0; channel < 4; ++channel)
                        sum[channel] += bitmap.buffer[std::ptrdiff_t(row) * bitmap.pitch + column * 4 + channel];
            std::uint8_t* pixel = &image.pixels[(std::size_t(y) * std::size_t(width) + std::size_t(x)) * 4];
            const unsigned alpha = sum[3];
            // FreeType delivers blue first and colours already multiplied by alpha. Dividing by
            // the summed alpha undoes that: red 128 at alpha 128 becomes 255. Where all is
            // transparent the colour stays 0 and nothing is divided.
            for (int channel = 0; channel < 3 && alpha; ++channel)
                pixel[channel] = std::uint8_t(std::min(255u, sum[2 - channel] * 255u / alpha));
            pixel[3] = std::uint8_t(alpha / unsigned(count));
        }
    return image;
}

Face::Raster Face::colored(unsigned index, float pixels) const {
    // Fonts of fixed pictures cannot be set to a size, so their first one is taken and shrunk
    // below.
    if (!FT_IS_SCALABLE(face_)) FT_Select_Size(face_, 0);
    if (FT_Load_Glyph(face_, index, FT_LOAD_COLOR | FT_LOAD_RENDER) != 0) return {};
    const FT_GlyphSlot slot = face_->glyph;
    // A glyph without a colour picture is passed on as a plain white mask, unshrunk and open to
    // the text colour; an empty one yields an empty image.
    if (slot->bitmap.pixel_mode != FT_PIXEL_MODE_BGRA || slot->bitmap.rows == 0)
        return {whiteWithAlpha(slot->bitmap), float(slot->bitmap_left), float(slot->bitmap_top)};
    // The advance is in 64ths of a pixel. The picture is scaled until it advances by one em, as
    // advance() promises: 136 pixels wide at 34 wanted gives 0.25.
    const float scale = slot->advance.x > 0 ? pixels * 64 / float(slot->advance.x) : 1;
    const FT_Size_Metrics& line = face_->size->metrics;
    // The descender is negative, so this is the height of the line's middle above the baseline, in
    // unscaled pixels.
    const float middle = float(line.ascender + line.descender) / 2 / 64;
    const int width = std::max(1, int(std::lround(float(slot->bitmap.width) * scale)));
    const int height = std::max(1, int(std::lround(float(slot->bitmap.rows) * scale)));
    return {shrunk(slot->bitmap, width, height), std::round(float(slot->bitmap_left) * scale),
            std::round((float(slot->bitmap_top) - middle) * scale + MiddleInEm * pixels), true};
}

Face::Raster Face::rasterize(unsigned index, float pixels, float outline) const {
    // Typefaces share faces, and a face keeps one size at a time, so it is set before each glyph.
    // At 72 dots an inch a point is a pixel.
    if (FT_IS_SCALABLE(face_)) FT_Set_Char_Size(face_, 0, FT_F26Dot6(std::lround(pixels * 64)), 72, 72);
    // Colour pictures and fixed ones have no outline; an empty raster stands for it.
    if (FT_HAS_COLOR(face_) || !FT_IS_SCALABLE(face_)) return outline > 0 ? Raster{} : colored(index, pixels);
    if (FT_Load_Glyph(face_, index, FT_LOAD_TARGET_LIGHT) != 0) return {};

    FT_Glyph glyph = nullptr;
    // This takes a copy out of the face's slot, which must be released at the end on every path.
    if (FT_Get_Glyph(face_->glyph, &glyph) != 0) return {};
    if (outline > 0) {
        FT_Stroker stroker = nullptr;
        FT_Stroker_New(library(), &stroker);
        FT_Stroker_Set(stroker, FT_Fixed(outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        // The outer border alone, filled, is the whole glyph grown by the outline on every side.
        // The old glyph is freed and replaced.
        FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
        FT_Stroker_Done(stroker);
    }
    Raster raster;
    // On success the pointer now holds a bitmap glyph, and only then is the cast right. On failure
    // it still holds the outline, and the release below fits both.
    if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
        const FT_BitmapGlyph drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
        raster = {whiteWithAlpha(drawn->bitmap), float(drawn->left), float(drawn->top)};
    }
    FT_Done_Glyph(glyph);
    return raster;
}

// Finds an installed font. `character` is one that it must have, or 0.
std::shared_ptr<Face> findInstalled(const std::string& family, bool bold, char32_t character) {
    FcPattern* wanted = FcPatternCreate();
    const auto addFamily = [wanted](const char* name) {
        FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(name));
    };
    // Families added earlier are preferred, so the wanted one goes before the Chinese ones and the
    // generic name.
    if (!family.empty()) addFamily(family.c_str());
    // The Japanese face of the same family draws many Chinese characters differently.
    for (const char* name : {"Noto Sans CJK SC", "Noto Sans SC", "Source Han Sans SC", "WenQuanYi Micro Hei"})
        addFamily(name);
    addFamily("sans-serif");
    FcPatternAddString(wanted, FC_LANG, reinterpret_cast<const FcChar8*>("zh-cn"));
    FcPatternAddInteger(wanted, FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_MEDIUM);
    if (character) {
        FcCharSet* characters = FcCharSetCreate();
        FcCharSetAddChar(characters, character);
        // The pattern keeps its own hold on the set, so ours is given back at once.
        FcPatternAddCharSet(wanted, FC_CHARSET, characters);
        FcCharSetDestroy(characters);
    }
    // Fontconfig needs both substitutions before a match; they bring in the machine's rules and
    // fill what is left open.
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result = FcResultNoMatch;
    FcPattern* found = FcFontMatch(nullptr, wanted, &result);
    FcPatternDestroy(wanted);

    std::shared_ptr<Face> face;
    FcChar8* path = nullptr;
    int index = 0;
    if (found && FcPatternGetString(found, FC_FILE, 0, &path) == FcResultMatch) {
        FcPatternGetInteger(found, FC_INDEX, 0, &index);
        // The path belongs to `found`, so the face is opened before that is destroyed. The index
        // picks one font of a collection.
        face = Face::open(reinterpret_cast<const char*>(path), index);
    }
    if (found) FcPatternDestroy(found);
    return face;
}

bool isInstalled(const std::string& family) {
    if (family.empty()) return false;
    FcPattern* wanted = FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, family.c_str(), nullptr);
    FcObjectSet* asked = FcObjectSetBuild(FC_FILE, nullptr);
    // Listing yields only fonts that really have the family, whereas a match offers the nearest
    // one for any name.
    FcFontSet* found = FcFontList(nullptr, wanted, asked);
    const bool installed = found && found->nfont > 0;
    if (found) FcFontSetDestroy(found);
    FcObjectSetDestroy(asked);
    FcPatternDestroy(wanted);
    return installed;
}

// Whether any installed font claims the character. Most of what strangers send to try a font is in none, and asking for
// the best font takes milliseconds each time.
bool isInAnyFont(char32_t character) {
    static const FcCharSet* const all = [] {
        FcCharSet* all = FcCharSetCreate();
        const FcFontSet* fonts = FcConfigGetFonts(nullptr, FcSetSystem);
        for (int i = 0; fonts && i < fonts->nfont; ++i) {
            FcCharSet* characters = nullptr;
            if (FcPatternGetCharSet(fonts->fonts[i], FC_CHARSET, 0, &characters) == FcResultMatch)
                FcCharSetMerge(all, characters, nullptr);
        }
        return all;
    }();
    return FcCharSetHasChar(all, character);
}

// Marks that change how their neighbour looks and take no room of their own.
bool isInvisible(char32_t character) {
    static constexpr std::pair<char32_t, char32_t> ranges[] = {
        {0, 0x1f},        {0x200b, 0x200f},   {0x20e3, 0x20e3},   {0xfe00, 0xfe0f},
        {0xfeff, 0xfeff}, {0x1f3fb, 0x1f3ff}, {0xe0020, 0xe007f},
    };
    // Both ends of a range count. find() gives these characters no face and no advance, so they
    // neither draw nor move the pen.
    return std::any_of(std::begin(ranges), std::end(ranges), [character](const auto& range) {
        return character >= range.first && character <= range.second;
    });
}

GlyphPages& pages() {
    static GlyphPages& pages = *new GlyphPages;
    return pages;
}
// Goes up whenever the pages are cleared; places remembered under another number must not be used.
int generation = 1;

class Font : public Typeface {
public:
    explicit Font(std::shared_ptr<Face> face)
        : face_(std::move(face)) {}

    float lineHeight(float size) const override { return size * LineHeightInEm; }
    float advance(char32_t character, float size) override { return find(character).advance * size; }
    Glyph glyph(char32_t character, float size, float scale, float outline) override;

private:
    // The pointer is not owned: it leads to the typeface's own face or to one that substitute()
    // keeps for good.
    struct Character {
        Face* face = nullptr;
        unsigned index = 0;
        float advance = 0;
    };
    // Sizes are whole 64ths, so that equal ones compare as equal, which is not certain of computed
    // floats.
    struct Key {
        char32_t character;
        int size;    // 64th of a pixel
        int outline; // likewise
        auto operator<=>(const Key&) const = default;
    };

    const Character& find(char32_t character);

    std::shared_ptr<Face> face_;
    std::unordered_map<char32_t, Character> characters_;
    std::map<Key, Glyph> pictures_; // areas in pixels, from the baseline
    int generation_ = 0;
};

// The fonts that step in for others, each opened once.
Face* substitute(char32_t character) {
    // Some other fonts have a part of the emoji in black and white. The emoji font has digits as well, which are no
    // text.
    static const std::shared_ptr<Face> emoji = findInstalled("emoji", false, U'😀');
    if (emoji && character >= 0x2000 && emoji->index(character)) return emoji.get();
    static std::vector<std::shared_ptr<Face>> substitutes;
    // Fonts already opened are asked first, which spares the slow search.
    for (const std::shared_ptr<Face>& face : substitutes)
        if (face->index(character)) return face.get();
    if (!isInAnyFont(character)) return nullptr;
    std::shared_ptr<Face> face = findInstalled({}, false, character);
    // The match is only the nearest font and may still lack the character.
    if (!face || !face->index(character)) return nullptr;
    substitutes.push_back(face);
    return face.get();
}

const Font::Character& Font::find(char32_t character) {
    const auto known = characters_.find(character);
    if (known != characters_.end()) return known->second;
    Character found;
    if (!isInvisible(character)) {
        found.face = face_.get();
        found.index = face_ ? face_->index(character) : 0;
        // If no substitute has it either, the own face stays with index 0 and draws its box; with
        // no face at all the advance is 0.
        if (!found.index)
            if (Face* other = substitute(character)) {
                found.face = other;
                found.index = other->index(character);
            }
        if (found.face) found.advance = found.face->advance(found.index);
    }
    // Failures are remembered too, so a missing character is searched for once in each typeface.
    // References into the map outlast later insertions.
    return characters_[character] = found;
}

Typeface::Glyph Font::glyph(char32_t character, float size, float scale, float outline) {
    if (size <= 0 || scale <= 0) return {};
    // This must come before the lookup, or a place in a cleared page would be returned.
    if (generation_ != generation) pictures_.clear();
    generation_ = generation;

    // Quarters of a pixel are close enough, and keep the number of pictures small.
    const float pixels = std::min(std::max(std::round(size * scale * 4) / 4, 1.f), LargestPixelSize);
    // Converts picture pixels back to the caller's units. Size 20 at scale 1.5 is drawn with 30
    // pixels and shrunk by 2/3; size 400 at scale 1 is drawn with 320 and stretched by 1.25.
    const float unit = size / pixels;
    const Key key{character, int(pixels * 64), int(outline / unit * 64)};
    auto picture = pictures_.find(key);
    if (picture == pictures_.end()) {
        Glyph made;
        const Character& found = find(character);
        const Face::Raster raster =
            found.face ? found.face->rasterize(found.index, pixels, outline / unit) : Face::Raster{};
        if (!raster.image.empty()) {
            const GlyphPages::Spot spot = pages().add(raster.image);
            const float width = float(raster.image.width);
            const float height = float(raster.image.height);
            const float side = GlyphPages::PageSize;
            // Heights count upwards from the baseline: a picture with top 20 and height 25 begins
            // at -5. The second rectangle is in shares of the page.
            made = {spot.page,
                    {raster.left, raster.top - height, width, height},
                    {float(spot.x) / side, float(spot.y) / side, width / side, height / side},
                    raster.hasOwnColors};
        }
        // Blanks and failures are stored as empty glyphs, so they are not rasterised again.
        picture = pictures_.emplace(key, made).first;
    }
    // A copy, since the stored one must stay in pixels: size 20 at scale 1 and size 10 at scale 2
    // share it.
    Glyph glyph = picture->second;
    // Whole pixels keep the picture on its pixel grid: 6.6 at 30 pixels becomes 7.
    const float baseline = std::round(BaselineInEm * pixels);
    glyph.area = {glyph.area.x * unit, (glyph.area.y + baseline) * unit, glyph.area.width * unit,
                  glyph.area.height * unit};
    return glyph;
}

} // namespace

// 48 MB, some thousands of characters.
constexpr std::size_t UsualPages = 12;

struct Fonts::State {
    std::map<std::string, std::shared_ptr<Typeface>> named;
    std::map<std::string, std::shared_ptr<Typeface>> files;
    std::size_t mostPages = UsualPages;
    bool isAnew = false; // the pages hold what the last frame showed and nothing else
};

Fonts& fonts() {
    static Fonts& fonts = *new Fonts;
    return fonts;
}

Fonts::Fonts()
    : state_(std::make_unique<State>()) {}
Fonts::~Fonts() = default;

std::shared_ptr<Typeface> Fonts::named(const std::string& name) {
    // The entry is made empty at once. The reference stays valid while the call for the shared
    // name below adds another entry to the map.
    std::shared_ptr<Typeface>& font = state_->named[name];
    if (font) return font;
    const bool bold = name.ends_with("bold") || name.ends_with("Bold");
    // Names that the machine does not have share one font, and with it the pictures of its glyphs.
    const std::string known = isInstalled(name) ? name : bold ? "bold" : "";
    // This goes one level deep: "" and "bold" lead to themselves. An absent family ending in
    // "Bold" gets the typeface of "bold".
    if (known != name) return font = named(known);
    // "bold" is no family here, only a weight for the default fonts.
    std::shared_ptr<Face> face = findInstalled(name == "bold" ? "" : name, bold, 0);
    if (!face) log("there is no font on this machine: texts stay empty");
    return font = std::make_shared<Font>(face);
}

std::shared_ptr<Typeface> Fonts::fromFile(const std::string& file) {
    const auto known = state_->files.find(file);
    if (known != state_->files.end()) return known->second;
    std::vector<std::uint8_t> bytes = files().readBytes(file);
    const std::shared_ptr<Face> face = bytes.empty() ? nullptr : Face::open(std::move(bytes));
    // Failures are not remembered, so the next call reads the file again.
    if (!face) {
        log("cannot read the font %s", file.c_str());
        return nullptr;
    }
    return state_->files[file] = std::make_shared<Font>(face);
}

int Fonts::glyphGeneration() const { return generation; }

void Fonts::forgetGlyphs() {
    // Pages and number must change together, or typefaces and labels would keep places that now
    // hold other glyphs.
    pages().clear();
    ++generation;
    state_->isAnew = true;
}

void Fonts::endFrame() {
    // Say 13 pages exceed the usual 12 and are forgotten. If the next frame fills 9 anew, the
    // limit becomes 18; if it fills 5, it is 12 again. Twice the count is always above the count,
    // so that frame does not set off another clearing.
    const std::size_t count = pages().count();
    // A screen that needs more than the usual gets it, or its glyphs would be made anew in every frame.
    if (std::exchange(state_->isAnew, false)) state_->mostPages = std::max(UsualPages, count * 2);
    if (count > state_->mostPages) forgetGlyphs();
}

} // namespace engine

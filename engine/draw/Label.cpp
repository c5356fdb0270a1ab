/*
 * Lays text out into lines and draws it as textured quads. A change of text, font or box leads to
 * layOut(), which measures the characters, breaks the lines and sets the node's size; it also sets
 * scale to 0, which marks the quads as outdated. draw() makes them again when needed, in the
 * label's own space, then moves them by the world transform and hands them to the renderer in runs
 * of one page and part. Colour and opacity are read at each draw, so they need no new quads.
 */
#include "engine/draw/Label.h"

#include "engine/draw/BitmapFont.h"
#include "engine/draw/Fonts.h"
#include "engine/draw/TextLayout.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace engine {

namespace {

// What is drawn of each glyph, from the bottom up.
enum class Part { Outline, Text, Picture };

struct GlyphQuad {
    Texture* page;
    Part part;
    Rect area; // in the label's space
    Rect place;
};

// A running line moves by a step every few frames. It glides all the same, and does not come to rest between them.
constexpr int FramesToRest = 4;

} // namespace

struct Label::State {
    std::string text;
    std::u32string characters;
    std::string fontName;
    std::shared_ptr<Typeface> face;
    float fontSize = 24;
    // Only a font of the machine is wrapped into the size that a layout gives the label.
    bool fillsContentSize = false;

    HorizontalAlign horizontal = HorizontalAlign::Left;
    VerticalAlign vertical = VerticalAlign::Top;
    // A side of 0 or less follows the text; maxLineWidth counts only while the width does.
    Size box;
    float maxLineWidth = 0;
    bool breaksOnlyAtBlanks = false;
    float lineHeight = 0;
    Color4 outlineColor;
    int outline = 0;

    // One for each character, with the kerning to the next one already in it.
    std::vector<float> advances;
    std::vector<TextLine> lines;

    // The glyphs, ready to be moved to where the label stands. They are made for one number of pixels a unit.
    std::vector<GlyphQuad> quads;
    // Pixels a unit that the quads were made for; 0 when they must be made again.
    float scale = 0;
    int generation = 0;
    std::optional<Affine> lastWorld;
    // Starts at rest, so that an upright label stands on whole pixels from its first frame.
    int framesInPlace = FramesToRest;

    float lineStep() const { return lineHeight > 0 ? lineHeight : face->lineHeight(fontSize); }
    Vec2 lineStart(std::size_t line, Size content) const;
    void measure();
    void makeQuads(Size content, float wantedScale);
    Color4 color(Part part, Color3 text, int opacity) const;
};

Vec2 Label::State::lineStart(std::size_t line, Size content) const {
    const float height = lineStep() * float(lines.size());
    const float share[] = {0, 0.5f, 1};
    const float spare = content.width - (line < lines.size() ? lines[line].width : 0);
    const float top = content.height - (content.height - height) * share[int(vertical)];
    return {spare * share[int(horizontal)], top - lineStep() * float(line + 1)};
}

void Label::State::measure() {
    advances.resize(characters.size());
    for (std::size_t i = 0; i < characters.size(); ++i) {
        advances[i] = face->advance(characters[i], fontSize);
        // Added to the character before, so that line breaking, drawing and caret use the same
        // widths: 10 with a kerning of -1 counts as 9.
        if (i > 0) advances[i - 1] += face->kerning(characters[i - 1], characters[i], fontSize);
    }
    lines = breakLines(characters, advances, box.width > 0 ? box.width : maxLineWidth, breaksOnlyAtBlanks);
    scale = 0;
}

void Label::State::makeQuads(Size content, float wantedScale) {
    scale = wantedScale;
    // Noted before any glyph is asked for: if making one changes the generation, the next draw()
    // finds the quads outdated and makes them again.
    generation = fonts().glyphGeneration();
    quads.clear();
    const auto add = [&](char32_t character, Vec2 pen, Part part, float border) {
        const Typeface::Glyph glyph = face->glyph(character, fontSize, scale, border);
        if (!glyph.page) return;
        const Rect area(pen + glyph.area.origin(), glyph.area.size());
        quads.push_back({glyph.page, glyph.hasOwnColors ? Part::Picture : part, area, glyph.place});
    };
    // Rounds in pixels and returns units: 3.3 at a scale of 2 is 6.6, then 7, so 3.5. The scale
    // must be above 0, which draw() checks.
    const auto onPixel = [&](float place) { return std::round(place * scale) / scale; };
    // What a set line height adds is shared above and below: a step of 30 for letters of 20 lifts
    // them by 5.
    const float air = (lineStep() - face->lineHeight(fontSize)) / 2;
    for (std::size_t line = 0; line < lines.size(); ++line) {
        Vec2 pen = lineStart(line, content);
        const float y = onPixel(pen.y + air);
        for (std::size_t i = lines[line].first; i < lines[line].first + lines[line].count; ++i) {
            const Vec2 place(onPixel(pen.x), y);
            if (outline > 0) add(characters[i], place, Part::Outline, float(outline));
            add(characters[i], place, Part::Text, 0);
            // The pen itself stays unrounded, so that rounding errors do not add up along the
            // line.
            pen.x += advances[i];
        }
    }
    // An outline must not cover the letter before it.
    std::stable_sort(quads.begin(), quads.end(), [](const GlyphQuad& a, const GlyphQuad& b) {
        // Within a part the glyphs of one page come together, which keeps the runs in draw() long.
        return a.part != b.part ? a.part < b.part : a.page < b.page;
    });
}

Color4 Label::State::color(Part part, Color3 textColor, int opacity) const {
    const auto faded = [opacity](Color4 color) { return Color4(color.r, color.g, color.b, color.a * opacity / 255); };
    switch (part) {
    case Part::Outline:
        return faded(outlineColor);
    case Part::Text:
        return Color4(textColor, opacity);
    case Part::Picture:
        break;
    }
    // White leaves a picture its own colours; it only fades.
    return {255, 255, 255, opacity};
}

// --- Making

Label::Label()
    : state_(std::make_unique<State>()) {
    setAnchorPoint({0.5f, 0.5f});
    state_->face = fonts().named({});
    state_->fillsContentSize = true;
}
Label::~Label() = default;

Label* Label::create(std::string text, std::string fontName, float fontSize, Size box, HorizontalAlign horizontal,
                     VerticalAlign vertical) {
    Label* label = make<Label>();
    State& state = *label->state_;
    // Looked up before the name is moved away. The members are set directly, not by the setters,
    // to lay out just once.
    state.face = fonts().named(fontName);
    state.fontName = std::move(fontName);
    state.fontSize = fontSize;
    state.box = box;
    state.horizontal = horizontal;
    state.vertical = vertical;
    state.text = std::move(text);
    state.characters = decodeUtf8(state.text);
    label->layOut();
    return label;
}

Label* Label::createWith(std::shared_ptr<Typeface> face, float size, std::string text) {
    if (!face) return nullptr;
    Label* label = make<Label>();
    label->state_->face = std::move(face);
    label->state_->fontSize = size;
    label->state_->fillsContentSize = false;
    label->setText(std::move(text));
    return label;
}

Label* Label::createWithTrueType(const std::string& file, float fontSize, std::string text) {
    return createWith(fonts().fromFile(file), fontSize, std::move(text));
}

Label* Label::createWithBitmapFont(const std::string& file, std::string text) {
    const std::shared_ptr<BitmapFont> font = BitmapFont::load(file);
    // A font that failed to load has no size to ask; createWith() then returns null.
    return createWith(font, font ? font->naturalSize() : 0, std::move(text));
}

Label* Label::createWithCharacterMap(const std::string& file, int cellWidth, int cellHeight, char32_t firstCharacter,
                                     std::string text) {
    const std::shared_ptr<BitmapFont> font = BitmapFont::cells(file, cellWidth, cellHeight, firstCharacter);
    Label* label = createWith(font, font ? font->naturalSize() : 0, std::move(text));
    if (label) label->setAnchorPoint({0, 0});
    return label;
}

// --- Changing

void Label::layOut() {
    state_->measure();
    Size size = state_->box;
    if (size.width <= 0)
        for (const TextLine& line : state_->lines)
            size.width = std::max(size.width, line.width);
    if (size.height <= 0) size.height = state_->lineStep() * float(state_->lines.size());
    // The base class's version, because the label's own could take the measured size for a fixed
    // box, and the size would then stop following the text.
    Node::setContentSize(size);
}

// For members that the lines or the quads depend on; an equal value costs no new layout.
template <class T>
void Label::change(T& member, T value) {
    if (member == value) return;
    member = std::move(value);
    layOut();
}

const std::string& Label::text() const { return state_->text; }
void Label::setText(std::string text) {
    if (state_->text == text) return;
    state_->text = std::move(text);
    state_->characters = decodeUtf8(state_->text);
    layOut();
}

void Label::setFontName(std::string name) {
    state_->face = fonts().named(name);
    state_->fontName = std::move(name);
    // From here on a new content size wraps the text, also in a label made with a font file.
    state_->fillsContentSize = true;
    layOut();
}

float Label::fontSize() const { return state_->fontSize; }
void Label::setFontSize(float size) { change(state_->fontSize, size); }
HorizontalAlign Label::horizontalAlign() const { return state_->horizontal; }
VerticalAlign Label::verticalAlign() const { return state_->vertical; }
void Label::setAlign(HorizontalAlign horizontal, VerticalAlign vertical) {
    change(state_->horizontal, horizontal);
    change(state_->vertical, vertical);
}

Size Label::box() const { return state_->box; }
void Label::setBox(Size box) { change(state_->box, box); }
void Label::setMaxLineWidth(float width) { change(state_->maxLineWidth, width); }
void Label::setBreaksOnlyAtBlanks(bool only) { change(state_->breaksOnlyAtBlanks, only); }
void Label::setLineHeight(float height) { change(state_->lineHeight, height); }

void Label::setOutline(Color4 color, int width) {
    // Read at each draw, so only a new width calls for a layout.
    state_->outlineColor = color;
    change(state_->outline, width);
}

// A side that differs from the measured one becomes the box's: the text wraps and aligns in it from then on. The other
// side goes on following the text.
void Label::setContentSize(Size size) {
    if (!state_->fillsContentSize) {
        // The lines stay, but their place depends on the size, so the quads are made again.
        state_->scale = 0;
        Node::setContentSize(size);
        return;
    }
    Size box = state_->box;
    // With no box, measured 80 by 20 and given 120 by 20, the box becomes 120 wide and its height
    // stays open.
    if (size.width != contentSize().width) box.width = size.width;
    if (size.height != contentSize().height) box.height = size.height;
    setBox(box);
}

// --- Asking

int Label::lineCount() const { return int(state_->lines.size()); }
float Label::lineHeight() const { return state_->lineStep(); }

const std::vector<float>& Label::advances() const { return state_->advances; }

Vec2 Label::caretPosition(std::size_t characterIndex) const {
    const State& state = *state_;
    std::size_t line = 0;
    // A line's first character belongs to that line: with lines from 0 and 6, index 5 is on the
    // first and 6 on the second.
    while (line + 1 < state.lines.size() && state.lines[line + 1].first <= characterIndex)
        ++line;
    // An index past the end gives the place behind the last character.
    Vec2 place = state.lineStart(line, contentSize());
    if (line < state.lines.size())
        for (std::size_t i = state.lines[line].first; i < std::min(characterIndex, state.characters.size()); ++i)
            place.x += state.advances[i];
    return place;
}

// --- Drawing

void Label::draw(Renderer& renderer) {
    State& state = *state_;
    if (state.lines.empty()) return;
    Affine world = worldTransform();
    const bool isNew = !state.lastWorld;
    // A move sets the count back to 0, and four more frames in the same place bring the label to
    // rest.
    if (!isNew) state.framesInPlace = world == *state.lastWorld ? std::min(state.framesInPlace + 1, FramesToRest) : 0;
    const bool still = state.framesInPlace >= FramesToRest;
    state.lastWorld = world;

    // The glyphs are made for the pixels that they cover. While the label grows or shrinks they are stretched, so that
    // not every step of the way needs its own; what appears small is about to grow.
    const float stretch = std::hypot(world.a, world.b);
    // At half size with two pixels a unit, a new label gets glyphs for 2, and for 1 from its
    // second frame if it has not moved.
    const float wanted = renderer.pixelScale() * (still && !isNew ? stretch : std::max(1.f, stretch));
    const bool outdated = state.scale == 0 || state.generation != fonts().glyphGeneration();
    // While the label moves, quads that are not outdated are kept even at another scale.
    if (wanted > 0 && (outdated || (still && state.scale != wanted))) state.makeQuads(contentSize(), wanted);

    // A text that stands still stands on whole pixels; one that moves glides.
    if (still && world.b == 0 && world.c == 0) {
        // Moving the corner is enough, because makeQuads() already put each glyph a whole number
        // of pixels from it.
        const Vec2 corner = renderer.onPixel({world.tx, world.ty});
        world.tx = corner.x;
        world.ty = corner.y;
    }

    for (std::size_t first = 0; first < state.quads.size();) {
        const GlyphQuad& lead = state.quads[first];
        std::size_t end = first + 1;
        while (end < state.quads.size() && state.quads[end].page == lead.page && state.quads[end].part == lead.part)
            ++end;
        const Color4 color = state.color(lead.part, displayedColor(), displayedOpacity());
        // Room for the whole run is asked for at once, and the loop fills four vertices a glyph.
        Vertex* vertex = renderer.quads(lead.page, Blend::Normal, end - first).data();
        for (; first < end; ++first, vertex += 4) {
            const GlyphQuad& quad = state.quads[first];
            const Vec2 corner = world.apply(quad.area.origin());
            // The sides are the columns of the transform times the size, so the glyph turns and
            // slants with the label.
            const Vec2 right(world.a * quad.area.width, world.b * quad.area.width);
            const Vec2 up(world.c * quad.area.height, world.d * quad.area.height);
            const Rect& place = quad.place;
            // The rows of a page run downwards, so the lower corners take maxY().
            vertex[0] = {corner, place.x, place.maxY(), color};
            vertex[1] = {corner + right, place.maxX(), place.maxY(), color};
            vertex[2] = {corner + up, place.x, place.y, color};
            vertex[3] = {corner + right + up, place.maxX(), place.y, color};
        }
    }
}

} // namespace engine

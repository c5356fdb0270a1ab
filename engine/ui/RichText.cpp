/*
 * Turns a list of elements into labels, sprites and underlines placed line by line. characters()
 * flattens the elements into one measured sequence, breakLines cuts it into lines, and formatText
 * groups each line's neighbours of one element into pieces for showPiece. Changes to the elements
 * or the size only clear formatted_; the work is done once, by the next visit or a direct
 * formatText. The pieces are remembered in pieces_, so that the next formatting can remove them.
 */
#include "engine/ui/RichText.h"

#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/TextLayout.h"
#include "engine/ui/Markup.h"

namespace engine {

namespace {

// Stands for a picture among the characters; like a Chinese one it may begin and end a line.
constexpr char32_t Picture = 0x1f5bc;
// The share of a line's height below the letters' feet: letters of different sizes stand on one line.
constexpr float Descent = 0.24f;
constexpr float UnderlineWidth = 1.5f;

RichElement* makeElement(RichElement::Kind kind, int tag, Color3 color, int opacity) {
    auto* element = make<RichElement>();
    element->kind = kind;
    element->tag = tag;
    element->color = color;
    element->opacity = opacity;
    return element;
}

Label* makeLabel(const RichElement& element, const std::string& text) {
    Label* label = Label::create(text, element.fontName, element.fontSize);
    label->setColor(element.color);
    return label;
}

Node* makePicture(const RichElement& element) {
    SpriteFrame* frame = spriteFrames().find(element.text);
    // A frame of the cache wins over a file of the same name.
    Sprite* sprite = frame ? Sprite::create(frame) : Sprite::create(element.text);
    const Size own = sprite->contentSize();
    sprite->setContentSize({element.size.width > 0 ? element.size.width : own.width,
                            element.size.height > 0 ? element.size.height : own.height});
    sprite->setColor(element.color);
    return sprite;
}

} // namespace

// --- Elements

RichElement* RichElement::createText(int tag, Color3 color, int opacity, const std::string& text,
                                     const std::string& fontName, float fontSize) {
    RichElement* element = makeElement(Kind::Text, tag, color, opacity);
    element->text = text;
    element->fontName = fontName;
    element->fontSize = fontSize;
    return element;
}

RichElement* RichElement::createPicture(int tag, Color3 color, int opacity, const std::string& file) {
    RichElement* element = makeElement(Kind::Picture, tag, color, opacity);
    element->text = file;
    return element;
}

RichElement* RichElement::createNewLine(int tag) { return makeElement(Kind::NewLine, tag, {}, 255); }

// --- The widget

RichText::RichText() = default;

RichText* RichText::createWithMarkup(const std::string& markup, const std::string& fontName, float fontSize,
                                     Color3 color) {
    RichText* text = create();
    if (const auto elements = parseMarkup(markup, {fontName, fontSize, color})) {
        for (RichElement* element : *elements)
            text->pushBack(element);
    } else {
        // Markup that does not parse becomes a single text element, tags included.
        text->pushBack(RichElement::createText(0, color, 255, markup, fontName, fontSize));
    }
    // Formatted at once, so that the caller can already read the size.
    text->formatText();
    return text;
}

void RichText::pushBack(RichElement* element) { insert(element, elements_.size()); }

void RichText::insert(RichElement* element, std::size_t index) {
    if (!element) return;
    // An index past the end appends: 9 in a list of three elements becomes 3.
    elements_.insert(elements_.begin() + std::ptrdiff_t(std::min(index, elements_.size())), element);
    requestFormat();
}

void RichText::clear() {
    // The old pieces stay until the next formatting removes them.
    elements_.clear();
    requestFormat();
}

void RichText::setSizeFollowsContent(bool follows) {
    Widget::setSizeFollowsContent(follows);
    requestFormat();
}

void RichText::onSizeChanged() { requestFormat(); }

void RichText::requestFormat() {
    // A change of size that formatText itself causes must not count, or the fresh result would be
    // outdated at once and each drawing would format again.
    if (!formatting_) formatted_ = false;
}

void RichText::visit(Renderer& renderer) {
    if (!formatted_) formatText();
    Widget::visit(renderer);
}

// --- Formatting

struct RichText::Character {
    const RichElement* element;
    char32_t code;
    float width;
    float height;
    Node* picture = nullptr;
};

std::vector<RichText::Character> RichText::characters() const {
    std::vector<Character> all;
    for (const Ref<RichElement>& element : elements_) {
        if (element->kind == RichElement::Kind::NewLine) {
            // Height 0 marks a break of its own, which has no font to take a height from;
            // formatText then uses the line before.
            all.push_back({element, U'\n', 0, 0});
        } else if (element->kind == RichElement::Kind::Text) {
            // This label only measures. The whole text is laid out at once, and its advances are
            // read by the index of the decoded character, not of the byte.
            const Label* label = makeLabel(*element, element->text);
            const std::u32string text = decodeUtf8(element->text);
            for (std::size_t i = 0; i < text.size(); ++i)
                all.push_back({element, text[i], text[i] == U'\n' ? 0 : label->advances()[i], label->lineHeight()});
        } else {
            Node* picture = makePicture(*element);
            const Size size = picture->contentSize();
            // The sprite made for measuring travels along and is the one that showPiece puts on
            // show.
            all.push_back({element, Picture, size.width, size.height, picture});
        }
    }
    return all;
}

void RichText::addPiece(Node* node) {
    addPart(node, -1);
    pieces_.push_back(node);
}

// May happen while the scene is drawn: nothing here calls anybody.
void RichText::formatText() {
    // Set before the work starts: requestFormat does nothing while formatting_ holds, so
    // formatted_ stays true to the end.
    formatted_ = formatting_ = true;
    for (; !pieces_.empty(); pieces_.pop_back())
        removePart(pieces_.back().get());

    // All elements are one text to the line breaker.
    const std::vector<Character> all = characters();
    // Text and widths run parallel to `all`, so a line's first and count are indices into all
    // three.
    std::u32string text;
    std::vector<float> widths;
    for (const Character& character : all) {
        text += character.code;
        widths.push_back(character.width);
    }
    // A width of 0 means no wrapping: only line breaks end a line then.
    const std::vector<TextLine> lines = breakLines(text, widths, sizeFollowsContent() ? 0 : contentSize().width, false);

    Size size;
    std::vector<float> heights;
    for (const TextLine& line : lines) {
        // An empty line is as high as what stands before it.
        float height = line.count == 0 && line.first > 0 ? all[line.first - 1].height : 0;
        // Reached when a NewLine element stands before the empty line, since its height is 0. An
        // empty first line has nothing to go by and stays 0 high.
        if (line.count == 0 && height == 0 && !heights.empty()) height = heights.back();
        for (std::size_t i = line.first; i < line.first + line.count; ++i)
            height = std::max(height, all[i].height);
        heights.push_back(height);
        size = {std::max(size.width, line.width), size.height + height};
    }
    // Has to come before the placing below, which starts from the upper edge of the content size.
    if (sizeFollowsContent()) setContentSize(size);

    // Lines hang from the top, y grows upwards: in a height of 60, lines of 20 and 30 get their
    // lower edges at 40 and 10.
    float bottom = contentSize().height;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        bottom -= heights[i];
        float left = 0;
        const Character* const end = all.data() + lines[i].first + lines[i].count;
        for (const Character* first = all.data() + lines[i].first; first != end;) {
            // A piece is what one element contributes to the line.
            const Character* last = first;
            float width = 0;
            // Elements are compared by address, so two with equal looks still make two pieces.
            for (; last != end && last->element == first->element; ++last)
                width += last->width;
            showPiece(first, last, {left, bottom}, heights[i]);
            left += width;
            first = last;
        }
    }
    formatting_ = false;
}

void RichText::showPiece(const Character* first, const Character* last, Vec2 place, float lineHeight) {
    const RichElement& element = *first->element;
    Node* node = first->picture;
    if (node) {
        // Pictures stand in the middle of the line.
        node->setAnchorPoint({0, 0.5f});
        node->setPosition(place + Vec2(0, lineHeight / 2));
    } else {
        std::u32string text;
        // The characters are joined again into one label, so a piece costs one node however long
        // it is.
        for (const Character* character = first; character != last; ++character)
            text += character->code;
        node = makeLabel(element, encodeUtf8(text));
        node->setAnchorPoint({0, 0});
        node->setPosition(place + Vec2(0, (lineHeight - first->height) * Descent));
    }
    node->setOpacity(element.opacity);
    addPiece(node);
    if (!element.underlined) return;
    ColorLayer* line = ColorLayer::create(Color4(element.color), {node->contentSize().width, UnderlineWidth});
    // For text this is halfway between the lower edge and the letters' feet: 2.4 above the edge at
    // a height of 20.
    line->setPosition(node->position() + Vec2(0, first->height * Descent / 2));
    // The underline is a piece too, so it goes with its text at the next formatting.
    addPiece(line);
}

} // namespace engine

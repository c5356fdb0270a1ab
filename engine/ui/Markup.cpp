/*
 * Reads marked-up text once from front to back and turns it into rich text elements. Plain
 * characters and entities gather in one pending text; each complete tag first turns that text into
 * an element in the style valid so far, and then changes the stack of open tags. The top of the
 * stack is the current style. The first malformed piece ends the parsing, and the caller gets
 * nothing instead of a part.
 */
#include "engine/ui/Markup.h"

#include "engine/core/Log.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/draw/TextLayout.h"
#include "engine/store/Files.h"

#include <charconv>
#include <cmath>
#include <map>

namespace engine {

namespace {

// The text comes from other people: it must not ask for letters as large as the screen.
constexpr float SmallestFont = 8;
constexpr float LargestFont = 96;
constexpr float LargestPicture = 1024;

using Attributes = std::map<std::string, std::string, std::less<>>;

bool isNameCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '-' || c == '_'; }

// Text that does not begin with a number reads as 0, and one such as "12px" as 12. Infinite values
// fall back like a missing attribute.
float numberOf(const Attributes& attributes, std::string_view name, float otherwise) {
    const auto found = attributes.find(name);
    const float number = found == attributes.end() ? otherwise : std::strtof(found->second.c_str(), nullptr);
    return std::isfinite(number) ? number : otherwise; // "nan" reads as a number
}

std::string textOf(const Attributes& attributes, std::string_view name, const std::string& otherwise) {
    const auto found = attributes.find(name);
    return found == attributes.end() ? otherwise : found->second;
}

// Takes exactly "#" and six hexadecimal digits: "#ff8000" gives 255, 128, 0. The narrowing to
// eight bits drops the higher parts.
Color3 colorOf(const Attributes& attributes, Color3 otherwise) {
    const std::string text = textOf(attributes, "color", {});
    unsigned value = 0;
    if (text.size() != 7 || text[0] != '#') return otherwise;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + 7, value, 16);
    // Reading stops at the first character that is no digit, so "#12345g" is caught by the end not
    // being reached.
    if (error != std::errc{} || end != text.data() + 7) return otherwise;
    return {std::uint8_t(value >> 16), std::uint8_t(value >> 8), std::uint8_t(value)};
}

// The lowest entry of the stack has an empty name and the given style. As parseTag() refuses empty
// names, no closing tag can remove it, and style() has an entry to read at all times.
class Parser {
public:
    Parser(std::string_view markup, const MarkupStyle& style)
        : rest_(markup)
        , open_{{"", style}} {}

    // Every step takes at least one character or fails, so the loop ends. More than one entry left
    // at the end means a tag that was not closed.
    bool parse() {
        while (!rest_.empty()) {
            const bool good = rest_.front() == '<' ? parseTag() : rest_.front() == '&' ? parseEntity() : takeText();
            if (!good) return false;
        }
        finishText();
        return open_.size() == 1;
    }

    std::vector<RichElement*> elements;

private:
    struct OpenTag {
        std::string name;
        MarkupStyle style;
    };

    const MarkupStyle& style() const { return open_.back().style; }

    bool take(char c) {
        if (rest_.empty() || rest_.front() != c) return false;
        rest_.remove_prefix(1);
        return true;
    }

    std::string takeName() {
        std::size_t length = 0;
        while (length < rest_.size() && isNameCharacter(rest_[length]))
            ++length;
        const std::string name(rest_.substr(0, length));
        rest_.remove_prefix(length);
        return name;
    }

    // When only blanks are left the search returns npos, which the minimum turns into the whole
    // rest.
    void skipBlanks() { rest_.remove_prefix(std::min(rest_.size(), rest_.find_first_not_of(" \t\r\n"))); }

    bool takeText() {
        const std::size_t length = std::min(rest_.size(), rest_.find_first_of("<&"));
        text_ += rest_.substr(0, length);
        rest_.remove_prefix(length);
        return true;
    }

    bool parseEntity() {
        const std::size_t end = rest_.find(';');
        if (end == rest_.npos) return false;
        // The name lies between "&" and ";": "&#x41;" gives "#x41", whose digits "41" are read in
        // base 16 as 65, an "A".
        const std::string_view name = rest_.substr(1, end - 1);
        rest_.remove_prefix(end + 1);
        static const std::map<std::string_view, char> known{{"lt", '<'},   {"gt", '>'},    {"amp", '&'},
                                                            {"quot", '"'}, {"apos", '\''}, {"nbsp", ' '}};
        if (const auto found = known.find(name); found != known.end()) {
            text_ += found->second;
            return true;
        }
        if (name.size() < 2 || name[0] != '#') return false;
        const bool hexadecimal = name[1] == 'x';
        const std::string_view digits = name.substr(hexadecimal ? 2 : 1);
        std::uint32_t code = 0;
        const auto [stop, error] =
            std::from_chars(digits.data(), digits.data() + digits.size(), code, hexadecimal ? 16 : 10);
        // Empty digits are an error, and trailing characters leave the end unreached; both make
        // the text malformed.
        const bool isWhole = error == std::errc{} && stop == digits.data() + digits.size();
        if (!isWhole || code == 0 || !isCharacter(code)) return false;
        text_ += encodeUtf8(std::u32string(1, char32_t(code)));
        return true;
    }

    bool parseTag() {
        take('<');
        const bool closes = take('/');
        const std::string name = takeName();
        if (name.empty()) return false;
        Attributes attributes;
        skipBlanks();
        while (!rest_.empty() && isNameCharacter(rest_.front())) {
            const std::string key = takeName();
            skipBlanks();
            if (!take('=')) return false;
            skipBlanks();
            const char quote = rest_.empty() ? 0 : rest_.front();
            // The value runs to the next quote of the same kind, so the other kind may stand
            // inside it. A missing quote on either side gives npos.
            const std::size_t end = quote == '"' || quote == '\'' ? rest_.find(quote, 1) : rest_.npos;
            if (end == rest_.npos) return false;
            // Values are taken as written, without resolving entities, and a repeated key keeps
            // its last value.
            attributes[key] = rest_.substr(1, end - 1);
            rest_.remove_prefix(end + 1);
            skipBlanks();
        }
        const bool isEmpty = take('/');
        if (!take('>') || (closes && isEmpty)) return false;

        // Must come before the stack changes, or the text before the tag would get the style that
        // is valid after it.
        finishText();
        if (closes) {
            // Tags close in reverse order: "<b><u></b>" fails here, because "u" is the innermost.
            if (open_.back().name != name) return false;
            open_.pop_back();
            return true;
        }
        addEmpty(name, attributes);
        // Any name can be opened; an unknown one repeats the style around it. A "<br>" without its
        // slash is pushed as well and needs a "</br>".
        if (!isEmpty) open_.push_back({name, styleInside(name, attributes)});
        return true;
    }

    MarkupStyle styleInside(const std::string& name, const Attributes& attributes) const {
        // Starts from a copy, so nested tags add up and closing one brings the outer style back.
        MarkupStyle inner = style();
        if (name == "font") {
            inner.color = colorOf(attributes, inner.color);
            // The limits hold for an inherited size too: a base size of 120 becomes 96 inside a
            // font tag without "size".
            inner.fontSize = std::clamp(numberOf(attributes, "size", inner.fontSize), SmallestFont, LargestFont);
            inner.fontName = textOf(attributes, "face", inner.fontName);
        } else if (name == "b") {
            inner.bold = true;
        } else if (name == "u") {
            inner.underlined = true;
        }
        return inner;
    }

    void addEmpty(const std::string& name, const Attributes& attributes) {
        if (name == "br") elements.push_back(RichElement::createNewLine());
        if (name != "img") return;
        // Who writes a text must not choose what is read from the disk.
        const std::string source = textOf(attributes, "src", {});
        // Leaves out the picture only; the rest of the text is still parsed.
        if (!spriteFrames().find(source) && !files().isOwn(source)) {
            log("a text is shown without a picture that is not the hall's");
            return;
        }
        RichElement* picture = RichElement::createPicture(0, {}, 255, source);
        picture->size = {std::clamp(numberOf(attributes, "width", 0), 0.f, LargestPicture),
                         std::clamp(numberOf(attributes, "height", 0), 0.f, LargestPicture)};
        elements.push_back(picture);
    }

    // Text and entities between two tags share one element, so "a &lt; b" becomes a single "a <
    // b". Bold is expressed by the font name, with " bold" appended.
    void finishText() {
        if (text_.empty()) return;
        const std::string font = style().bold ? style().fontName + " bold" : style().fontName;
        RichElement* element = RichElement::createText(0, style().color, 255, text_, font, style().fontSize);
        element->underlined = style().underlined;
        elements.push_back(element);
        text_.clear();
    }

    std::string_view rest_;
    std::string text_;
    std::vector<OpenTag> open_;
};

} // namespace

// A well-formed text without content gives an empty list, which differs from the nothing of a
// malformed one.
std::optional<std::vector<RichElement*>> parseMarkup(std::string_view markup, const MarkupStyle& style) {
    Parser parser(markup, style);
    if (!parser.parse()) return {};
    return parser.elements;
}

} // namespace engine

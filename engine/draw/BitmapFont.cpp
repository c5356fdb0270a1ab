/*
 * Turns a text description, or a picture cut into equal cells, into tables of characters and page
 * textures, and answers measures and glyphs from them. load passes each line to readLine, which
 * splits it with Fields and files it by its first word; cells fills the same tables by counting
 * through the picture. They hold pixels at the natural size, so advance, kerning and glyph scale
 * by size / naturalSize_ on each call.
 */
#include "engine/draw/BitmapFont.h"

#include "engine/core/Log.h"
#include "engine/store/Files.h"

#include <charconv>
#include <map>
#include <sstream>

namespace engine {

namespace {

// The `key=value` pairs of a line; a value in quotation marks may hold blanks.
class Fields {
public:
    // Skips the first word, which readLine takes as the kind. The line: char id=65 x=10 gives id
    // and x; face="My Font" loses its quotation marks and keeps the blank.
    explicit Fields(const std::string& line) {
        std::size_t at = line.find(' ');
        while (at != line.npos && (at = line.find_first_not_of(" \t\r", at)) != line.npos) {
            const std::size_t equals = line.find('=', at);
            if (equals == line.npos) break;
            const bool quoted = equals + 1 < line.size() && line[equals + 1] == '"';
            const std::size_t begin = equals + (quoted ? 2 : 1);
            const std::size_t end = std::min(line.find_first_of(quoted ? "\"" : " \t\r", begin), line.size());
            values_[line.substr(at, equals - at)] = line.substr(begin, end - begin);
            at = end + (quoted ? 1 : 0);
            if (at >= line.size()) break;
        }
    }
    std::string text(const std::string& key) const {
        const auto value = values_.find(key);
        return value == values_.end() ? std::string() : value->second;
    }
    // Gives 0 when the key is missing or its value does not start with a number; what follows the
    // digits is ignored.
    int number(const std::string& key) const {
        const std::string value = text(key);
        int number = 0;
        std::from_chars(value.data(), value.data() + value.size(), number);
        return number;
    }

private:
    std::map<std::string, std::string> values_;
};

// Puts the first character in the upper 32 bits and the second in the lower, so A before V and V
// before A are different keys.
std::uint64_t pair(char32_t before, char32_t character) { return std::uint64_t(before) << 32 | character; }

} // namespace

void BitmapFont::readLine(const std::string& line, const std::string& folder) {
    const std::string kind = line.substr(0, line.find(' '));
    const Fields fields(line);
    if (kind == "info") {
        // A negative size counts by its amount. A size of 0 becomes 1, because every measure is
        // divided by it.
        naturalSize_ = std::max(1.f, std::abs(float(fields.number("size"))));
    } else if (kind == "common") {
        lineHeight_ = float(fields.number("lineHeight"));
    } else if (kind == "page") {
        // Characters name their page by its position here, so a picture that failed to load still
        // takes its place, as null.
        pages_.push_back(textures().load(folder + fields.text("file")));
    } else if (kind == "char") {
        characters_[char32_t(fields.number("id"))] = {
            {float(fields.number("x")), float(fields.number("y")), float(fields.number("width")),
             float(fields.number("height"))},
            {float(fields.number("xoffset")), float(fields.number("yoffset"))},
            float(fields.number("xadvance")),
            std::size_t(fields.number("page"))};
    } else if (kind == "kerning") {
        kernings_[pair(char32_t(fields.number("first")), char32_t(fields.number("second")))] =
            float(fields.number("amount"));
    }
}

std::shared_ptr<BitmapFont> BitmapFont::load(const std::string& file) {
    // Holds fonts weakly: a font is shared while somebody keeps it and read again after that. A
    // failed one is not entered, so the next call tries again.
    static std::map<std::string, std::weak_ptr<BitmapFont>> shown;
    if (auto known = shown[file].lock()) return known;
    auto font = std::make_shared<BitmapFont>();
    const std::size_t slash = file.rfind('/');
    const std::string folder = slash == file.npos ? "" : file.substr(0, slash + 1);
    std::istringstream lines(files().readText(file));
    for (std::string line; std::getline(lines, line);)
        font->readLine(line, folder);
    if (!font->pages_.empty() && font->pages_[0] && font->lineHeight_ > 0) {
        shown[file] = font;
        return font;
    }
    log("cannot read the font %s", file.c_str());
    return nullptr;
}

std::shared_ptr<BitmapFont> BitmapFont::cells(const std::string& picture, int width, int height, char32_t first) {
    Texture* texture = textures().load(picture);
    if (!texture || width <= 0 || height <= 0) {
        log("the picture %s holds no characters of %d x %d", picture.c_str(), width, height);
        return nullptr;
    }
    auto font = std::make_shared<BitmapFont>();
    font->naturalSize_ = font->lineHeight_ = float(height);
    font->pages_.push_back(texture);
    const Size size = texture->size();
    // Goes row by row and leaves out cells that do not fit whole: a picture of 100 x 40 with cells
    // of 32 x 20 gives 3 columns and 2 rows, so first to first + 5.
    for (int y = 0; float(y + height) <= size.height; y += height)
        for (int x = 0; float(x + width) <= size.width; x += width)
            font->characters_[first++] = {{float(x), float(y), float(width), float(height)}, {}, float(width)};
    return font;
}

float BitmapFont::advance(char32_t character, float size) {
    const auto found = characters_.find(character);
    return found == characters_.end() ? 0 : found->second.advance * size / naturalSize_;
}

float BitmapFont::kerning(char32_t before, char32_t character, float size) {
    if (kernings_.empty()) return 0;
    const auto found = kernings_.find(pair(before, character));
    return found == kernings_.end() ? 0 : found->second * size / naturalSize_;
}

Typeface::Glyph BitmapFont::glyph(char32_t character, float size, float scale, float outline) {
    const auto found = characters_.find(character);
    if (found == characters_.end() || outline > 0 || found->second.page >= pages_.size()) return {};
    const Character& shown = found->second;
    Texture* page = pages_[shown.page];
    if (!page) return {};
    const float unit = size / naturalSize_;
    // The offset runs down from the top of the line, while the glyph is placed by its lower edge:
    // line height 40, offset 8 and height 20 leave 12 below it.
    const float bottom = lineHeight_ - shown.offset.y - shown.rect.height;
    const Size whole = page->size();
    return {page,
            {shown.offset.x * unit, bottom * unit, shown.rect.width * unit, shown.rect.height * unit},
            {shown.rect.x / whole.width, shown.rect.y / whole.height, shown.rect.width / whole.width,
             shown.rect.height / whole.height}};
}

} // namespace engine

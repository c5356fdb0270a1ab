#include "hall/Names.h"

#include "engine/draw/TextLayout.h"
#include "hall/HousePlayers.h"

#include <algorithm>
#include <utility>

namespace hall {

namespace {

struct Range {
    char32_t first, last;
};

constexpr Range Blanks[] = {{0x09, 0x0d},     {0x20, 0x20},     {0xa0, 0xa0},     {0x1680, 0x1680},
                            {0x2000, 0x200a}, {0x2028, 0x2029}, {0x202f, 0x202f}, {0x205f, 0x205f},
                            {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164}, {0xffa0, 0xffa0}};
// Controls, marks of direction, joiners, private characters, and what stands for bytes that were none.
constexpr Range Invisible[] = {{0x00, 0x1f},     {0x7f, 0x9f},     {0xad, 0xad},     {0x034f, 0x034f},
                               {0x061c, 0x061c}, {0x115f, 0x1160}, {0x17b4, 0x17b5}, {0x180b, 0x180f},
                               {0x200b, 0x200f}, {0x202a, 0x202e}, {0x2060, 0x206f}, {0xe000, 0xf8ff},
                               {0xfe00, 0xfe0f}, {0xfeff, 0xfeff}, {0xfff0, 0xffff}, {0xe0000, 0x10ffff}};

template <std::size_t Count>
bool isIn(const Range (&ranges)[Count], char32_t character) {
    return std::ranges::any_of(ranges,
                               [&](const Range& range) { return range.first <= character && character <= range.last; });
}

std::string withoutBlanks(std::string text) {
    std::erase(text, ' ');
    return text;
}

} // namespace

std::size_t countCharacters(const std::string& text) { return engine::decodeUtf8(text).size(); }

std::string readableName(const std::string& name) {
    std::u32string readable;
    bool isAfterBlank = false;
    for (const char32_t character : engine::decodeUtf8(name)) {
        if (isIn(Blanks, character)) {
            isAfterBlank = !readable.empty();
        } else if (!isIn(Invisible, character)) {
            if (std::exchange(isAfterBlank, false)) readable += U' ';
            readable += character;
        }
    }
    return engine::encodeUtf8(std::u32string_view(readable).substr(0, LongestName));
}

// The service is herself with something around her name too.
bool isNameOfTheHouse(const std::string& name) {
    const std::string plain = withoutBlanks(readableName(name));
    return plain.find(customerService().name) != plain.npos ||
           std::ranges::any_of(housePlayers(), [&](const HousePlayer& player) { return plain == player.name; });
}

} // namespace hall

// Cuts a text into lines. Chinese may break between any two characters, except that no line begins with a closing sign
// or ends with an opening one, and a paragraph does not end with a lone character or two; other scripts break at
// blanks, and within a word that is wider than the line.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Halves of pairs and numbers beyond the last character are none.
constexpr bool isCharacter(char32_t code) { return code < 0xd800 || (code > 0xdfff && code < 0x110000); }

// Characters of a UTF-8 text; a broken sequence yields U+FFFD, and so does what is no character on the way back.
std::u32string decodeUtf8(std::string_view text);
std::string encodeUtf8(std::u32string_view characters);

struct TextLine {
    std::size_t first = 0;
    std::size_t count = 0; // without the line feed that ends it
    float width = 0;       // without the blanks at its end
};

// `advances` holds the width of each character. A `width` of 0 breaks at line feeds only.
std::vector<TextLine> breakLines(std::u32string_view text, std::span<const float> advances, float width,
                                 bool onlyAtBlanks);

} // namespace engine

/*
 * Turns UTF-8 into code points and back, and cuts decoded text into lines by a greedy pass over
 * the widths of its characters. Nothing is kept between calls. Lines are ranges of indexes into
 * the decoded text, so widths have to be measured for each code point, not for each byte.
 */
#include "engine/draw/TextLayout.h"

#include <cstdint>

namespace engine {

namespace {

constexpr char32_t Broken = 0xfffd;

// Bytes that follow the first one.
int bytesAfterLead(char32_t c) { return c < 0x80 ? 0 : c < 0x800 ? 1 : c < 0x10000 ? 2 : 3; }

} // namespace

std::u32string decodeUtf8(std::string_view text) {
    std::u32string characters;
    characters.reserve(text.size());
    for (std::size_t i = 0; i < text.size();) {
        const auto lead = static_cast<std::uint8_t>(text[i++]);
        if (lead < 0x80) {
            characters += lead;
            continue;
        }
        // Bytes 0x80 to 0xc1 cannot begin a shortest form, and from 0xf5 on the number would pass
        // 0x10ffff, so they are broken by themselves.
        const int more = lead >= 0xf0 && lead < 0xf5   ? 3
                         : lead >= 0xe0 && lead < 0xf0 ? 2
                         : lead >= 0xc2 && lead < 0xe0 ? 1
                                                       : 0;
        char32_t character = more ? lead & (0x3f >> more) : Broken;
        int read = 0;
        // A byte that does not continue the sequence is left for the next round: E4 41 gives
        // U+FFFD and then A. Whole, E4 BD A0 gives 4, then 0x13d, then 0x4f60.
        for (; read < more && i < text.size() && (text[i] & 0xc0) == 0x80; ++read)
            character = character << 6 | (static_cast<std::uint8_t>(text[i++]) & 0x3f);
        // A character has one way to be written, the shortest.
        characters += isCharacter(character) && read == more && bytesAfterLead(character) == more ? character : Broken;
    }
    return characters;
}

std::string encodeUtf8(std::u32string_view characters) {
    std::string text;
    for (char32_t c : characters) {
        if (!isCharacter(c)) c = Broken;
        const int more = bytesAfterLead(c);
        static constexpr unsigned char leads[] = {0, 0xc0, 0xe0, 0xf0};
        text += char(leads[more] | c >> 6 * more);
        for (int i = more - 1; i >= 0; --i)
            text += char(0x80 | (c >> 6 * i & 0x3f));
    }
    return text;
}

namespace {

bool isBlank(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000; }

// Chinese, Japanese and Korean characters, their signs, and pictures.
bool standsAlone(char32_t c) {
    return (c >= 0x2e80 && c < 0xd7b0) || (c >= 0xf900 && c < 0xfb00) || (c >= 0xfe30 && c < 0xfe50) ||
           (c >= 0xff00 && c < 0xfff0) || c >= 0x1f000;
}

bool mayBreak(char32_t before, char32_t after, bool onlyAtBlanks) {
    static constexpr std::u32string_view Closing = U"，。、；：？！）》」』】〕〉…—”’％%,.!?:;)]}";
    static constexpr std::u32string_view Opening = U"（《「『【〔〈“‘([{";
    // The order counts: blanks stay at the end of the line before, however many there are, and
    // after them a line may begin with whatever sign comes.
    if (isBlank(after)) return false;
    if (isBlank(before)) return true;
    if (onlyAtBlanks || Closing.find(after) != Closing.npos || Opening.find(before) != Opening.npos) return false;
    return standsAlone(before) || standsAlone(after) || before == '-';
}

} // namespace

std::vector<TextLine> breakLines(std::u32string_view text, std::span<const float> advances, float width,
                                 bool onlyAtBlanks) {
    // A text must fit into the width that was measured for it.
    const float limit = width > 0 ? width + 0.01f : 0;
    std::vector<TextLine> lines;
    std::size_t first = 0;
    // Closes the line that began at `first`; `next` skips a line feed. The width is summed anew,
    // because `filled` may have blanks and characters past the break in it.
    const auto finish = [&](std::size_t end, std::size_t next) {
        std::size_t last = end;
        while (last > first && isBlank(text[last - 1]))
            --last;
        float sum = 0;
        for (std::size_t i = first; i < last; ++i)
            sum += advances[i];
        lines.push_back({first, end - first, sum});
        first = next;
    };

    // One or two characters alone at the end of a paragraph look lost: the end of the line before comes to them.
    const auto finishParagraph = [&](std::size_t end, std::size_t next) {
        constexpr std::size_t Fewest = 3;
        const bool isWrapped = !lines.empty() && first > 0 && text[first - 1] != '\n';
        if (isWrapped && end - first < Fewest) {
            const std::size_t middle = lines.back().first + lines.back().count / 2;
            std::size_t place = first;
            // Ten characters and one more alone: the search goes from 10 down to 8, where three
            // are left for the last line, if a break is allowed there. It gives up at the middle,
            // 5, and then both lines stay as they were.
            while (place > middle && (end - place < Fewest || !mayBreak(text[place - 1], text[place], onlyAtBlanks)))
                --place;
            if (place > middle) {
                first = lines.back().first;
                lines.pop_back();
                finish(place, place);
            }
        }
        finish(end, next);
    };

    float filled = 0;
    // At or before `first` it counts as none, so a new line needs no reset.
    std::size_t opportunity = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\n') {
            finishParagraph(i, i + 1);
            filled = 0;
            continue;
        }
        if (i > first && limit > 0 && mayBreak(text[i - 1], text[i], onlyAtBlanks)) opportunity = i;
        filled += advances[i];
        // A first character wider than the line stays there, or the loop would never get on;
        // blanks may hang over the edge.
        if (limit <= 0 || filled <= limit || i == first || isBlank(text[i])) continue;
        if (opportunity <= first && onlyAtBlanks) continue;
        finish(opportunity > first ? opportunity : i, opportunity > first ? opportunity : i);
        filled = 0;
        i = first - 1; // the rest of the word begins the next line
    }
    // A text that ends with a line feed gets an empty last line; an empty text gets no line.
    if (!text.empty()) finishParagraph(text.size(), text.size());
    return lines;
}

} // namespace engine

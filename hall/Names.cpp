#include "hall/Names.h"

#include "engine/draw/TextLayout.h"
#include "hall/HousePlayers.h"

#include <glib.h>

#include <algorithm>
#include <memory>
#include <string_view>
#include <utility>

namespace hall {

namespace {

constexpr std::u32string_view FilledBlanks = U"\u2800\u3164\uffa0\U0001d159"; // letters and signs without any ink

struct Range {
    char32_t first, last;
};
// What is no character of its own, beside controls and formats: joiners, choices between two looks of a sign, and what
// stands for bytes that were none.
constexpr Range Invisible[] = {{0x034f, 0x034f}, {0x115f, 0x1160}, {0x17b4, 0x17b5},   {0x180b, 0x180f},
                               {0xfe00, 0xfe0f}, {0xfff0, 0xffff}, {0xe0000, 0x10ffff}};

bool isBlank(char32_t character) {
    return g_unichar_isspace(character) || FilledBlanks.find(character) != FilledBlanks.npos;
}

bool isInvisible(char32_t character) {
    switch (g_unichar_type(character)) {
    case G_UNICODE_CONTROL:
    case G_UNICODE_FORMAT:
    case G_UNICODE_PRIVATE_USE:
    case G_UNICODE_UNASSIGNED:
        return true;
    default:
        return std::ranges::any_of(
            Invisible, [=](const Range& range) { return range.first <= character && character <= range.last; });
    }
}

// The characters that the names of the house have in common with older ways to write them.
char32_t simplify(char32_t character) {
    constexpr std::u32string_view Traditional = U"釣魚滿壺剝蓮搖櫓燈彈過統員廳";
    constexpr std::u32string_view Simplified = U"钓鱼满壶剥莲摇橹灯弹过统员厅";
    const std::size_t place = Traditional.find(character);
    return place == Traditional.npos ? character : Simplified[place];
}

// The letters and digits alone, each in its plainest form: what somebody reads who does not look twice.
std::string lettersOf(const std::string& name) {
    const std::unique_ptr<char, decltype(&g_free)> plain(
        g_utf8_normalize(name.data(), gssize(name.size()), G_NORMALIZE_ALL), g_free);
    std::u32string letters;
    for (const char32_t character : engine::decodeUtf8(plain ? plain.get() : ""))
        if (g_unichar_isalnum(character)) letters += simplify(character);
    return engine::encodeUtf8(letters);
}

} // namespace

std::size_t countCharacters(const std::string& text) { return engine::decodeUtf8(text).size(); }

std::string readableName(const std::string& name, std::size_t longest) {
    std::u32string readable;
    bool isAfterBlank = false;
    for (const char32_t character : engine::decodeUtf8(name)) {
        if (isBlank(character)) {
            isAfterBlank = !readable.empty();
        } else if (!isInvisible(character)) {
            if (std::exchange(isAfterBlank, false)) readable += U' ';
            readable += character;
        }
    }
    readable.resize(std::min(readable.size(), longest));
    // Accents need something to stand on.
    const auto isDrawn = [](char32_t character) { return character != U' ' && !g_unichar_iszerowidth(character); };
    return std::ranges::any_of(readable, isDrawn) ? engine::encodeUtf8(readable) : "";
}

// Whoever has a word in his name for the service, the system or the hall is taken for them.
bool isNameOfTheHouse(const std::string& name) {
    constexpr const char* WordsOfTheHouse[] = {"客服", "系统", "官方", "管理员", "牌厅"};
    const std::string letters = lettersOf(name);
    return std::ranges::any_of(WordsOfTheHouse, [&](const char* word) { return letters.find(word) != letters.npos; }) ||
           std::ranges::any_of(housePlayers(), [&](const HousePlayer& player) { return letters == player.name; });
}

} // namespace hall

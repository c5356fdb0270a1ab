/*
 * Formats, parses, trims, splits and encodes texts, with no state shared between calls. To format,
 * fillList() walks through the text, readConversion() checks what follows each percent sign, and
 * convert() brings the argument to the type that the conversion needs before print() hands both to
 * snprintf. A format that comes from data therefore cannot make snprintf read an argument of the
 * wrong type.
 */
#include "framework/StringUtil.h"

#include <openssl/evp.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <limits>

namespace qel {

namespace {

constexpr std::string_view Blanks = " \t\n\r";

// "%-5.2f": its flags, width and precision are "-5.2". Layouts need no other lengths than "l" and "ll".
struct Conversion {
    std::string flags;
    char kind = 0;
    bool isLong = false;
    std::size_t length = 0; // in the format, 0 when it is none
};

constexpr std::size_t LongestFlags = 8; // no text of ours is wider than "%-99999d"

Conversion readConversion(std::string_view text) {
    // Starts behind the percent sign. A '*' is not in the list, so "%*d" is no conversion and a
    // width never takes an argument.
    std::size_t end = text.find_first_not_of("-+ #0123456789.", 1);
    // `end` counts the percent sign too, so at most seven characters of flags pass. This bounds
    // the width, and with it the memory that print() asks for.
    if (end == text.npos || end > LongestFlags) return {};
    Conversion conversion{std::string(text.substr(1, end - 1))};
    conversion.isLong = text.substr(end).starts_with('l');
    // The length is only skipped here, since convert() writes its own.
    end = text.find_first_not_of('l', end);
    if (end == text.npos || std::string_view("dicsuxXfFeEgG").find(text[end]) == std::string_view::npos) return {};
    conversion.kind = text[end];
    conversion.length = end + 1;
    return conversion;
}

template <class Value>
std::string print(const std::string& format, Value value) {
    // The first call only measures, the second writes. Its closing null byte lands on the one that
    // the string already has. A failure gives a negative length and so an empty text.
    const int length = std::snprintf(nullptr, 0, format.c_str(), value);
    std::string text(std::size_t(std::max(length, 0)), '\0');
    std::snprintf(text.data(), text.size() + 1, format.c_str(), value);
    return text;
}

std::string textOf(long long value) { return std::to_string(value); }
std::string textOf(double value) { return print("%g", value); }
std::string textOf(std::string_view value) { return std::string(value.substr(0, value.find('\0'))); }

long long integerOf(long long value) { return value; }
// Casting a number outside the range of long long is undefined, so these become 0. So does NaN,
// for which the comparison is false.
long long integerOf(double value) { return std::abs(value) < 9e18 ? static_cast<long long>(value) : 0; }
// A view need not end with a null byte, which strtoll relies on, hence the copy. "12ab" gives 12,
// "ab" gives 0.
long long integerOf(std::string_view value) { return std::strtoll(std::string(value).c_str(), nullptr, 10); }

double realOf(long long value) { return double(value); }
double realOf(double value) { return value; }
double realOf(std::string_view value) { return std::strtod(std::string(value).c_str(), nullptr); }

template <class Value>
std::string convert(const Conversion& conversion, Value value) {
    const std::string start = "%" + conversion.flags;
    switch (conversion.kind) {
    case 's':
        return print(start + "s", textOf(value).c_str());
    case 'c':
        return print(start + "c", int(integerOf(value)));
    case 'd':
    case 'i':
        // integerOf() yields a long long, so the length must be "ll" whatever the format said:
        // "%5d" runs as "%5lld".
        return print(start + "ll" + conversion.kind, integerOf(value));
    case 'u':
    case 'x':
    case 'X': {
        const long long number = integerOf(value);
        const bool isShortened = number < 0 && !conversion.isLong; // amounts beyond 32 bits stay whole
        // An int of -1 was widened to 64 bits on its way here. Cut back to 32, "%x" prints
        // "ffffffff" instead of sixteen digits; "%lx" prints all sixteen.
        return print(start + "ll" + conversion.kind, isShortened ? (long long)(unsigned(number)) : number);
    }
    default:
        return print(start + conversion.kind, realOf(value));
    }
}

} // namespace

std::string StringUtil::fillList(std::string_view format, std::initializer_list<Argument> arguments) {
    std::string filled;
    auto next = arguments.begin();
    while (!format.empty()) {
        const std::size_t percent = std::min(format.find('%'), format.size());
        filled += format.substr(0, percent);
        format.remove_prefix(percent);
        if (format.starts_with("%%")) {
            filled += '%';
            format.remove_prefix(2);
        } else if (!format.empty()) {
            // Only a valid conversion uses up an argument: fill("%d%% of %q", 5) gives "5% of %q".
            // Arguments left over are ignored.
            const Conversion conversion = readConversion(format);
            if (conversion.length > 0 && next != arguments.end())
                filled += std::visit([&](auto value) { return convert(conversion, value); }, *next++);
            else
                filled += format.substr(0, std::max<std::size_t>(conversion.length, 1));
            // At least the percent sign is removed, or the loop would not end on one that starts
            // no conversion.
            format.remove_prefix(std::max<std::size_t>(conversion.length, 1));
        }
    }
    return filled;
}

std::string StringUtil::cut(std::string text, int bufferSize) {
    auto end = std::size_t(std::max(bufferSize - 1, 0));
    if (text.size() <= end) return text;
    const auto isInsideACharacter = [&text](std::size_t place) { return (text[place] & 0xC0) == 0x80; };
    // Bytes of the form 10xxxxxx continue a UTF-8 character. The cut moves back until it stands
    // before a first byte: "aé" has three bytes, and a buffer size of 3 leaves "a".
    while (end > 0 && isInsideACharacter(end))
        --end;
    text.resize(end);
    return text;
}

int StringUtil::stringToInt(const std::string& text) {
    constexpr long long Smallest = std::numeric_limits<int>::min();
    constexpr long long Largest = std::numeric_limits<int>::max();
    // Read as long long and then clamped, "3000000000" gives 2147483647.
    return int(std::clamp(std::strtoll(text.c_str(), nullptr, 10), Smallest, Largest));
}

float StringUtil::stringToFloat(const std::string& text) { return float(std::strtod(text.c_str(), nullptr)); }

std::string& StringUtil::ltrim(std::string& text) { return text.erase(0, text.find_first_not_of(Blanks)); }

// In a text of nothing but blanks the search gives npos, and npos + 1 wraps to 0, so everything is
// erased.
std::string& StringUtil::rtrim(std::string& text) { return text.erase(text.find_last_not_of(Blanks) + 1); }

std::string& StringUtil::trim(std::string& text) { return rtrim(ltrim(text)); }

std::vector<std::string> StringUtil::splitString(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    // An empty separator would be found at 0 for ever. It leaves the text in one piece.
    while (!separator.empty()) {
        const std::size_t end = text.find(separator);
        if (end == text.npos) break;
        pieces.emplace_back(text.substr(0, end));
        text.remove_prefix(end + separator.size());
    }
    if (!text.empty()) pieces.emplace_back(text);
    return pieces;
}

std::map<std::string, std::string> StringUtil::stringToMap(std::string_view text, std::string_view separator) {
    std::map<std::string, std::string> pairs;
    for (std::string& piece : splitString(text, separator)) {
        std::vector<std::string> pair = splitString(trim(piece), "=");
        // "a=b=c" makes three pieces and "a=" only one, so both are dropped. Blanks around "="
        // stay in key and value, and the last of several equal keys wins.
        if (pair.size() == 2) pairs[pair[0]] = std::move(pair[1]);
    }
    return pairs;
}

int StringUtil::str_erase(std::string& text, std::string_view part) {
    int count = 0;
    std::size_t position = 0;
    // The search goes on where the part was cut out, so a match that begins before that place is
    // not seen: "aabb" without "ab" becomes "ab", with a count of 1.
    while (!part.empty() && (position = text.find(part, position)) != text.npos) {
        text.erase(position, part.size());
        ++count;
    }
    return count;
}

bool StringUtil::contains(const std::vector<std::string>& list, std::string_view text) {
    return std::find(list.begin(), list.end(), text) != list.end();
}

std::string StringUtil::getNumberByEurope(long long number) {
    std::string digits = std::to_string(number);
    // The place of the first digit. No comma may stand directly before it: -123456 becomes
    // "-123,456", not "-,123,456".
    const int first = number < 0 ? 1 : 0;
    for (int place = int(digits.size()) - 3; place > first; place -= 3)
        digits.insert(std::size_t(place), 1, ',');
    return digits;
}

std::string StringUtil::urlEncode(std::string_view text) {
    static constexpr char Digits[] = "0123456789ABCDEF";
    static constexpr std::string_view Plain = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-._~";
    std::string encoded;
    for (const char character : text) {
        // A char may be signed, and a negative one would give an index outside `Digits`. "é"
        // becomes "%C3%A9".
        const auto byte = static_cast<unsigned char>(character);
        if (Plain.find(character) != Plain.npos)
            encoded += character;
        else if (character == ' ')
            encoded += '+';
        else
            encoded.append({'%', Digits[byte >> 4], Digits[byte & 15]});
    }
    return encoded;
}

std::string StringUtil::base64(std::string_view bytes) {
    // Four characters for every three bytes begun, and one for the null byte that EVP_EncodeBlock
    // appends: 4 bytes need 9. The resize below drops that last one.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    const int length = EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                       reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()));
    text.resize(std::size_t(length));
    return text;
}

std::string StringUtil::getFileExtName(std::string_view pathOrUrl) {
    // A mark at the very beginning separates nothing.
    const auto isFound = [](std::size_t position) { return position != std::string_view::npos && position > 0; };
    std::string_view name = pathOrUrl;
    if (const std::size_t slash = name.rfind('/'); isFound(slash)) name.remove_prefix(slash + 1);
    // The query goes before the dot is sought, as it may hold dots itself: "icon.png?v=1.2" gives
    // "png".
    if (const std::size_t query = name.find('?'); isFound(query)) name = name.substr(0, query);
    const std::size_t dot = name.rfind('.');
    if (!isFound(dot)) return {};
    name.remove_prefix(dot + 1);
    if (const std::size_t query = name.find('?'); isFound(query)) name = name.substr(0, query);
    return std::string(name);
}

} // namespace qel

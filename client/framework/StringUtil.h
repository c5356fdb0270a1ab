// What the system does with texts. From any thread.
//
// Formats are texts of layouts and resources as well, so they are checked: a conversion takes the next argument,
// whatever its kind ("%d" of a text is the number that it begins with), "%%" is "%", and a conversion without an
// argument stays as it stands.
#pragma once

#include <concepts>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace qel {

class StringUtil {
public:
    // At most `bufferSize` - 1 bytes.
    template <class... Arguments>
    static std::string format(std::string_view format, int bufferSize, const Arguments&... arguments) {
        return cut(fillList(format, {argument(arguments)...}), bufferSize);
    }
    // The same of any length: fill("%s_%d", name, id).
    template <class... Arguments>
    static std::string fill(std::string_view format, const Arguments&... arguments) {
        return fillList(format, {argument(arguments)...});
    }
    static std::string formatInt(std::string_view format, int value) { return fill(format, value); }
    static std::string formatString(std::string_view format, std::string_view value) { return fill(format, value); }

    // The number that the text begins with, 0 when there is none; the nearest one when it is too large.
    static int stringToInt(const std::string& text);
    static float stringToFloat(const std::string& text);

    // Blanks, tabs and line ends, in place.
    static std::string& ltrim(std::string& text);
    static std::string& rtrim(std::string& text);
    static std::string& trim(std::string& text);

    // An empty piece at the end is left out, others stay: "a,,b," gives "a", "" and "b".
    static std::vector<std::string> splitString(std::string_view text, std::string_view separator);
    // "a=1; b=2" split at ";". Pieces that are no pair are left out.
    static std::map<std::string, std::string> stringToMap(std::string_view text, std::string_view separator);
    // Removes every `part` and tells how many there were.
    static int str_erase(std::string& text, std::string_view part);
    static bool contains(const std::vector<std::string>& list, std::string_view text);
    static bool startWidth(std::string_view text, std::string_view prefix) { return text.starts_with(prefix); }

    // 1234567 as "1,234,567".
    static std::string getNumberByEurope(long long number);
    // For the value of a form or query: a blank becomes "+".
    static std::string urlEncode(std::string_view text);
    static std::string base64(std::string_view bytes);
    // Without the dot, "" when there is none; a query is not part of it.
    static std::string getFileExtName(std::string_view pathOrUrl);

private:
    using Argument = std::variant<long long, double, std::string_view>;
    static Argument argument(std::integral auto value) { return static_cast<long long>(value); }
    static Argument argument(std::floating_point auto value) { return double(value); }
    static Argument argument(std::string_view text) { return text; }
    static std::string fillList(std::string_view format, std::initializer_list<Argument> arguments);
    static std::string cut(std::string text, int bufferSize);
};

} // namespace qel

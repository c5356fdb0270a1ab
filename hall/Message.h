// What the hall hears and answers.
#pragma once

#include <charconv>
#include <concepts>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace hall {

// The number that a text is. 0 when it is anything else: "7a" is not 7, and what is too large is not some other number.
template <std::integral Number>
Number readNumber(std::string_view text) {
    Number number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

inline constexpr std::size_t LongestForm = 64 << 10; // bytes

struct Request {
    std::string method;
    std::string path;                          // as it came, without the query
    std::map<std::string, std::string> values; // of the query and the form, decoded
    std::map<std::string, std::string> cookies;
    std::string body;
    std::string wish; // its number, see hall/Wishes.h; "" when it may be done twice

    bool has(const std::string& key) const { return values.count(key) != 0; }
    std::string text(const std::string& key) const {
        const auto value = values.find(key);
        return value == values.end() ? "" : value->second;
    }
    int number(const std::string& key) const { return readNumber<int>(text(key)); }

    // The path without what some addresses carry behind a ";", and the session that stands there, for those who have no
    // cookies: "/FileUpload;jsessionid=4711".
    std::string place() const { return path.substr(0, path.find(';')); }
    std::string session() const;
    std::string anySession() const; // that one, or else the one of the cookie
};

// Each does one kind of work, so that what is asked for in thousands keeps nothing else waiting.
enum class Helper { Files, Codes, Passwords };

struct Reply {
    int status = 200;
    std::string body;
    std::string type = "application/json; charset=utf-8";
    std::string cookie; // "name=value; ..." to set
    // Stands in for the body where many may ask for the same long one, and read it slowly: there is one for all of
    // them.
    std::shared_ptr<const std::string> shared{};

    // What takes long, such as decoding a picture, and makes the true reply. The hall goes on meanwhile: it runs on
    // another thread, when the changes of the request are kept. It touches the hall's files, and all else of the hall
    // by Hall::change() alone. The request is there until it is done.
    std::function<Reply()> work{};
    Helper helper = Helper::Files; // that does it
};

// "a=1&b=%20" as a map. A percent sign without two digits stands for itself.
std::map<std::string, std::string> readForm(std::string_view text);
// One part of a path. Unlike a form it writes a blank as "%20" only.
std::string readSegment(std::string_view text);
std::vector<std::string> splitAt(const std::string& text, char separator);
// Whether it is UTF-8, as everything is that the hall keeps or shows.
bool isText(const std::string& bytes);

} // namespace hall

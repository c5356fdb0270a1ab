/*
 * Takes apart what a request brings as text: sessions, path parts and forms. readForm and
 * readSegment share decode and differ in what a plus means, a blank in forms and itself in paths.
 * Decoded text can hold arbitrary bytes, which isText can test for UTF-8.
 */
#include "hall/Message.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include <charconv>
#include <sstream>

namespace hall {

namespace {

std::string decode(std::string_view text, char plus) {
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        unsigned byte = 0;
        const char* digits = text.data() + i + 1;
        // Both digits must be there and be hexadecimal: "%20" becomes a blank, while "%4" and
        // "%4g" keep their percent sign and the rest is read on as usual.
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
            decoded += char(byte);
            i += 2;
        } else {
            decoded += text[i] == '+' ? plus : text[i];
        }
    }
    return decoded;
}

} // namespace

std::string Request::session() const {
    constexpr std::string_view mark = ";jsessionid=";
    const std::size_t begin = path.find(mark);
    return begin == std::string::npos ? "" : path.substr(begin + mark.size());
}

// What is longer than all that the hall gives is none: it is kept here and there before anybody signs in.
std::string Request::anySession() const {
    constexpr std::size_t Longest = 64;
    const auto cookie = cookies.find("JSESSIONID");
    const std::string named = session();
    const std::string any = named.empty() && cookie != cookies.end() ? cookie->second : named;
    return any.size() <= Longest ? any : "";
}

std::string readSegment(std::string_view text) { return decode(text, '+'); }

std::vector<std::string> splitAt(const std::string& text, char separator) {
    std::vector<std::string> parts;
    std::stringstream stream(text);
    // Empty parts in between are kept, but none follows a last separator: "a//b/" gives "a", ""
    // and "b".
    for (std::string part; std::getline(stream, part, separator);)
        parts.push_back(part);
    return parts;
}

// Written as JSON, other bytes do not read back.
bool isText(const std::string& bytes) {
    boost::system::error_code error;
    boost::json::parse(boost::json::serialize(boost::json::string(bytes)), error);
    return !error;
}

std::map<std::string, std::string> readForm(std::string_view text) {
    std::map<std::string, std::string> values;
    while (!text.empty()) {
        const std::string_view pair = text.substr(0, text.find('&'));
        // The last pair has no '&' behind it, so one more than its size would go past the end.
        text.remove_prefix(std::min(text.size(), pair.size() + 1));
        if (pair.empty()) continue;
        const std::size_t equals = std::min(pair.find('='), pair.size());
        // Of two equal keys the later one wins.
        values[decode(pair.substr(0, equals), ' ')] =
            equals < pair.size() ? decode(pair.substr(equals + 1), ' ') : std::string();
    }
    return values;
}

} // namespace hall

/*
 * Cuts an address into its parts from left to right. Each step removes its part from the front of
 * `text`, so the steps must keep the order that the parts have in an address. Nothing is decoded,
 * and the port stays text.
 */
#include "framework/URL.h"

#include <algorithm>
#include <cctype>

namespace {

// Cuts off and returns what comes before the first of `marks`, or everything.
std::string take(std::string_view& text, std::string_view marks) {
    // The mark itself stays in `text`, where the caller checks for it and removes it.
    const std::string_view taken = text.substr(0, text.find_first_of(marks));
    text.remove_prefix(taken.size());
    return std::string(taken);
}

bool isSchemeCharacter(char character) {
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z') || character == '+' ||
           character == '-' || character == '.';
}

} // namespace

bool URL::Init(std::string_view text) {
    const std::size_t colon = text.find(':');
    if (colon == text.npos) return false;
    const std::string_view name = text.substr(0, colon);
    if (!std::all_of(name.begin(), name.end(), isSchemeCharacter)) return false;
    scheme = name;
    std::transform(scheme.begin(), scheme.end(), scheme.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    text.remove_prefix(colon + 1);
    if (!text.starts_with("//")) return false;
    text.remove_prefix(2);

    // Who signs in: "name:password@"
    if (const std::size_t mark = text.find_first_of("/@"); mark != text.npos && text[mark] == '@') {
        user = take(text, ":@");
        if (text.starts_with(':')) {
            text.remove_prefix(1);
            password = take(text, "@");
        }
        // The "@" was found above, so there is one to remove.
        text.remove_prefix(1);
    }

    if (text.starts_with('[')) {
        // Colons inside the brackets belong to the host. Without a "]" the rest of the text is
        // taken.
        host = text.substr(0, std::min(text.find(']'), text.size() - 1) + 1);
        text.remove_prefix(host.size());
    } else {
        host = take(text, "/:");
    }
    if (text.starts_with(':')) {
        text.remove_prefix(1);
        port = take(text, "/");
    }

    // The path keeps its slash, the others lose their marks: "/a?b=1#c" gives "/a", "b=1" and "c".
    path = take(text, "?#");
    if (text.starts_with('?')) {
        text.remove_prefix(1);
        query = take(text, "#");
    }
    if (text.starts_with('#')) fragment = text.substr(1);
    return true;
}

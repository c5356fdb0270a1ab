/*
 * Copies the text piece by piece, with three stars in place of each session id.
 */
#include "engine/net/Mask.h"

#include <algorithm>

namespace engine {

std::string maskSession(std::string_view text) {
    constexpr std::string_view Name = ";jsessionid=";
    std::string masked;
    for (std::size_t found; (found = text.find(Name)) != text.npos;) {
        masked.append(text.substr(0, found + Name.size())).append("***");
        text.remove_prefix(found + Name.size());
        // When the id ends the text, npos becomes the whole rest.
        text.remove_prefix(std::min(text.find_first_of(";/?#&\"' \t\r\n"), text.size()));
    }
    return masked.append(text);
}

} // namespace engine

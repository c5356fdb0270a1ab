// One marked-up line of text, as chat messages and table notices bring it, cut into the elements of a rich text.
#pragma once

#include "engine/ui/RichText.h"

#include <optional>

namespace engine {

struct MarkupStyle {
    std::string fontName;
    float fontSize = 24;
    Color3 color;
    bool bold = false;
    bool underlined = false;
};

// Nothing when the text is not well formed: a tag without its end, an attribute without quotes, a bare "&" or "<".
std::optional<std::vector<RichElement*>> parseMarkup(std::string_view markup, const MarkupStyle& style);

} // namespace engine

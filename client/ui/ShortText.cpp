#include "ui/ShortText.h"

#include "engine/draw/Label.h"

#include <algorithm>

namespace ui {

std::string_view firstBytes(std::string_view text, std::size_t size) {
    if (text.size() <= size) return text;
    const auto isInsideCharacter = [&](std::size_t place) { return (text[place] & 0xC0) == 0x80; };
    while (size > 0 && isInsideCharacter(size))
        --size;
    return text.substr(0, size);
}

void setShortText(engine::Label* label, const std::string& text) {
    if (!label) return;
    // What was typed on several lines is one text here.
    std::string line = text;
    for (char& character : line)
        if (character == '\n' || character == '\r') character = ' ';
    label->setText(line);
    const int room = std::max(1, int(label->box().height / label->lineHeight()));
    std::string_view kept = line;
    while (label->lineCount() > room && !kept.empty()) {
        // By whole lines as long as it is far too long, then by single characters.
        const std::size_t lines = std::size_t(label->lineCount());
        const std::size_t nearly = std::size_t(room) + 2;
        kept = firstBytes(kept, lines > nearly ? kept.size() * nearly / lines : kept.size() - 1);
        label->setText(std::string(kept) + "…");
    }
}

} // namespace ui

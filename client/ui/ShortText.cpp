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

void cutToLines(engine::Label* label, int lines) {
    const std::string text = label->text();
    std::string_view kept = text;
    while (label->lineCount() > lines && !kept.empty()) {
        // By whole lines as long as it is far too long, then by single characters.
        const std::size_t count = std::size_t(label->lineCount());
        const std::size_t nearly = std::size_t(lines) + 2;
        kept = firstBytes(kept, count > nearly ? kept.size() * nearly / count : kept.size() - 1);
        label->setText(std::string(kept) + "…");
    }
}

std::string onOneLine(std::string text) {
    std::ranges::replace_if(
        text, [](char character) { return character == '\n' || character == '\r'; }, ' ');
    return text;
}

void shrinkTo(engine::Label* label, float width) {
    if (!label || width <= 0) return;
    label->setScale(std::min(1.f, width / std::max(1.f, label->contentSize().width)));
}

void setShortText(engine::Label* label, const std::string& text) {
    if (!label) return;
    label->setText(onOneLine(text));
    cutToLines(label, std::max(1, int(label->box().height / label->lineHeight())));
}

} // namespace ui

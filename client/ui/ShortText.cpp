/*
 * Fits text into labels by trial: a text is set, the label says how many lines come out, and the
 * text is cut until they are few enough. The "…" is part of each trial, so it has room in the
 * result. All cuts go through firstBytes.
 */
#include "ui/ShortText.h"

#include "engine/draw/Label.h"

#include <algorithm>

namespace ui {

namespace {

int linesOf(const engine::Label* label) { return std::max(1, int(label->box().height / label->lineHeight())); }

} // namespace

std::string_view firstBytes(std::string_view text, std::size_t size) {
    if (text.size() <= size) return text;
    // Bytes of the form 10xxxxxx continue a UTF-8 character. "a，" has 1 + 3 bytes; with `size` 3
    // the cut moves back to 1 and leaves "a".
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
        // Two lines to spare, as lines differ in bytes: with 3 allowed and 20 there, 5/20 of the
        // bytes stay.
        const std::size_t nearly = std::size_t(lines) + 2;
        kept = firstBytes(kept, count > nearly ? kept.size() * nearly / count : kept.size() - 1);
        label->setText(std::string(kept) + "…");
    }
}

void cutToWidth(engine::Label* label, float width) {
    if (label->contentSize().width <= width) return;
    // At a fixed width, excess text wraps into a second line, which cutToLines can count.
    label->setBox({width, 0});
    cutToLines(label, 1);
    label->setBox({});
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
    cutToLines(label, linesOf(label));
}

void setShortText(engine::Label* label, const std::string& text, const std::string& ending) {
    if (!label) return;
    label->setText(onOneLine(text + ending));
    for (std::string_view kept = text; label->lineCount() > linesOf(label) && !kept.empty();) {
        kept = firstBytes(kept, kept.size() - 1);
        label->setText(onOneLine(std::string(kept) + "…" + ending));
    }
}

void setTwoLines(engine::Label* label, const std::string& text) {
    if (!label) return;
    label->setText(onOneLine(text));
    cutToLines(label, 2);
    if (label->lineCount() < 2) return;
    const std::string whole = label->text();
    // Tries the last pause first. A break too far back leaves a first part that wraps itself,
    // which makes three lines.
    for (std::size_t end = whole.size(); end > 0; --end)
        for (const std::string_view pause : {"，", "。", "；", "：", "！", "？", "、"})
            if (end < whole.size() && whole.substr(0, end).ends_with(pause)) {
                label->setText(whole.substr(0, end) + "\n" + whole.substr(end));
                if (label->lineCount() == 2) return;
            }
    // No pause fitted, and the label still holds the last trial.
    label->setText(whole);
}

} // namespace ui

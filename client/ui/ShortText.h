// Texts of any length in places of a fixed one.
#pragma once

#include <string>
#include <string_view>

namespace engine {
class Label;
}

namespace ui {

// Cuts the label's text to so many lines; "…" says that there is more.
void cutToLines(engine::Label* label, int lines);

// The same by its width, for a label that keeps to one line.
void cutToWidth(engine::Label* label, float width);

// Shows as much of the text as the lines of the label's box hold, one at least; "…" says that there is more. A label
// without a box takes all of it.
void setShortText(engine::Label* label, const std::string& text);

// The same on two lines at most. The first one ends at a pause, so that the second is not left with a lone character.
void setTwoLines(engine::Label* label, const std::string& text);

// The same with an ending that always stays: a long name gives way to it.
void setShortText(engine::Label* label, const std::string& text, const std::string& ending);

// What was typed on several lines as one line: breaks become blanks.
std::string onOneLine(std::string text);

// Draws the label smaller if its text is wider than that.
void shrinkTo(engine::Label* label, float width);

// The text's first bytes, at most `size`, without half a character at the end.
std::string_view firstBytes(std::string_view text, std::size_t size);

} // namespace ui

// The text of a popup in the room that its layout gives it.
#pragma once

#include <string>

namespace qel {
class QELReader;
}

namespace ui {

// Shows the text in the label "msg". Where the layout has a scroll view "page" around the label, a short text stands in
// its middle and a long one scrolls; only then "pageEnd" is seen. Where it has a "panel" behind the label, the panel
// becomes as large as the text.
void setPopupText(qel::QELReader* popup, const std::string& text);

} // namespace ui

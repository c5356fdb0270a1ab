// The text of a popup in the room that its layout gives it.
#pragma once

#include <string>

namespace qel {
class QELReader;
}

namespace ui {

// Shows the text in the label "msg". What the layout has besides decides about its room:
// - In a scroll view "page" a long text scrolls. A short one begins at the top, or stands in the middle when its lines
//   are centred.
// - A "panel" behind the label becomes as large as the text, of which it takes a few lines.
// - With the property "cutsLongText" the label takes as many lines as it has room for.
void setPopupText(qel::QELReader* popup, const std::string& text);

} // namespace ui

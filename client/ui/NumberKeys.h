// The keys of the number pads: one row of a layout for each text of the pad's list "keyList". A real keyboard presses
// them too, and with its return key the button that says that the number is whole.
#pragma once

#include "engine/core/Geometry.h"

#include <functional>
#include <string>

namespace engine {
class Node;
}

namespace qel {
class QELReader;
}

namespace ui {

struct NumberKeys {
    const char* itemLayout;
    // Where the key of that index stands on the board. All sizes are whole numbers.
    std::function<engine::Vec2(int index, int count, engine::Node* board, engine::Node* key)> place;
    std::function<void(int index, const std::string& text)> onPress;
    int deleteKey; // the index of the key that a keyboard's backspace presses
    // Above 0 the key's button becomes as wide as the key, but for this gap.
    int gap = 0;
    const char* doneButton = "ok"; // that a keyboard's return key presses, where the pad has one
};

// Adds the keys to the pad's node "board".
void addNumberKeys(qel::QELReader* pad, const NumberKeys& keys);

// The usual pad: the digits in three columns, and in the last row a key that clears the text and one that takes the
// last digit away. It types into `text`, which lives as long as the pad, and tells each change. A number that stands
// there from the last time gives way to the first digit.
void addNumberPad(qel::QELReader* pad, std::string& text, std::function<void()> onTyped, const char* doneButton = "ok");

void removeLastCharacter(std::string& text);

} // namespace ui

// Finds a node by its name, whichever layout on screen it belongs to: what one popup asks of the screen below it.
#pragma once

#include <string_view>

namespace engine {
class Node;
}

namespace ui {

// The front one of those that are shown at `node` and below it, or null.
engine::Node* findFront(engine::Node* node, std::string_view name);

} // namespace ui

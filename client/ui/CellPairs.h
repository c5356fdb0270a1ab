// Cells in a strip that scrolls sideways, two above each other.
#pragma once

#include <cstddef>
#include <vector>

namespace engine {
class ListView;
class Node;
} // namespace engine

namespace ui {

// Shows the cells in the place of those of before. They are 120 high. The first of each pair stands below; an odd last
// one stands alone. With one row they stand side by side.
void showInPairs(engine::ListView* strip, const std::vector<engine::Node*>& cells, float columnWidth,
                 std::size_t rows = 2);

} // namespace ui

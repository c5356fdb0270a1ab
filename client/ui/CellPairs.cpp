/*
 * Rebuilds a strip from columns: each is a layout of its own as high as the strip, takes the next
 * `rows` cells and becomes one item of the list.
 */
#include "ui/CellPairs.h"

#include "engine/ui/ListView.h"

#include <cmath>

void ui::showInPairs(engine::ListView* strip, const std::vector<engine::Node*>& cells, float columnWidth,
                     std::size_t rows) {
    constexpr float cellHeight = 120;
    constexpr float left = 20;
    const float height = strip->contentSize().height;
    // Two rows in a strip 300 high leave (300 - 240) / 3 = 20, so the cells stand at 20 and 160.
    const float gap = (height - float(rows) * cellHeight) / float(rows + 1);
    // Where not all columns fit, as many as do are spread over the strip.
    const float view = strip->contentSize().width;
    // Rounds up, so 5 cells in two rows make 3 columns.
    const std::size_t columns = (cells.size() + rows - 1) / rows;
    // Four columns of 300 do not fit into 1000; three whole ones do, so each becomes 333.3 wide.
    if (columnWidth * float(columns) > view) columnWidth = view / std::floor(view / columnWidth);
    strip->removeAllItems();
    engine::Layout* column = nullptr;
    for (std::size_t i = 0; i < cells.size(); ++i) {
        if (i % rows == 0) {
            column = engine::Layout::create();
            column->setAnchorPoint({0, 0});
            column->setContentSize({columnWidth, height});
            strip->pushBackItem(column);
        }
        cells[i]->setPosition(left, i % rows == 0 ? gap : 2 * gap + cellHeight);
        column->addChild(cells[i]);
    }
    strip->setInnerSize({columnWidth * float(columns), height});
}

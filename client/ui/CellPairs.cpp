#include "ui/CellPairs.h"

#include "engine/ui/ListView.h"

void ui::showInPairs(engine::ListView* strip, const std::vector<engine::Node*>& cells, float columnWidth) {
    constexpr float cellHeight = 120;
    constexpr float left = 20;
    const float height = strip->contentSize().height;
    const float gap = (height - 2 * cellHeight) / 3;
    strip->removeAllItems();
    engine::Layout* column = nullptr;
    for (std::size_t i = 0; i < cells.size(); ++i) {
        if (i % 2 == 0) {
            column = engine::Layout::create();
            column->setAnchorPoint({0, 0});
            column->setContentSize({columnWidth, height});
            strip->pushBackItem(column);
        }
        cells[i]->setPosition(left, i % 2 == 0 ? gap : 2 * gap + cellHeight);
        column->addChild(cells[i]);
    }
    strip->setInnerSize({columnWidth * float((cells.size() + 1) / 2), height});
}

/*
 * Lays phrases out in columns of four in a list that scrolls sideways. Each phrase gets a row read
 * from the item layout, and a touch on it hands the phrase's index, not its text, to the caller.
 * The list is emptied first, so a repeated call replaces what was there, and its inner width is
 * set last from the number of columns.
 */
#include "ui/Phrases.h"

#include "engine/ui/ListView.h"
#include "framework/layout/QELReader.h"

namespace ui {

namespace {

constexpr std::size_t Rows = 4;
constexpr float ColumnWidth = 340;

} // namespace

void showPhrases(engine::ListView* list, const std::vector<std::string>& phrases, const std::string& itemLayout,
                 float itemHeight, const std::function<void(std::size_t phrase)>& onChosen) {
    if (!list) return;
    list->setScrollBarEnabled(false);
    list->setDirection(engine::ScrollView::Direction::Horizontal);
    list->setGravity(engine::ListView::Gravity::CenterVertical);
    list->removeAllItems();
    const float height = list->contentSize().height;
    // Whole division: ten phrases give two columns, and phrases 8 and 9 have no row.
    const std::size_t columns = phrases.size() / Rows;
    engine::Layout* column = nullptr;
    for (std::size_t phrase = 0; phrase < columns * Rows; ++phrase) {
        const std::size_t row = phrase % Rows;
        if (row == 0) {
            column = engine::Layout::create();
            column->setContentSize({ColumnWidth, height});
            list->pushBackItem(column);
        }
        auto* item = qel::QELReader::create();
        auto* root = item->read(itemLayout);
        if (!root) return;
        // Heights count upward, so row 0 is the lowest and the four rows stand centred. With a
        // height of 400 and rows of 80 they begin at 40, 120, 200 and 280.
        root->setPosition(5, (height - Rows * itemHeight) / 2 + itemHeight * float(row));
        if (auto* label = item->setLabelString("name", phrases[phrase])) {
            label->setBreaksOnlyAtBlanks(true);
            label->setMaxLineWidth(ColumnWidth);
        }
        if (auto* button = item->addClickEventListener("btn", [onChosen, phrase] { onChosen(phrase); })) {
            button->setOpacity(0);
            // Counted from one, so the first phrase's button has the tag 1, while the callback
            // gets 0.
            button->setTag(int(phrase) + 1);
        }
        column->addChild(root);
    }
    list->setInnerSize({ColumnWidth * float(columns), height});
}

} // namespace ui

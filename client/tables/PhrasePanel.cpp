#include "tables/PhrasePanel.h"

#include "engine/ui/Layout.h"
#include "session/UserManager.h"

namespace {

constexpr std::size_t Rows = 4;
constexpr float RowHeight = 66;
constexpr float ColumnWidth = 340;

} // namespace

void PhrasePanel::onEnter() {
    TablePopup::onEnter();
    if (auto* list = reader->find<engine::ListView>("textListView")) {
        list->setScrollBarEnabled(false);
        list->setDirection(engine::ScrollView::Direction::Horizontal);
        list->setGravity(engine::ListView::Gravity::CenterVertical);
    }
    refreshListView();
    qel::QELDirector::getInstance()->enableDialogMode(reader->find("chatbg"), {}, true);
}

void PhrasePanel::refreshListView() {
    auto* list = reader->find<engine::ListView>("textListView");
    if (!list) return;
    list->removeAllItems();
    const float height = list->contentSize().height;
    const std::size_t columns = UserManager::getInstance()->chatPhrases.size() / Rows;
    for (std::size_t column = 0; column < columns; ++column)
        list->pushBackItem(createColumn(column * Rows, height));
    list->setInnerSize({ColumnWidth * float(columns), height});
}

engine::Node* PhrasePanel::createColumn(std::size_t first, float height) {
    auto* column = engine::Layout::create();
    column->setContentSize({ColumnWidth, height});
    for (std::size_t row = 0; row < Rows; ++row) {
        auto* item = qel::QELReader::create();
        auto* root = item->read(game_.layout("chattext_item"));
        if (!root) break;
        root->setPosition(5, (height - Rows * RowHeight) / 2 + RowHeight * float(row));
        const std::size_t phrase = first + row;
        if (auto* label = item->setLabelString("name", UserManager::getInstance()->chatPhrases[phrase])) {
            label->setBreaksOnlyAtBlanks(true);
            label->setMaxLineWidth(ColumnWidth);
        }
        if (auto* button = item->addClickEventListener("btn", [this, number = int(phrase) + 1] { send({number}); }))
            button->setOpacity(0);
        column->addChild(root);
    }
    return column;
}

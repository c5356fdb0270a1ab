#include "social/chat/SocialTextController.h"

#include "framework/QELDirector.h"

namespace {

constexpr int Phrases = 8;
constexpr std::size_t Rows = 4;
constexpr engine::Size Cell{340, 70};

} // namespace

void SocialTextController::onEnter() {
    SocialBaseController::onEnter();
    listView = reader->find<engine::ListView>("listView");
    if (listView) {
        listView->setScrollBarEnabled(false);
        listView->setBackgroundNineSlice(true);
        listView->setDirection(engine::ScrollView::Direction::Horizontal);
        listView->setGravity(engine::ListView::Gravity::CenterVertical);
    }
    for (int i = 1; i <= Phrases; ++i)
        phrases.push_back(
            qel::QELDirector::getInstance()->getResource("main", "content_common_chat" + std::to_string(i)));
    refreshListView();
    qel::QELDirector::getInstance()->enableDialogMode(reader->find("chatBg"), {}, true);
}

void SocialTextController::refreshListView() {
    if (!listView) return;
    listView->removeAllItems();
    const float height = listView->contentSize().height;
    const std::size_t columns = phrases.size() / Rows;
    for (std::size_t column = 0; column < columns; ++column)
        listView->pushBackItem(createColumn(column * Rows, height));
    listView->setInnerSize({Cell.width * float(columns), float(int(height))});
}

engine::Node* SocialTextController::createColumn(std::size_t first, float height) {
    auto* column = engine::Layout::create();
    column->setContentSize({Cell.width, height});
    for (std::size_t row = 0; row < Rows; ++row) {
        auto* item = qel::QELReader::create();
        auto* root = item->read("layout/socialtext_item.qel");
        if (!root) break;
        root->setPosition(5, (height - Rows * Cell.height) / 2 + Cell.height * float(row));
        const std::string& phrase = phrases[first + row];
        if (auto* label = item->setLabelString("name", phrase)) {
            label->setBreaksOnlyAtBlanks(true);
            label->setMaxLineWidth(Cell.width);
        }
        if (auto* button = item->addClickEventListener("btn", [this, phrase] { btnClick(phrase); })) {
            button->setOpacity(0);
            button->setTag(int(first + row) + 1);
        }
        column->addChild(root);
    }
    return column;
}

void SocialTextController::btnClick(const std::string& phrase) {
    auto message = std::make_shared<ChatMessage>();
    message->content = phrase;
    finish(std::move(message));
}

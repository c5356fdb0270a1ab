#include "ui/NumInputBottomController.h"

#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "ui/NumberKeys.h"

namespace {

constexpr int DeleteKey = 10;
constexpr float RowMiddle = 40;

// One row, centred on the board.
engine::Vec2 placeInRow(int index, int count, engine::Node* board, engine::Node* key) {
    const int boardWidth = int(board->contentSize().width);
    const int width = int(key->contentSize().width);
    return {float(index * width + width / 2 + (boardWidth - count * width) / 2), RowMiddle};
}

} // namespace

void NumInputBottomController::showKeyBoard(engine::Node* parent, engine::Label* label) {
    engine::Node* popup = qel::QELDirector::getInstance()->addNode(parent, "layout/inputbottom.qel");
    if (auto* controller = qel::findController<NumInputBottomController>(popup)) {
        controller->target = label;
        controller->text = label ? label->text() : "";
    }
}

void NumInputBottomController::onEnter() {
    QELController::onEnter();
    ui::addNumberKeys(reader.get(), {"layout/inputbottom_item.qel", placeInRow,
                                     [this](int index, const std::string& key) { press(index, key); }, DeleteKey});
}

void NumInputBottomController::press(int index, const std::string& key) {
    if (index != DeleteKey)
        text += key;
    else
        ui::removeLastCharacter(text);
    if (target) target->setText(text);
}

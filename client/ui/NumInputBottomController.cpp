/*
 * Lays out a row of keys and writes what they type both into the keypad's own text and into the
 * label of the screen. Opening looks for a keypad among the children of the parent first and adds
 * one only when there is none, so a parent keeps a single keypad whose label can change.
 */
#include "ui/NumInputBottomController.h"

#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "ui/NumberKeys.h"

#include <utility>

namespace {

constexpr int DeleteKey = 10;
constexpr float RowMiddle = 40;

// One row, centred on the board.
engine::Vec2 placeInRow(int index, int count, engine::Node* board, engine::Node* key) {
    // Whole numbers keep keys on whole pixels. Eleven keys of 58 on a board of 640 leave 2 over,
    // so the first has its middle at 0 + 29 + 1 = 30 and the last at 610.
    const int boardWidth = int(board->contentSize().width);
    const int width = int(key->contentSize().width);
    return {float(index * width + width / 2 + (boardWidth - count * width) / 2), RowMiddle};
}

NumInputBottomController* keypadOf(const engine::Node* parent) {
    for (const engine::Ref<engine::Node>& child : parent->children())
        if (auto* keypad = qel::findController<NumInputBottomController>(child)) return keypad;
    return nullptr;
}

} // namespace

void NumInputBottomController::showKeyBoard(engine::Node* parent, engine::Label* label, const std::string& remembered) {
    NumInputBottomController* keypad = parent ? keypadOf(parent) : nullptr;
    if (keypad)
        keypad->comeBack();
    else
        keypad = qel::findController<NumInputBottomController>(
            qel::QELDirector::getInstance()->addNode(parent, "layout/inputbottom.qel"));
    if (!keypad) return;
    keypad->target = label;
    keypad->text = label ? label->text() : "";
    keypad->isRemembered_ = !remembered.empty() && keypad->text == remembered;
}

// It may have been sent away a moment ago.
void NumInputBottomController::comeBack() {
    reader->animationManager->stop("leave");
    reader->animationManager->play("come");
}

void NumInputBottomController::onEnter() {
    QELController::onEnter();
    ui::addNumberKeys(reader.get(), {"layout/inputbottom_item.qel", placeInRow,
                                     [this](int index, const std::string& key) { press(index, key); }, DeleteKey});
}

void NumInputBottomController::press(int index, const std::string& key) {
    // The mark falls with the first key, whichever it is. With "20" remembered, a 5 gives "5";
    // deleting first gives "2", and a 5 after that gives "25".
    if (std::exchange(isRemembered_, false) && index != DeleteKey) text.clear();
    if (index != DeleteKey)
        text += key;
    else
        ui::removeLastCharacter(text);
    if (target) target->setText(text);
}

/*
 * Fills the popup's board with a row for each payment method of the session. A tap on a row sends
 * the product and the chosen method to the "buy" command and closes the popup.
 */
#include "app/PaymentPickerController.h"

#include "engine/ui/Button.h"
#include "framework/FunctionFactory.h"
#include "session/UserManager.h"

namespace {

constexpr int SecondsBetweenOrders = 2;

// In whole units, so that the rows stand on pixels.
void place(engine::Node* row, int index, int count, engine::Size board) {
    const int width = int(row->contentSize().width);
    // Centres the rows as a block. Three rows of 200 on a board of 800 leave a margin of 100, so
    // their middles lie at 200, 400 and 600.
    const int x = width * index + width / 2 + (int(board.width) - width * count) / 2;
    row->setAnchorPoint({0.5f, 0.5f});
    row->setPosition(float(x), float(int(board.height) / 2));
}

} // namespace

void PaymentPickerController::onEnter() {
    QELController::onEnter();
    engine::Node* board = reader->find("board");
    if (!board) return owner()->removeFromParent();
    const std::vector<Payment*>& payments = UserManager::getInstance()->payments;
    for (int i = 0; i < int(payments.size()); ++i)
        if (engine::Node* row = createRow(*payments[std::size_t(i)])) {
            // Counts all methods, so a row that could not be read leaves its place empty.
            place(row, i, int(payments.size()), board->contentSize());
            board->addChild(row);
        }
}

engine::Node* PaymentPickerController::createRow(const Payment& payment) {
    qel::QELReader* rowReader = qel::QELReader::create();
    engine::Node* row = rowReader->read("layout/chargetype_item.qel");
    if (!row) return nullptr;
    // A method that the layout does not know yet keeps the name that the hall has for it, and the layout's picture.
    const std::string& caption = rowReader->getProperty(payment.type + "_text");
    const std::string& icon = rowReader->getProperty(payment.type + "_icon");
    rowReader->setLabelString("label", caption.empty() ? payment.name : caption);
    if (auto* button = rowReader->find<engine::Button>("btn"); button && !icon.empty()) {
        button->setNormalPicture(icon, engine::PictureSource::Frame);
        button->setPressedPicture("");
        button->setDisabledPicture("");
    }
    // Copies the type, so that a later tap does not depend on the session's list of payments.
    rowReader->addClickDelayEventListener("btn", SecondsBetweenOrders, [this, type = payment.type] { pay(type); });
    return row;
}

void PaymentPickerController::pay(const std::string& type) {
    // "buy" splits this text at blanks, so the product must not contain one. It is read before the
    // popup goes.
    fn::FunctionFactory::getInstance()->invoke("buy", owner()->userText() + " " + type);
    owner()->removeFromParent();
}

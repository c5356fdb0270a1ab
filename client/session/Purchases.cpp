// Purchases: how to pay, the order, and the confirmation of what was paid.
#include "session/GameServices.h"

#include "engine/scene/Director.h"
#include "engine/scene/Notifications.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/layout/QELReader.h"
#include "session/ServiceCall.h"
#include "session/UserManager.h"
#include "ui/WaitingController.h"

namespace {

constexpr int PickerZ = 100000; // above every popup
constexpr int SecondsBetweenOrders = 2;

void endPurchase(const char* outcome) {
    fn::FunctionFactory::getInstance()->invoke("pay_callback", outcome);
    WaitingController::hideGlobalWaitting();
}

// Receipts come as plain Base64 or already encoded for a form, so that their percent signs must stay.
std::string receiptValue(const std::string& word) {
    std::string value;
    for (const char character : word)
        if (character == '+')
            value += "%2B";
        else if (character == '&')
            value += "%26";
        else
            value += character;
    return value;
}

// Places the row of a payment method: the rows form one block in the middle of the board.
void placeRow(engine::Node* row, int index, int count, engine::Size board) {
    const int width = int(row->contentSize().width);
    const int x = width * index + width / 2 + (int(board.width) - width * count) / 2;
    row->setAnchorPoint({0.5f, 0.5f});
    row->setPosition(float(x), float(int(board.height) / 2));
}

engine::Node* createRow(const Payment& payment, const std::function<void()>& onPicked) {
    qel::QELReader* reader = qel::QELReader::create();
    engine::Node* row = reader->read("layout/chargetype_item.qel");
    if (!row) return nullptr;
    // A method that the layout does not know yet keeps the name that the server has for it, and the layout's picture.
    const std::string& caption = reader->getProperty(payment.type + "_text");
    const std::string& icon = reader->getProperty(payment.type + "_icon");
    reader->setLabelString("label", caption.empty() ? payment.name : caption);
    if (auto* button = reader->find<engine::Button>("btn"); button && !icon.empty()) {
        button->setNormalPicture(icon, engine::PictureSource::Frame);
        button->setPressedPicture("");
        button->setDisabledPicture("");
    }
    reader->addClickDelayEventListener("btn", SecondsBetweenOrders, onPicked);
    return row;
}

} // namespace

void GameServices::doBuy(const std::string& productId) {
    const std::vector<Payment*> payments = UserManager::getInstance()->payments;
    if (payments.size() == 1) return doBuy(productId, payments.front()->type);

    qel::QELReader* reader = qel::QELReader::create();
    engine::Node* picker = reader->read("layout/chargetype.qel");
    engine::Node* board = reader->find("board");
    engine::Scene* scene = engine::director().runningScene();
    if (!picker || !board || !scene) return;
    for (int i = 0; i < int(payments.size()); ++i) {
        const Payment* payment = payments[std::size_t(i)];
        engine::Node* row = createRow(*payment, [this, productId, payment, picker] {
            doBuy(productId, payment->type);
            picker->removeFromParent();
        });
        if (!row) continue;
        placeRow(row, i, int(payments.size()), board->contentSize());
        board->addChild(row);
    }
    scene->addChild(picker, PickerZ);
}

void GameServices::doBuy(const std::string& productId, const std::string& payType) {
    WaitingController::showGlobalWaitting("");
    service::ask({.path = "/rest/game2/pay",
                  .values = {{"46", productId}, {"45", "product"}, {"44", payType}},
                  .keys = service::Game,
                  // The payment module ends the purchase.
                  .onSuccess =
                      [](const service::Reply& reply) {
                          fn::FunctionFactory::getInstance()->invoke(reply.message,
                                                                     JsonUtil::getString(reply.body, "q"));
                      },
                  .onRefused =
                      [](const service::Reply& reply) {
                          WaitingController::hideGlobalWaitting();
                          reply.runMessage();
                      },
                  .onFailed = [] { endPurchase("payFault"); }});
}

void GameServices::onPaySuccess(const std::string& receipt, const std::string& signature) {
    // Without the server's confirmation the store's module keeps the receipt, and reports the purchase again.
    service::ask({.path = "/rest/game2/pay_result",
                  .values = {{"43", receiptValue(receipt)}, {"47", receiptValue(signature)}},
                  .keys = service::Game,
                  .onSuccess =
                      [receipt](const service::Reply&) {
                          engine::notifications().post("refreshData");
                          fn::FunctionFactory::getInstance()->invoke("iap", "paySuccess " + receipt);
                          endPurchase("paySuccess");
                      },
                  .onRefused =
                      [](const service::Reply& reply) {
                          reply.runMessage();
                          endPurchase("payFault");
                      },
                  .onFailed = [] { endPurchase("payFault"); }});
}

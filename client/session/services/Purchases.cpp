// Purchases: how to pay, the order, and the confirmation of what was paid.
#include "session/services/GameServices.h"

#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/WaitingController.h"
#include "wire/game2/shop.h"

namespace {

// --- Which way to pay

constexpr int PickerZ = 100000; // above every popup
constexpr int SecondsBetweenOrders = 2;

// In whole units, so that the rows stand on pixels.
void place(engine::Node* row, int index, int count, engine::Size board) {
    const int width = int(row->contentSize().width);
    const int x = width * index + width / 2 + (int(board.width) - width * count) / 2;
    row->setAnchorPoint({0.5f, 0.5f});
    row->setPosition(float(x), float(int(board.height) / 2));
}

engine::Node* createRow(const Payment& payment, std::function<void(const std::string& type)> choose) {
    qel::QELReader* reader = qel::QELReader::create();
    engine::Node* row = reader->read("layout/chargetype_item.qel");
    if (!row) return nullptr;
    // A method that the layout does not know yet keeps the name that the hall has for it, and the layout's picture.
    const std::string& caption = reader->getProperty(payment.type + "_text");
    const std::string& icon = reader->getProperty(payment.type + "_icon");
    reader->setLabelString("label", caption.empty() ? payment.name : caption);
    if (auto* button = reader->find<engine::Button>("btn"); button && !icon.empty()) {
        button->setNormalPicture(icon, engine::PictureSource::Frame);
        button->setPressedPicture("");
        button->setDisabledPicture("");
    }
    reader->addClickDelayEventListener("btn", SecondsBetweenOrders,
                                       [choose = std::move(choose), type = payment.type] { choose(type); });
    return row;
}

// One row for each method that the hall offers, side by side in the middle of "board".
void openPicker(const std::string& productId) {
    engine::Node* picker = qel::QELDirector::getInstance()->addNode("layout/chargetype.qel");
    if (!picker) return;
    picker->setZOrder(PickerZ);
    engine::Node* board = qel::QELReader::of(picker)->find("board");
    if (!board) return picker->removeFromParent();
    const auto choose = [productId, picker](const std::string& type) {
        fn::FunctionFactory::getInstance()->invoke("buy", productId + " " + type);
        picker->removeFromParent();
    };
    const std::vector<Payment*>& payments = UserManager::getInstance()->payments;
    for (int i = 0; i < int(payments.size()); ++i)
        if (engine::Node* row = createRow(*payments[std::size_t(i)], choose)) {
            place(row, i, int(payments.size()), board->contentSize());
            board->addChild(row);
        }
}

// --- The order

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

// --- Payments of which the hall has not heard yet: a line each, "<receipt> <signature>"

constexpr const char* UnheardPayments = "unheard_payments";

std::vector<std::string> unheardPayments() {
    return qel::StringUtil::splitString(UserManager::getInstance()->getSecretForKey(UnheardPayments), "\n");
}

void forgetPayment(const std::string& payment) {
    std::string others;
    for (const std::string& other : unheardPayments())
        if (other != payment) others += other + '\n';
    UserManager::getInstance()->setSecretForKey(UnheardPayments, others);
}

void keepPayment(const std::string& payment) {
    forgetPayment(payment); // the store may report it twice
    UserManager* session = UserManager::getInstance();
    session->setSecretForKey(UnheardPayments, session->getSecretForKey(UnheardPayments) + payment + '\n');
}

} // namespace

void GameServices::doBuy(const std::string& productId) {
    const std::vector<Payment*>& payments = UserManager::getInstance()->payments;
    if (payments.size() == 1) return doBuy(productId, payments.front()->type);
    openPicker(productId);
}

void GameServices::doBuy(const std::string& productId, const std::string& payType) {
    buyer_ = UserManager::getInstance()->user.id;
    WaitingController::showGlobalWaitting("");
    service::ask({.path = "/rest/game2/pay",
                  .values = {{game2::payment::Product, productId},
                             {game2::payment::Kind, "product"},
                             {game2::payment::Module, payType}},
                  .keys = service::Game,
                  // The payment module ends the purchase.
                  .onSuccess =
                      [](const service::Reply& reply) {
                          fn::FunctionFactory::getInstance()->invoke(
                              reply.message, JsonUtil::getString(reply.body, game2::payment::Order));
                      },
                  .onRefused =
                      [](const service::Reply& reply) {
                          WaitingController::hideGlobalWaitting();
                          reply.runMessage();
                      },
                  .onFailed = [] { endPurchase("payFault"); }});
}

bool GameServices::takePayment() {
    const int user = UserManager::getInstance()->user.id;
    const int buyer = std::exchange(buyer_, 0);
    return user != 0 && (buyer == 0 || buyer == user);
}

// What is paid is paid once: telling it again does no harm.
void GameServices::onPaySuccess(const std::string& receipt, const std::string& signature) {
    const std::string payment = receipt + ' ' + signature;
    keepPayment(payment);
    service::ask({.path = "/rest/game2/pay_result",
                  .values = {{game2::payment::Receipt, receiptValue(receipt)},
                             {game2::payment::Signature, receiptValue(signature)}},
                  .keys = service::Game,
                  .onSuccess =
                      [receipt, payment](const service::Reply&) {
                          forgetPayment(payment);
                          fn::FunctionFactory::getInstance()->invoke("iap", "paySuccess " + receipt);
                          endPurchase("paySuccess");
                      },
                  .onRefused =
                      [payment](const service::Reply& reply) {
                          forgetPayment(payment);
                          reply.runMessage();
                          endPurchase("payFault");
                      },
                  .failureTip = "wish_waits", // it is paid: nobody has to do it again
                  .onFailed = [] { endPurchase("payFault"); },
                  .changesCoins = true,
                  .wish = service::newWish(),
                  .outlivesFaults = true});
}

void GameServices::tellPayments() {
    for (const std::string& payment : unheardPayments())
        if (const std::size_t blank = payment.find(' '); blank != payment.npos)
            onPaySuccess(payment.substr(0, blank), payment.substr(blank + 1));
}

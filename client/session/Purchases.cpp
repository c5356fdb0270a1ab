// Purchases: how to pay, the order, and the confirmation of what was paid.
#include "session/GameServices.h"

#include "engine/scene/Node.h"
#include "framework/JsonUtil.h"
#include "session/ServiceCall.h"
#include "session/UserManager.h"
#include "ui/WaitingController.h"

namespace {

constexpr int PickerZ = 100000; // above every popup

// The last step of a purchase, with "paySuccess" or "payFault" as its outcome. It also takes away
// the waiting sign that doBuy put up, so a path that ends a purchase without it has to hide the
// sign itself.
void endPurchase(const char* outcome) {
    fn::FunctionFactory::getInstance()->invoke("pay_callback", outcome);
    WaitingController::hideGlobalWaitting();
}

// Receipts come as plain Base64 or already encoded for a form, so that their percent signs must stay.
std::string receiptValue(const std::string& word) {
    // In a form a bare "+" is read as a blank and "&" begins the next field. So "ab+c" becomes
    // "ab%2Bc", while a receipt that already says "ab%2Bc" passes unchanged.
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

} // namespace

void GameServices::doBuy(const std::string& productId) {
    const std::vector<Payment*>& payments = UserManager::getInstance()->payments;
    // A single way to pay leaves nothing to choose. With several, or with none, the picker opens
    // and is given the product.
    if (payments.size() == 1) return doBuy(productId, payments.front()->type);
    if (engine::Node* picker = qel::QELDirector::getInstance()->addNode("layout/chargetype.qel", productId))
        picker->setZOrder(PickerZ);
}

void GameServices::doBuy(const std::string& productId, const std::string& payType) {
    // Noted for takePayment, because another user may have signed in by the time the payment
    // arrives.
    buyer_ = UserManager::getInstance()->user.id;
    WaitingController::showGlobalWaitting("");
    service::ask({.path = "/rest/game2/pay",
                  .values = {{"46", productId}, {"45", "product"}, {"44", payType}},
                  .keys = service::Game,
                  // The payment module ends the purchase.
                  .onSuccess =
                      [](const service::Reply& reply) {
                          // The message is the name of the payment module on the bus, and "q" is
                          // what it needs to go on. The waiting sign stays up meanwhile.
                          fn::FunctionFactory::getInstance()->invoke(reply.message,
                                                                     JsonUtil::getString(reply.body, "q"));
                      },
                  .onRefused =
                      [](const service::Reply& reply) {
                          // A refusal hides the sign but tells "pay_callback" nothing; the
                          // server's own message speaks instead.
                          WaitingController::hideGlobalWaitting();
                          reply.runMessage();
                      },
                  .onFailed = [] { endPurchase("payFault"); }});
}

// Tells whether a payment that arrives now may go to the signed-in user, and uses up the note of
// the buyer. With buyer 7 it is true for user 7 and false for user 8; with buyer 0 no order is
// noted, and whoever is signed in may take it.
bool GameServices::takePayment() {
    const int user = UserManager::getInstance()->user.id;
    const int buyer = std::exchange(buyer_, 0);
    return user != 0 && (buyer == 0 || buyer == user);
}

void GameServices::onPaySuccess(const std::string& receipt, const std::string& signature) {
    // Without the server's confirmation the store's module keeps the receipt, and reports the purchase again.
    service::ask({.path = "/rest/game2/pay_result",
                  .values = {{"43", receiptValue(receipt)}, {"47", receiptValue(signature)}},
                  .keys = service::Game,
                  .onSuccess =
                      [receipt](const service::Reply&) {
                          refreshScore();
                          // The module gets the receipt as it came, without the encoding for the
                          // form. This is sent on success alone, as it is the confirmation that
                          // the module waits for.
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

#include "desktop/DemoPayment.h"

#include "ui/ConfirmController.h"
#include "ui/WaitingController.h"

void DemoPayment::connect() {
    fn::FunctionFactory::getInstance()->addFunction("demopay", std::make_shared<DemoPayment>());
}

std::string DemoPayment::invoke(const std::string& argument) {
    const std::vector<std::string> words = splitString(argument, " ");
    if (words.size() != 2 || words[0] != "order") return "";
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    WaitingController::hideGlobalWaitting();
    ConfirmController::confirm(
        nullptr, "这里没有真正的支付，不会扣钱。要当作已经付款吗？",
        [bus, order = words[1]](engine::Widget*) { bus->invoke("iap_callback", "paysuccess " + order + " demo"); },
        [bus](engine::Widget*) { bus->invoke("pay_callback", std::string("payFault")); });
    return "";
}

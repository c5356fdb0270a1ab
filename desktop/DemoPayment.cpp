/*
 * Plays a purchase through on the bus. An "order" message stores the name of the goods in bought_
 * and opens a dialog, whose buttons report "paysuccess" or "payFault". A later "paySuccess" takes
 * the name out again for the tip.
 */
#include "desktop/DemoPayment.h"

#include "ui/ConfirmController.h"
#include "ui/MessageController.h"
#include "ui/WaitingController.h"

void DemoPayment::connect() {
    // One object under both names, so that what one hears of an order is known to the other.
    const auto payment = std::make_shared<DemoPayment>();
    for (const char* name : {"demopay", "iap"})
        fn::FunctionFactory::getInstance()->addFunction(name, payment);
}

std::string DemoPayment::invoke(const std::string& argument) {
    const std::vector<std::string> words = splitString(argument, " ");
    if (words.size() < 2) return "";
    const std::string& order = words[1];
    if (words[0] == "order") {
        // For "order 17 Red hat" this is 5 + 1 + 2 = 8, the blank before the offer. The offer is
        // cut from the argument because it may hold blanks itself.
        const std::size_t end = words[0].size() + 1 + order.size();
        std::string offer = argument.size() > end ? argument.substr(end + 1) : "";
        const std::size_t price = offer.find('\n');
        bought_[order] = offer.substr(0, price);
        if (price != offer.npos) offer.replace(price, 1, "，");
        ask(order, offer);
    } else if (words[0] == "paySuccess") {
        const auto bought = bought_.extract(order); // none of an earlier start
        const std::string what = bought ? bought.mapped() : "";
        MessageController::tip(what.empty() ? "您买的东西已经到账" : what + "已经到账");
    }
    return "";
}

void DemoPayment::ask(const std::string& order, const std::string& offer) {
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    WaitingController::hideGlobalWaitting();
    windows::ofOthers(ConfirmController::confirm(
        nullptr, offer + "\n\n在这里买东西不用真的付钱，\n点“确定”就能收到。",
        [bus, order](engine::Widget*) { bus->invoke("iap_callback", "paysuccess " + order + " demo"); },
        [bus](engine::Widget*) { bus->invoke("pay_callback", std::string("payFault")); }));
}

// The payment module of the desktop, where nothing can be paid: it says so, and asks whether to go on as if it were.
// Once the hall has confirmed the payment, the player reads what he has got.
#pragma once

#include "framework/FunctionFactory.h"

#include <map>

class DemoPayment : public fn::Function {
public:
    // Puts it on the bus, as "demopay", and as "iap", which hears what is confirmed.
    static void connect();

    // "order <number> <what is bought>", as the hall gives it out, with the price in a second line; later
    // "paySuccess <number>".
    std::string invoke(const std::string& argument) override;

private:
    void ask(const std::string& order, const std::string& offer);

    std::map<std::string, std::string> bought_; // by their orders
};

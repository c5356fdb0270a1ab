// The payment module of the desktop, where nothing can be paid: it says so, and asks whether to go on as if it were.
#pragma once

#include "framework/FunctionFactory.h"

class DemoPayment : public fn::Function {
public:
    // Puts it on the bus, as "demopay".
    static void connect();

    // "order <number>", as the hall gives it out.
    std::string invoke(const std::string& argument) override;
};

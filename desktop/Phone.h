// What the phone's own side would supply: the bus module "platform", which tells of the device.
#pragma once

#include "framework/FunctionFactory.h"

class Phone : public fn::Function {
public:
    // Puts it on the bus.
    static void connect();

    // "uid", "os", ...: a question each. What this machine cannot do is answered by "".
    std::string invoke(const std::string& question) override;
};

// A named object on the bus that a part of the client brings along, such as the launcher of its tables. The application
// makes it when its time comes and knows the name alone.
//
// Whoever supplies one defines it beside its class, and it announces itself while the library is loaded:
//
//     const SuppliedFunction launcher("game_ddz", SuppliedFunction::When::StartUp,
//                                     [] { return std::make_shared<DDZGameLauncher>(); });
#pragma once

#include "framework/FunctionFactory.h"

#include <functional>
#include <memory>
#include <string>

class SuppliedFunction {
public:
    enum class When {
        StartUp, // once
        SignIn,  // a new one for each user, in place of the one before
    };
    using Factory = std::function<std::shared_ptr<fn::Function>()>;

    SuppliedFunction(std::string name, When when, Factory factory, fn::Runs runs = fn::Runs::AtOnce);

    // Puts all that are due now on the bus.
    static void makeAll(When when);
};

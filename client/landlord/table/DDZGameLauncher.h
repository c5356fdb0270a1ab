// Opens a landlord table: "<zone> <friend room> <room address> [<match>]", as zones and friend rooms ask for it.
#pragma once

#include "framework/FunctionFactory.h"

class DDZGameLauncher : public fn::Function {
public:
    std::string invoke(const std::string& argument) override;
};

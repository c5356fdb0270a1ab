// Opens a table of the poker family: "<zone> <friend room> <address> [<match>]", as zones and friend rooms ask for it.
#pragma once

#include "framework/FunctionFactory.h"

class PokerGameLauncher : public fn::Function {
public:
    std::string invoke(const std::string& argument) override;
};

/*
 * Collects the makers of named functions and, when their time comes, puts what they make on the
 * bus.
 */
#include "session/SuppliedFunction.h"

#include <vector>

namespace {

struct Supply {
    std::string name;
    SuppliedFunction::When when;
    SuppliedFunction::Factory factory;
    fn::Runs runs;
};

std::vector<Supply>& supplies() {
    // Made on first use, because suppliers in other files may announce themselves before this
    // file's own globals exist.
    static std::vector<Supply> all;
    return all;
}

} // namespace

SuppliedFunction::SuppliedFunction(std::string name, When when, Factory factory, fn::Runs runs) {
    supplies().push_back({std::move(name), when, std::move(factory), runs});
}

void SuppliedFunction::makeAll(When when) {
    for (const Supply& supply : supplies())
        if (supply.when == when)
            fn::FunctionFactory::getInstance()->addFunction(supply.name, supply.factory(), supply.runs);
}

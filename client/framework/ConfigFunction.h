// The settings that the program starts with and that servers and the Java side add: "set HOST http://..." stores a word
// under a key, "get HOST" answers with it. From any thread.
#pragma once

#include "framework/FunctionFactory.h"

#include <map>
#include <mutex>
#include <string>

namespace fn {

class ConfigFunction : public Function {
public:
    std::string invoke(const std::string& argument) override;

private:
    std::mutex mutex_;
    std::map<std::string, std::string> values_;
};

// The value that the program, a server or the Java side has set under that key, "" when nobody has.
std::string config(const std::string& key);

} // namespace fn

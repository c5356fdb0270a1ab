/*
 * Keeps words under keys in a map, guarded by a mutex, behind the text commands "set" and "get".
 */
#include "framework/ConfigFunction.h"

#include "engine/core/Log.h"

namespace fn {

std::string ConfigFunction::invoke(const std::string& argument) {
    const std::vector<std::string> words = splitString(argument, " ");
    const std::string verb = words.empty() ? "" : words[0];
    const std::lock_guard lock(mutex_);
    if (verb == "set") {
        // "set HOST" stores "", "set" alone changes nothing, and words after the third are
        // dropped.
        if (words.size() > 1) values_[words[1]] = words.size() > 2 ? words[2] : "";
    } else if (verb == "get") {
        const auto value = words.size() > 1 ? values_.find(words[1]) : values_.end();
        // Copied while the lock is still held.
        if (value != values_.end()) return value->second;
    } else {
        engine::log("not support %s", verb.c_str());
    }
    return {};
}

std::string config(const std::string& key) { return FunctionFactory::getInstance()->invoke("config", "get " + key); }

} // namespace fn

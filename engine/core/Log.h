// The platform log: printf-formatted lines on standard error, or wherever a test sends them. Any thread may log.
// Whoever logs an address, a form or a message first takes the secrets out of it.
#pragma once

#include <functional>
#include <string>

namespace engine {

[[gnu::format(printf, 1, 2)]] void log(const char* format, ...);

// Every line goes to `sink` as well, on the thread that logs it; an empty one ends that.
void setLogSink(std::function<void(const std::string& line)> sink);

} // namespace engine

#include "engine/core/Log.h"

#include <cstdarg>
#include <cstdio>
#include <memory>
#include <mutex>

namespace engine {

namespace {

using Sink = std::function<void(const std::string&)>;

struct Output {
    std::mutex mutex;
    std::shared_ptr<const Sink> sink;
};

Output& output() {
    static Output& instance = *new Output;
    return instance;
}

std::string print(const char* format, std::va_list arguments) {
    std::va_list again;
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, again);
    va_end(again);
    if (length < 0) return format;
    std::string line(std::size_t(length), '\0');
    std::vsnprintf(line.data(), line.size() + 1, format, arguments);
    return line;
}

} // namespace

void log(const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    const std::string line = print(format, arguments);
    va_end(arguments);

    std::fprintf(stderr, "%s\n", line.c_str());
    // Called without the lock: a sink may log, or replace itself.
    std::shared_ptr<const Sink> sink;
    {
        std::lock_guard lock(output().mutex);
        sink = output().sink;
    }
    if (sink) (*sink)(line);
}

void setLogSink(std::function<void(const std::string& line)> sink) {
    std::lock_guard lock(output().mutex);
    output().sink = sink ? std::make_shared<const Sink>(std::move(sink)) : nullptr;
}

} // namespace engine

/*
 * Formats each line, writes it under one lock to standard error or a file, and then hands it to
 * the sink, if one is set. Stream, file name, sizes and sink are shared by all threads in one
 * Output, whose methods expect its mutex to be held.
 */
#include "engine/core/Log.h"

#include "engine/core/LogFile.h"

#include <cstdarg>
#include <cstdio>
#include <memory>
#include <mutex>
#include <utility>

namespace engine {

namespace {

using Sink = std::function<void(const std::string&)>;

struct Output {
    std::mutex mutex;
    std::shared_ptr<const Sink> sink;
    std::FILE* stream = stderr;
    std::string file; // "" for standard error
    std::size_t size = 0;
    std::size_t limit = 0;

    // The old stream is closed only once the new one is open, so a failure leaves the log where it
    // was. An existing file is continued, hence its size is taken from its end.
    bool open() {
        std::FILE* opened = std::fopen(file.c_str(), "ae");
        if (!opened) return false;
        if (stream != stderr) std::fclose(stream);
        stream = opened;
        std::fseek(stream, 0, SEEK_END);
        size = std::size_t(std::ftell(stream));
        return true;
    }
    void write(const std::string& line) {
        std::fprintf(stream, "%s\n", line.c_str());
        if (file.empty()) return;
        std::fflush(stream);
        size += line.size() + 1;
        if (size < limit) return;
        // The open stream follows the renamed file until open() replaces it.
        std::rename(file.c_str(), (file + ".old").c_str());
        open();
    }
};

// Never destroyed, so that destructors may still log while the program ends.
Output& output() {
    static Output& instance = *new Output;
    return instance;
}

std::string print(const char* format, std::va_list arguments) {
    std::va_list again;
    // Measuring uses up an argument list, and the second pass needs one too.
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

    // Called without the lock: a sink may log, or replace itself.
    std::shared_ptr<const Sink> sink;
    {
        std::lock_guard lock(output().mutex);
        output().write(line);
        sink = output().sink;
    }
    if (sink) (*sink)(line);
}

bool logToFile(const std::string& file, std::size_t limit) {
    std::lock_guard lock(output().mutex);
    // open() reads the name, so it is set first and put back on failure.
    const std::string before = std::exchange(output().file, file);
    output().limit = limit;
    const bool isOpen = output().open();
    if (!isOpen) output().file = before;
    return isOpen;
}

void setLogSink(std::function<void(const std::string& line)> sink) {
    std::lock_guard lock(output().mutex);
    // Shared, so a thread that is just calling the old sink keeps it alive.
    output().sink = sink ? std::make_shared<const Sink>(std::move(sink)) : nullptr;
}

} // namespace engine

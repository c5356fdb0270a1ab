/*
 * Takes lines from its callers into two queues and has one thread of its own write them, so that a
 * caller holds the mutex only for the queueing and never during a write. What is wanted goes out
 * before the complaints, and complaints beyond a minute's share or the queue's room shrink to a
 * number. Callers and thread share one Lines object, which lives as long as either holds it. At
 * the end the destructor raises a flag, and the thread empties the queues and reports back.
 */
#include "hall/Terminal.h"

#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <cstdio>
#include <deque>
#include <mutex>
#include <optional>
#include <poll.h>
#include <string_view>
#include <thread>
#include <unistd.h>
#include <utility>

namespace hall {

namespace {

using Clock = std::chrono::steady_clock;

constexpr std::size_t MostWaiting = 100;
constexpr int MostComplaints = 20; // a minute
constexpr std::size_t LongestComplaint = 200;
constexpr auto Farewell = std::chrono::milliseconds(300);

struct Line {
    int file;
    std::string text;
};

// Of strangers' words nothing reaches a terminal but what it can print.
std::string printable(std::string_view text) {
    std::string safe;
    for (const char character : text.substr(0, LongestComplaint)) {
        char code[5];
        // The cast stops a byte from 0x80 up from being widened with its sign where char is
        // signed: 0xe4 gives \xe4, four characters that fill the buffer together with the closing
        // zero.
        std::snprintf(code, sizeof code, "\\x%02x", static_cast<unsigned char>(character));
        const bool isPlain = character >= ' ' && character <= '~';
        safe += isPlain ? std::string(1, character) : code;
    }
    return text.size() > LongestComplaint ? safe + "..." : safe;
}

// A partial write goes on with the rest. A file that does not block answers EAGAIN when it is
// full, and poll then waits without limit, which holds up only the writing thread.
void write(const Line& line) {
    for (std::string_view rest = line.text; !rest.empty();) {
        const ssize_t written = ::write(line.file, rest.data(), rest.size());
        if (written > 0) rest.remove_prefix(std::size_t(written));
        if (written >= 0 || errno == EINTR) continue;
        if (errno != EAGAIN) return; // nobody reads it any more
        pollfd room{line.file, POLLOUT, 0};
        ::poll(&room, 1, -1);
    }
}

} // namespace

struct Terminal::Lines {
    const int output;
    const int errors;

    std::mutex mutex; // of all that follows
    std::condition_variable changed{};
    std::deque<Line> wanted{}; // are written before the complaints
    std::deque<Line> complaints{};
    Clock::time_point nextMinute{};
    int complaintsOfMinute = 0;
    long untold = 0;               // complaints that only count
    Clock::time_point countTime{}; // when they are told
    bool isEnding = false;
    bool isWritten = false; // all of it, at the end

    void add(std::deque<Line>& kind, int file, const std::string& text) {
        kind.push_back({file, text + '\n'});
        // With 100 wanted lines waiting, a new complaint is itself the one that goes, and it is
        // counted. An oldest wanted line goes only when no complaint is left, and without being
        // counted.
        if (wanted.size() + complaints.size() > MostWaiting) {
            if (!complaints.empty()) count();
            (complaints.empty() ? wanted : complaints).pop_front();
        }
        changed.notify_all();
    }

    void complain(const std::string& text) {
        // A minute starts with the first complaint after the previous one ran out. The 21st
        // complaint within it is the first that is only counted.
        if (const Clock::time_point now = Clock::now(); now >= nextMinute) {
            nextMinute = now + std::chrono::minutes(1);
            complaintsOfMinute = 0;
        }
        if (++complaintsOfMinute <= MostComplaints)
            add(complaints, errors, printable(text));
        else
            count();
    }

    void count() {
        // The first untold complaint sets the time for the whole number, and later ones only raise
        // it. If the minute is already over, the number is due at once.
        if (untold++ > 0) return;
        countTime = nextMinute;
        changed.notify_all();
    }

    // The next line to write; none at the end.
    std::optional<Line> take(std::unique_lock<std::mutex>& lock) {
        for (;;) {
            const bool isCountDue = Clock::now() >= countTime || (isEnding && complaints.empty());
            if (wanted.empty() && untold > 0 && isCountDue)
                return Line{errors, "hall: " + std::to_string(std::exchange(untold, 0)) + " more complaints\n"};
            if (std::deque<Line>& kind = wanted.empty() ? complaints : wanted; !kind.empty()) {
                Line next = std::move(kind.front());
                kind.pop_front();
                return next;
            }
            // Nothing is lost by ending here: both queues are empty, and an untold number would
            // have been due above.
            if (isEnding) return std::nullopt;
            if (untold > 0)
                changed.wait_until(lock, countTime);
            else
                changed.wait(lock);
        }
    }

    void writeAll() {
        std::unique_lock lock(mutex);
        while (const std::optional<Line> next = take(lock)) {
            // The line has left its queue, so the mutex can go while the write blocks, and others
            // keep adding.
            lock.unlock();
            write(*next);
            lock.lock();
        }
        isWritten = true;
        changed.notify_all();
    }
};

Terminal::Terminal(int output, int errors)
    : lines_(new Lines{output, errors}) {
    // With a handler in place, writing to a closed pipe fails with EPIPE instead of ending the
    // program. A handler falls back to the default on exec, while an ignored signal would stay
    // ignored.
    std::signal(SIGPIPE, [](int) {}); // programs that this one starts have it as ever
    std::thread([lines = lines_] { lines->writeAll(); }).detach();
}

Terminal::~Terminal() {
    std::unique_lock lock(lines_->mutex);
    lines_->isEnding = true;
    lines_->changed.notify_all();
    // Waiting gives up the mutex, which the thread needs to finish.
    lines_->changed.wait_for(lock, Farewell, [this] { return lines_->isWritten; });
}

void Terminal::say(const std::string& line) {
    const std::lock_guard lock(lines_->mutex);
    lines_->add(lines_->wanted, lines_->output, line);
}

void Terminal::warn(const std::string& line) {
    const std::lock_guard lock(lines_->mutex);
    lines_->add(lines_->wanted, lines_->errors, line);
}

void Terminal::complain(const std::string& line) {
    const std::lock_guard lock(lines_->mutex);
    lines_->complain(line);
}

Terminal& terminal() {
    static Terminal terminal(STDOUT_FILENO, STDERR_FILENO);
    return terminal;
}

} // namespace hall

// The time at the tables of a room: it moves them along several times a second, on a thread of its own. A test that
// lets a whole evening pass in a moment holds it.
#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace hall::tables {

class Clock {
public:
    explicit Clock(std::function<void(double seconds)> tick)
        : tick_(std::move(tick)) {}
    ~Clock() { stop(); }

    void start() {
        stop();
        isRunning_ = true;
        thread_ = std::thread([this] { run(); });
    }
    void stop() {
        if (!thread_.joinable()) return;
        {
            const std::lock_guard lock(mutex_);
            isRunning_ = false;
        }
        wake_.notify_all();
        thread_.join();
    }
    void hold() {
        const std::lock_guard lock(mutex_);
        isHeld_ = true;
    }

private:
    void run() {
        std::unique_lock lock(mutex_);
        for (auto last = std::chrono::steady_clock::now();;) {
            wake_.wait_for(lock, std::chrono::milliseconds(50), [this] { return !isRunning_; });
            if (!isRunning_) return;
            const auto now = std::chrono::steady_clock::now();
            const std::chrono::duration<double> passed = now - std::exchange(last, now);
            if (isHeld_) continue;
            lock.unlock();
            tick_(passed.count());
            lock.lock();
        }
    }

    const std::function<void(double)> tick_;
    std::mutex mutex_; // of all that follows
    std::condition_variable wake_;
    bool isRunning_ = false;
    bool isHeld_ = false;
    std::thread thread_;
};

} // namespace hall::tables

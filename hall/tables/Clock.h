// The time at the tables of a room: it moves them along several times a second, on a thread of its own. A test that
// lets a whole evening pass in a moment holds it.
//
// While the program stands still nobody can play, so that time does not pass for the tables either.
#pragma once

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>
#include <utility>

namespace hall::tables {

class Clock {
public:
    using Time = std::chrono::steady_clock::time_point;
    static constexpr double LongestTick = 0.5; // seconds

    explicit Clock(std::function<void(double seconds)> tick, std::function<Time()> now = std::chrono::steady_clock::now)
        : tick_(std::move(tick))
        , now_(std::move(now)) {}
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
        for (Time last = now_();;) {
            wake_.wait_for(lock, std::chrono::milliseconds(50), [this] { return !isRunning_; });
            if (!isRunning_) return;
            const Time now = now_();
            const std::chrono::duration<double> passed = now - std::exchange(last, now);
            if (isHeld_) continue;
            lock.unlock();
            tick_(std::min(passed.count(), LongestTick));
            lock.lock();
        }
    }

    const std::function<void(double)> tick_;
    const std::function<Time()> now_;
    std::mutex mutex_; // of all that follows
    std::condition_variable wake_;
    bool isRunning_ = false;
    bool isHeld_ = false;
    std::thread thread_;
};

} // namespace hall::tables

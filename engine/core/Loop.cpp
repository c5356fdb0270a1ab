#include "engine/core/Loop.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace engine {

namespace {

// Never destroyed: a worker thread may still post while the program ends.
struct Queue {
    std::mutex mutex;
    std::condition_variable filled;
    std::vector<std::function<void()>> tasks;
};

Queue& queue() {
    static Queue& instance = *new Queue;
    return instance;
}

std::atomic<std::thread::id> engineThread{};

} // namespace

void enterEngineThread() {
    std::thread::id nobody{};
    engineThread.compare_exchange_strong(nobody, std::this_thread::get_id());
}

bool isEngineThread() { return engineThread == std::this_thread::get_id(); }

void post(std::function<void()> task) {
    {
        std::lock_guard lock(queue().mutex);
        queue().tasks.push_back(std::move(task));
    }
    queue().filled.notify_all();
}

void runPosted() {
    std::vector<std::function<void()>> tasks;
    {
        std::lock_guard lock(queue().mutex);
        tasks.swap(queue().tasks);
    }
    for (const auto& task : tasks)
        task();
}

bool waitForPosted(double seconds) {
    std::unique_lock lock(queue().mutex);
    return queue().filled.wait_for(lock, std::chrono::duration<double>(seconds), [] { return !queue().tasks.empty(); });
}

} // namespace engine

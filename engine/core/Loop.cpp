/*
 * Carries work between threads. What any thread gives to post() waits in one queue until
 * runPosted() is called and runs on the caller's thread; what is given to runAside() is run by a
 * few helper threads, which may post their results back. Each queue has its own mutex, and no task
 * runs while one is held, so tasks may add further ones.
 */
#include "engine/core/Loop.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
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

class Helpers {
public:
    // One to three threads: eight cores give 4 - 1 = 3, and an unknown number, reported as 0,
    // gives 2 - 1 = 1.
    Helpers() {
        // The frames need a core for themselves.
        const unsigned count = std::clamp(std::thread::hardware_concurrency(), 2u, 4u) - 1;
        for (unsigned i = 0; i < count; ++i)
            threads_.emplace_back([this] { work(); });
    }

    void add(std::function<void()> task) {
        {
            std::lock_guard lock(mutex_);
            // Once stopped, new tasks are dropped without a word.
            if (stopped_) return;
            tasks_.push_back(std::move(task));
        }
        filled_.notify_one();
    }

    bool areBusy() {
        std::lock_guard lock(mutex_);
        return working_ > 0 || !tasks_.empty();
    }

    // Tasks already begun are finished, as join() waits for them; those still in the queue are not
    // run.
    void stop() {
        {
            std::lock_guard lock(mutex_);
            stopped_ = true;
        }
        filled_.notify_all();
        for (std::thread& thread : threads_)
            thread.join();
    }

private:
    void work() {
        for (std::unique_lock lock(mutex_);;) {
            filled_.wait(lock, [this] { return stopped_ || !tasks_.empty(); });
            if (stopped_) return;
            const std::function<void()> task = std::move(tasks_.front());
            tasks_.pop_front();
            // Counted under the same lock that takes the task from the queue, so areBusy() never
            // misses one in between. A task must not throw: an exception leaving the thread ends
            // the program.
            ++working_;
            lock.unlock();
            task();
            lock.lock();
            --working_;
        }
    }

    std::mutex mutex_;
    std::condition_variable filled_;
    std::deque<std::function<void()>> tasks_;
    int working_ = 0; // threads
    bool stopped_ = false;
    std::vector<std::thread> threads_;
};

Helpers& helpers() {
    // What is destroyed late may still ask for help, so this stays; only its threads end with the program.
    static Helpers& helpers = *new Helpers;
    static const struct Stopper {
        ~Stopper() { helpers.stop(); }
    } stopper;
    return helpers;
}

} // namespace

void enterEngineThread() {
    std::thread::id nobody{};
    // The first caller's thread stays the engine thread; later calls change nothing. Before the
    // first, isEngineThread() is false everywhere.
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
        // Taken out in one go: what these tasks post themselves waits for the next call, so a task
        // that posts itself again cannot keep this one from ending.
        tasks.swap(queue().tasks);
    }
    for (const auto& task : tasks)
        task();
}

// Runs nothing itself. True means that tasks are waiting, at once if some were there already;
// false that the time went by without any.
bool waitForPosted(double seconds) {
    std::unique_lock lock(queue().mutex);
    return queue().filled.wait_for(lock, std::chrono::duration<double>(seconds), [] { return !queue().tasks.empty(); });
}

void runAside(std::function<void()> task) { helpers().add(std::move(task)); }

bool isAnythingAside() { return helpers().areBusy(); }

} // namespace engine

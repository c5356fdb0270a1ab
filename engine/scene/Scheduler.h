// Timers, each known by its target and a key. The target need not be a node; it is compared, never followed.
//
// The first run comes after `delay`, or after one interval when there is none; then one run an interval, `repeat` more
// times (0: one run in all, Forever: until unscheduled). An interval below a millisecond runs every frame. What a frame
// overshoots carries over, so 0.04 s gives 25 runs a second at 60 frames. Scheduling again under a pending key re-arms
// that timer with the new times and keeps its old function. In its last run a timer counts as done: its callback may
// schedule the next one under the same key. A callback is told the seconds since the run before.
#pragma once

#include <functional>
#include <memory>
#include <string_view>

namespace engine {

class Scheduler {
public:
    using Callback = std::function<void(float seconds)>;
    static constexpr unsigned Forever = ~0u;

    void schedule(const void* target, std::string_view key, Callback callback, float interval, unsigned repeat,
                  float delay, bool paused = false);
    void unschedule(const void* target, std::string_view key);
    void unscheduleAll(const void* target);
    bool isScheduled(const void* target, std::string_view key) const;
    // Of all targets. It stays the same where nothing is left behind.
    int countTimers() const;
    void pause(const void* target);
    void resume(const void* target);
    // Holds every timer that there is now, beside what pause() does; one that gets new times runs again.
    void holdAll(bool held);

    // The director calls it once a frame. Timers may come and go from inside a callback.
    void update(float seconds);

private:
    friend Scheduler& scheduler();
    Scheduler();
    ~Scheduler();
    struct State;
    std::unique_ptr<State> state_;
};

Scheduler& scheduler();

} // namespace engine

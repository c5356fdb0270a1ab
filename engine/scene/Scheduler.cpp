#include "engine/scene/Scheduler.h"

#include <algorithm>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {

namespace {

// What the sum of many frame times may fall short of the time that it stands for.
constexpr double Rounding = 1e-6;
// What is meant to run more often than this runs every frame.
constexpr float ShortestInterval = 0.001f;

struct Timer {
    const void* target;
    std::string key;
    Scheduler::Callback callback;
    double interval = 0;
    double due = 0;    // seconds until the next run
    double waited = 0; // seconds from the run before to the next one
    unsigned repeat = 0;
    unsigned armedIn = 0; // the update that was the last one when the timer got its times
    bool paused = false;
    bool held = false;
    bool done = false;
    bool calling = false;

    void arm(float interval, unsigned repeat, float delay, unsigned update) {
        this->interval = interval >= ShortestInterval ? interval : 0;
        this->repeat = repeat;
        due = waited = delay > 0 ? delay : this->interval;
        armedIn = update;
        held = false;
    }
};

} // namespace

struct Scheduler::State {
    std::vector<std::unique_ptr<Timer>> timers; // in the order of their runs; done ones leave after an update
    std::unordered_map<const void*, std::vector<Timer*>> targets;
    unsigned updates = 0;

    Timer* find(const void* target, std::string_view key) const {
        const auto found = targets.find(target);
        if (found == targets.end()) return nullptr;
        for (Timer* timer : found->second)
            if (timer->key == key) return timer;
        return nullptr;
    }

    // The timer makes no more runs and its key is free. What its callback holds is let go, unless it is being called.
    void finish(Timer& timer) {
        timer.done = true;
        const auto found = targets.find(timer.target);
        std::erase(found->second, &timer);
        if (found->second.empty()) targets.erase(found);
        if (!timer.calling) timer.callback = nullptr;
    }

    void tick(Timer& timer, double seconds) {
        timer.due -= seconds;
        while (!timer.done && !timer.paused && !timer.held && timer.due <= Rounding) {
            const double elapsed = timer.waited > 0 ? timer.waited : seconds;
            timer.due += timer.interval;
            timer.waited = timer.interval;
            timer.calling = true;
            if (timer.repeat == 0)
                finish(timer);
            else if (timer.repeat != Forever)
                --timer.repeat;
            timer.callback(float(elapsed));
            timer.calling = false;
            if (timer.interval == 0) timer.due = 0;
            if (timer.interval == 0 || timer.armedIn == updates) break;
        }
    }
};

Scheduler::Scheduler()
    : state_(std::make_unique<State>()) {}
Scheduler::~Scheduler() = default;

void Scheduler::schedule(const void* target, std::string_view key, Callback callback, float interval, unsigned repeat,
                         float delay, bool paused) {
    if (Timer* pending = state_->find(target, key)) {
        pending->arm(interval, repeat, delay, state_->updates);
        return;
    }
    auto timer = std::make_unique<Timer>(Timer{target, std::string(key), std::move(callback)});
    timer->arm(interval, repeat, delay, state_->updates);
    timer->paused = paused;
    state_->targets[target].push_back(timer.get());
    state_->timers.push_back(std::move(timer));
}

void Scheduler::unschedule(const void* target, std::string_view key) {
    if (Timer* timer = state_->find(target, key)) state_->finish(*timer);
}

void Scheduler::unscheduleAll(const void* target) {
    for (auto found = state_->targets.find(target); found != state_->targets.end();
         found = state_->targets.find(target))
        state_->finish(*found->second.back());
}

bool Scheduler::isScheduled(const void* target, std::string_view key) const { return state_->find(target, key); }

int Scheduler::countTimers() const {
    return int(std::count_if(state_->timers.begin(), state_->timers.end(),
                             [](const std::unique_ptr<Timer>& timer) { return !timer->done; }));
}

void Scheduler::pause(const void* target) {
    if (const auto found = state_->targets.find(target); found != state_->targets.end())
        for (Timer* timer : found->second)
            timer->paused = true;
}

void Scheduler::resume(const void* target) {
    if (const auto found = state_->targets.find(target); found != state_->targets.end())
        for (Timer* timer : found->second)
            timer->paused = false;
}

void Scheduler::holdAll(bool held) {
    for (const auto& timer : state_->timers)
        timer->held = held;
}

void Scheduler::update(float seconds) {
    ++state_->updates;
    // Timers that are added meanwhile, and those that get new times, begin with the next update.
    for (std::size_t i = 0, count = state_->timers.size(); i < count; ++i) {
        Timer& timer = *state_->timers[i];
        if (timer.done || timer.paused || timer.held || timer.armedIn == state_->updates) continue;
        state_->tick(timer, seconds);
    }
    std::erase_if(state_->timers, [](const std::unique_ptr<Timer>& timer) { return timer->done; });
}

Scheduler& scheduler() {
    static Scheduler& instance = *new Scheduler;
    return instance;
}

} // namespace engine

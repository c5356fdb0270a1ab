// What a frame costs the engine's thread, at the pace of a phone's screen.
#pragma once

#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Director.h"

#include <chrono>
#include <ctime>

using Clock = std::chrono::steady_clock;

inline double milliseconds(Clock::duration time) { return std::chrono::duration<double, std::milli>(time).count(); }

// Milliseconds that this thread has computed, or the whole program.
inline double workedSoFar(clockid_t clock = CLOCK_THREAD_CPUTIME_ID) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// Shows one frame and rests until the next is due. Without drawing the graphics driver has no part in it.
inline double drawFrame(bool draws = true) {
    const Clock::time_point start = Clock::now();
    const double before = workedSoFar();
    engine::director().step(1 / 60.f, draws);
    const double time = workedSoFar() - before;
    const double wall = milliseconds(Clock::now() - start);
    if (wall < 16) engine::waitForPosted((16 - wall) / 1000);
    return time;
}

// Of one core, with all threads, at 60 frames a second.
inline double shareOfACore(double seconds, bool drawsAll = false) {
    const double before = workedSoFar(CLOCK_PROCESS_CPUTIME_ID);
    const double end = engine::director().time() + seconds;
    while (engine::director().time() < end) {
        if (drawsAll) engine::canvas().renderer().clear({}); // what was shown is gone
        drawFrame();
    }
    return (workedSoFar(CLOCK_PROCESS_CPUTIME_ID) - before) / (seconds * 1e3);
}

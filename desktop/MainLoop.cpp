#include "desktop/MainLoop.h"

#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Director.h"
#include "engine/scene/Screen.h"

#include <chrono>
#include <cstdio>

using namespace engine;

namespace {

// The design is wide; narrower screens show all of its width, wider ones all of its height.
void fitDesign() {
    constexpr Size design{1334, 750};
    const Size frame = screen().frameSize();
    const bool wide = frame.width / frame.height > 1.8f;
    screen().setDesignResolution(design, wide ? ResolutionPolicy::FixedHeight : ResolutionPolicy::FixedWidth);
}

} // namespace

bool MainLoop::open(const Options& options) {
    options_ = options;
    if (options_.picture.empty()) {
        if (canvas().openWindow("Card hall", options_.size)) {
            fitDesign();
            return true;
        }
        options_.picture = "cardhall.png";
        std::fprintf(stderr, "No window can be opened here: drawing one picture into %s instead.\n",
                     options_.picture.c_str());
    }
    if (!canvas().openOffscreen(options_.size)) return false;
    screen().setFrameSize(options_.size);
    fitDesign();
    return true;
}

int MainLoop::run() {
    if (canvas().isWindow()) {
        runWindow();
        return 0;
    }
    return runPicture() ? 0 : 1;
}

void MainLoop::runWindow() {
    using Clock = std::chrono::steady_clock;
    const auto seconds = [](Clock::duration time) { return std::chrono::duration<double>(time).count(); };
    // After a long halt (the machine slept, a window was dragged) the game goes on where it was.
    constexpr double longestFrame = 0.25;

    const Clock::time_point start = Clock::now();
    Clock::time_point last = start;
    while (canvas().pollEvents() && !director().isEnded()) {
        const Clock::time_point now = Clock::now();
        if (options_.after && seconds(now - start) >= *options_.after) break;
        director().step(float(std::min(seconds(now - last), longestFrame)));
        last = now;
        // The display sets the pace; where it does not, the frame's interval does.
        const double rest = director().frameInterval() - seconds(Clock::now() - now);
        if (rest > 0.002) waitForPosted(rest);
    }
}

bool MainLoop::runPicture() {
    const double end = director().time() + options_.after.value_or(4);
    do
        director().step(1 / 60.f);
    while (director().time() < end && !director().isEnded());
    if (!canvas().readPixels().save(options_.picture)) return false;
    std::printf("%s\n", options_.picture.c_str());
    return true;
}

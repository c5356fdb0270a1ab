#include "desktop/MainLoop.h"

#include "app/GameApplication.h"
#include "desktop/Interruption.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Director.h"
#include "engine/scene/Screen.h"
#include "engine/sound/Audio.h"
#include "framework/FunctionFactory.h"
#include "room/NetworkManager.h"
#include "session/UserManager.h"

#include <chrono>
#include <cstdio>
#include <thread>
#include <utility>

using namespace engine;

bool MainLoop::open(const Options& options) {
    options_ = options;
    interruption::followTerminal();
    const bool wantsWindow = options_.picture.empty() && options_.walk.empty();
    if (wantsWindow && canvas().openWindow("灯下棋牌", options_.size)) {
        GameApplication::fitDesign();
        return true;
    }
    if (wantsWindow) {
        const bool showsHall = options_.layout.empty();
        (showsHall ? options_.walk : options_.picture) = showsHall ? "cardhall-pictures" : "cardhall.png";
        std::fprintf(stderr, "No window can be opened here: %s instead.\n",
                     showsHall ? "walking through the hall and writing pictures" : "drawing one picture");
    }
    interruption::listen();
    if (!canvas().openOffscreen(options_.size)) return false;
    screen().setFrameSize(options_.size);
    GameApplication::fitDesign();
    return true;
}

int MainLoop::run() {
    if (canvas().isWindow()) {
        runWindow();
        return 0;
    }
    return runPicture() ? 0 : 1;
}

void MainLoop::close() {
    NetworkManager::sharedNetworkManager()->dropRoom();
    audio().stopAll();
    audio().stopMusic();
    director().reset();
    UserManager::getInstance()->emptyUser(); // and with him the line over which the hall reaches him
    fn::FunctionFactory::getInstance()->removeFunction("imagePicker"); // whose dialog stands on the desktop
    canvas().close();
}

void MainLoop::runWindow() {
    using Clock = std::chrono::steady_clock;
    const auto seconds = [](Clock::duration time) { return std::chrono::duration<double>(time).count(); };
    // After a frame that loaded a screen, moves would jump to their end.
    constexpr double LongestFrame = 0.1;
    // The tables go on while the window is put away: the others wait for his card, and his time runs.
    constexpr double HiddenInterval = 0.05;

    const Clock::time_point start = Clock::now();
    Clock::time_point last = start;
    bool wasHidden = false;
    while (canvas().pollEvents() && !director().isEnded()) {
        const Clock::time_point now = Clock::now();
        if (options_.after && seconds(now - start) >= *options_.after) break;
        const bool isHidden = canvas().isHidden();
        if (isHidden != std::exchange(wasHidden, isHidden)) isHidden ? audio().pauseAll() : audio().resumeAll();
        const double passed = seconds(now - last);
        director().skip(std::max(0.0, passed - LongestFrame));
        director().step(float(std::min(passed, LongestFrame)), !isHidden);
        last = now;
        // The display sets the pace of the frames that are drawn, their interval that of the others.
        const double interval = isHidden ? HiddenInterval : director().frameInterval();
        const double rest = interval - seconds(Clock::now() - now);
        if (rest > 0.002) std::this_thread::sleep_for(std::chrono::duration<double>(rest));
    }
}

bool MainLoop::runPicture() {
    const double end = director().time() + options_.after.value_or(4);
    do
        director().step(1 / 60.f);
    while (director().time() < end && !director().isEnded() && !interruption::hasCome());
    if (interruption::hasCome() || !canvas().readPixels().save(options_.picture)) return false;
    std::printf("%s\n", options_.picture.c_str());
    return true;
}

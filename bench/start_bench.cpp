// What a player sees stutter: the longest frame of each screen after the first picture, from the launch over the
// sign-in of a guest to the lobby; and what the lobby costs while nobody touches it. Counted is what the engine's
// thread computes, in milliseconds: the pixels are coloured by the graphics chip, or by other threads where there is
// none.
#include "app/GameApplication.h"
#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Screen.h"
#include "engine/store/Files.h"
#include "hall/Server.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <filesystem>
#include <unistd.h>

using namespace engine;

namespace {

constexpr Size window{1334, 750};
using Clock = std::chrono::steady_clock;

double milliseconds(Clock::duration time) { return std::chrono::duration<double, std::milli>(time).count(); }

// Milliseconds that this thread has computed, or the whole program.
double workedSoFar(clockid_t clock = CLOCK_THREAD_CPUTIME_ID) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

Node* findVisible(Node* node, std::string_view name) {
    if (!node || !node->isVisible() || node->name() == name) return node && node->isVisible() ? node : nullptr;
    for (const Ref<Node>& child : node->children())
        if (Node* found = findVisible(child, name)) return found;
    return nullptr;
}

// Draws one frame and rests until the next is due.
double drawFrame() {
    const Clock::time_point start = Clock::now();
    const double before = workedSoFar();
    director().step(1 / 60.f);
    const double time = workedSoFar() - before;
    const double wall = milliseconds(Clock::now() - start);
    if (wall < 16) waitForPosted((16 - wall) / 1000);
    return time;
}

// The longest frame until that node stands, and for a second more.
double longestUntil(const char* node) {
    double longest = 0;
    const Clock::time_point giveUp = Clock::now() + std::chrono::seconds(30);
    while (!findVisible(director().runningScene(), node) && Clock::now() < giveUp)
        longest = std::max(longest, drawFrame());
    for (int i = 0; i < 60; ++i)
        longest = std::max(longest, drawFrame());
    return longest;
}

double tapAndWait(const char* button, const char* node) {
    if (const Node* found = findVisible(director().runningScene(), button)) {
        const Vec2 place = found->toWorldSpace(Vec2(found->contentSize()) / 2);
        input().touchBegan(0, place);
        const double time = drawFrame();
        input().touchEnded(0, place);
        return std::max(time, longestUntil(node));
    }
    return 0;
}

// Of one core, with all threads, at 60 frames a second.
double shareOfACore(double seconds) {
    const double before = workedSoFar(CLOCK_PROCESS_CPUTIME_ID);
    const double end = director().time() + seconds;
    while (director().time() < end) {
        drawFrame();
    }
    return (workedSoFar(CLOCK_PROCESS_CPUTIME_ID) - before) / (seconds * 1e3);
}

void startOfTheHall(benchmark::State& state) {
    enterEngineThread();
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("cardhall-bench-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    files().setWritablePath(folder.string() + "/");
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    files().setRoot((program.parent_path().parent_path() / "resources").string());
    hall::Server server;
    if (!canvas().openOffscreen(window) || !server.start()) return state.SkipWithError("no graphics driver or hall");
    screen().setFrameSize(window);
    for (auto _ : state) {
        const Clock::time_point start = Clock::now();
        startUp({.game = server.url(), .upload = server.url(), .download = server.url()});
        GameApplication::getInstance()->onLaunch();
        drawFrame();
        state.counters["first picture"] = milliseconds(Clock::now() - start);
        state.counters["loading"] = longestUntil("btnPos0");
        state.counters["sign-in"] = tapAndWait("btnPos0", "close");
        state.counters["lobby"] = tapAndWait("close", "settingBtn");
        shareOfACore(15); // what greets the player comes to rest
        state.counters["core, line runs"] = shareOfACore(20);
        if (Node* line = findVisible(director().runningScene(), "noticeBoard")) line->unscheduleAll();
        state.counters["core, still"] = shareOfACore(20);
        state.counters["settings"] = tapAndWait("settingBtn", "music_value");
    }
    director().reset();
    canvas().close();
    std::filesystem::remove_all(folder);
}
BENCHMARK(startOfTheHall)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

} // namespace

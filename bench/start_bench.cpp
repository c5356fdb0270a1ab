// What a player sees stutter: the longest frame of each screen after the first picture, from the launch over the
// sign-in of a guest and the lobby to a landlord table; what the lobby costs while nobody touches it, and a frame of
// the table while a bomb goes off. Counted is what the engine's thread computes, in milliseconds: the pixels are
// coloured by the graphics chip, or by other threads where there is none.
#include "Frames.h"

#include "app/GameApplication.h"
#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Director.h"
#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Screen.h"
#include "engine/store/Files.h"
#include "engine/ui/Menu.h"
#include "hall/Server.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/GameScene.h"
#include "tables/TableEffects.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <unistd.h>

using namespace engine;

namespace {

constexpr Size window{1334, 750};
Node* findVisible(Node* node, std::string_view name) {
    if (!node || !node->isVisible() || node->name() == name) return node && node->isVisible() ? node : nullptr;
    for (const Ref<Node>& child : node->children())
        if (Node* found = findVisible(child, name)) return found;
    return nullptr;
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

double tap(const Node* node) {
    const Vec2 place = node->toWorldSpace(Vec2(node->contentSize()) / 2);
    input().touchBegan(0, place);
    const double time = drawFrame();
    input().touchEnded(0, place);
    return time;
}

double tapAndWait(const char* button, const char* node) {
    const Node* found = findVisible(director().runningScene(), button);
    if (!found) return 0;
    const double time = tap(found);
    return std::max(time, longestUntil(node));
}

// --- The landlord table

GameScene* landlordScene() {
    const Scene* scene = director().runningScene();
    return scene && !scene->children().empty() ? as<GameScene>(scene->children()[0]) : nullptr;
}

double longestUntil(const std::function<bool()>& condition) {
    double longest = 0;
    const Clock::time_point giveUp = Clock::now() + std::chrono::seconds(30);
    while (!condition() && Clock::now() < giveUp)
        longest = std::max(longest, drawFrame());
    return longest;
}

// Its actions and the walk through its nodes. The second picture shows what is there already, so nothing is sent.
double programsShareOfAFrame() {
    const double start = workedSoFar();
    director().step(1 / 60.f, false);
    const double actions = workedSoFar() - start;
    director().step(0);
    const double before = workedSoFar();
    director().step(0);
    return actions + workedSoFar() - before;
}

void playAtTheTable(benchmark::State& state) {
    const Node* zone = findVisible(director().runningScene(), "cellBtn");
    if (!zone) return state.SkipWithError("no zones");
    const Clock::time_point start = Clock::now();
    tap(zone);
    const double slide = longestUntil([] { return landlordScene() != nullptr; });
    drawFrame();
    state.counters["table, until it loads"] = milliseconds(Clock::now() - start);
    const auto startButton = [] {
        BaseGameLayer* table = landlordScene() ? landlordScene()->table() : nullptr;
        return table ? table->m_pButtonMenu->childByTag(tag::Start) : nullptr;
    };
    state.counters["table"] = std::max(slide, longestUntil([&] { return startButton() != nullptr; }));
    if (!startButton()) return state.SkipWithError("no table");
    shareOfACore(3);
    state.counters["core, table waits"] = shareOfACore(10);
    state.counters["core, table waits, all drawn"] = shareOfACore(10, true);
    tap(startButton());
    BaseGameLayer* table = landlordScene()->table();
    state.counters["deal"] = longestUntil([&] { return table->m_pButtonMenu->childByTag(tag::RobYes) != nullptr; });

    table->addChild(BombLayer::create(), 100);
    double sum = 0;
    constexpr int Frames = 60;
    for (int i = 0; i < Frames; ++i)
        sum += programsShareOfAFrame();
    state.counters["frame with a bomb"] = sum / Frames;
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
    GameApplication::prepareLaunch();
    if (!canvas().openOffscreen(window) || !server.start()) return state.SkipWithError("no graphics driver or hall");
    screen().setFrameSize(window);
    for (auto _ : state) {
        const Clock::time_point start = Clock::now();
        startUp({.game = server.url(), .upload = server.url(), .download = server.url()});
        GameApplication::getInstance()->onLaunch();
        state.counters["launch"] = milliseconds(Clock::now() - start);
        state.counters["first picture"] = drawFrame();
        state.counters["loading"] = longestUntil("btnPos0");
        state.counters["sign-in"] = tapAndWait("btnPos0", "close");
        state.counters["lobby"] = tapAndWait("close", "settingBtn");
        shareOfACore(15); // what greets the player comes to rest
        state.counters["core, line runs"] = shareOfACore(20);
        state.counters["core, line runs, all drawn"] = shareOfACore(20, true);
        if (Node* line = findVisible(director().runningScene(), "noticeBoard")) line->unscheduleAll();
        state.counters["core, still"] = shareOfACore(20);
        state.counters["settings"] = tapAndWait("settingBtn", "music_value");
        input().keyPressed(KeyCode::Back);
        input().keyReleased(KeyCode::Back);
        longestUntil("btn_game_type_21.png");
        state.counters["zones"] = tapAndWait("btn_game_type_21.png", "cellBtn");
        playAtTheTable(state);
    }
    director().reset();
    canvas().close();
    std::filesystem::remove_all(folder);
}
BENCHMARK(startOfTheHall)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

} // namespace

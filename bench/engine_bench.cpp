// What a frame costs the program: running the actions, walking the scene and filling the vertices. That ends where the
// graphics driver begins; `withDriver` goes on until the driver has taken the frame. Colouring the pixels, which a
// machine without a graphics chip does on other threads, is waited for outside the measured time.
#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Label.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Action.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Screen.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <random>

using namespace engine;

namespace {

constexpr Size window{1334, 750};
using Clock = std::chrono::steady_clock;

// Notes when everything it shows has been handed to the renderer.
class MeasuredScene : public Scene {
public:
    void visit(Renderer& renderer) override {
        Scene::visit(renderer);
        visited = Clock::now();
    }
    Clock::time_point visited;
};

// 2,000 sprites of one sheet with a text among every ten of them.
MeasuredScene* crowdedTable(bool moving) {
    Texture* sheet = textures().add("bench", Image{256, 256, std::vector<std::uint8_t>(256 * 256 * 4, 200)});
    std::vector<Ref<SpriteFrame>> frames;
    for (int i = 0; i < 16; ++i)
        frames.push_back(SpriteFrame::create(sheet, {float(i % 4) * 64, float(i / 4) * 64, 60, 60}));

    std::minstd_rand random(7);
    const auto place = [&] { return Vec2(float(random() % 1334), float(random() % 750)); };
    const auto wander = [&](Node* node) {
        const Vec2 way(float(random() % 100) - 50, float(random() % 100) - 50);
        node->runAction(repeatForever(sequence({moveBy(2, way), moveBy(2, -way)})));
        node->runAction(repeatForever(rotateBy(3, 360)));
    };
    MeasuredScene* scene = make<MeasuredScene>();
    for (int i = 0; i < 2000; ++i) {
        Sprite* sprite = Sprite::create(frames[std::size_t(i) % 16]);
        sprite->setPosition(place());
        // Small ones, so that the rasteriser is not the only thing to wait for.
        sprite->setScale(0.1f);
        scene->addChild(sprite);
        if (moving) wander(sprite);
        if (i % 10) continue;
        Label* label = Label::create("金币 " + std::to_string(random() % 10000), "", 20);
        label->setPosition(place());
        scene->addChild(label);
        if (moving) wander(label);
    }
    return scene;
}

void frame(benchmark::State& state, bool moving, bool withDriver) {
    enterEngineThread();
    if (!canvas().openOffscreen(window)) return state.SkipWithError("no graphics driver");
    canvas().renderer().setTexturesPerCall(8); // as on a phone
    screen().setFrameSize(window);
    MeasuredScene* scene = crowdedTable(moving);
    director().runScene(scene);
    for (int i = 0; i < 3; ++i)
        director().step(1 / 60.f);
    for (auto _ : state) {
        const Clock::time_point start = Clock::now();
        director().step(1 / 60.f);
        const Clock::time_point end = withDriver ? Clock::now() : scene->visited;
        state.SetIterationTime(std::chrono::duration<double>(end - start).count());
        canvas().readPixels(); // waits for them
    }
    state.counters["draw calls"] = canvas().renderer().statistics().drawCalls;
    state.counters["quads"] = canvas().renderer().statistics().vertices / 4;
    director().reset();
    ReleasePool::drain();
}
BENCHMARK_CAPTURE(frame, still, false, false)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(frame, moving, true, false)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(frame, stillWithDriver, false, true)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(frame, movingWithDriver, true, true)->UseManualTime()->Unit(benchmark::kMillisecond);

// A paragraph that changes in every frame: decoding, measuring and breaking it into lines.
void textLayout(benchmark::State& state) {
    enterEngineThread();
    std::string text;
    for (int i = 0; i < 20; ++i)
        text += "地主先出牌，其他玩家可以跟牌或者不要。Landlord plays first. ";
    Label* label = Label::create(text, "", 24, {600, 0});
    int number = 0;
    for (auto _ : state)
        label->setText(text + std::to_string(++number));
    state.SetItemsProcessed(state.iterations() * std::int64_t(text.size()));
    ReleasePool::drain();
}
BENCHMARK(textLayout)->Unit(benchmark::kMicrosecond);

} // namespace

// What tests need that go on for long with whatever chance brings. It brings the same every time, or what SEED says.
// LONG_PLAY says how many times longer an evening is, and then each one is new.
#pragma once

#include "engine/device/Device.h"
#include "engine/scene/Input.h"
#include "engine/scene/Screen.h"

#include <cstdio>
#include <cstdlib>
#include <functional>
#include <random>
#include <string>

class LongPlay {
protected:
    LongPlay()
        : seed_(chooseSeed())
        , random_(seed_) {
        engine::seedRandom(seed_);
        std::printf("SEED=%u\n", seed_); // also when the program ends right here
        std::fflush(stdout);
    }

    static int longer(int rounds) {
        const char* factor = std::getenv("LONG_PLAY");
        return rounds * (factor ? std::max(1, std::atoi(factor)) : 1);
    }
    int random(int end) { return int(random_() % unsigned(end)); }
    bool chance(int percent) { return random(100) < percent; }

    // A finger anywhere on the screen, at rest or on its way.
    void touchAnywhere(const std::function<void()>& tick) {
        const engine::Size size = engine::screen().visibleSize();
        const auto place = [&] {
            return engine::screen().visibleOrigin() +
                   engine::Vec2(float(random(int(size.width))), float(random(int(size.height))));
        };
        const engine::Vec2 begin = place();
        engine::input().touchBegan(0, begin);
        tick();
        engine::Vec2 end = begin;
        if (chance(50)) {
            end = place();
            for (int i = 1; i <= 5; ++i) {
                engine::input().touchMoved(0, begin + (end - begin) * (float(i) / 5));
                tick();
            }
        }
        engine::input().touchEnded(0, end);
        tick();
    }

    const unsigned seed_;

private:
    static unsigned chooseSeed() {
        if (const char* given = std::getenv("SEED")) return unsigned(std::strtoul(given, nullptr, 10));
        return std::getenv("LONG_PLAY") ? std::random_device{}() : 1;
    }

    std::mt19937 random_;
};

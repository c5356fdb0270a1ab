#include "tables/TurnHalo.h"

#include "engine/draw/Sprite.h"

#include <cmath>
#include <numbers>

namespace tables {

namespace {

constexpr float BreathSeconds = 0.9f;
constexpr float StepSeconds = 1 / 15.f; // a soft light needs no more, and all that lies before it is drawn each time
constexpr int Dim = 130;
constexpr int Bright = 255;

} // namespace

void lightUp(engine::Node* parent, engine::Vec2 middle, int z, engine::Node* clock, bool isOwn) {
    const char* frame = isOwn ? "turn_halo_felt.png" : "turn_halo.png";
    if (!parent || !engine::spriteFrames().find(frame)) return;
    engine::Sprite* halo = engine::Sprite::createWithFrameName(frame);
    halo->setPosition(middle);
    halo->setOpacity(Dim);
    const auto breathe = [halo, seconds = 0.f](float passed) mutable {
        seconds += passed;
        const float light = (1 - std::cos(seconds * std::numbers::pi_v<float> / BreathSeconds)) / 2;
        halo->setOpacity(Dim + int(light * (Bright - Dim)));
    };
    halo->schedule("breathe", breathe, StepSeconds);
    parent->addChild(halo, z);
    clock->setOnExitCallback([halo = engine::Weak<engine::Node>(halo)] {
        if (halo) halo->removeFromParent();
    });
}

} // namespace tables

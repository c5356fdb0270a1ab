/*
 * Puts a pulsing sprite into a parent and ties its end to another node, the clock.
 */
#include "tables/TurnHalo.h"

#include "engine/draw/Sprite.h"

#include <cmath>
#include <numbers>

namespace tables {

namespace {

constexpr const char* Frame = "turn_halo.png";
constexpr float BreathSeconds = 0.9f;
constexpr float StepSeconds = 1 / 15.f; // a soft light needs no more, and all that lies before it is drawn each time
constexpr int Dim = 185;
constexpr int Bright = 255;

} // namespace

void lightUp(engine::Node* parent, engine::Vec2 middle, int z, engine::Node* clock) {
    // Without the frame there is no halo, and the clock's exit callback is left as it was.
    if (!parent || !engine::spriteFrames().find(Frame)) return;
    engine::Sprite* halo = engine::Sprite::createWithFrameName(Frame);
    halo->setPosition(middle);
    halo->setOpacity(Dim);
    const auto breathe = [halo, seconds = 0.f](float passed) mutable {
        seconds += passed;
        // Runs from 0 to 1 and back in 1.8 seconds: opacity is 185 at the start, 220 after 0.45
        // seconds and 255 after 0.9.
        const float light = (1 - std::cos(seconds * std::numbers::pi_v<float> / BreathSeconds)) / 2;
        halo->setOpacity(Dim + int(light * (Bright - Dim)));
    };
    halo->schedule("breathe", breathe, StepSeconds);
    parent->addChild(halo, z);
    // The weak reference covers a halo that is gone before its clock.
    clock->setOnExitCallback([halo = engine::Weak<engine::Node>(halo)] {
        if (halo) halo->removeFromParent();
    });
}

} // namespace tables

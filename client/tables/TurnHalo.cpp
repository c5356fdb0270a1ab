#include "tables/TurnHalo.h"

#include "engine/draw/Sprite.h"
#include "engine/scene/Action.h"

namespace tables {

namespace {

constexpr const char* Frame = "turn_halo.png";
constexpr float BreathSeconds = 0.9f;
constexpr int Dim = 130;
constexpr int Bright = 255;

} // namespace

void lightUp(engine::Node* parent, engine::Vec2 middle, int z, engine::Node* clock) {
    if (!parent || !engine::spriteFrames().find(Frame)) return;
    engine::Sprite* halo = engine::Sprite::createWithFrameName(Frame);
    halo->setPosition(middle);
    halo->setOpacity(Dim);
    halo->runAction(engine::repeatForever(
        engine::sequence({engine::fadeTo(BreathSeconds, Bright), engine::fadeTo(BreathSeconds, Dim)})));
    parent->addChild(halo, z);
    clock->setOnExitCallback([halo = engine::Weak<engine::Node>(halo)] {
        if (halo) halo->removeFromParent();
    });
}

} // namespace tables

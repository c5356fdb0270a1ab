// What flies across the table when a strong play lies on it, and the multiple that has grown. Each is added to the
// table layer and forgotten: it plays its sound and its pictures when it enters, and goes by itself.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Scene.h"

// What crosses the whole table. Nothing else begins in its middle before it is over.
class TableEffect : public engine::Layer {
public:
    // Until the latest one is over; 0 when none is there.
    static float secondsLeft();
    void onEnter() override;

protected:
    explicit TableEffect(float seconds);

private:
    const float seconds_;
    double end_ = 0;
    static engine::Weak<TableEffect> latest_;
};

class BombLayer : public TableEffect {
public:
    static BombLayer* create() { return engine::make<BombLayer>(); }
    BombLayer();
    void onEnter() override;
};

// A rocket: both jokers.
class SuperBombLayer : public TableEffect {
public:
    static SuperBombLayer* create() { return engine::make<SuperBombLayer>(); }
    SuperBombLayer();
    void onEnter() override;
};

class PlaneLayer : public TableEffect {
public:
    static PlaneLayer* create() { return engine::make<PlaneLayer>(); }
    PlaneLayer();
    void onEnter() override;
};

// The multiple, large at first and shrinking into the table.
class BetSprite : public engine::Sprite {
public:
    static BetSprite* create(int multiple) { return engine::make<BetSprite>(multiple); }
    explicit BetSprite(int multiple);
    void onEnter() override;
};

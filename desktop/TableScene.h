// A table where cards are dealt, sorted and played, again and again: something to look at while there is no hall to
// enter.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Scene.h"

#include <vector>

class TableScene : public engine::Scene {
public:
    static TableScene* create() { return engine::make<TableScene>(); }
    TableScene();

private:
    void addSeat(const char* portrait, const char* name, const char* coins, engine::Vec2 place);
    void deal();
    void sortHand();
    void play();
    void gather();

    engine::Vec2 handPlace(std::size_t index) const;

    std::vector<engine::Ref<engine::Sprite>> hand_;
};

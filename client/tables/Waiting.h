// What the table shows while the player waits: for the room, and for others to play with.
#pragma once

#include "engine/draw/Sprite.h"

#include <functional>

class AnimateLoading : public engine::Sprite {
public:
    static AnimateLoading* create() { return engine::make<AnimateLoading>(false); }
    // A ring of dots with words beside it.
    static AnimateLoading* createSmall() { return engine::make<AnimateLoading>(true); }
    explicit AnimateLoading(bool isSmall);
};

// Somebody runs about and looks for players. After half a minute without an answer the table gives up.
class AnimateRunner : public engine::Sprite {
public:
    static AnimateRunner* create(std::function<void()> giveUp) {
        return engine::make<AnimateRunner>(std::move(giveUp));
    }
    explicit AnimateRunner(std::function<void()> giveUp);

private:
    void onUpdateSystemTimer();

    int m_iSecond = 30;
    const std::function<void()> giveUp_;
};

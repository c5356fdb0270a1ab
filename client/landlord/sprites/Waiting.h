// What the table shows while the player waits: for the room, and for others to play with.
#pragma once

#include "engine/draw/Sprite.h"

class AnimateLoading : public engine::Sprite {
public:
    static AnimateLoading* create() { return engine::make<AnimateLoading>(false); }
    // A ring of dots with words beside it.
    static AnimateLoading* createSmall() { return engine::make<AnimateLoading>(true); }
    explicit AnimateLoading(bool isSmall);
};

// Somebody runs about and looks for players. After half a minute without an answer the player is led out of the room,
// when `quitFlag` is 1.
class AnimateRunner : public engine::Sprite {
public:
    static AnimateRunner* create(int quitFlag) { return engine::make<AnimateRunner>(quitFlag); }
    explicit AnimateRunner(int quitFlag);

private:
    void onUpdateSystemTimer();

    int m_iSecond = 30;
    const int m_iQuitFlag;
};

// The clock at the seat whose turn it is. It counts down once a second, leaves out what has passed while the program
// was in the background, and goes one second after 0; what a turn does when its time is over is the table's affair.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Action.h"

class ClockSprite : public engine::Sprite {
public:
    // With `shakes` it warns ten seconds after the start: it trembles, and the phone vibrates where the player allows
    // it.
    static ClockSprite* create(int seconds, bool shakes) { return engine::make<ClockSprite>(seconds, shakes); }
    ClockSprite(int seconds, bool shakes);

    int secondsLeft() const { return m_iSecond; }
    // It is the player's own turn: when a third of it has run, and again shortly before its end, his windows go (see
    // framework/PlayerWindows.h). Shorter clocks than LeastToCall are over before he has looked.
    void callPlayer();
    static constexpr int LeastToCall = 10;

private:
    void onUpdateSystemTimer();

    int m_iSecond;
    const int m_iTotal;
    const double end_; // by the director's clock
    const bool m_bShake;
    static constexpr int NoCall = -1;
    int callsAt_ = NoCall; // when so many seconds are left
};

// Makes a node tremble around its place, more and more, and leaves it where it was.
class ShakeAction : public engine::FiniteAction {
public:
    static ShakeAction* create(float seconds, float strength) {
        return createWithStrength(seconds, strength, strength);
    }
    static ShakeAction* createWithStrength(float seconds, float strengthX, float strengthY) {
        return engine::make<ShakeAction>(seconds, engine::Vec2(strengthX, strengthY));
    }
    ShakeAction(float seconds, engine::Vec2 strength);

    void start(engine::Node* target) override;
    void update(float progress) override;
    void stop() override;
    ShakeAction* clone() const override { return createWithStrength(duration(), strength_.x, strength_.y); }

private:
    const engine::Vec2 strength_;
    engine::Vec2 m_startPosition;
};

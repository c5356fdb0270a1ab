// A panel with what is known of a player, and the tip that a score is too low or too high.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"
#include "session/User.h"

#include <vector>

// A layer that a tap outside the areas it keeps closes.
class BaseTouchLayer : public engine::Layer {
public:
    static bool checkInRect(const engine::Rect& rect, engine::Vec2 point) { return rect.contains(point); }

    virtual bool touchBegan(const engine::Touch&) { return true; }
    virtual void touchEnded(const engine::Touch& touch);

protected:
    std::vector<engine::Rect> m_vecKeepRects;
};

class PlayerLayer : public BaseTouchLayer {
public:
    static PlayerLayer* create() { return engine::make<PlayerLayer>(); }
    void doShow(const User& user);
    void onEnter() override;
};

enum EScoreTipType {
    SCORE_TIP_MIN = 1,
    SCORE_TIP_MAX = 2,
};

class ScoreTipSprite : public engine::Sprite {
public:
    static ScoreTipSprite* create(EScoreTipType type) { return engine::make<ScoreTipSprite>(type); }
    explicit ScoreTipSprite(EScoreTipType type);
};

// What the players' faces do, the cloud in which a figure changes, and the banner of the settlement. All of them play
// by themselves and go.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Scene.h"
#include "landlord/table/Round.h"

enum EAvatarType {
    AVATAR_NORMAL = 0,
    AVATAR_SMILE = 1,
    AVATAR_CRY = 2,
};

// Lies over the figure that it is a child of.
class AvatarAnimate : public engine::Sprite {
public:
    static AvatarAnimate* create(bool isMale, bool isLandlord, EAvatarType type, EPosition position) {
        return engine::make<AvatarAnimate>(isMale, isLandlord, type, position);
    }
    AvatarAnimate(bool isMale, bool isLandlord, EAvatarType type, EPosition position);
    void onEnter() override;
};

class AnimateCloud : public engine::Sprite {
public:
    static AnimateCloud* create() { return engine::make<AnimateCloud>(); }
    AnimateCloud();
};

class AnimateSmile : public engine::Sprite {
public:
    static AnimateSmile* create() { return engine::make<AnimateSmile>(); }
    AnimateSmile();
};

class AnimateCry : public engine::Sprite {
public:
    static AnimateCry* create() { return engine::make<AnimateCry>(); }
    AnimateCry();
};

// How the own player has come out of a round.
enum EBalanceType {
    BALANCE_DIZHU_WIN = 0,
    BALANCE_DIZHU_LOSE = 1,
    BALANCE_NONGMIN_WIN = 2,
    BALANCE_NONGMIN_LOSE = 3,
};

inline bool isWin(EBalanceType type) { return type == BALANCE_DIZHU_WIN || type == BALANCE_NONGMIN_WIN; }

class BalanceAnimLayer : public engine::Layer {
public:
    static BalanceAnimLayer* create(EBalanceType type) { return engine::make<BalanceAnimLayer>(type); }
    explicit BalanceAnimLayer(EBalanceType type)
        : m_eType(type) {}
    void onEnter() override;

private:
    const EBalanceType m_eType;
};

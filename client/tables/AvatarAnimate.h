// What the players' faces do, and the cloud in which a figure changes. All of them play by themselves.
#pragma once

#include "engine/draw/Sprite.h"

#include <string>

enum EAvatarType {
    AVATAR_NORMAL = 0,
    AVATAR_SMILE = 1,
    AVATAR_CRY = 2,
};

// The picture of a role: "m_dizhu.png", "f_nongming.png".
std::string roleFrame(bool isMale, bool isLandlord);

// Lies over the figure that it is a child of. How a round has ended stays in its face as long as it is there.
class AvatarAnimate : public engine::Sprite {
public:
    static AvatarAnimate* create(bool isMale, bool isLandlord, EAvatarType type) {
        return engine::make<AvatarAnimate>(isMale, isLandlord, type);
    }
    AvatarAnimate(bool isMale, bool isLandlord, EAvatarType type);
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

// What the players' faces do, and the cloud in which a figure changes. All of them play by themselves.
#pragma once

#include "engine/draw/Sprite.h"

#include <string>

enum EAvatarType {
    AVATAR_NORMAL = 0,
    AVATAR_SMILE = 1,
    AVATAR_CRY = 2,
};

// Who somebody is in a round, and so what he looks like.
struct Character {
    bool isMale = true;
    bool isLandlord = false;
    int alike = 0; // peasants of that sex who were counted before him: they are no twins
};

// His picture: "m_dizhu.png", "f_nongming.png", "f_nongming_2.png" for the second one, if there is
// such a picture.
std::string roleFrame(const Character& who);

// Lies over the figure that it is a child of. How a round has ended stays in its face as long as it is there.
class AvatarAnimate : public engine::Sprite {
public:
    static AvatarAnimate* create(const Character& who, EAvatarType type) {
        return engine::make<AvatarAnimate>(who, type);
    }
    AvatarAnimate(const Character& who, EAvatarType type);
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

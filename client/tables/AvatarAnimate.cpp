/*
 * Picture names are put together from sex, role and mood, and the sprites start playing them in
 * their constructors. roleFrame and AvatarAnimate both go through roleOf, so a figure and the face
 * over it agree on the role. Some of the animations remove their sprite at the end, others leave
 * it standing.
 */
#include "tables/AvatarAnimate.h"

#include "engine/scene/Action.h"
#include "framework/StringUtil.h"
#include "tables/FrameAnimation.h"

using engine::Sprite;
using engine::Vec2;

namespace {

std::string figureOf(const Character& who, const std::string& role) {
    return (who.isMale ? "m_" : "f_") + role + ".png";
}

// Further peasants look like the first one where there are no pictures of their own.
std::string roleOf(const Character& who) {
    if (who.isLandlord) return "dizhu";
    // The second peasant of a sex has alike 1 and so asks for "nongming_2". The figure's picture
    // decides this for the faces too.
    const std::string own = "nongming_" + std::to_string(who.alike + 1);
    return who.alike > 0 && engine::spriteFrames().find(figureOf(who, own)) ? own : "nongming";
}

} // namespace

std::string roleFrame(const Character& who) { return figureOf(who, roleOf(who)); }

namespace {

// How many pictures a face has: for a landlord and a peasant, first the men's.
constexpr int FrameCounts[3][2][2] = {
    {{4, 3}, {2, 3}}, // normal
    {{5, 2}, {2, 2}}, // smile
    {{4, 4}, {4, 5}}, // cry
};

} // namespace

AvatarAnimate::AvatarAnimate(const Character& who, EAvatarType type) {
    constexpr const char* faces[] = {"_normal", "_smile", "_cry"};
    // A smiling male landlord gives "dizhu_smile%02d.png", a female one "fdizhu_smile%02d.png":
    // here the men have no prefix.
    const std::string pictures = (who.isMale ? "" : "f") + roleOf(who) + faces[type] + "%02d.png";
    initWithSpriteFrame(engine::spriteFrames().find(qel::StringUtil::fill(pictures, 1)));
    // The negations put men and landlords at index 0, so that smiling male landlord has
    // FrameCounts[1][0][0], which is 5 pictures.
    const auto frames = [&] { return playFrames(pictures, 1, FrameCounts[type][!who.isMale][!who.isLandlord], 0.22f); };
    if (type == AVATAR_NORMAL) {
        runAction(engine::sequence({frames(), engine::removeSelf()}));
    } else {
        // The frames are prepared now but run a second later, so a Ref holds them until then.
        runAction(engine::sequence({engine::wait(1), engine::call([this, frames = engine::Ref(frames())] {
                                        runAction(engine::repeatForever(frames));
                                    })}));
        // Ends the loop after about a second and a half of playing. The sprite is not removed and
        // keeps the picture it has reached.
        runAction(engine::sequence({engine::wait(2.5f), engine::call([this] { stopAllActions(); })}));
    }
}

void AvatarAnimate::onEnter() {
    Sprite::onEnter();
    // The constructor cannot do this, as the sprite has no parent yet.
    if (parent()) setPosition(Vec2(parent()->contentSize()) * 0.5f);
}

AnimateCloud::AnimateCloud() {
    initWithSpriteFrame(engine::spriteFrames().find("cloud_01.png"));
    runAction(engine::sequence({playFrames("cloud_%02d.png", 1, 7, 0.12f), engine::removeSelf()}));
}

AnimateSmile::AnimateSmile() { runAction(playFrames("smile%d.png", {2, 1}, 0.15f)); }

AnimateCry::AnimateCry() { runAction(engine::repeatForever(playFrames("cry%d.png", 1, 4, 0.15f, true))); }

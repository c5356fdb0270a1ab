/*
 * Sprites that start their frame animations when built, and a settlement banner that starts when
 * it enters the scene. The faces of AvatarAnimate, the cloud and the banner remove themselves at
 * the end. AnimateSmile and AnimateCry stay until their owner takes them away.
 */
#include "landlord/sprites/AvatarAnimate.h"

#include "engine/scene/Action.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "tables/FrameAnimation.h"
#include "landlord/table/VisibleRect.h"

using engine::Sprite;
using engine::Vec2;

namespace {

// How many pictures a face has: for a landlord and a peasant, first the men's.
constexpr int FrameCounts[3][2][2] = {
    {{4, 3}, {2, 3}}, // normal
    {{5, 2}, {2, 2}}, // smile
    {{4, 4}, {4, 5}}, // cry
};

// The faces are in the order of EAvatarType; a crying peasant woman gives "fnongming_cry".
std::string stem(bool isMale, bool isLandlord, EAvatarType type) {
    constexpr const char* faces[] = {"normal", "smile", "cry"};
    return std::string(isMale ? "" : "f") + (isLandlord ? "dizhu_" : "nongming_") + faces[type];
}

} // namespace

AvatarAnimate::AvatarAnimate(bool isMale, bool isLandlord, EAvatarType type, EPosition position) {
    const std::string pictures = stem(isMale, isLandlord, type) + "%02d.png";
    initWithSpriteFrame(engine::spriteFrames().find(qel::StringUtil::fill(pictures, 1)));
    setFlipX(position == POS_RIGHT);
    // The negations turn the flags into indices: a smiling male peasant reads
    // FrameCounts[1][0][1], which is 2.
    const auto frames = [&] { return playFrames(pictures, 1, FrameCounts[type][!isMale][!isLandlord], 0.22f); };
    if (type == AVATAR_NORMAL) {
        runAction(engine::sequence({frames(), engine::removeSelf()}));
    } else {
        // The first picture stands for a second before the loop starts. The loop has no end, so a
        // separate action removes the sprite after 2.5 seconds, 1.5 into the loop.
        runAction(engine::sequence({engine::wait(1), engine::call([this, frames = engine::Ref(frames())] {
                                        runAction(engine::repeatForever(frames));
                                    })}));
        runAction(engine::sequence({engine::wait(2.5f), engine::removeSelf()}));
    }
}

void AvatarAnimate::onEnter() {
    Sprite::onEnter();
    if (parent()) setPosition(Vec2(parent()->contentSize()) * 0.5f);
}

AnimateCloud::AnimateCloud() {
    initWithSpriteFrame(engine::spriteFrames().find("cloud_01.png"));
    runAction(engine::sequence({playFrames("cloud_%02d.png", 1, 7, 0.12f), engine::removeSelf()}));
}

AnimateSmile::AnimateSmile() { runAction(playFrames("smile%d.png", {2, 1}, 0.15f)); }

AnimateCry::AnimateCry() { runAction(engine::repeatForever(playFrames("cry%d.png", 1, 4, 0.15f, true))); }

void BalanceAnimLayer::onEnter() {
    Layer::onEnter();
    const bool won = isWin(m_eType);
    qel::QELDirector::getInstance()->playEffect(won ? "sound/MusicEx_Win.mp3" : "sound/MusicEx_Lose.mp3");

    Sprite* base = Sprite::createWithFrameName(won ? "goodcoin.png" : "lose_coin.png");
    const engine::Size size = base->contentSize();
    // Starts above the screen. The coin of a lost round starts 100 higher and, with the same 0.6
    // seconds, comes down faster.
    base->setPosition(VisibleRect::top() + Vec2(0, size.height + (won ? 0 : 100)));
    addChild(base, 5);

    constexpr const char* titles[] = {"dizhu_win.png", "dizhu_lose.png", "nongming_win.png", "nongming_lose.png"};
    Sprite* title = Sprite::createWithFrameName(titles[m_eType]);
    title->setPosition(size.width * 0.5f, -40);
    base->addChild(title);

    // Runs on the coin but removes the whole layer, 4 seconds after the start.
    base->runAction(engine::sequence({engine::moveTo(0.6f, VisibleRect::center()), engine::wait(3.4f),
                                      engine::call([this] { removeFromParent(); })}));
}

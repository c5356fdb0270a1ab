/*
 * Plays the layers that celebrate big plays, and the short sign of a multiple. The onEnter() of a
 * bomb, rocket or plane first runs that of TableEffect, which sends the previous effect away and
 * notes when this one ends, and then starts sound and pictures. A last action removes each layer.
 * secondsLeft() reads the noted end through the shared latest_, and that end comes before the
 * layer itself goes.
 */
#include "tables/TableEffects.h"

#include "engine/draw/Label.h"
#include "engine/scene/Action.h"
#include "engine/scene/Director.h"
#include "framework/QELDirector.h"
#include "framework/QELVisibleRect.h"
#include "tables/FrameAnimation.h"

#include <algorithm>

using engine::Sprite;
using engine::Vec2;

namespace {

constexpr float FrameSeconds = 0.12f;

void sound(const char* file) { qel::QELDirector::getInstance()->playEffect(file); }

// Of the last two frames only some smoke is left.
constexpr float BurstSeconds = 12 * FrameSeconds;

// The picture comes in from outside, bursts over the cards in the middle, and rises from there. The layer is gone two
// seconds after it came.
void burst(engine::Layer* layer, Sprite* picture, engine::FiniteAction* frames, Vec2 from) {
    picture->setPosition(from);
    layer->addChild(picture, 1);
    picture->runAction(engine::sequence({frames, engine::removeSelf()}));
    const Vec2 overTheCards = qel::QELVisibleRect::center() + Vec2(0, 115);
    // Runs beside the frames: 0.5 s to the cards and 0.6 s upwards make 1.1 s, which is less than
    // the 1.44 s of BurstSeconds.
    picture->runAction(engine::sequence({engine::moveTo(0.5f, overTheCards), engine::moveBy(0.6f, {0, 75})}));
    layer->runAction(engine::sequence({engine::wait(2), engine::removeSelf()}));
}

} // namespace

engine::Weak<TableEffect> TableEffect::latest_;

TableEffect::TableEffect(float seconds)
    : seconds_(seconds) {}

void TableEffect::onEnter() {
    Layer::onEnter();
    constexpr float OnTheWay = 0.4f; // then it needs the place of the last one
    // Has to come before latest_ changes, or the new layer would remove itself. The old one may
    // stay while the new picture is still coming in.
    if (latest_) latest_->runAction(engine::sequence({engine::wait(OnTheWay), engine::removeSelf()}));
    end_ = engine::director().time() + seconds_;
    latest_ = this;
}

float TableEffect::secondsLeft() {
    // An effect of 1.44 s that began at 10 gives 0.44 at 11 and 0 at 11.5, though its layer still
    // stands. Without a latest effect there is nothing to wait for.
    return latest_ ? std::max(0.f, float(latest_->end_ - engine::director().time())) : 0;
}

BombLayer::BombLayer()
    : TableEffect(BurstSeconds) {}

void BombLayer::onEnter() {
    TableEffect::onEnter();
    sound("sound/Special_Bomb.mp3");
    Sprite* bomb = Sprite::createWithFrameName("bomb01.png");
    // Half its own width beyond the right edge, so that it starts just out of sight.
    burst(this, bomb, playFrames("bomb%02d.png", 1, 14, FrameSeconds),
          qel::QELVisibleRect::right() + Vec2(bomb->contentSize().width / 2, 400));
}

SuperBombLayer::SuperBombLayer()
    : TableEffect(BurstSeconds) {}

void SuperBombLayer::onEnter() {
    TableEffect::onEnter();
    sound("sound/Special_Bomb.mp3");
    Sprite* rocket = Sprite::createWithFrameName("super06.png");
    rocket->setScale(2);
    // At scale 2, half of the drawn height is one contentSize() height, so the rocket starts just
    // above the top edge.
    burst(this, rocket, playFrames("super%02d.png", 6, 19, FrameSeconds),
          qel::QELVisibleRect::top() + Vec2(0, rocket->contentSize().height));
}

// The whole flight takes 0.4 s and 1.2 s, 1.6 s in all. After 1.2 s the plane has done two thirds
// of the second part.
PlaneLayer::PlaneLayer()
    : TableEffect(1.2f) {} // it is past the middle

void PlaneLayer::onEnter() {
    TableEffect::onEnter();
    sound("sound/Special_plane.mp3");
    Sprite* smoke = Sprite::createWithFrameName("plane_smoke01.png");
    const float width = smoke->contentSize().width;
    constexpr float OverTheCards = 165;
    smoke->setPosition(qel::QELVisibleRect::right() + Vec2(width, OverTheCards + 100));
    addChild(smoke, 1);
    Sprite* plane = Sprite::createWithFrameName("plane.png");
    // The plane hangs on the smoke, so that one movement carries both. The negative x puts it
    // ahead, for they fly to the left.
    plane->setPosition(-0.5f * plane->contentSize().width, 0);
    smoke->addChild(plane, 1);
    smoke->runAction(engine::repeatForever(playFrames("plane_smoke%02d.png", 1, 3, FrameSeconds)));
    smoke->runAction(engine::sequence({engine::moveTo(0.4f, qel::QELVisibleRect::center() + Vec2(200, OverTheCards)),
                                       engine::moveTo(1.2f, qel::QELVisibleRect::left() + Vec2(-width, OverTheCards)),
                                       engine::call([this] { removeFromParent(); })}));
}

BetSprite::BetSprite(int multiple) {
    initWithSpriteFrame(engine::spriteFrames().find("betchenyi.png"));
    engine::Label* number =
        engine::Label::createWithCharacterMap("font/num_leave.png", 26, 50, U'0', std::to_string(multiple));
    // Without the font the sprite is still shown, but has no number.
    if (!number) return;
    number->setAnchorPoint({0.3f, 0.3f});
    number->setPosition(40, 18);
    number->setScale(2.5f);
    // Shrinks for as long as onEnter() lets the sprite wait, so the number moves during the whole
    // showing.
    number->runAction(engine::scaleTo(0.5f, 1.3f));
    addChild(number);
}

void BetSprite::onEnter() {
    Sprite::onEnter();
    setPosition(qel::QELVisibleRect::center() - Vec2(contentSize().width / 2, 0));
    runAction(engine::sequence({engine::wait(0.5f), engine::removeSelf()}));
}

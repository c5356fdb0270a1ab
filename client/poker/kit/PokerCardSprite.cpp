#include "poker/kit/PokerCardSprite.h"

#include "engine/core/Log.h"
#include "engine/scene/Director.h"
#include "engine/scene/Notifications.h"
#include "poker/kit/PokerSoundUtil.h"
#include "tables/CardFace.h"

namespace {
constexpr float AboveHand = 20;
constexpr double DoubleTapSeconds = 0.5;
} // namespace

PokerCardSprite::PokerCardSprite(int number, bool touchable, bool wildcardMark)
    : HandCard(PokerCard::toCode(number), touchable, wildcardMark)
    , number_(number)
    , lastTap_(engine::director().time() - DoubleTapSeconds) {}

void PokerCardSprite::onTapped() {
    PokerSoundUtil::playCardClickEffect();
    if (isPulled()) engine::notifications().post(PokerCardEvent::Linked, PokerCardEvent{number_, false, {}});
}

void PokerCardSprite::onTappedElsewhere(engine::Vec2, float above) {
    if (above <= AboveHand) return;
    const double now = engine::director().time();
    const bool isDouble = now - lastTap_ < DoubleTapSeconds;
    lastTap_ = now;
    if (!isDouble || !isPulled()) return;
    setPulled(false, true);
    engine::notifications().post(PokerCardEvent::Reset, PokerCardEvent{0, true, {}});
}

void PokerCardSprite::changeLaiziShow(bool) {
    engine::log("changeLaiziShow num==%d", number_);
    largeFace.print(this, PokerCard::toCode(number_), true);
}

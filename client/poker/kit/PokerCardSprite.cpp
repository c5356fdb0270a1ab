/*
 * Cards raised together can be picked one by one. goAlong raises a card and opens a two-second
 * window in aloneUntil_; a tap inside it leads to pickAlone, which lowers the siblings whose
 * window is still open. Outside it, a tap that finds the card raised is posted for the table.
 */
#include "poker/kit/PokerCardSprite.h"

#include "engine/core/Log.h"
#include "engine/scene/Director.h"
#include "engine/scene/Notifications.h"
#include "poker/kit/PokerSoundUtil.h"

#include <utility>

namespace {
constexpr float AboveHand = 20;
constexpr double SecondsToTapTheNext = 2;
constexpr double SecondsToPick = 10;
} // namespace

PokerCardSprite::PokerCardSprite(int number, bool touchable, bool wildcardMark)
    : HandCard(PokerCard::toCode(number), touchable, wildcardMark, touchable ? largeFace : tableFace)
    , number_(number) {
    if (!touchable) setSpriteFrame(engine::spriteFrames().find("card_bk_table.png")); // it is drawn smaller
}

void PokerCardSprite::goAlong(bool isOfHisRank) {
    setPulled(true, true);
    canBePicked_ = isOfHisRank;
    aloneUntil_ = engine::director().time() + SecondsToTapTheNext;
}

void PokerCardSprite::onTapped() {
    PokerSoundUtil::playCardClickEffect();
    // Closing the window before pickAlone walks the siblings is what spares the tapped card, and
    // likewise those picked before it.
    const bool hasJustCome = engine::director().time() < std::exchange(aloneUntil_, 0);
    if (hasJustCome && canBePicked_) return pickAlone();
    if (isPulled()) engine::notifications().post(PokerCardEvent::Linked, PokerCardEvent{number_, false, {}});
}

void PokerCardSprite::pickAlone() {
    setPulled(true, true);
    const double now = engine::director().time();
    for (const auto& sibling : parent()->children()) {
        auto* other = engine::as<PokerCardSprite>(sibling);
        if (!other || other->aloneUntil_ <= now) continue;
        other->setPulled(false, true);
        // The next pick gets ten seconds instead of two, counted anew from each pick.
        other->aloneUntil_ = now + SecondsToPick;
    }
}

void PokerCardSprite::onTappedElsewhere(engine::Vec2, float above) {
    if (above <= AboveHand) return;
    if (!isSecondTap() || !isPulled()) return;
    setPulled(false, true);
    // Every raised card hears the double tap itself, so three raised cards post three resets.
    engine::notifications().post(PokerCardEvent::Reset, PokerCardEvent{0, true, {}});
}

void PokerCardSprite::changeLaiziShow(bool) {
    engine::log("changeLaiziShow num==%d", number_);
    print(PokerCard::toCode(number_), true);
}

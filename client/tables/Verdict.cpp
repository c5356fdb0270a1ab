/*
 * Builds the picture and the amount that tell how a round ended, and times them against each
 * other. The verdict waits for the effects still running on the table, then falls to verdictPlace.
 * Amounts keep to the fixed UntilAmounts, and secondsUntilMedal takes the later of the two ends.
 */
#include "tables/Verdict.h"

#include "engine/scene/Action.h"
#include "framework/QELVisibleRect.h"
#include "tables/TableEffects.h"
#include "tables/TableParts.h"

#include <algorithm>

using engine::Vec2;
using qel::QELVisibleRect;

namespace tables {

namespace {
constexpr float FallSeconds = 0.6f;
constexpr float AmountSeconds = 0.3f; // in which one comes into view
} // namespace

Vec2 verdictPlace(bool hasRoom) {
    return hasRoom ? QELVisibleRect::center() + Vec2(0, 170) : QELVisibleRect::top() - Vec2(0, 95);
}

float secondsUntilMedal() {
    constexpr float ToRead = 0.5f; // the verdict whose place it takes
    // With no effects left the amounts decide: 1.9 + 0.3 = 2.2 seconds. With 2 seconds of effects
    // left the verdict does: 2 + 0.6 + 0.5 = 3.1.
    return std::max(UntilAmounts + AmountSeconds, TableEffect::secondsLeft() + FallSeconds + ToRead);
}

engine::FiniteAction* showInItsTurn(engine::Label* amount) {
    // The label must already stand at its final place, which is read here before it is moved down
    // 30 and made transparent. The caller has to run the returned action, or the label stays
    // invisible.
    const Vec2 place = amount->position();
    amount->setPosition(place - Vec2(0, 30));
    amount->setOpacity(0);
    return engine::sequence({engine::wait(UntilAmounts),
                             engine::together({engine::moveTo(AmountSeconds, place), engine::fadeIn(AmountSeconds)})});
}

engine::Sprite* verdict(Outcome outcome, const std::string& ribbon, bool hasRoom) {
    // Indexed by Outcome, so the order must be that of the enum: Lost, Even, Won.
    constexpr const char* pictures[] = {"lose_coin.png", "even_coin.png", "goodcoin.png"};
    const bool hasWon = outcome == Outcome::Won;
    engine::Sprite* verdict = picture(frameOr(pictures[int(outcome)], "lose_coin.png"), {});
    const engine::Size size = verdict->contentSize();
    verdict->addChild(picture(ribbon, {size.width / 2, -30}));
    verdict->setScale(verdictScale(hasRoom));
    verdict->setPosition(QELVisibleRect::top() + Vec2(0, size.height + (hasWon ? 0.f : 100)));
    const auto tune = [outcome, hasWon] {
        if (outcome != Outcome::Even) sound(hasWon ? "sound/MusicEx_Win.mp3" : "sound/MusicEx_Lose.mp3");
    };
    const float delay = TableEffect::secondsLeft();
    verdict->runAction(engine::sequence(
        {engine::wait(delay), engine::call(tune), engine::moveTo(FallSeconds, verdictPlace(hasRoom))}));
    if (hasWon) {
        engine::Sprite* rays = picture("guang.png", Vec2(size) / 2);
        rays->setOpacity(0);
        // The rays turn from the start but stay unseen until the verdict has landed.
        rays->runAction(engine::sequence({engine::wait(delay + FallSeconds), engine::fadeIn(0.3f)}));
        rays->runAction(engine::ease(engine::Ease::SineOut, engine::rotateBy(9, 420)));
        verdict->addChild(rays, -1);
    }
    return verdict;
}

engine::Label* verdictAmount(std::int64_t change) {
    constexpr float Widest = 360;
    engine::Label* label = changeLabel(change);
    // A width of 600 gives a scale of 0.6, while 300 would allow 1.2 and is held at 1.15. The
    // lower bound of 1 prevents a division by zero for an empty label.
    label->setScale(std::min(1.15f, Widest / std::max(1.f, label->contentSize().width)));
    label->setPosition(QELVisibleRect::center() - Vec2(0, 57)); // words may stand below it
    return label;
}

} // namespace tables

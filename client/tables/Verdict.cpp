#include "tables/Verdict.h"

#include "engine/scene/Action.h"
#include "framework/QELVisibleRect.h"
#include "tables/TableParts.h"

#include <algorithm>

using engine::Vec2;
using qel::QELVisibleRect;

namespace tables {

Vec2 verdictPlace(bool isSkyFree) { return QELVisibleRect::center() + Vec2(0, isSkyFree ? 170 : 76); }

engine::FiniteAction* showInItsTurn(engine::Label* amount) {
    constexpr float Move = 0.3f;
    const Vec2 place = amount->position();
    amount->setPosition(place - Vec2(0, 30));
    amount->setOpacity(0);
    return engine::sequence(
        {engine::wait(UntilAmounts), engine::together({engine::moveTo(Move, place), engine::fadeIn(Move)})});
}

engine::Sprite* verdict(Outcome outcome, const std::string& ribbon, bool isSkyFree) {
    constexpr const char* pictures[] = {"lose_coin.png", "even_coin.png", "goodcoin.png"};
    const bool hasWon = outcome == Outcome::Won;
    if (outcome != Outcome::Even) sound(hasWon ? "sound/MusicEx_Win.mp3" : "sound/MusicEx_Lose.mp3");
    engine::Sprite* verdict = picture(pictures[int(outcome)], {});
    const engine::Size size = verdict->contentSize();
    verdict->addChild(picture(ribbon, {size.width / 2, -30}));
    verdict->setScale(verdictScale(isSkyFree));
    verdict->setPosition(QELVisibleRect::top() + Vec2(0, size.height + (hasWon ? 0.f : 100)));
    verdict->runAction(engine::moveTo(0.6f, verdictPlace(isSkyFree)));
    return verdict;
}

engine::Label* verdictAmount(std::int64_t change, bool isSkyFree) {
    constexpr float Widest = 360;
    const float largest = isSkyFree ? 1.15f : 1;
    engine::Label* label = changeLabel(change);
    label->setScale(std::min(largest, Widest / std::max(1.f, label->contentSize().width)));
    label->setPosition(QELVisibleRect::center() - Vec2(0, isSkyFree ? 57 : 65)); // words may stand below it
    return label;
}

} // namespace tables

#include "tables/Verdict.h"

#include "engine/scene/Action.h"
#include "framework/QELVisibleRect.h"
#include "tables/TableParts.h"

#include <algorithm>

using engine::Vec2;
using qel::QELVisibleRect;

namespace tables {

Vec2 verdictPlace(bool isSkyFree) { return QELVisibleRect::center() + Vec2(0, isSkyFree ? 170 : 76); }

engine::Sprite* verdict(bool hasWon, const std::string& ribbon, bool isSkyFree) {
    sound(hasWon ? "sound/MusicEx_Win.mp3" : "sound/MusicEx_Lose.mp3");
    engine::Sprite* verdict = picture(hasWon ? "goodcoin.png" : "lose_coin.png", {});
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
    label->setPosition(QELVisibleRect::center() - Vec2(0, 65));
    return label;
}

} // namespace tables

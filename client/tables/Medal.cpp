/*
 * Keeps the streak and the best multiple in the user's stored values, and draws the medal for a
 * round that earned one. Counting changes the records, so it must run once for each round; drawing
 * reads only the medal it is given.
 */
#include "tables/Medal.h"

#include "engine/device/Device.h"
#include "engine/draw/Label.h"
#include "engine/scene/Action.h"
#include "session/UserManager.h"
#include "tables/TableParts.h"
#include "ui/ShortText.h"

namespace tables {

namespace {

constexpr int LeastStreak = 3;
constexpr int UnnoticedStreak = 4;
constexpr int LeastBestMultiple = 400;
constexpr int NumberTag = 126;

} // namespace

engine::Sprite* Medal::create(engine::Vec2 place) const {
    const bool isStreak = kind == WinStreak;
    engine::Sprite* medal = tables::picture(isStreak ? "liansheng.png" : "zuigaobei.png", place);
    const engine::Size size = medal->contentSize();
    engine::Sprite* rays = tables::picture("guang.png", {size.width / 2 - (isStreak ? 5.f : 0), size.height / 2});
    // They come to rest: who has put the phone down pays for no frames.
    rays->runAction(engine::ease(engine::Ease::SineOut, engine::rotateBy(9, 420)));
    medal->addChild(rays, -1);
    medal->addChild(tables::picture("start.png", {size.width / 2, size.height - 20}), 1);
    if (auto* label = engine::Label::createWithBitmapFont("font/winnumber.fnt", std::to_string(number))) {
        constexpr float InsideTheFrame = 236;
        ui::shrinkTo(label, InsideTheFrame);
        label->setAnchorPoint({0.5f, 0});
        label->setPosition(size.width / 2, size.height - (isStreak ? 83.f : 110));
        medal->addChild(label, 0, NumberTag);
    }
    if (UserManager::getInstance()->getBoolForKey("enable_vibrate", true)) engine::device::vibrate(0.5);
    return medal;
}

Medal Records::count(bool hasWon, int multiple) const {
    UserManager* session = UserManager::getInstance();
    // One round not won sets the streak back to 0.
    const int streak = hasWon ? session->getIntegerForKey(wins) + 1 : 0;
    session->setIntegerForKey(wins, streak);
    const bool isBest = hasWon && multiple > session->getIntegerForKey(this->multiple);
    // The record is kept even when no medal follows: a first best of 100 is stored silently.
    if (isBest) session->setIntegerForKey(this->multiple, multiple);
    // Wins 3, 5, 6 and so on give this medal, ahead of a best multiple in the same round. The
    // fourth falls through, so a new best of 500 can still show there.
    if (streak >= LeastStreak && streak != UnnoticedStreak) return {Medal::WinStreak, streak};
    if (isBest && multiple > LeastBestMultiple) return {Medal::BestMultiple, multiple};
    return {};
}

} // namespace tables

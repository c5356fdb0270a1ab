/*
 * Shows the own player's figure and turns a tap on it into the table's avatarCallback. The picture
 * comes from the role if there is one, otherwise from MainUtil. The listener accepts each touch,
 * and touchEnded sorts out drags, misses and taps on cards.
 */
#include "landlord/sprites/SelfSprite.h"

#include "landlord/table/BaseGameLayer.h"
#include "ui/MainUtil.h"

#include <algorithm>
#include <cstdlib>

namespace {
constexpr int TapWay = 19;
}

SelfSprite::SelfSprite(const std::optional<Character>& who)
    : role_(who) {
    updateGender(!who || who->isMale);
    setScale(1.2f);
    engine::input().addListener(this, engine::TouchListener{
                                          .onBegan = [](const engine::Touch&) { return true; },
                                          .onEnded = [this](const engine::Touch& touch) { touchEnded(touch); },
                                      });
}

void SelfSprite::updateGender(bool isMale) {
    if (role_) role_->isMale = isMale;
    const std::string frame = role_ ? roleFrame(*role_) : MainUtil::getSelfLevelAvatarName("body");
    initWithSpriteFrame(engine::spriteFrames().find(frame));
}

void SelfSprite::touchEnded(const engine::Touch& touch) {
    const engine::Vec2 point = touch.location;
    // The difference is cut to a whole number first, so 19.9 still counts as near and 20 does not.
    const auto isNear = [](float a, float b) { return std::abs(int(a - b)) <= TapWay; };
    if (!isNear(point.x, touch.start.x) || !isNear(point.y, touch.start.y)) return;
    const engine::Rect figure(position() - engine::Vec2(contentSize()) * 0.5f, contentSize());
    // Taps do nothing unless the parent is a BaseGameLayer.
    auto* table = engine::as<BaseGameLayer>(parent());
    if (!table || !figure.contains(point)) return;
    const std::vector<engine::Rect> cards = table->getCardVect();
    if (std::none_of(cards.begin(), cards.end(), [&](const engine::Rect& card) { return card.contains(point); }))
        table->avatarCallback(nullptr);
}

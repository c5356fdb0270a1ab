/*
 * Draws a player's data on a panel, closes a layer on a tap and shows a short-lived score tip.
 * PlayerLayer puts up the panel when it enters and doShow writes the lines over it, while
 * ScoreTipSprite builds itself and leaves after two seconds. Both load the same sheet before they
 * ask for pictures, so neither depends on the other.
 */
#include "landlord/sprites/PlayerLayer.h"

#include "engine/draw/Label.h"
#include "engine/scene/Action.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "landlord/table/GameConfig.h"
#include "landlord/table/VisibleRect.h"
#include "tables/AvatarAnimate.h"
#include "tables/GameUtils.h"

#include <algorithm>
#include <cmath>

using engine::Vec2;

namespace {
constexpr const char* Sheet = "ui/player_panel.plist"; // seen too rarely to come with the table
}

void BaseTouchLayer::touchEnded(const engine::Touch& touch) {
    const Vec2 point = touch.location;
    // A finger that moved 10 or more either way was dragging, so the layer stays. With no areas to
    // keep, any tap closes it.
    if (std::abs(point.x - touch.start.x) >= 10 || std::abs(point.y - touch.start.y) >= 10) return;
    if (std::none_of(m_vecKeepRects.begin(), m_vecKeepRects.end(),
                     [&](const engine::Rect& rect) { return checkInRect(rect, point); }))
        removeFromParent();
}

void PlayerLayer::onEnter() {
    BaseTouchLayer::onEnter();
    engine::spriteFrames().addSheetIfThere(Sheet);
    engine::Sprite* panel = engine::Sprite::createWithFrameName("tab_bk.png");
    panel->setPosition(VisibleRect::center());
    panel->setScale(0.55f, 0.45f);
    addChild(panel, 1);
    m_vecKeepRects.push_back({0, 0, 1, 1});
    qel::QELDirector::getInstance()->enableDialogMode(this, panel->boundingBox(), true);
}

// Adds five labels and removes none, so a second call would write over the first.
void PlayerLayer::doShow(const User& user) {
    const auto rate = [&](std::int64_t count) {
        // Without any games the rate is 0, which avoids dividing by zero; 30 wins in 40 games give
        // 75.
        return user.playCount > 0 ? double(float(count) / float(user.playCount) * 100) : 0.0;
    };
    const auto add = [this](const char* key, const auto& value, float y, float width) {
        const std::string& format = qel::QELDirector::getInstance()->getResource("ddz", key);
        engine::Label* label =
            engine::Label::create(qel::StringUtil::fill(format, value), GameConfig::g_sFontChinese, 32, {width, 40},
                                  engine::HorizontalAlign::Left, engine::VerticalAlign::Center);
        // Anchored at the left, so lines of different widths begin at the same x.
        label->setAnchorPoint({0, 0.5f});
        label->setColor({135, 63, 15});
        label->setPosition(VisibleRect::center() + Vec2(-240, y));
        addChild(label, 2);
    };
    add("msg22", user.realName, 100, 600);
    add("msg23", user.score, 50, 600);
    add("msg24", user.levelName.empty() ? GameUtils::caclLevel(user.score) : user.levelName, 0, 300);
    add("msg25", rate(user.winCount), -50, 300);
    add("msg26", rate(user.runCount), -100, 300);
}

ScoreTipSprite::ScoreTipSprite(EScoreTipType type) {
    engine::spriteFrames().addSheetIfThere(Sheet);
    initWithSpriteFrame(engine::spriteFrames().find("block_zone_cell1.png"));
    const engine::Size size = contentSize();
    engine::Sprite* face = nullptr;
    // Any type but SCORE_TIP_MIN gets the smile, and further down the words for a maximum.
    if (type == SCORE_TIP_MIN)
        face = AnimateCry::create();
    else
        face = AnimateSmile::create();
    face->setPosition(size.width / 2, size.height / 2 + 20);
    face->setScale(1.2f);
    addChild(face);
    engine::Sprite* words = Sprite::createWithFrameName(type == SCORE_TIP_MIN ? "minscore.png" : "maxscore.png");
    words->setPosition(size.width / 2, 80);
    words->setScale(0.8f);
    addChild(words);
    runAction(engine::sequence({engine::wait(2), engine::removeSelf()}));
}

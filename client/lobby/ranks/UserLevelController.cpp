/*
 * Compares the player's level with the one stored at the last visit, and animates the progress
 * line from the old to the new. onEnter reads the stored level, overwrites it, and hands both
 * numbers to runLine, while showFigures draws a figure per level and fades those not reached.
 * showSwitch restores the check box from the player's settings and stores each change through
 * selectedEvent.
 */
#include "lobby/ranks/UserLevelController.h"

#include "engine/scene/Action.h"
#include "engine/ui/CheckBox.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"
#include "session/UserManager.h"
#include "tables/FrameAnimation.h"

#include <algorithm>

using qel::StringUtil;

namespace {

constexpr int HighestPicture = 11; // levels go on above it
constexpr float SecondsOfALevel = 0.5f;
constexpr float Pause = 0.4f;
constexpr float FigureDistance = 93;
constexpr float FigureScale = 0.6f;
constexpr int NotYetReached = 90; // opacity
constexpr engine::Color3 Red{207, 77, 54};

constexpr const char* SeenLevel = "original_level_value";
constexpr const char* LinePictures = "level_line_%d.png";

// The player's id is part of the key, so players on one device keep separate choices:
// "enable_showlevel_42" for player 42.
std::string keyOf(const engine::Node* box) {
    return StringUtil::fill("%s_%d", box->name(), UserManager::getInstance()->user.id);
}

} // namespace

void UserLevelController::onEnter() {
    QELController::onEnter();
    UserManager* session = UserManager::getInstance();
    const int level = session->user.level;
    // Must be read before the next line overwrites it. A player without a stored level counts as
    // having seen level 1.
    const int seen = session->getIntegerForKey(SeenLevel, 1);
    session->setIntegerForKey(SeenLevel, level);
    if (level > seen) qel::QELDirector::getInstance()->playEffect("sound/user_level.mp3");

    reader->setLabelFormatString("levelName", session->user.levelName);
    // The pictures end at 11, so a rise from 10 to 13 runs from 10 to 11.
    runLine(std::clamp(seen, 1, HighestPicture), std::clamp(level, 1, HighestPicture));
    showFigures(level);
    showSwitch();
}

void UserLevelController::runLine(int from, int to) {
    auto* line = reader->setSpriteFrameName("levelProgress", StringUtil::fill(LinePictures, from));
    if (!line || from > to) return;
    line->setColor(Red);
    line->runAction(engine::sequence({engine::wait(Pause), playFrames(LinePictures, from, to, SecondsOfALevel)}));
    // Runs beside the frames. From 3 to 5 the tint takes (5 - 3 + 1) * 0.5 = 1.5 seconds.
    line->runAction(engine::sequence(
        {engine::wait(Pause), engine::tintTo(float(to - from + 1) * SecondsOfALevel, {255, 255, 255})}));
}

void UserLevelController::showFigures(int reached) {
    engine::Node* parent = reader->find("avatarNode");
    engine::Node* first = reader->find("avatar1");
    if (!parent || !first) return;
    first->setVisible(false);
    for (int level = 1; level <= HighestPicture; ++level) {
        const char* kind = UserManager::getInstance()->user.gender == 1 ? "nv" : "nan";
        const std::string name = StringUtil::fill("level_%d_%s.png", level, kind);
        engine::SpriteFrame* frame = engine::spriteFrames().find(name);
        if (!frame) engine::log("can't find sprite name %s", name.c_str());
        // Without its picture a level still gets an empty sprite, so the code below needs no null
        // check.
        auto* figure = frame ? engine::Sprite::create(frame) : engine::Sprite::create();
        figure->setPosition(first->position() + engine::Vec2(FigureDistance * float(level - 1), 0));
        figure->setAnchorPoint(first->anchorPoint());
        figure->setScale(FigureScale);
        if (level > reached) figure->setOpacity(NotYetReached);
        parent->addChild(figure);
    }
}

// A button lies over the check box and its words.
void UserLevelController::showSwitch() {
    auto* box = reader->find<engine::CheckBox>("enable_showlevel");
    if (!box) return;
    // The state in the layout is the default until a choice is stored.
    box->setSelected(UserManager::getInstance()->getBoolForKey(keyOf(box).c_str(), box->isSelected()));
    reader->addClickEventListener("showLevelBtn", [this, box] {
        selectedEvent(box, !box->isSelected());
        box->setSelected(!box->isSelected());
    });
}

void UserLevelController::selectedEvent(const engine::CheckBox* box, bool isSelected) {
    UserManager::getInstance()->setBoolForKey(keyOf(box).c_str(), isSelected);
}

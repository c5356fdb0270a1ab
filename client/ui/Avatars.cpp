// Pictures of people and of the house: avatars, medals and the logo.
#include "ui/MainUtil.h"

#include "engine/draw/Sprite.h"
#include "engine/draw/Texture.h"
#include "framework/ConfigFunction.h"
#include "framework/FunctionFactory.h"
#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "session/UserManager.h"
#include "wire/user2.h"

#include <algorithm>

namespace {

// Levels outside 1 to 11 take the nearest picture: "icon_" with gender 1 and level 15 gives
// "icon_level_11_nv.png". Any gender other than 1 takes the "_nan" ending.
std::string levelFrame(const char* prefix, int gender, int level) {
    return std::string(prefix) + "level_" + std::to_string(std::clamp(level, 1, 11)) +
           (gender == 1 ? "_nv.png" : "_nan.png");
}

} // namespace

std::string MainUtil::getLevelAvatarName(int gender, int level, const std::string& prefix) {
    // Only the exact prefix "icon" counts; any other gives the name without a prefix.
    const char* kind = prefix == "icon" ? "icon_" : "";
    const std::string name = levelFrame(kind, gender, level);
    // Falls back to level 1 of gender 0, whatever gender was asked for, and does not check that
    // this frame is loaded.
    return engine::spriteFrames().find(name) ? name : levelFrame(kind, 0, 1);
}

std::string MainUtil::getSelfLevelAvatarName(const std::string& prefix) {
    const User* user = UserManager::getInstance()->getUser();
    return getLevelAvatarName(user->gender, user->level, prefix);
}

void MainUtil::showLevelAvatar(engine::Sprite* sprite, int gender, int level) {
    engine::SpriteFrame* frame = engine::spriteFrames().find(levelFrame("icon_", gender, level));
    // Here the fallback keeps the gender. If that frame is missing too, the sprite stays as it
    // was.
    if (!frame) frame = engine::spriteFrames().find(levelFrame("icon_", gender, 1));
    if (frame) sprite->initWithSpriteFrame(frame);
}

void MainUtil::showSelfLevelAvatar(engine::Sprite* sprite) {
    const User* user = UserManager::getInstance()->getUser();
    showLevelAvatar(sprite, user->gender, user->level);
}

void MainUtil::showAvatar(engine::Sprite* sprite, const std::string& avatar, int gender, int level, engine::Size size,
                          qel::Owner owner) {
    // Comes first, so that there is a face while a download runs, or when the avatar is neither an
    // address nor a known frame.
    showLevelAvatar(sprite, gender, level);
    if (isPictureAddress(avatar))
        qel::QELDirector::getInstance()->downloadSprite(avatar, sprite, size, owner);
    else if (engine::SpriteFrame* frame = engine::spriteFrames().find(avatar))
        sprite->initWithSpriteFrame(frame);
    // Has to follow the choice of the frame, because the scale depends on the size of the picture
    // that the sprite now has.
    sprite->scaleToSize(size);
}

void MainUtil::showSelfAvatar(engine::Sprite* sprite, engine::Size size, qel::Owner owner) {
    const User* user = UserManager::getInstance()->getUser();
    showAvatar(sprite, user->avatar, user->gender, user->level, size, owner);
}

void MainUtil::setLogoImage(qel::QELReader* reader) {
    const std::string logo = fn::config("LOGO");
    auto* sprite = reader->find<engine::Sprite>("logo");
    // Without a configured logo the layout keeps the picture it came with.
    if (!sprite || logo.empty()) return;
    if (engine::Texture* texture = engine::textures().load(logo)) sprite->setTexture(texture);
}

void MainUtil::showUserMedals(engine::Node* node, const rapidjson::Value& user) {
    std::vector<int> ids;
    // A missing list, or one that is no array, leaves no ids, and entries that are not integers
    // are passed over. The medals become siblings of the node, not its children, so their origin
    // is reckoned from its position.
    const rapidjson::Value& medals = JsonUtil::getValue(user, user2::Medals);
    if (medals.IsArray())
        for (const rapidjson::Value& medal : medals.GetArray())
            if (medal.IsInt()) ids.push_back(medal.GetInt());
    showMedals(node->parent(), node->position() - engine::Vec2(45, 45), ids, 0.8f);
}

void MainUtil::showMedals(engine::Node* parent, engine::Vec2 origin, const std::vector<int>& ids, float scale) {
    // As many columns as medals puts them all in one row. An empty list gives 0 columns, which the
    // other overload turns away.
    showMedals(parent, origin, ids, scale, int(ids.size()));
}

void MainUtil::showMedals(engine::Node* parent, engine::Vec2 origin, const std::vector<int>& ids, float scale,
                          int columns) {
    constexpr engine::Size step{42, 52};
    constexpr int z = 100;
    // Fewer than one column would mean a division by zero below.
    if (!parent || columns < 1) return;
    for (std::size_t i = 0; i < ids.size(); ++i) {
        engine::SpriteFrame* frame = engine::spriteFrames().find("icon_medal_" + std::to_string(ids[i]) + ".png");
        // A medal without a picture leaves a gap, since column and row are counted from its index
        // in the list.
        if (!frame) continue;
        // With 3 columns, index 4 falls in column 1 of row 1; at scale 0.8 that is 33.6 to the
        // right of the origin and 41.6 above it.
        const int column = int(i) % columns;
        const int row = int(i) / columns;
        auto* medal = engine::Sprite::create(frame);
        medal->setPosition(origin + engine::Vec2(float(column) * step.width, float(row) * step.height) * scale);
        medal->setScale(scale);
        parent->addChild(medal, z);
    }
}

/*
 * Turns the hall's description of a player into a User and shows one on a card. The two steps are
 * separate: readPlayer only copies values by their wire keys, and showPlayer only needs a User,
 * wherever it comes from. The picture is chosen in showPicture and the percentages are worked out
 * in shareOf.
 */
#include "ui/PlayerProfile.h"

#include "engine/draw/Sprite.h"
#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "wire/user2.h"

namespace {

constexpr int Female = 1;

// Counts that cannot be make no share at all.
std::string shareOf(std::int64_t count, std::int64_t all) {
    // Together the two conditions also rule out a division by zero. 3 of 8 gives "37.50%"; 0 of 0,
    // or 5 of 3, gives "0.00%".
    const bool isPossible = count >= 1 && all >= count;
    return qel::StringUtil::fill("%.2f%%", isPossible ? float(count) / float(all) * 100 : 0.f);
}

void showPicture(qel::QELReader* card, const User& player, qel::Owner owner, engine::Size size) {
    if (auto* avatar = card->find<engine::Sprite>("avatar")) {
        const std::string& picture = player.avatar;
        // A player without a picture of his own gets the one for his gender and level.
        const std::string frame = picture.empty() ? MainUtil::getLevelAvatarName(player.gender, player.level) : picture;
        // An address is downloaded, and the size goes along because the picture may come after the
        // scaling below. Anything else is the name of a sprite frame; if there is none of that
        // name, the sprite keeps the picture it has.
        if (MainUtil::isPictureAddress(picture))
            qel::QELDirector::getInstance()->downloadSprite(picture, avatar, size, owner);
        else if (engine::SpriteFrame* found = engine::spriteFrames().find(frame))
            avatar->setSpriteFrame(found);
        // Has to follow the change of frame, since the scale depends on the picture that is set.
        avatar->scaleToSize(size);
        avatar->setVisible(true);
    }
    if (auto* background = card->find<engine::Sprite>("avatarBg")) {
        background->scaleToSize(size);
        background->setVisible(true);
    }
}

} // namespace

User ui::readPlayer(const rapidjson::Value& reply) {
    User player;
    player.id = JsonUtil::getInt(reply, user2::Number);
    player.userType = JsonUtil::getInt(reply, user2::Kind);
    player.realName = JsonUtil::getString(reply, user2::Name);
    player.score = JsonUtil::getLong(reply, user2::Coins);
    player.avatar = JsonUtil::getString(reply, user2::Avatar);
    player.gender = JsonUtil::getInt(reply, user2::Gender);
    player.winCount = JsonUtil::getInt(reply, user2::Won);
    player.runCount = JsonUtil::getInt(reply, user2::RunAway);
    player.playCount = JsonUtil::getInt(reply, user2::Played);
    player.levelName = JsonUtil::getString(reply, user2::LevelName);
    player.level = JsonUtil::getInt(reply, user2::Level);
    return player;
}

void ui::showPlayer(qel::QELReader* card, const User& player, qel::Owner owner, engine::Size picture) {
    card->setNodeVisiable("profile", true);
    showPicture(card, player, owner, picture);
    card->setNodeVisiable("genderGirl", player.gender == Female);
    // Every value but Female shows the boy's sign, so exactly one of the two signs is switched on.
    card->setNodeVisiable("genderBoy", player.gender != Female);
    setShortText(card->find<engine::Label>("nicknameLabel"), player.realName);
    card->setLabelString("scoreLabel", qel::StringUtil::getNumberByEurope(player.score));
    card->setLabelString("levelLabel", player.levelName);
    card->setLabelString("levelLabel2", "");
    // Both shares are of all games played, so they need not add up to 100: with 200 played, 90 won
    // and 10 run away from, the card says 45.00% and 5.00%.
    card->setLabelString("winLabel", shareOf(player.winCount, player.playCount));
    card->setLabelString("runLabel", shareOf(player.runCount, player.playCount));
}

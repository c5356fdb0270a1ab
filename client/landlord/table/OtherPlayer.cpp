#include "landlord/table/OtherPlayer.h"

#include "engine/scene/Action.h"
#include "framework/StringUtil.h"
#include "landlord/table/LandlordParts.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"

using engine::Label;
using engine::Node;
using engine::Sprite;
using engine::Vec2;

namespace {

constexpr float FigureScale = 1.2f;
constexpr float WidestName = 300;

} // namespace

void OtherPlayer::sitDown(const User& user, engine::MenuItem::Handler onTapped) {
    const Node* anchor = table_.childByTag(side_.anchor);
    if (!anchor) return;
    getUp(); // somebody else may have sat there
    const float inward = side_.inward;

    auto* item = engine::MenuItem::create(std::move(onTapped));
    Sprite* figure = Sprite::createWithFrameName(MainUtil::getLevelAvatarName(user.gender, user.level, "body"));
    item->setContentSize(figure->contentSize());
    figure->setScale(FigureScale);
    figure->setFlipX(inward < 0);
    figure->setPosition(Vec2(item->contentSize()) * 0.5f);
    item->addChild(figure, 1, tag::AvatarPicture);
    const float halfHeights = (anchor->contentSize().height + item->contentSize().height) / 2;
    const Vec2 place = anchor->position() + Vec2(4 * inward, halfHeights - 35);
    item->setPosition(place);
    item->setUserData(user);
    figures_.addChild(item, 3, side_.avatar);

    words_.addChild(tables::picture("hand.png", place + Vec2(150 * inward, 30)), 3, side_.readyMark);
    Label* name = tables::text(user.realName, 32, tables::DarkBrown, {});
    ui::cutToWidth(name, WidestName);
    name->setPosition(place + Vec2((name->contentSize().width / 2 + 100) * inward, -30));
    name->setBox({400, 80});
    words_.addChild(name, 3, side_.name);

    Sprite* coin = tables::picture("gamecoin.png", place + Vec2(120 * inward, -75));
    coin->setScale(0.7f);
    words_.addChild(coin, 3, side_.coin);
    if (Label* score =
            Label::createWithBitmapFont("font/num_coin.fnt", qel::StringUtil::getNumberByEurope(user.score))) {
        score->setAnchorPoint({inward > 0 ? 0.f : 1.f, 0});
        score->setPosition(coin->position() + Vec2(30 * inward, 10));
        words_.addChild(score, 3, side_.score);
    }
    Label* level =
        tables::text(user.levelName, 25, tables::LevelColor, anchor->position() + Vec2(4 * inward, halfHeights + 66));
    level->setOpacity(220);
    level->setOutline(tables::LevelEdge, 2);
    words_.addChild(level, 10, side_.level);
}

void OtherPlayer::getUp() {
    tables::remove(&figures_, {side_.avatar});
    tables::remove(&words_, {side_.readyMark, side_.coin, side_.name, side_.score, side_.level});
}

Node* OtherPlayer::figure() const { return figures_.childByTag(side_.avatar); }

void OtherPlayer::makeRoom() {
    tables::remove(&words_, {side_.readyMark});
    tables::setVisible(&words_, {side_.name, side_.coin, side_.score}, false);
}

void OtherPlayer::takeRole(bool isMale, bool isLandlord, bool inCloud) {
    Node* item = figure();
    if (!item) return;
    tables::remove<Sprite>(item, {tag::AvatarPicture});
    Sprite* picture = tables::picture(roleFrame(isMale, isLandlord), Vec2(item->contentSize()) * 0.5f);
    picture->setScale(FigureScale);
    picture->setFlipX(side_.inward < 0);
    item->addChild(picture, 2, tag::AvatarPicture);
    if (!inCloud) return;
    AnimateCloud* cloud = AnimateCloud::create();
    cloud->setPosition(picture->position());
    item->addChild(cloud, 1);
}

void OtherPlayer::dimLevel() {
    if (Node* level = words_.childByTag(side_.level)) level->setOpacity(tables::LevelInPlay);
}

void OtherPlayer::makeFace(bool isMale, bool isLandlord, EAvatarType type) {
    Node* item = figure();
    if (!item) return;
    AvatarAnimate* face = AvatarAnimate::create(isMale, isLandlord, type);
    face->setFlipX(side_.inward < 0);
    face->setScale(FigureScale);
    item->addChild(face, 5);
}

void OtherPlayer::settle(int change, std::optional<std::int64_t> coins) {
    tables::setVisible(&words_, {side_.name, side_.coin, side_.score}, true);
    auto* score = words_.childByTag<Label>(side_.score);
    Node* item = figure();
    if (!score || !item) return;
    User user = *item->userData<User>();
    user.score = std::max<std::int64_t>(0, coins.value_or(user.score + change));
    item->setUserData(user);
    score->setText(qel::StringUtil::getNumberByEurope(user.score));
}

void OtherPlayer::showResult(int change) {
    const auto* score = words_.childByTag<Label>(side_.score);
    if (!score || !figure()) return;
    Label* result = tables::resultText(change);
    const Vec2 place = score->position();
    result->setAnchorPoint({side_.inward > 0 ? 0.f : 1.f, 0.5f});
    result->setPosition(place + Vec2(0, 70));
    result->setOpacity(0);
    table_.addChild(result, 899);
    result->runAction(engine::sequence(
        {engine::together({engine::moveTo(0.3f, place + Vec2(0, 100)), engine::fadeIn(0.3f)}), engine::wait(1.8f),
         engine::together({engine::moveTo(0.3f, place + Vec2(0, 130)), engine::fadeOut(0.3f)}), engine::removeSelf()}));
}

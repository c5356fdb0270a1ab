/*
 * Draws another player into two nodes: the figure, a menu item that carries his User, goes into
 * figures_, and name, coins, level and ready mark go into words_. sitDown builds them, and the
 * other methods find them again by the tags in side_ and skip what is missing. The sign of
 * side_.inward mirrors the places: it is positive at the left edge and negative at the right one.
 * During a round name and coins are hidden rather than removed, so that settle and showName can go
 * on with the same labels.
 */
#include "landlord/table/OtherPlayer.h"

#include "engine/scene/Action.h"
#include "framework/StringUtil.h"
#include "landlord/table/Amounts.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/VisibleRect.h"
#include "tables/Plate.h"
#include "tables/Verdict.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"

#include <utility>

using engine::Label;
using engine::Node;
using engine::Sprite;
using engine::Vec2;

namespace {

constexpr float FigureScale = 1.2f;
constexpr float WidestName = 264;
constexpr float BesideTheButtons = 190; // from where his amount begins, to those in the middle

} // namespace

void OtherPlayer::sitDown(const User& user, engine::MenuItem::Handler onTapped) {
    const Node* anchor = table_.childByTag(side_.anchor);
    if (!anchor) return;
    getUp(); // somebody else may have sat there
    Amounts(table_).removeBeside(side_.inward < 0);
    const float inward = side_.inward;

    auto* item = engine::MenuItem::create(std::move(onTapped));
    Sprite* figure = Sprite::createWithFrameName(MainUtil::getLevelAvatarName(user.gender, user.level, "body"));
    // The item needs its size before the picture goes in, as the picture is centred by half of it
    // and the place of the item is worked out from its height.
    item->setContentSize(figure->contentSize());
    figure->setScale(FigureScale);
    figure->setFlipX(inward < 0);
    figure->setPosition(Vec2(item->contentSize()) * 0.5f);
    item->addChild(figure, 1, tag::AvatarPicture);
    // Half of both heights is the distance between two centres when one stands exactly on the
    // other. An anchor 100 high and a figure 200 high give 150, and the 35 taken off below lets
    // them overlap.
    const float halfHeights = (anchor->contentSize().height + item->contentSize().height) / 2;
    const Vec2 place = anchor->position() + Vec2(4 * inward, halfHeights - 35);
    item->setPosition(place);
    // settle and showResult read the User back from here, so the item has to carry it for as long
    // as he sits there.
    item->setUserData(user);
    figures_.addChild(item, 3, side_.avatar);

    words_.addChild(tables::picture("hand.png", place + Vec2(150 * inward, 30)), 3, side_.readyMark);
    // The anchor point of the texts lies at their outer end: 0 at the left and 1 at the right, so
    // that longer names and sums grow towards the middle.
    const Vec2 side(inward > 0 ? 0 : 1, 0.5f);
    const Vec2 onTable = place - Vec2(0, tables::riseOfSides()); // as the cards
    Label* name = tables::plateText(user.realName, 26, onTable + Vec2(112 * inward, -12));
    ui::cutToWidth(name, WidestName);
    name->setAnchorPoint(side);
    words_.addChild(name, 3, side_.name);
    // Without a label there is no score under this tag, and settle then returns before it changes
    // anything.
    if (Label* score =
            Label::createWithBitmapFont("font/num_coin.fnt", qel::StringUtil::getNumberByEurope(user.score))) {
        score->setAnchorPoint({side.x, 0});
        score->setPosition(onTable + Vec2(136 * inward, -62));
        tables::Plate::under(score, tables::Plate::Lake, tables::Plate::CoinDigits,
                             inward > 0 ? tables::Plate::AtLeft : tables::Plate::AtRight);
        words_.addChild(score, 3, side_.score);
    }
    Label* level = tables::plateText(user.levelName, 22, anchor->position() + Vec2(4 * inward, halfHeights + 66));
    words_.addChild(level, 10, side_.level);
}

void OtherPlayer::getUp() {
    tables::remove(&figures_, {side_.avatar});
    tables::remove(&words_, {side_.readyMark, side_.name, side_.score, side_.level});
}

void OtherPlayer::keepBusy() {
    tables::remove(&words_, {side_.readyMark});
    // Only hidden, since settle needs this label to write the new sum into, and showName brings it
    // back.
    tables::setVisible(&words_, {side_.score}, false);
}

Node* OtherPlayer::figure() const { return figures_.childByTag(side_.avatar); }

void OtherPlayer::makeRoom() {
    tables::remove(&words_, {side_.readyMark});
    tables::setVisible(&words_, {side_.name, side_.score}, false);
    // The level keeps its place and is what the name and the coins are lined up with, so without
    // it nothing moves.
    const Node* level = words_.childByTag(side_.level);
    if (!level) return;
    const float inward = side_.inward;
    if (Node* name = words_.childByTag(side_.name)) {
        constexpr float BesideEdge = 24;
        const float edge = inward > 0 ? VisibleRect::left().x : VisibleRect::right().x;
        // How far the level lies from its edge, counted inwards at both sides. At the right, with
        // the edge at 1000, the level at 900 and inward -1, it is 100. A name 180 wide would then
        // begin at 10, which is too near, so 24 is taken and its outer end stands at 976.
        const float middle = (level->position().x - edge) * inward;
        name->setPosition(edge + std::max(BesideEdge, middle - name->contentSize().width / 2) * inward,
                          level->position().y + 38);
    }
    if (Node* score = words_.childByTag(side_.score))
        score->setPosition(level->position() + Vec2((level->contentSize().width / 2 + 64) * inward, -1));
}

void OtherPlayer::showName() { tables::setVisible(&words_, {side_.name, side_.score}, true); }

void OtherPlayer::takeRole(const Character& who, bool inCloud) {
    Node* item = figure();
    if (!item) return;
    // Only the picture inside the item is changed. The item stays, and with it the tag, the tap
    // handler and the User.
    tables::remove<Sprite>(item, {tag::AvatarPicture});
    Sprite* picture = tables::picture(roleFrame(who), Vec2(item->contentSize()) * 0.5f);
    picture->setScale(FigureScale);
    picture->setFlipX(side_.inward < 0);
    item->addChild(picture, 2, tag::AvatarPicture);
    if (!inCloud) return;
    AnimateCloud* cloud = AnimateCloud::create();
    cloud->setPosition(picture->position());
    item->addChild(cloud, 3);
}

void OtherPlayer::dimLevel() {
    if (Node* level = words_.childByTag(side_.level)) level->setOpacity(tables::TitleInPlay);
}

void OtherPlayer::makeFace(const Character& who, EAvatarType type) {
    Node* item = figure();
    if (!item) return;
    AvatarAnimate* face = AvatarAnimate::create(who, type);
    face->setFlipX(side_.inward < 0);
    face->setScale(FigureScale);
    item->addChild(face, 5);
}

void OtherPlayer::settle(int change, std::optional<std::int64_t> coins) {
    auto* score = words_.childByTag<Label>(side_.score);
    Node* item = figure();
    if (!score || !item) return;
    User user = *item->userData<User>();
    // What the hall says goes before the own reckoning, and neither gets below zero: 100 coins and
    // a change of -300 without word from the hall leave 0.
    user.score = std::max<std::int64_t>(0, coins.value_or(user.score + change));
    item->setUserData(user);
    const std::string sum = qel::StringUtil::getNumberByEurope(user.score);
    // The User in the item has the new sum at once, the label only after the wait. The call runs
    // when this method has long returned, so it holds its own copy of the text.
    score->runAction(
        engine::sequence({engine::wait(tables::UntilAmounts), engine::call([score, sum] { score->setText(sum); })}));
}

void OtherPlayer::showResult(int change) {
    const Node* item = figure();
    if (!item) return;
    Label* amount = tables::changeLabel(change);
    amount->setScale(tables::OthersAmount);
    amount->setAnchorPoint({side_.inward > 0 ? 0.f : 1.f, 0.5f});
    // Start and end are both measured from here: 109 below it at first and 58 below it at the end,
    // which is 51 higher.
    const Vec2 onTable = item->position() + Vec2(102 * side_.inward, -tables::riseOfSides());
    amount->setPosition(onTable - Vec2(0, 109)); // below his cards
    Amounts(table_).show(amount, item->userData<User>()->realName,
                         {.end = onTable - Vec2(0, 58),
                          .isAtRight = side_.inward < 0,
                          .scale = tables::OthersAmount,
                          .widest = BesideTheButtons});
}

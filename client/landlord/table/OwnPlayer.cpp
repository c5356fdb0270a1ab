/*
 * Draws the player's own figure, name, level and ready mark straight into the table, and finds
 * them again by their tags. sitDown has to come first: it leaves the name empty and the mark
 * hidden, which show and setReady then fill and switch. When a role is taken or left,
 * replaceFigure swaps the figure alone, while name and level stay.
 */
#include "landlord/table/OwnPlayer.h"

#include "engine/scene/Action.h"
#include "landlord/sprites/SelfSprite.h"
#include "landlord/table/Amounts.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/TableTags.h"
#include "landlord/table/VisibleRect.h"
#include "tables/Verdict.h"
#include "ui/ShortText.h"

using engine::Label;
using engine::Node;
using engine::Vec2;

namespace {

constexpr float WidestName = 390; // the stake, the fees and the coins stand beside it on the front of the table
constexpr int FigureZ = 99;       // behind the hand, which his clouds would cover

void addCloud(Node& table, Vec2 place) {
    AnimateCloud* cloud = AnimateCloud::create();
    cloud->setPosition(place);
    table.addChild(cloud, FigureZ);
}

} // namespace

void OwnPlayer::sitDown(const User& user) {
    const Vec2 corner = VisibleRect::leftBottom();
    SelfSprite* self = SelfSprite::create();
    // From the corner to the centre of the figure, then 20 left and 22 up: a figure of 200 by 240
    // stands at (80, 142) from the corner.
    const Vec2 place = corner + Vec2(self->contentSize()) * 0.5f + Vec2(-20, 22);
    self->setPosition(place);
    table_.addChild(self, FigureZ, tag::OwnAvatar);

    Label* name = tables::text({}, 24, tables::DarkBrown, corner + Vec2(136, 2));
    name->setFontName("arial bold");
    name->setAnchorPoint({0, 0});
    table_.addChild(name, 3, tag::OwnName);
    Node* hand = tables::picture("hand.png", VisibleRect::center() + Vec2(0, -214));
    hand->setVisible(false);
    table_.addChild(hand, 3, tag::OwnReadyMark);
    table_.addChild(tables::plateText(user.levelName, 22, place + Vec2(0, 101)), 1000, tag::OwnLevel);
}

SelfSprite* OwnPlayer::figure() const { return table_.childByTag<SelfSprite>(tag::OwnAvatar); }

void OwnPlayer::show(const std::string& name, bool isMale) {
    if (auto* label = table_.childByTag<Label>(tag::OwnName)) {
        label->setText(name);
        ui::cutToWidth(label, WidestName);
    }
    if (SelfSprite* self = figure()) self->updateGender(isMale);
}

void OwnPlayer::setReady(bool isReady) {
    tables::setVisible(&table_, {tag::OwnReadyMark}, isReady);
    // The name is shown again whether he is ready or not.
    tables::setVisible(&table_, {tag::OwnName}, true);
}

Vec2 OwnPlayer::replaceFigure(SelfSprite* figure, int z) {
    Vec2 place;
    // The place is read before the old figure goes, and the old one goes before the new one takes
    // its tag, so that figure() finds a single node. Without an old figure the place stays a
    // default Vec2.
    if (SelfSprite* old = this->figure()) {
        place = old->position();
        old->removeFromParent();
    }
    figure->setPosition(place);
    table_.addChild(figure, z, tag::OwnAvatar);
    return place;
}

Vec2 OwnPlayer::takeRole(const Character& who, bool inCloud) {
    const Vec2 place = replaceFigure(SelfSprite::create(who), FigureZ);
    if (inCloud) addCloud(table_, place);
    return place;
}

void OwnPlayer::dimLevel() {
    if (Node* level = table_.childByTag(tag::OwnLevel)) level->setOpacity(tables::TitleInPlay);
}

void OwnPlayer::makeFace(const Character& who, EAvatarType type) {
    // The face is a child of the figure and goes with it when replaceFigure takes the figure away.
    if (SelfSprite* self = figure()) self->addChild(AvatarAnimate::create(who, type));
}

void OwnPlayer::showLevel() {
    if (Node* level = table_.childByTag(tag::OwnLevel)) level->setOpacity(255);
}

void OwnPlayer::leaveRole() {
    if (const SelfSprite* self = figure(); !self || !self->hasRole()) return;
    // At 98 the figure lies under its cloud at 99. In takeRole both are at 99, and the cloud is
    // merely added later.
    const Vec2 place = replaceFigure(SelfSprite::create(), FigureZ - 1);
    addCloud(table_, place);
    tables::setVisible(&table_, {tag::OwnName}, true);
}

void OwnPlayer::showResult(int change) {
    // Between his figure and his name, which stands on the front of the table.
    const Vec2 end = VisibleRect::leftBottom() + Vec2(140, 116);
    Amounts(table_).show(tables::verdictAmount(change), {},
                         {.end = end, .isAtRight = false, .scale = 0.95f, .widest = 225});
}

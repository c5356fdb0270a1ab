#include "engine/scene/Action.h"
#include "engine/ui/RichText.h"
#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/sprites/SelfSprite.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OtherPlayer.h"
#include "landlord/table/VisibleRect.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "tables/GameUtils.h"
#include "wire/game2/matches.h"

using engine::Label;
using engine::Node;
using engine::Vec2;

void BaseGameLayer::createSelf() {
    const User& user = UserManager::getInstance()->user;
    const Vec2 corner = VisibleRect::leftBottom();
    SelfSprite* self = SelfSprite::create();
    const Vec2 place = corner + Vec2(self->contentSize()) * 0.5f + Vec2(-20, 25);
    self->setPosition(place);
    addChild(self, 799, tag::OwnAvatar);

    Label* name = tables::text({}, 24, tables::DarkBrown, corner + Vec2(126, 2));
    name->setAnchorPoint({0, 0});
    addChild(name, 3, tag::OwnName);
    Node* hand = tables::picture("hand.png", VisibleRect::center() + Vec2(0, -200));
    hand->setVisible(false);
    addChild(hand, 3, tag::OwnReadyMark);
    Label* level = tables::text(user.levelName, 25, tables::LevelColor, place + Vec2(0, 98));
    level->setOpacity(220);
    level->setOutline(tables::LevelEdge, 2);
    addChild(level, 1000, tag::OwnLevel);
}

void BaseGameLayer::updateSelfBeforeStart() { tables::setVisible(this, {tag::OwnName, tag::OwnReadyMark}, true); }

void BaseGameLayer::updateSelfBeforeRob() {
    tables::setVisible(this, {tag::OwnReadyMark}, false);
    tables::setVisible(this, {tag::OwnName}, true);
}

void BaseGameLayer::updateSelfRestore() {
    Vec2 place;
    if (auto* role = childByTag<SelfSprite>(tag::OwnAvatar)) {
        place = role->position();
        role->removeFromParent();
    }
    tables::setVisible(this, {tag::OwnName}, true);
    SelfSprite* self = SelfSprite::create();
    self->setPosition(place);
    addChild(self, 798, tag::OwnAvatar);
    AnimateCloud* cloud = AnimateCloud::create();
    cloud->setPosition(place);
    addChild(cloud, 799);
}

// --- The buttons before a round

void BaseGameLayer::updateButtonStart() {
    if (isOver_) {
        updateButtonNone();
        return occasion().showEnd(this, [this] {
            if (GameBarLayer* bar = topBar()) bar->quit();
        });
    }
    tables::setVisible(m_pButtonMenu, {tag::ShownCardsStart, tag::Start}, true);
    tables::setVisible(m_pButtonMenu, {tag::ShowCards}, false);
    viewResultBtns();
}

bool BaseGameLayer::isBetweenRounds() const {
    const Node* start = m_pButtonMenu->childByTag(tag::Start);
    return start && start->isVisible();
}

void BaseGameLayer::updateButtonNone() {
    tables::setVisible(m_pButtonMenu, {tag::ShownCardsStart, tag::Start, tag::ShowCards}, false);
    tables::setVisible(this, {tag::MatchRank}, false);
    if (Node* offers = childByName("iconList")) offers->removeFromParent();
}

void BaseGameLayer::updateButtonDubo(int level) {
    Node* button = m_pButtonMenu->childByTag(tag::ShowCards);
    const bool wasShown = button && button->isVisible();
    updateButtonNone();
    if (!button) return;
    if (m_bDuboChosen) level = 0;
    button->setVisible(level == 1 || level > 4 ? wasShown : level != 0);
    if (level == 1 || level > 4) return;
    const int factor = level == 0 ? 4 : level;
    button->setUserData(factor);
    auto* digit = button->childByTag<Label>(tag::ShowCardsFactor);
    if (!digit) return;
    digit->setText(std::to_string(factor));
    if (level != 2 && level != 3) return;
    digit->setScale(2);
    digit->runAction(engine::scaleTo(0.2f, 1));
}

void BaseGameLayer::enableButton() { tables::setVisible(this, {tag::AddScoreButton, tag::CoinLabel}, true); }

void BaseGameLayer::mingpaiCallback(engine::MenuItem*) {
    tables::sound("sound/SpecOk.mp3");
    m_bDuboChosen = true;
    startGame(ShownCardsBet);
    m_bMingpai = true;
}

void BaseGameLayer::startCallback(engine::MenuItem*) {
    tables::sound("sound/SpecOk.mp3");
    startGame(1);
    m_bMingpai = false;
}

void BaseGameLayer::duboCallback(engine::MenuItem* sender) {
    tables::sound("sound/SpecOk.mp3");
    if (!sender) return;
    const int factor = tables::numberOf(sender);
    m_bDuboChosen = true;
    updateButtonDubo(0);
    tables::send(protocol::RMessageWrapper::RDubo, [&](protocol::RMessageWrapper& message) {
        protocol::RDubo* request = message.mutable_duborequest();
        request->set_tableid(m_iTableId);
        request->set_positionid(m_iPosition);
        request->set_dubo(factor);
    });
}

// --- What the seat costs, and where it stands in the match

void BaseGameLayer::refreshTicket(bool active) {
    auto* label = childByTag<Label>(tag::TicketLabel);
    if (!label && !active) return;
    if (!label) {
        label = tables::text({}, 22, tables::DarkBrown, VisibleRect::bottom() + Vec2(140, 3));
        label->setAnchorPoint({0, 0}); // on the line of the player's name, which no card covers
        addChild(label, 3, tag::TicketLabel);
    }
    label->setText(occasion().ticket(m_pZone->valueS, std::to_string(m_pZone->capScore)));
    label->setOpacity(active ? 255 : 100);
}

void BaseGameLayer::refreshMatchRank() {
    if (m_iMatchId < 1) return;
    const auto show = [this](const service::Reply& reply) {
        const int rank = JsonUtil::getInt(reply.body, game2::player::Place);
        if (rank < 1) return;
        tables::remove(this, {tag::MatchRank});
        auto* line = engine::RichText::createWithMarkup(qel::StringUtil::fill(tables::resource("rank_text"), rank), "",
                                                        30, tables::DarkBrown);
        line->setPosition(VisibleRect::center() + Vec2(0, 54)); // over the table's name
        addChild(line, 3, tag::MatchRank);
    };
    service::ask({.method = service::Method::Get,
                  .path = "/rest/game2/match/{id}/userank",
                  .id = std::to_string(m_iMatchId),
                  .onSuccess = show,
                  .owner = this});
}

void BaseGameLayer::initGameBar() {
    GameBarLayer* bar = GameBarLayer::create();
    addChild(bar, 2000, tag::TopBar);
    bar->doEnterRoom();
}

// Now and then somebody at the table moves.
void BaseGameLayer::onUpdateSystemTimer() {
    if (m_iDizhuPosition == NoSeat) return;
    const int who = GameUtils::getRandomInt(1, 3);
    if (who > 1) {
        const int seat = otherSeats()[std::size_t(who - 2)];
        return other(seat).makeFace(isMale(seat), isLandlord(seat), AVATAR_NORMAL);
    }
    if (Node* self = childByTag<engine::Sprite>(tag::OwnAvatar))
        self->addChild(AvatarAnimate::create(isMale(m_iPosition), isLandlord(m_iPosition), AVATAR_NORMAL));
}

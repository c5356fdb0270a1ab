#include "landlord/table/BaseGameLayer.h"

#include "framework/QELDirector.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OtherPlayer.h"
#include "landlord/table/VisibleRect.h"
#include "session/UserManager.h"
#include "tables/ClockSprite.h"

using engine::Vec2;

namespace {
constexpr int TurnSeconds = 30;
constexpr int AboveThePopups = 100000;
constexpr int Female = 1;
} // namespace

BaseGameLayer::BaseGameLayer(Zone* zone, int roomId, int matchId)
    : m_pZone(zone)
    , m_iRoomId(roomId)
    , m_iMatchId(matchId) {}

void BaseGameLayer::avatarCallback(engine::MenuItem* sender) {
    tables::sound("sound/SpecOk.mp3");
    if (!sender) {
        fn::FunctionFactory::getInstance()->invoke("show", "userinfo");
        return;
    }
    const User* player = sender->userData<User>();
    if (!player) return;
    engine::Node* card = qel::QELDirector::getInstance()->addNode(this, "layout/ddz_playerinfo.qel", *player);
    if (!card) return;
    card->setZOrder(AboveThePopups);
    m_pPlayerInfo = card;
}

void BaseGameLayer::deleteNorules() { tables::remove<engine::Sprite>(this, {tag::NoRules}); }

void BaseGameLayer::onRemoveMessage() { tables::remove(this, {tag::ChatBubble}); }

OtherPlayer BaseGameLayer::other(int seat) {
    return {sideAt(caclPosition(seat)), *this, *m_pPlayerMenu, *m_pPlayerNode};
}

GameBarLayer* BaseGameLayer::topBar() const { return childByTag<GameBarLayer>(tag::TopBar); }

void BaseGameLayer::closeTurn() {
    tables::remove<ClockSprite>(this, {tag::Clock});
    tables::remove<engine::Sprite>(this, {tag::NoOverCard});
    tables::remove(m_pButtonMenu,
                   {tag::RobNo, tag::RobYes, tag::NoDouble, tag::Double, tag::Play, tag::Pass, tag::Hint});
}

void BaseGameLayer::showOtherClock(int seat) {
    ClockSprite* clock = ClockSprite::create(TurnSeconds, false);
    clock->setPosition(caclPosition(seat) == POS_LEFT ? VisibleRect::left() + Vec2(240, 20)
                                                      : VisibleRect::right() + Vec2(-240, 20));
    addChild(clock, 840, tag::Clock);
}

bool BaseGameLayer::isMale(int seat) const {
    if (isOwnSeat(seat)) return UserManager::getInstance()->user.gender != Female;
    return !isSeat(seat) || m_arrPlayerMale[std::size_t(seat)];
}

void BaseGameLayer::speak(int seat, const std::string& file) const {
    tables::sound(((isMale(seat) ? "sound/Man_" : "sound/Woman_") + file).c_str());
}

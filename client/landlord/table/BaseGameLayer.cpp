/*
 * Gives the table's other topics what they share: the player card, the removal of notices, access
 * to seats and the open turn, and the voice of a seat. The objects for another seat and for a turn
 * are built afresh on each call around the layer's own nodes, so they hold no place in the layer.
 * What is on screen is found by tag.
 */
#include "landlord/table/BaseGameLayer.h"

#include "framework/QELDirector.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OpenTurn.h"
#include "landlord/table/OtherPlayer.h"
#include "session/UserManager.h"

namespace {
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
    engine::Node* card = qel::QELDirector::getInstance()->openWindow(this, "layout/ddz_playerinfo.qel", *player);
    if (!card) return;
    card->setZOrder(AboveThePopups);
    m_pPlayerInfo = card;
}

void BaseGameLayer::deleteNorules() { tables::remove<engine::Sprite>(this, {tag::NoRules}); }

void BaseGameLayer::onRemoveMessage() { tables::remove(this, {tag::ChatBubble}); }

OtherPlayer BaseGameLayer::other(int seat) {
    // The menu and the node are dereferenced here, so they must exist before the first call.
    return {sideAt(caclPosition(seat)), *this, *m_pPlayerMenu, *m_pPlayerNode};
}

GameBarLayer* BaseGameLayer::topBar() const { return childByTag<GameBarLayer>(tag::TopBar); }

OpenTurn BaseGameLayer::turn() { return {*this, *m_pButtonMenu, *m_pPlayerMenu}; }

void BaseGameLayer::closeTurn() { turn().close(); }

bool BaseGameLayer::isMale(int seat) const {
    if (isOwnSeat(seat)) return UserManager::getInstance()->user.gender != Female;
    // A number that is no seat counts as male, and is tested first so that it never indexes the
    // array.
    return !isSeat(seat) || m_arrPlayerMale[std::size_t(seat)];
}

Character BaseGameLayer::character(int seat, int landlord) const {
    Character who{.isMale = isMale(seat), .isLandlord = seat == landlord};
    // Counts the earlier seats of the same sex, leaving out the landlord. With three men and the
    // landlord in seat 0, seat 1 adds nothing and seat 2 adds one, which tells the two peasants
    // apart.
    for (int other = 0; other < seat; ++other)
        who.alike += other != landlord && isMale(other) == who.isMale;
    return who;
}

void BaseGameLayer::speak(int seat, const std::string& file) {
    voices_.say(this, (isMale(seat) ? "sound/Man_" : "sound/Woman_") + file);
}

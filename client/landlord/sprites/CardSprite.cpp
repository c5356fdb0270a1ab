#include "landlord/sprites/CardSprite.h"

#include "framework/QELDirector.h"
#include "landlord/rules/CardUtils.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/TableTags.h"
#include "room/NetworkManager.h"

namespace {

// The open table above and to the right of the hand: two quick taps there lower all cards.
const engine::Vec2 OpenTable{202, 350};

} // namespace

void CardSprite::onEnter() {
    HandCard::onEnter();
    // A hand with a card that is none cannot be played.
    if (m_iCard == 0) NetworkManager::sharedNetworkManager()->quitRoom();
}

BaseGameLayer* CardSprite::table() const { return parent() ? engine::as<BaseGameLayer>(parent()->parent()) : nullptr; }

bool CardSprite::isInHand(const HandCard& neighbour) const {
    const BaseGameLayer* layer = table();
    return layer && layer->existCard(neighbour.tag() - tag::HandCard);
}

void CardSprite::onTapped() {
    qel::QELDirector::getInstance()->playEffect("sound/SpecSelectCard.mp3");
    if (BaseGameLayer* layer = table()) layer->deleteNorules();
}

void CardSprite::onTappedElsewhere(engine::Vec2 point, float) {
    if (point.x <= OpenTable.x || point.y <= OpenTable.y) return;
    if (isSecondTap() && isPulled()) setPulled(false, true);
}

void CardSprite::onSlid(bool isLast) {
    if (BaseGameLayer* layer = table(); layer && isLast) layer->deleteNorules();
}

void CardSprite::changeLaiziShow(int card) {
    if (CardUtils::getCardCaclPoint(card) == CardUtils::getCardCaclPoint(m_iCard)) print(m_iCard, true);
}

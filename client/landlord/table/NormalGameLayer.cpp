/*
 * Passes the hand and the play to beat to CardRules and CardPhase, with no wildcard involved.
 */
#include "landlord/table/NormalGameLayer.h"

#include "landlord/rules/CardPhase.h"
#include "landlord/rules/CardRules.h"
#include "landlord/table/OwnHand.h"

bool NormalGameLayer::isAllowed(const std::vector<int>& cards) const {
    return CardRules::canChu(cards) && CardRules::canDayu(toBeat().cards, cards);
}

bool NormalGameLayer::canFollow() const {
    std::vector<int> hint;
    bool canFollow = false;
    // Only the flag is of interest here; the hint is thrown away, and nextHint asks for its own.
    CardPhase::getTipOverCards(m_arrCards.data(), toBeat().cards, m_pSelfCardNode->raised(), hint, canFollow);
    return canFollow;
}

std::vector<int> NormalGameLayer::nextHint() {
    std::vector<int> slots;
    CardPhase::getOverCards(m_arrCards.data(), toBeat().cards, slots);
    return slots;
}

/*
 * Gathers the table's bet details and total into one tables::Bets for the shared panel, and tags
 * that panel if one comes back.
 */
#include "tables/BetsPanel.h"

#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::onRestBets() { resetBetDetail(); }

void BaseGameLayer::onGameBets() {
    tables::Bets bets{.landlord = m_mapBetDetail["self_dz"], .own = m_mapBetDetail["self_wd"], .total = m_iBet};
    for (const char* cause : {"public_cs", "public_mp", "public_qdz", "public_dp", "public_zd", "public_ct"})
        bets.shared[cause] = m_mapBetDetail[cause];
    if (engine::Node* panel = tables::showBets(this, bets)) panel->setTag(tag::BetsPanel);
}

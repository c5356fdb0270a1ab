#include "landlord/table/BaseGameLayer.h"

BaseGameLayer::BaseGameLayer(Zone* zone, int roomId, int matchId)
    : m_pZone(zone)
    , m_iRoomId(roomId)
    , m_iMatchId(matchId) {}

void BaseGameLayer::avatarCallback(engine::MenuItem* sender) {}

void BaseGameLayer::deleteNorules() {}

void BaseGameLayer::onRemoveMessage() {}

GameBarLayer* BaseGameLayer::topBar() const { return {}; }

void BaseGameLayer::closeTurn() {}

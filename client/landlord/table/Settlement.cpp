#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::onEndGame(const protocol::RCardEndResult& result) {}

void BaseGameLayer::updatePlayerScore() {}

void BaseGameLayer::restart() {}

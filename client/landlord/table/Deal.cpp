#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::onBeginGame(const protocol::RBeginCardResult& deal) {}

void BaseGameLayer::finishDeal() {}

void BaseGameLayer::sortOtherCard(int seat, int delta) {}

void BaseGameLayer::onCardMoveDone(engine::Node* card) {}

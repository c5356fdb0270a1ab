#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::createSelf() {}

void BaseGameLayer::updateSelfBeforeStart() {}

void BaseGameLayer::updateSelfBeforeRob() {}

void BaseGameLayer::updateSelfRestore() {}

void BaseGameLayer::updateButtonStart() {}

void BaseGameLayer::updateButtonNone() {}

void BaseGameLayer::updateButtonDubo(int level) {}

void BaseGameLayer::enableButton() {}

void BaseGameLayer::mingpaiCallback(engine::MenuItem* sender) {}

void BaseGameLayer::startCallback(engine::MenuItem* sender) {}

void BaseGameLayer::duboCallback(engine::MenuItem* sender) {}

void BaseGameLayer::refreshTicket(bool active) {}

void BaseGameLayer::refreshMatchRank() {}

void BaseGameLayer::initGameBar() {}

void BaseGameLayer::onUpdateSystemTimer() {}

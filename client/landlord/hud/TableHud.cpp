#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::onEnter() { Layer::onEnter(); }

void BaseGameLayer::onExit() { Layer::onExit(); }

void BaseGameLayer::createButton() {}

void BaseGameLayer::refreshCoin() {}

void BaseGameLayer::refreshBet() {}

void BaseGameLayer::refreshCoinData() {}

void BaseGameLayer::onNotice(const std::string& content, const std::string& action) {}

void BaseGameLayer::showAdMessage() {}

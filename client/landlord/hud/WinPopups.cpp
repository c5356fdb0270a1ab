#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::showWins(int count) {}

void BaseGameLayer::showWeeklyWins(int multiple) {}

void BaseGameLayer::onContinueGame(engine::MenuItem* sender) {}

void BaseGameLayer::shareSnapshot(engine::MenuItem* sender) {}

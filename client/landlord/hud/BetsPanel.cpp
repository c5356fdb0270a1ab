#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::onRestBets() { resetBetDetail(); }

void BaseGameLayer::onGameBets() {}

#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::doRobAction(int seat) {}

void BaseGameLayer::robCallback(engine::MenuItem* sender) {}

void BaseGameLayer::onRobResult(const protocol::RRobActionResult& result) {}

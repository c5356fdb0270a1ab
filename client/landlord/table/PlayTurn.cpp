#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::onCardActionResult(const protocol::RCardActionResult& result) {}

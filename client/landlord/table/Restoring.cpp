#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::onReconnectResult(const protocol::RReconnectResult& result) {}

#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::doubleCallback(engine::MenuItem* sender) {}

void BaseGameLayer::nodoubleCallback(engine::MenuItem* sender) {}

void BaseGameLayer::onDoubleResult(const protocol::RDoubleResult& result) {}

void BaseGameLayer::onDizhuchupai(const protocol::RDizhuChupai& lead) {}

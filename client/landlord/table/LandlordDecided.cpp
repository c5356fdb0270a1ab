#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::onRobEndResult(const protocol::RRobEndResult& result) {}

void BaseGameLayer::doDraw() {}

void BaseGameLayer::dizhuMark(int kind, engine::Vec2 position) {}

void BaseGameLayer::onExcitingEnd() {}

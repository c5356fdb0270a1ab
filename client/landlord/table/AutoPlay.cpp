#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::tuoguanCallback() {}

void BaseGameLayer::quxiaotuoguanCallback(engine::MenuItem* sender) {}

void BaseGameLayer::onRobotNotify(const protocol::RRobotNotify& notify) {}

void BaseGameLayer::enterTuoguan() {}

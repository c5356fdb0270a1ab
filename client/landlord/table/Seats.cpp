#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::startGame(int dubo) {}

void BaseGameLayer::removeLoading() {}

void BaseGameLayer::onRoomEnter(const protocol::REnterResult& result) {}

void BaseGameLayer::onPlayerEnter(const protocol::RPlayerJoin& join) {}

void BaseGameLayer::onPlayerLeave(const protocol::RPlayerLeave& leave) {}

void BaseGameLayer::createOtherPlayer(int seat, User user) {}

void BaseGameLayer::deleteOtherPlayer(int seat) {}

void BaseGameLayer::updateOtherPlayerBeforeRob(int seat) {}

void BaseGameLayer::updateOtherPlayerAfterEnd(int seat, int score) {}

void BaseGameLayer::onDuboResult(const protocol::RDuboResult& result) {}

void BaseGameLayer::changetable() {}

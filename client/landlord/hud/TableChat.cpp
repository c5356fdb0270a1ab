/*
 * Takes a game message of the table and does nothing with it.
 */
#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::onGameMessage(const protocol::RGameMessage& message) {}

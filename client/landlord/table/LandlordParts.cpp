/*
 * Shortcuts for the landlord table: its texts, its way to the room server, where the header's send
 * template ends too, and numbers attached to nodes.
 */
#include "landlord/table/LandlordParts.h"

#include "framework/QELDirector.h"
#include "room/NetworkManager.h"

namespace tables {

std::string resource(const char* key) { return qel::QELDirector::getInstance()->getResource("ddz", key); }

void send(const protocol::RMessageWrapper& message) { NetworkManager::sharedNetworkManager()->sendRoom(message); }

int numberOf(const engine::Node* node) {
    const int* number = node ? node->userData<int>() : nullptr;
    return number ? *number : 0;
}

} // namespace tables

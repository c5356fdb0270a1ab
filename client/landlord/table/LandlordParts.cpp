#include "landlord/table/LandlordParts.h"

#include "engine/scene/Action.h"
#include "framework/QELDirector.h"
#include "room/NetworkManager.h"
#include "tables/Verdict.h"

using engine::Label;

namespace tables {

void showResult(engine::Node& table, Label* amount) {
    constexpr float Seen = 1.5f; // until the table is cleared
    constexpr float Move = 0.3f;
    const engine::Vec2 above = amount->position() + engine::Vec2(0, 30);
    amount->runAction(engine::sequence({showInItsTurn(amount), engine::wait(Seen),
                                        engine::together({engine::moveTo(Move, above), engine::fadeOut(Move)}),
                                        engine::removeSelf()}));
    table.addChild(amount, 899, PartOfResult);
}

std::string resource(const char* key) { return qel::QELDirector::getInstance()->getResource("ddz", key); }

void send(const protocol::RMessageWrapper& message) { NetworkManager::sharedNetworkManager()->sendRoom(message); }

int numberOf(const engine::Node* node) {
    const int* number = node ? node->userData<int>() : nullptr;
    return number ? *number : 0;
}

} // namespace tables

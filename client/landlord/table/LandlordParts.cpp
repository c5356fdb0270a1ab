#include "landlord/table/LandlordParts.h"

#include "framework/QELDirector.h"
#include "room/NetworkManager.h"
#include "ui/ShortText.h"

#include <cstdlib>

using engine::Label;

namespace {
constexpr float WidestResult = 264; // beside the banner of the settlement
}

namespace tables {

Label* resultText(int change) {
    const std::string digits = std::to_string(std::abs(static_cast<long long>(change)));
    Label* label =
        number(change > 0 ? "font/wintext.png" : "font/losetext.png", 44, 60, U'+', (change > 0 ? "+" : "-") + digits);
    ui::shrinkTo(label, WidestResult);
    return label;
}

std::string resource(const char* key) { return qel::QELDirector::getInstance()->getResource("ddz", key); }

void send(const protocol::RMessageWrapper& message) { NetworkManager::sharedNetworkManager()->sendRoom(message); }

int numberOf(const engine::Node* node) {
    const int* number = node ? node->userData<int>() : nullptr;
    return number ? *number : 0;
}

} // namespace tables

/*
 * Describes the landlord game to the shared table code as one TableGame, its name and the function
 * that sends its messages. The chat, item and player card panels below are the shared ones, bound
 * to that description.
 */
#include "landlord/hud/LandlordTalk.h"

#include "landlord/table/LandlordParts.h"
#include "room/protocol/GameMessage.h"
#include "session/UserManager.h"
#include "tables/ItemPanel.h"
#include "tables/PhrasePanel.h"
#include "tables/PlayerCard.h"

namespace {

// Reads the user at each call, so a changed name goes out with the next message.
void sendToTable(const TableMessage& message) {
    const User& user = UserManager::getInstance()->user;
    tables::send(protocol::wrap(message, {user.id, user.realName, user.gender}));
}

} // namespace

// Const objects are private to their file by default; the extern in the header is what lets
// GameTopController.cpp use this one.
const TableGame landlordTable{"ddz", sendToTable};

class DDZChatTextController : public PhrasePanel {
public:
    DDZChatTextController()
        : PhrasePanel(landlordTable) {}
    QEL_COMPONENT(DDZChatTextController)
};

class DDZChatAnimController : public ItemPanel {
public:
    DDZChatAnimController()
        : ItemPanel(landlordTable) {}
    QEL_COMPONENT(DDZChatAnimController)
};

class DDZPlayerInfoController : public PlayerCard {
public:
    DDZPlayerInfoController()
        : PlayerCard(landlordTable) {}
    QEL_COMPONENT(DDZPlayerInfoController)
};

/*
 * Brings what a player says or throws from the shared table panels to the poker table. The three
 * panel classes hand pokerTable to their bases, and it carries postToTable, which turns each
 * TableMessage into a PokerChatMessage notification.
 */
#include "poker/kit/PokerTalk.h"

#include "engine/scene/Notifications.h"
#include "poker/kit/PokerChatMessage.h"
#include "session/UserManager.h"
#include "tables/ItemPanel.h"
#include "tables/PhrasePanel.h"
#include "tables/PlayerCard.h"

namespace {

// The sender is taken from UserManager, so a message needs to name only the target, the code and
// the text.
void postToTable(const TableMessage& message) {
    engine::notifications().post(PokerChatMessage::Posted,
                                 PokerChatMessage{.senderId = UserManager::getInstance()->user.id,
                                                  .targetId = message.to,
                                                  .value = message.code,
                                                  .text = message.text});
}

} // namespace

const TableGame pokerTable{"poker", postToTable};

class PokerChatTextController : public PhrasePanel {
public:
    PokerChatTextController()
        : PhrasePanel(pokerTable) {}
    QEL_COMPONENT(PokerChatTextController)
};

class PokerChatAnimController : public ItemPanel {
public:
    PokerChatAnimController()
        : ItemPanel(pokerTable) {}
    QEL_COMPONENT(PokerChatAnimController)
};

class PokerPlayerInfoController : public PlayerCard {
public:
    PokerPlayerInfoController()
        : PlayerCard(pokerTable) {}
    QEL_COMPONENT(PokerPlayerInfoController)
};

#include "landlord/hud/LandlordTalk.h"

#include "landlord/table/LandlordParts.h"
#include "session/UserManager.h"
#include "tables/ItemPanel.h"
#include "tables/PhrasePanel.h"
#include "tables/PlayerCard.h"

namespace {

// A phrase carries its speaker's name, a voice message his id, and all else the id of the player whom it is for.
std::string senderField(const TableMessage& message, const User& user) {
    if (message.code >= 1) return user.realName;
    if (message.code == TableMessage::Voice) return std::to_string(user.id);
    return std::to_string(message.to == TableMessage::Nobody ? -1 : message.to);
}

void sendToTable(const TableMessage& message) {
    tables::send(protocol::RMessageWrapper::RGameMessage, [&](protocol::RMessageWrapper& wrapper) {
        const User& user = UserManager::getInstance()->user;
        protocol::RGameMessage* talk = wrapper.mutable_gamemessage();
        talk->set_userid(user.id);
        talk->set_content(message.text);
        talk->set_contentidx(message.code);
        talk->set_gender(user.gender);
        talk->set_sender(senderField(message, user));
    });
}

} // namespace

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

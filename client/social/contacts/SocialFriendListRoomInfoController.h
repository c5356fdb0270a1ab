// The panel of a friend room: what is played there, and the way in.
#pragma once

#include "social/contacts/ContactPanel.h"

class SocialFriendListRoomInfoController : public ContactPanel {
public:
    void onEnter() override;
    void refreshRoomInfo();

    QEL_COMPONENT(SocialFriendListRoomInfoController)
};

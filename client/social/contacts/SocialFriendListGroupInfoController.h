// The panel of a group. Its owner names it and closes it, the others can leave; the hall's own groups stay as they are.
#pragma once

#include "social/contacts/ContactPanel.h"

class SocialFriendListGroupInfoController : public ContactPanel {
public:
    void onEnter() override;
    void refreshRoomInfo();
    void leaveGroup();

    QEL_COMPONENT(SocialFriendListGroupInfoController)

private:
    void offerLeaving(bool isOwner);
    void askToDissolve();
    void placeBlock(bool canChat);
    static void end(int group, bool forEverybody); // or for the player alone

    bool isEnding_ = false; // the hall has been asked
};

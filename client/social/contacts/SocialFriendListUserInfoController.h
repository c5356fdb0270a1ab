// The panel of a friend, or of somebody who asks to become one.
#pragma once

#include "session/User.h"
#include "social/contacts/ContactPanel.h"

class SocialFriendListUserInfoController : public ContactPanel {
public:
    void onEnter() override;
    void refreshUserInfo();

    QEL_COMPONENT(SocialFriendListUserInfoController)

private:
    void offerFriendship();
    void askToEndFriendship();
    void offerAnswer();
    void moveLeft(const char* button, const char* picture);
    // Once: whatever comes of it, the contact list makes a new panel.
    void change(const char* command);

    User user; // as the hall knows him; the id 0 until it has answered
    bool isChanging_ = false;
};

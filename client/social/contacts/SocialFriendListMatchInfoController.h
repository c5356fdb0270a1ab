// The panel of a match that the player has signed up for: the way to his table, and later to the results.
#pragma once

#include "social/contacts/ContactPanel.h"

class SocialFriendListMatchInfoController : public ContactPanel {
public:
    void onEnter() override;
    void refreshUserInfo();

    QEL_COMPONENT(SocialFriendListMatchInfoController)

private:
    void showMatch(const rapidjson::Document& match);
    void showState(int state, const std::string& time);
    void followState();
};

// Asks another player to become a friend: by his number, or by the code on his phone.
#pragma once

#include "framework/QELController.h"

#include <string>

class SocialAddFriendController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(SocialAddFriendController)

private:
    void add();
    void showInput();
    void offerInvitations();

    std::string input;  // the digits so far
    std::string asked_; // the number of whom the hall was asked for last
};

// The number pad in the middle of the screen: a friend room's number, or in the mode "fbinviter" the id of the player
// who invited the user. It remembers the last number of each user.
#pragma once

#include "framework/QELController.h"

#include <functional>
#include <string>

class NumInputCenterController : public qel::QELController {
public:
    using Done = std::function<void(const std::string& number)>;

    // `onDone` gets what was typed, after the pad has gone.
    static void showSelectRoom(engine::Node* parent, const std::string& mode, Done onDone);

    void onEnter() override;

    Done callback;
    std::string text;
    std::string mode;

    QEL_COMPONENT(NumInputCenterController)

private:
    void confirm();
};

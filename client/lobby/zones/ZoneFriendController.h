// The rooms that friends open for each other.
#pragma once

#include "framework/QELController.h"

class ZoneFriendController : public qel::QELController {
public:
    // Lets the player choose how to invite others to a room.
    static void onInviteClicked(int roomId, engine::Node* parent);

    QEL_COMPONENT(ZoneFriendController)
};

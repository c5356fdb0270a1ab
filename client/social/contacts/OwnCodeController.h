// Names the player's own code, which the layout shows: whoever reads it with his phone asks him to be a friend.
#pragma once

#include "framework/QELController.h"

class OwnCodeController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(OwnCodeController)
};

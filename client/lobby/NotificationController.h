// Tells that a message has come, and offers to read it. The text is the node's user data. A later one lies above it.
#pragma once

#include "framework/QELController.h"

class NotificationController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(NotificationController)
};

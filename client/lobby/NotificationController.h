// Tells that a message has come, and offers to read it. The text is the node's user data. A later one lies above it.
#pragma once

#include "framework/QELController.h"

#include <string>

class NotificationController : public qel::QELController {
public:
    void onEnter() override;

    std::string chat; // the key of the one in which it was written; "" opens the newest

    QEL_COMPONENT(NotificationController)
};

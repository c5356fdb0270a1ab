// Tells that a message has come, and offers to read it. The text is the node's user data. A later one lies above it;
// one from the same chat takes its place. It leaves when the player opens his chats himself, or sees that one.
#pragma once

#include "framework/QELController.h"

#include <string>

class NotificationController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;

    // The key of the chat in which it was written. Without one the newest opens.
    void setChat(const std::string& key);

    QEL_COMPONENT(NotificationController)

private:
    std::string chat_;
};

// What can be done with a message: its words can be copied, it can be passed on into another chat, or taken back.
#pragma once

#include "framework/layout/QELReader.h"
#include "social/chat/ChatSession.h"
#include "ui/RowList.h"

#include <memory>
#include <vector>

class SocialController;
class SocialDialog;
struct ChatMessage;

class MessageMenu {
public:
    explicit MessageMenu(SocialController& chat)
        : chat_(chat) {}

    void open(const qel::QELReader* bubble, std::shared_ptr<ChatMessage> message);
    // To whom it goes.
    void chooseSession(std::shared_ptr<ChatMessage> message);

private:
    void mark(const engine::Node* background, engine::Node* menu) const;
    void hangBeside(const engine::Node* message, SocialDialog* menu, const std::vector<engine::Node*>& buttons,
                    float step) const;
    void placeBeside(const engine::Node* message, engine::Node* board) const;
    void relay(const ChatMessage& message, const ChatSession& session);

    SocialController& chat_;
    ui::RowList sessions_;
};

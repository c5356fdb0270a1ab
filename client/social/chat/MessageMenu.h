// What can be done with a message: its words can be copied, it can be passed on into another chat, or taken back.
#pragma once

#include "framework/layout/QELReader.h"
#include "social/chat/ChatSession.h"
#include "ui/RowList.h"

#include <memory>

class SocialController;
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
    void placeBeside(const engine::Node* message, engine::Node* board) const;
    void relay(const ChatMessage& message, const ChatSession& session);

    SocialController& chat_;
    ui::RowList sessions_;
};

// The line over which a player chats (wire/chatline.h). Once it was opened it stays: when it ends, it is opened again
// some seconds later.
#pragma once

#include "framework/JsonWebSocket.h"
#include "social/chat/ChatMessage.h"
#include "wire/chatline.h"

#include <functional>
#include <memory>
#include <string>

class ChatLine {
public:
    // It has opened or ended.
    std::function<void()> onChange;
    // What somebody says, or a note of the hall.
    std::function<void(std::shared_ptr<ChatMessage> message)> onMessage;
    // Somebody has taken his message back.
    std::function<void(const std::string& chat, int id)> onDelete;
    // What was sent under that number is the message `id` now; 0: the hall refuses it.
    std::function<void(int number, int id)> onAck;

    ChatLine() = default;
    ~ChatLine();
    ChatLine(const ChatLine&) = delete;
    ChatLine& operator=(const ChatLine&) = delete;

    void onWebSocketInit();
    void onWebSocketClose();
    bool isOpen() const { return socket_ && socket_->isOpen(); }
    // Tells one connection from the next; 0 while there is none.
    unsigned connection() const { return isOpen() ? connections_ : 0; }
    bool hasComeBack() const { return connection() > 1; }

    // What is sent while there is no connection goes nowhere.
    void onWebSocketPing();
    void onWebSocketSession(const std::string& chat, ChatFrameType frame); // the player reads there, or leaves it
    void onWebSocketMessageSend(const ChatMessage& message, int number, const std::string& wish);
    void onWebSocketMessageCallBack(const ChatMessage& received);

private:
    void onState(qel::WebSocketState state);
    void receive(const rapidjson::Document& frame);

    std::unique_ptr<qel::JsonWebSocket> socket_;
    unsigned connections_ = 0;
};

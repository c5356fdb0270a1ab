// The line over which a player chats: a WebSocket whose frames are JSON objects, "b" says of what kind. Once it was
// opened it stays: when it ends, it is opened again some seconds later.
#pragma once

#include "framework/JsonWebSocket.h"
#include "social/chat/ChatMessage.h"

#include <functional>
#include <memory>
#include <string>

class ChatLine {
public:
    enum class Frame { Send = 1, Message, Delete, Ping, Ack, Enter, Leave };

    // It has opened or ended.
    std::function<void()> onChange;
    std::function<void(const rapidjson::Document& frame)> onFrame;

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
    void onWebSocketSession(const std::string& chat, Frame frame); // the player reads there, or leaves it
    void onWebSocketMessageSend(const ChatMessage& message, const std::string& wish);
    void onWebSocketMessageCallBack(const ChatMessage& received);

private:
    void onState(qel::WebSocketState state);

    std::unique_ptr<qel::JsonWebSocket> socket_;
    unsigned connections_ = 0;
};

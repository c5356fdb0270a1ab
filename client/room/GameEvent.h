// What the room connection hands over to the table: messages of the server, and notices about the connection itself.
#pragma once

#include "room/RoomMessage.pb.h"

#include <memory>
#include <string>
#include <utility>
#include <variant>

enum EGameEventType {
    GAME_EVENT_ROOM_MESSAGE = 0,
    GAME_EVENT_GAME_MESSAGE = 2,
};

enum EGameMessageType {
    GAME_MESSAGE_MASTER_CONNECTED = 0,
    GAME_MESSAGE_MASTER_DISCONNECTED = 1,
    GAME_MESSAGE_MASTER_CONNECT_FAILED = 2,
    GAME_MESSAGE_ROOM_CONNECTED = 3,
    GAME_MESSAGE_ROOM_DISCONNECTED = 4,
    GAME_MESSAGE_ROOM_CONNECT_FAILED = 5,
    GAME_MESSAGE_REMOVE_CHARGE_LOADING = 12,
    GAME_MESSAGE_AVATAR_CHANGE = 13,
    GAME_MESSAGE_WEIXIN_LOGIN = 16,
    GAME_MESSAGE_WEIXIN_AUTH = 17,
    GAME_MESSAGE_WEIXIN_LOGIN_RETURN = 18,
    GAME_MESSAGE_WEIXIN_SHARE_SUCCESS = 19,
    GAME_MESSAGE_WEIXIN_PAY_SUCCESS = 20,
};

// A short notice about the connection, or an answer of the platform.
class GameMessage {
public:
    explicit GameMessage(EGameMessageType type, std::string body = {})
        : type_(type)
        , body_(std::move(body)) {}

    EGameMessageType getMessageType() const { return type_; }
    const std::string& getMessageBody() const { return body_; }

private:
    EGameMessageType type_;
    std::string body_;
};

// One entry of the event queue. It owns the message or the notice that it carries.
class GameEvent {
public:
    explicit GameEvent(std::unique_ptr<protocol::RMessageWrapper> message)
        : content_(std::move(message)) {}
    explicit GameEvent(GameMessage message)
        : content_(std::move(message)) {}

    EGameEventType getGameEventType() const {
        return getGameMessage() ? GAME_EVENT_GAME_MESSAGE : GAME_EVENT_ROOM_MESSAGE;
    }

    // Each is null in an event of the other kind.
    const protocol::RMessageWrapper* getRoomMessage() const {
        const auto* message = std::get_if<std::unique_ptr<protocol::RMessageWrapper>>(&content_);
        return message ? message->get() : nullptr;
    }
    const GameMessage* getGameMessage() const { return std::get_if<GameMessage>(&content_); }

private:
    std::variant<std::unique_ptr<protocol::RMessageWrapper>, GameMessage> content_;
};

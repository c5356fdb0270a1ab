// The WebSocket of the room connection, for NetworkManager. The user's session id is appended to the room's address.
// The server may cut its messages anywhere: the WebSocket's messages are read as one stream of bytes.
//
// When the connection ends, for whatever reason, the table hears that the room could not be reached. Engine thread
// only.
#pragma once

#include "engine/net/WebSocket.h"
#include "room/RoomStream.h"

#include <memory>
#include <string>

class WebSocketManager {
public:
    // Kept until the process ends.
    static WebSocketManager* sharedWebSocketManager();

    void connectRoom(const std::string& address);
    void sendRoom(const protocol::RMessageWrapper& message);
    void recvRoom(const void* data, unsigned int length);
    void quitRoom();

    // Lets go of the connection; nothing more is heard of it.
    void forgetRoom();

private:
    std::unique_ptr<engine::WebSocket> socket_;
    RoomStream stream_;
};

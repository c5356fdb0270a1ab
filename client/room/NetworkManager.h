// The table's line to its room server. An address that begins with "socket" is reached through the socket of the app's
// Java side, one that begins with "ws" through a WebSocket.
//
// Whatever happens comes through the event queue: a notice when the room is connected, could not be reached or was
// closed, and every message of the server. Except for what the Java side calls, everything here belongs to the engine
// thread.
//
// The Java side keeps one rule: once connectRoom() has been called, it says nothing more of an earlier socket. It tells
// of every end, also of one that was asked for: a table that is left waits for that.
#pragma once

#include "room/RoomStream.h"

#include <string>

class NetworkManager {
public:
    // Kept until the process ends.
    static NetworkManager* sharedNetworkManager();

    // Starts a new connection. What an earlier one has left in the event queue is dropped.
    void connectRoom(const std::string& address);

    // Without a connection the message is lost.
    void sendRoom(const protocol::RMessageWrapper& message);

    // What the Java side tells of its socket, on whatever thread: that it is connected or could not be, what it has
    // read, and that it is closed. It is heard only while it is the table's line.
    void onRoomConnected();
    void onRoomConnectFailed();
    void recvRoom(const void* data, unsigned int length);
    void onRoomDisconnected(bool flag);

    // Asks for the connection to be closed. The table may go when the notice arrives that it is.
    void quitRoom();
    // Closes it for a table that goes already: nothing more is heard of the room.
    void dropRoom();

private:
    enum class Transport { None, JavaSocket, WebSocket };

    void forgetRoom();
    void connectJavaSocket(const std::string& address);

    Transport transport_ = Transport::None;
    RoomStream stream_;
};

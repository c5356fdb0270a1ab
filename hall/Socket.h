// The hall's end of a WebSocket. A service talks over it whenever it wants to, from any thread; after the end of the
// connection its calls do nothing.
#pragma once

#include "hall/Message.h"

#include <chrono>
#include <functional>
#include <memory>
#include <string>

namespace hall {

class Socket {
public:
    virtual ~Socket() = default;
    virtual void send(const std::string& text) = 0;
    virtual void sendBinary(const std::string& bytes) = 0;
    // The other side answers by itself as soon as it has read all that was sent before: see SocketService::answered.
    virtual void ask() {}
    virtual void close() = 0; // with a last word
    virtual void cut() = 0;   // as when the network goes away
    // The other side has ended it with a last word. Of a lost line, or a program that was killed, there is none.
    virtual bool hasSaidGoodbye() const { return false; }
    // Nothing more is read for so long: whoever talks too fast waits in his own line. Only from `received`.
    virtual void rest(std::chrono::seconds time) {}
};

// What happens on the sockets of one path. Called on the server's thread.
struct SocketService {
    std::function<void(std::shared_ptr<Socket> socket, const Request& request)> opened;
    std::function<void(Socket& socket, const std::string& data, bool binary)> received;
    std::function<void(Socket& socket)> closed;
    std::function<void(Socket& socket)> answered; // what was asked last
};

} // namespace hall

// A WebSocket connection, ws or wss with verified certificates. Everything is reported on the engine thread.
//
// Every open() that returns true ends in exactly one onClose, after a refusal, a time-out or a dead peer too; an error
// is reported before it. The same object can be opened again afterwards. Text sent while the connection is being made
// is queued; while it is closed, send answers false. An own close ends within a few seconds even when the peer is
// silent.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

class WebSocket {
public:
    enum class State { Connecting, Open, Closing, Closed };

    struct Listener {
        std::function<void(WebSocket* socket)> onOpen;
        std::function<void(WebSocket* socket, const std::string& data, bool binary)> onMessage;
        std::function<void(WebSocket* socket)> onClose;
        std::function<void(WebSocket* socket, int code)> onError;
    };

    WebSocket();
    // Closes without another call to the listener.
    ~WebSocket();

    // False, with a log line without the address's secrets, for an address that is none, or while the object is not
    // closed.
    bool open(const std::string& url, Listener listener);
    bool send(std::string_view text);
    bool sendBinary(std::string_view bytes);
    // Returns at once.
    void close();
    State state() const;
    void setConnectTimeout(double seconds); // 10 unless set
    // A peer that answers no ping for this long counts as dead.
    void setIdleTimeout(double seconds); // 30 unless set

    // What this program's connections to an address that begins so have said and heard, without those that have ended:
    // for whoever is at the other end in the same program, and waits until all has arrived. What was heard is posted to
    // the engine thread by then.
    struct Talk {
        int lines = 0;
        int said = 0;
        int heard = 0;
    };
    static Talk talk(std::string_view address);

private:
    struct Connection;
    bool queue(std::string_view bytes, bool binary);

    std::shared_ptr<Connection> connection_;
    double connectTimeout_ = 10;
    double idleTimeout_ = 30;
};

} // namespace engine

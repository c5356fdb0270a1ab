// A connection over which both sides send JSON objects, one a message. The director opens it (see QELDirector.h);
// whoever asked for it holds it, and hears nothing more once it lets go of it.
//
// After it has closed, for whatever reason, the same object may be opened again: the callbacks stay.
#pragma once

#include "engine/net/WebSocket.h"

#include <rapidjson/document.h>

#include <functional>
#include <memory>
#include <string>

namespace qel {

enum class WebSocketState {
    Open = 1,
    Closed = 2,
    Error = 3,      // a Closed follows
    ParseError = 4, // a message that is not JSON
    NotObject = 5,  // a message that is JSON but no object
};

class JsonWebSocket;

struct WebSocketCallback {
    std::function<void(WebSocketState state, JsonWebSocket* socket)> onState;
    // The document lives only during the call.
    std::function<void(rapidjson::Document& doc)> onMessage;
};

class JsonWebSocket {
public:
    JsonWebSocket(std::string url, WebSocketCallback callback);

    // False, with a log line, when the address is none or while the connection is not closed.
    bool open();
    bool sendMessage(const rapidjson::Document& doc);
    bool send(const std::string& json);
    void close() { socket_.close(); }
    engine::WebSocket::State state() const { return socket_.state(); }
    bool isOpen() const { return state() == engine::WebSocket::State::Open; }

private:
    void receive(const std::string& text);

    std::string url_;
    // Shared with a callback that is running: it may let go of the socket.
    std::shared_ptr<const WebSocketCallback> callback_;
    engine::WebSocket socket_;
};

} // namespace qel

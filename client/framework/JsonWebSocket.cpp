/*
 * Turns the events of an engine socket into states and its texts into documents for one set of
 * callbacks. Received text goes through receive, which hands objects to onMessage and reports the
 * rest through onState; documents to be sent become text first.
 */
#include "framework/JsonWebSocket.h"

#include "engine/core/Log.h"
#include "framework/JsonUtil.h"
#include "framework/LogMask.h"

namespace qel {

JsonWebSocket::JsonWebSocket(std::string url, WebSocketCallback callback)
    : url_(std::move(url))
    , callback_(std::make_shared<const WebSocketCallback>(std::move(callback))) {}

bool JsonWebSocket::open() {
    const auto tell = [this](WebSocketState state) {
        // This copy keeps the function alive while it runs, even if it destroys the socket.
        // Nothing of this object is touched after the call.
        const auto callback = callback_;
        if (callback->onState) callback->onState(state, this);
    };
    engine::WebSocket::Listener listener;
    listener.onOpen = [tell](engine::WebSocket*) { tell(WebSocketState::Open); };
    listener.onClose = [tell](engine::WebSocket*) { tell(WebSocketState::Closed); };
    listener.onError = [tell](engine::WebSocket*, int) { tell(WebSocketState::Error); };
    listener.onMessage = [this](engine::WebSocket*, const std::string& data, bool) { receive(data); };
    return socket_.open(url_, std::move(listener));
}

void JsonWebSocket::receive(const std::string& text) {
    const auto callback = callback_;
    // Without onMessage the text is not even parsed, so ParseError and NotObject are not reported
    // either.
    if (!callback->onMessage) return;
    engine::log("\nwebsocket#recv %s", maskMessage(text).c_str());
    rapidjson::Document doc = JsonUtil::getDocument(text);
    if (doc.IsObject())
        callback->onMessage(doc);
    else if (callback->onState)
        callback->onState(doc.HasParseError() ? WebSocketState::ParseError : WebSocketState::NotObject, this);
}

bool JsonWebSocket::sendMessage(const rapidjson::Document& doc) { return send(JsonUtil::docToString(doc)); }

bool JsonWebSocket::send(const std::string& json) { return socket_.send(json); }

} // namespace qel

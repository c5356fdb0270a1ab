#include "social/chat/ChatLine.h"

#include "engine/core/Log.h"
#include "engine/net/Mask.h"
#include "engine/scene/Scheduler.h"
#include "framework/ConfigFunction.h"
#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"
#include "session/UserManager.h"

namespace {

constexpr const char* Reconnection = "reconnection";
constexpr const char* Pings = "ping";
constexpr float SecondsToReconnect = 5;
constexpr float SecondsBetweenPings = 10;

// One frame to the service, its keys in the order of the protocol.
class FrameWriter {
public:
    FrameWriter()
        : frame_(rapidjson::kObjectType) {}
    FrameWriter& add(const char* key, int value) {
        frame_.AddMember(rapidjson::StringRef(key), value, frame_.GetAllocator());
        return *this;
    }
    FrameWriter& add(const char* key, const std::string& value) {
        JsonUtil::add(frame_, key, value);
        return *this;
    }
    FrameWriter& add(const char* key, ChatLine::Frame value) { return add(key, int(value)); }
    void sendOver(const std::unique_ptr<qel::JsonWebSocket>& line) const {
        if (line && line->isOpen()) line->sendMessage(frame_);
    }

private:
    rapidjson::Document frame_;
};

std::string lineAddress() {
    std::string address = fn::config("HOST");
    for (std::size_t at = address.find("http"); at != address.npos; at = address.find("http", at + 2))
        address.replace(at, 4, "ws");
    return address + "/socket/json/im/0;jsessionid=" + UserManager::getInstance()->user.sessionId + "?v=2";
}

} // namespace

ChatLine::~ChatLine() { engine::scheduler().unscheduleAll(this); }

void ChatLine::onWebSocketInit() {
    if (socket_) return;
    const std::string address = lineAddress();
    engine::log("url==%s", engine::maskSession(address).c_str());
    socket_ = qel::QELDirector::getInstance()->initWebsocket(
        address, [this](qel::WebSocketState state, auto*) { onState(state); },
        [this](rapidjson::Document& frame) { onFrame(frame); });
    engine::scheduler().schedule(
        this, Pings, [this](float) { onWebSocketPing(); }, SecondsBetweenPings, engine::Scheduler::Forever, 0);
}

void ChatLine::onWebSocketClose() {
    engine::scheduler().unscheduleAll(this);
    socket_.reset();
}

void ChatLine::onState(qel::WebSocketState state) {
    engine::log("onInitWebSocket status %d", int(state));
    if (state == qel::WebSocketState::Closed)
        engine::scheduler().schedule(
            this, Reconnection, [this](float) { socket_->open(); }, 0, 0, SecondsToReconnect);
    if (state == qel::WebSocketState::Open) ++connections_;
    if (state == qel::WebSocketState::Open || state == qel::WebSocketState::Closed) onChange();
}

void ChatLine::onWebSocketPing() { FrameWriter().add("b", Frame::Ping).sendOver(socket_); }

void ChatLine::onWebSocketSession(const std::string& chat, Frame frame) {
    FrameWriter().add("b", frame).add("f", chat).sendOver(socket_);
}

void ChatLine::onWebSocketMessageSend(const ChatMessage& message, const std::string& wish) {
    FrameWriter frame;
    frame.add("d", message.sessionId)
        .add("e", message.sessionType)
        .add("k", message.sendText)
        .add("l", message.contentType)
        .add("m", message.action)
        .add("b", Frame::Send)
        .add("a", message.id)
        .add("o", message.attachment);
    if (!wish.empty()) frame.add("q", wish);
    frame.sendOver(socket_);
}

void ChatLine::onWebSocketMessageCallBack(const ChatMessage& received) {
    FrameWriter().add("b", Frame::Ack).add("a", received.id).sendOver(socket_);
}

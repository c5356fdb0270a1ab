/*
 * Keeps one web socket to the hall open and translates between its JSON frames and chat messages.
 * onWebSocketInit creates the socket and starts the pings, onState counts the connections and
 * reopens a closed one, and receive hands each known kind of frame to one of the callbacks. What
 * the player says goes out through FrameWriter, which drops a frame when the socket is not open.
 * The callbacks are called without a check, so they have to be set before the line is opened.
 */
#include "social/chat/ChatLine.h"

#include "engine/core/Log.h"
#include "engine/net/Mask.h"
#include "engine/scene/Scheduler.h"
#include "framework/ConfigFunction.h"
#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"
#include "session/UserManager.h"

using namespace chatline;

namespace {

constexpr const char* Reconnection = "reconnection";
constexpr const char* Pings = "ping";
constexpr float SecondsToReconnect = 5;
constexpr float SecondsBetweenPings = 10;

// One frame to the service, its keys in the order of the protocol.
class FrameWriter {
public:
    // Members can be added only to a JSON object, and a document is null unless told otherwise.
    FrameWriter()
        : frame_(rapidjson::kObjectType) {}
    FrameWriter& add(const char* key, int value) {
        // StringRef keeps the pointer and copies nothing, so the key must outlive the frame. The
        // constants of the protocol do.
        frame_.AddMember(rapidjson::StringRef(key), value, frame_.GetAllocator());
        return *this;
    }
    FrameWriter& add(const char* key, const std::string& value) {
        JsonUtil::add(frame_, key, value);
        return *this;
    }
    FrameWriter& add(const char* key, ChatFrameType value) { return add(key, int(value)); }
    void sendOver(const std::unique_ptr<qel::JsonWebSocket>& line) const {
        if (line && line->isOpen()) line->sendMessage(frame_);
    }

private:
    rapidjson::Document frame_;
};

std::shared_ptr<ChatMessage> readMessage(const rapidjson::Document& frame) {
    auto message = std::make_shared<ChatMessage>();
    message->id = JsonUtil::getInt(frame, Id);
    // The number goes back to the hall in onWebSocketMessageCallBack as the receipt for this
    // message.
    message->receipt = JsonUtil::getInt(frame, Number);
    message->direction = ChatMessage::Received;
    message->sessionKey = JsonUtil::getString(frame, Chat);
    message->time = JsonUtil::getString(frame, Time);
    message->senderId = JsonUtil::getInt(frame, Sender);
    message->variant = message->senderId == UserManager::getInstance()->user.id ? 1 : 0; // from another program of his
    message->contentType = JsonUtil::getString(frame, ContentType);
    message->content = JsonUtil::getString(frame, Text);
    message->action = JsonUtil::getString(frame, Command);
    message->arrival = JsonUtil::getString(frame, OnArrival);
    message->attachment = JsonUtil::getString(frame, Attachment);
    message->origin = "receive";
    return message;
}

std::string lineAddress() {
    std::string address = fn::config("HOST");
    // "http" becomes "ws" and so "https" becomes "wss". The search goes on behind the two letters
    // just written.
    for (std::size_t at = address.find("http"); at != address.npos; at = address.find("http", at + 2))
        address.replace(at, 4, "ws");
    return address + "/socket/json/im/0;jsessionid=" + UserManager::getInstance()->user.sessionId + "?v=2";
}

} // namespace

// The timers hold this object and would otherwise fire after its end.
ChatLine::~ChatLine() { engine::scheduler().unscheduleAll(this); }

// Calling it again does nothing while there is a socket. The address carries the player's session,
// which is why the log gets it masked. It is built once for each socket, and reconnecting reuses
// that socket.
void ChatLine::onWebSocketInit() {
    if (socket_) return;
    const std::string address = lineAddress();
    engine::log("url==%s", engine::maskSession(address).c_str());
    socket_ = qel::QELDirector::getInstance()->initWebsocket(
        address, [this](qel::WebSocketState state, auto*) { onState(state); },
        [this](rapidjson::Document& frame) { receive(frame); });
    engine::scheduler().schedule(
        this, Pings, [this](float) { onWebSocketPing(); }, SecondsBetweenPings, engine::Scheduler::Forever, 0);
}

// The timers go first: the one for reconnecting uses the socket without asking whether it is still
// there.
void ChatLine::onWebSocketClose() {
    engine::scheduler().unscheduleAll(this);
    socket_.reset();
}

// After an end the socket is opened once more in 5 seconds. If that ends as Closed too, this runs
// again, so the attempts go on until onWebSocketClose.
void ChatLine::onState(qel::WebSocketState state) {
    engine::log("onInitWebSocket status %d", int(state));
    if (state == qel::WebSocketState::Closed)
        engine::scheduler().schedule(
            this, Reconnection, [this](float) { socket_->open(); }, 0, 0, SecondsToReconnect);
    // Counted before onChange, so that listeners already see the new number in connection() and
    // hasComeBack(). Closing the line does not set it back.
    if (state == qel::WebSocketState::Open) ++connections_;
    if (state == qel::WebSocketState::Open || state == qel::WebSocketState::Closed) onChange();
}

// --- What the player says

void ChatLine::onWebSocketPing() { FrameWriter().add(Type, ChatFrameType::Ping).sendOver(socket_); }

void ChatLine::onWebSocketSession(const std::string& chat, ChatFrameType frame) {
    FrameWriter().add(Type, frame).add(Chat, chat).sendOver(socket_);
}

// The number comes back in the hall's Ack and tells which message was taken. A wish is sent only
// when there is one.
void ChatLine::onWebSocketMessageSend(const ChatMessage& message, int number, const std::string& wish) {
    FrameWriter frame;
    frame.add(ToId, message.sessionId)
        .add(ToKind, message.sessionType)
        .add(Text, message.sendText)
        .add(ContentType, message.contentType)
        .add(Command, message.action)
        .add(Type, ChatFrameType::Send)
        .add(Number, number)
        .add(Attachment, message.attachment);
    if (!wish.empty()) frame.add(Wish, wish);
    frame.sendOver(socket_);
}

void ChatLine::onWebSocketMessageCallBack(const ChatMessage& received) {
    FrameWriter().add(Type, ChatFrameType::Ack).add(Number, received.receipt).sendOver(socket_);
}

// --- What the hall says

void ChatLine::receive(const rapidjson::Document& frame) {
    // In a Delete this is the message taken back, in an Ack the id that the sent message has from
    // now on.
    const int id = JsonUtil::getInt(frame, Id);
    switch (ChatFrameType(JsonUtil::getInt(frame, Type))) {
    case ChatFrameType::Message:
        // A message without text is dropped here and reaches nobody. Unknown kinds of frames are
        // passed over in the same quiet way.
        if (auto message = readMessage(frame); !message->content.empty()) onMessage(std::move(message));
        break;
    case ChatFrameType::Delete:
        onDelete(JsonUtil::getString(frame, Chat), id);
        break;
    case ChatFrameType::Ack:
        onAck(JsonUtil::getInt(frame, Number), id);
        break;
    default:
        break;
    }
}

/*
 * Carries the table's traffic in both directions over one web socket. Each incoming message passes
 * through dispatch, which checks it, has handle pick the method for its code, and then sends the
 * receipt and notes the time. Everything outgoing is built in send, which adds the number and the
 * code. The flags closing and reconnecting in table_ decide what is still let through.
 */
#include "engine/core/Log.h"
#include "engine/scene/Director.h"
#include "framework/JsonUtil.h"
#include "poker/table/PokerTableController.h"
#include "session/UserManager.h"

using Code = PokerMessageCode;
using namespace pokertable;

namespace {

// All but these count on in the client's own numbers.
bool carriesNumber(Code code) { return code != Code::JoinRequest && code != Code::Tips && code != Code::PingAnswer; }

} // namespace

// --- The connection

void PokerTableController::onWebSocketInit() {
    if (table_->socketAddress.empty()) return; // the layout is only looked at
    const std::string place =
        table_->socketAddress + (table_->tableId >= 1 ? "/" + std::to_string(table_->tableId) : "/*");
    engine::log("url==%s", place.c_str()); // the rest is the player's session
    table_->reconnecting = false;
    table_->socketUrl = place + ";jsessionid=" + UserManager::getInstance()->user.sessionId + "?v=2";
    tableSocket = qel::QELDirector::getInstance()->initWebsocket(
        table_->socketUrl, [this](qel::WebSocketState state, qel::JsonWebSocket*) { onSocketState(state); },
        [this](Document& message) { dispatch(message); });
}

void PokerTableController::onSocketState(qel::WebSocketState state) {
    // Once the table is closing, late states must not start a new connection or report an error.
    if (table_->closing) return;
    if (state == qel::WebSocketState::Open) {
        lastReceiveTime = engine::director().time(); // the silence of the old line is over
        gameReconnect(LineBack);
    } else if (state == qel::WebSocketState::Closed) {
        gameReconnect(LineLost);
        // reconnecting is read after gameReconnect has had its say. An error is raised only if no
        // hand is running and no new attempt is under way.
        if (!table_->inHand && !table_->reconnecting) gameException();
    }
}

void PokerTableController::dispatch(Document& message) {
    if (table_->closing) return;
    // A faulty message is logged and not handled, but it still gets its receipt and still proves
    // that the line is alive.
    if (const char* fault = faultOf(message))
        engine::log("poker message %d dropped: %s", int(codeOf(message)), fault);
    else
        handle(message);
    // The receipt follows the handling, so a TableInfo that switches receipts on is already
    // answered with one.
    onRecvMsg(message);
    if (table_->reconnecting) gameReconnect(LineBack); // it is a sign of life as well
}

void PokerTableController::handle(const Document& message) {
    switch (codeOf(message)) {
    case Code::Join:
        return onJoin(message);
    case Code::Leave:
        return onLeave(message);
    case Code::TableInfo:
        return onInfo(message);
    case Code::InRoom:
        return onMessage(message);
    case Code::Deal:
        return onDeal(message);
    case Code::Ready:
        return onReady(message);
    case Code::Begin:
        return onBegin(message);
    case Code::Banker:
        return onBanker(message);
    // Both codes share one handler, which gets the whole message and so can tell the turn from the
    // answer. The same goes for the two play codes below.
    case Code::ActionTurn:
    case Code::ActionTaken:
        return onAction(message);
    case Code::PlayTurn:
    case Code::Played:
        return onDiscard(message);
    case Code::InvalidPlay:
        return onInvalid(message);
    case Code::Pass:
        return onPass(message);
    case Code::Auto:
        return onAuto(message);
    case Code::Ping:
        return onPong(message);
    case Code::Exit:
        return onExitGame(message);
    case Code::Tips:
        return onData(message);
    case Code::End:
        return onEnd(message);
    case Code::Sync:
        return onSync(message);
    // An unknown code is ignored here, yet dispatch acknowledges it like the rest.
    default:
        return;
    }
}

void PokerTableController::onRecvMsg(const Document&) {
    onWebSocketSendRecvMsg();
    lastReceiveTime = engine::director().time();
}

// The answer carries the number of the ping received, not one of the client's own.
void PokerTableController::onPong(const Document& message) {
    onWebSocketSendPingMsg(JsonUtil::getInt(message, Number), false);
}

// --- What goes out

void PokerTableController::send(PokerMessageCode code, std::initializer_list<Field> fields) {
    // Without a socket the message is dropped, and no number is used up.
    if (!tableSocket) return;
    Document message(rapidjson::kObjectType);
    auto& memory = message.GetAllocator();
    // If the next number is 5, a pass takes 5 and the following request 6, while a ping answer in
    // between leaves the count alone. That answer brings its own Number as a field, which would
    // otherwise appear twice.
    if (carriesNumber(code)) message.AddMember(Number, sendSequence++, memory);
    for (const Field& field : fields) {
        rapidjson::Value value;
        // Texts are copied into the message's memory. The keys are only referred to, so they must
        // live until the message has been sent.
        if (const auto* text = std::get_if<std::string>(&field.value))
            value.SetString(text->data(), rapidjson::SizeType(text->size()), memory);
        else
            value.SetInt(std::get<int>(field.value));
        message.AddMember(rapidjson::StringRef(field.key), value, memory);
    }
    message.AddMember(MessageCode, int(code), memory);
    tableSocket->sendMessage(message);
}

void PokerTableController::onWebSocketSendJoinMsg() { send(Code::JoinRequest); }
void PokerTableController::onWebSocketSendReadyMsg() { send(Code::ReadyRequest); }
void PokerTableController::onWebSocketSendActionMsg(int value) { send(Code::ActionChoice, {{Choice, value}}); }
void PokerTableController::onWebSocketSendPassMsg() { send(Code::Pass); }
void PokerTableController::onWebSocketSendAutoMsg(bool on) { send(Code::Auto, {{IsAutomatic, on ? 1 : 0}}); }
void PokerTableController::onWebSocketSendDataMsg() { send(Code::Tips); }

void PokerTableController::onWebSocketSendDiscardMsg(const std::string& cards, const std::string& counts) {
    send(Code::Play, {{Played, cards}, {Count, counts}});
}

void PokerTableController::onWebSocketSendChatMsg(const PokerChatMessage& message) {
    send(Code::InRoom, {{MessageKind, message.kind},
                        {Speaker, message.senderId},
                        {Target, message.targetId},
                        {Item, message.value},
                        {Text, message.text}});
}

// An answer to a question travels as a room message, told apart from chat by its kind.
void PokerTableController::onWebSocketSendConfirmMsg(int answer) {
    send(Code::InRoom, {{MessageKind, int(PokerMessageKind::Question)}, {Answer, answer}});
}

void PokerTableController::onWebSocketSendPingMsg(int number, bool own) {
    // While reconnecting, neither own pings nor answers go out. dispatch calls gameReconnect after
    // handle, so a ping that arrives in that state stays unanswered.
    if (table_->reconnecting) return;
    if (own)
        send(Code::Ping);
    else
        send(Code::PingAnswer, {{Number, number}});
}

// A receipt is numbered like other requests, so each one moves the count on.
void PokerTableController::onWebSocketSendRecvMsg() {
    if (table_->receiptsOn) send(Code::Receipt);
}

void PokerTableController::onWebSocketSendSyncMsg(const std::string& cards, int count, int position) {
    send(Code::Sync, {{Hand, cards}, {Count, count}, {Position, position}});
}

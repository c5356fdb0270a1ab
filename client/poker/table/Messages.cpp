/*
 * Turns what the server sends into calls of the table's handlers, and what the player chooses into
 * messages. The line hands each message to dispatch, which drops a faulty one, lets handle choose
 * by code, and then counts it as received. Messages of the room are divided once more, by their
 * kind. The senders only name a code and its fields; numbering, and the case of no socket, are
 * left to line_.send.
 */
#include "engine/core/Log.h"
#include "framework/JsonUtil.h"
#include "poker/table/PokerTableController.h"
#include "ui/ConfirmController.h"
#include "ui/MessageController.h"

using Code = PokerMessageCode;
using namespace pokertable;

// --- What comes in

void PokerTableController::onWebSocketInit() {
    line_.open(table_, scene_,
               {.hear = [this](Document& message) { dispatch(message); },
                .onLost = [this] { gameException(); },
                .onSilent = [this] { gameExit(text("exit_timeout")); }});
}

void PokerTableController::dispatch(Document& message) {
    // Messages may still arrive while the player is on his way out, and they must not change the
    // table any more.
    if (table_->closing) return;
    if (const char* fault = faultOf(message))
        engine::log("poker message %d dropped: %s", int(codeOf(message)), fault);
    else
        handle(message);
    // A faulty message is acknowledged and counted as well: it has no effect on the game, but it
    // proves that the server is there.
    onRecvMsg(message);
    if (table_->reconnecting) gameReconnect(poker::Line::Back); // it is a sign of life as well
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
    // Codes that share a handler are told apart there by codeOf, as onDiscard does with PlayTurn
    // and Played.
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
    default:
        return;
    }
}

void PokerTableController::onRecvMsg(const Document&) {
    onWebSocketSendRecvMsg();
    line_.heard();
}

void PokerTableController::onPong(const Document& message) {
    // The server's own number goes back to it, so that it can match the answer to its ping.
    onWebSocketSendPingMsg(JsonUtil::getInt(message, Number), false);
}

// --- What is said in the room

void PokerTableController::onMessage(const Document& message) {
    const std::string text = JsonUtil::getString(message, Text);
    switch (const auto kind = PokerMessageKind(JsonUtil::getInt(message, MessageKind))) {
    case PokerMessageKind::Chat:
        return onChat({.senderId = JsonUtil::getInt(message, Speaker),
                       .targetId = JsonUtil::getInt(message, Target),
                       .value = JsonUtil::getInt(message, Item),
                       .text = text});
    case PokerMessageKind::Tip:
        return MessageController::tip(text);
    case PokerMessageKind::Box:
        return MessageController::show(nullptr, text);
    // A reset carries no text of its own. gameNotice looks at the kind first and goes back to the
    // hints, so the empty text is not shown.
    case PokerMessageKind::Notice:
    case PokerMessageKind::NoticeReset:
        return gameNotice(kind, kind == PokerMessageKind::Notice ? text : "");
    case PokerMessageKind::Question: {
        // The window may outlive the table. A weak pointer lets a late tap do nothing, where a
        // bare one would call a controller that is gone.
        const auto answer = [table = engine::Weak<PokerTableController>(this)](int value) {
            return [table, value](engine::Widget*) {
                if (table) table->onWebSocketSendConfirmMsg(value);
            };
        };
        // The first button answers 1 and the second 2; these numbers are what the server receives.
        windows::ofOthers(ConfirmController::confirm(nullptr, text, answer(1), answer(2))); // the hall waits for it
        return;
    }
    case PokerMessageKind::Command:
        fn::FunctionFactory::getInstance()->invoke(JsonUtil::getString(message, Command));
        return;
    }
}

void PokerTableController::gameNotice(PokerMessageKind kind, const std::string& text) {
    if (kind == PokerMessageKind::Notice)
        notices_.showNotice(text);
    else
        notices_.showHints(table_->gameType);
}

void PokerTableController::onChat(const PokerChatMessage& message) { speech_.show(message); }

// --- What goes out

void PokerTableController::onWebSocketSendJoinMsg() { line_.send(Code::JoinRequest); }
void PokerTableController::onWebSocketSendReadyMsg() { line_.send(Code::ReadyRequest); }
void PokerTableController::onWebSocketSendActionMsg(int value) { line_.send(Code::ActionChoice, {{Choice, value}}); }
void PokerTableController::onWebSocketSendPassMsg() { line_.send(Code::Pass); }
void PokerTableController::onWebSocketSendAutoMsg(bool on) { line_.send(Code::Auto, {{IsAutomatic, on ? 1 : 0}}); }
void PokerTableController::onWebSocketSendDataMsg() { line_.send(Code::Tips); }

void PokerTableController::onWebSocketSendDiscardMsg(const std::string& cards, const std::string& counts) {
    // Both are joined lists: the cards to be played, and how many cards the client shows in each
    // hand.
    line_.send(Code::Play, {{Played, cards}, {Count, counts}});
}

void PokerTableController::onWebSocketSendChatMsg(const PokerChatMessage& message) {
    line_.send(Code::InRoom, {{MessageKind, message.kind},
                              {Speaker, message.senderId},
                              {Target, message.targetId},
                              {Item, message.value},
                              {Text, message.text}});
}

void PokerTableController::onWebSocketSendConfirmMsg(int answer) {
    // The answer goes out under the same code and kind as the question, and Answer tells it apart.
    line_.send(Code::InRoom, {{MessageKind, int(PokerMessageKind::Question)}, {Answer, answer}});
}

void PokerTableController::onWebSocketSendPingMsg(int number, bool own) {
    // The number counts only for an answer. The client's own ping takes its number from the line's
    // sequence.
    own ? line_.ping() : line_.answerPing(number);
}

void PokerTableController::onWebSocketSendRecvMsg() {
    // Called for each message that dispatch lets in, so with receipts on, every one of them costs
    // a message in return.
    if (table_->receiptsOn) line_.send(Code::Receipt);
}

void PokerTableController::onWebSocketSendSyncMsg(const std::string& cards, int count, int position) {
    // For another's seat the cards are empty and only the count speaks; for the own seat both are
    // filled.
    line_.send(Code::Sync, {{Hand, cards}, {Count, count}, {Position, position}});
}

// The chat's line to the service, and how it heals when it was cut.
#include "social/chat/SocialController.h"

#include "framework/ConfigFunction.h"
#include "framework/JsonUtil.h"
#include "framework/LogMask.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"

#include <algorithm>
#include <limits>
#include <set>

namespace {

constexpr const char* Reconnection = "reconnection";
constexpr int PageToReadBack = 50;
// Who has missed more starts over with the newest page, and finds the rest by scrolling up.
constexpr std::size_t MostToCatchUp = 100;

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
    FrameWriter& add(const char* key, SocialController::Frame value) { return add(key, int(value)); }
    void sendOver(qel::JsonWebSocket* line) const {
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

std::shared_ptr<ChatMessage> readReceived(const rapidjson::Document& frame) {
    auto message = std::make_shared<ChatMessage>();
    message->id = JsonUtil::getInt(frame, "a");
    message->direction = ChatMessage::Received;
    message->sessionKey = JsonUtil::getString(frame, "f");
    message->serverId = JsonUtil::getInt(frame, "g");
    message->time = JsonUtil::getString(frame, "c");
    message->senderId = JsonUtil::getInt(frame, "i");
    message->contentType = JsonUtil::getString(frame, "l");
    message->content = JsonUtil::getString(frame, "k");
    message->action = JsonUtil::getString(frame, "m");
    message->attachment = JsonUtil::getString(frame, "o");
    message->origin = "receive";
    return message;
}

} // namespace

void SocialController::onWebSocketInit() {
    owner()->unschedule(Reconnection); // of the line before a table
    const std::string address = lineAddress();
    engine::log("url==%s", qel::maskArgument(address).c_str());
    socket = qel::QELDirector::getInstance()->initWebsocket(
        address, [this](qel::WebSocketState state, auto*) { onLine(state); },
        [this](rapidjson::Document& frame) { receiveMessage(frame); });
}

void SocialController::onWebSocketClose() { socket.reset(); }

void SocialController::onWebSocketPing() { FrameWriter().add("b", Frame::Ping).sendOver(socket.get()); }

void SocialController::onWebSocketSession(const ChatSession& session, Frame frame) {
    FrameWriter().add("b", frame).add("f", session.key).sendOver(socket.get());
}

void SocialController::onWebSocketMessageCallBack(const ChatMessage& received) {
    FrameWriter().add("b", Frame::Ack).add("a", received.id).sendOver(socket.get());
}

// --- What the player writes

bool SocialController::onWebSocketMessageSend(const ChatSession& session, std::shared_ptr<ChatMessage> message) {
    if (message->sendText.empty()) message->sendText = message->content;
    std::erase_if(message->sendText, [](char character) { return character == '\\' || character == '"'; });
    message->id = 0;
    message->sessionId = session.id;
    message->sessionType = session.type;
    const bool isFlowing = isLineWhole;
    const bool isPlaced = isOpened && session.key == currentSession->key;
    outbox.add({std::move(message), session.key, 0, false, isPlaced});
    if (isFlowing) isPlaced ? sendWaiting() : heal();
    return isFlowing;
}

void SocialController::sendWaiting() {
    for (Outbox::Letter& letter : outbox.letters()) {
        ChatMessage& message = *letter.message;
        if (message.id > 0 || !letter.isPlaced) continue; // is on its way, or cannot go yet
        letter.after = std::max(letter.after, newestKnown);
        message.id = ++sendCounter;
        message.senderId = UserManager::getInstance()->user.id;
        message.variant = 1;
        message.direction = ChatMessage::Sent;
        message.state = ChatMessage::Sending;
        message.origin = "send";
        FrameWriter()
            .add("d", message.sessionId)
            .add("e", message.sessionType)
            .add("k", message.sendText)
            .add("l", message.contentType)
            .add("m", message.action)
            .add("b", Frame::Send)
            .add("a", message.id)
            .add("o", message.attachment)
            .sendOver(socket.get());
    }
}

// A message without a number was not taken; the service says why in a message of its own.
void SocialController::confirm(int number, int id) {
    const std::optional<Outbox::Letter> letter = outbox.confirm(number, id);
    if (!letter) return;
    if (id < 1) return giveBack(*letter);
    letter->message->id = letter->message->serverId = id;
    letter->message->state = ChatMessage::Delivered;
    newestKnown = std::max(newestKnown, id);
    refreshSoon();
    if (letter->sessionKey != currentSession->key) return;
    addMessage(letter->message);
    refreshMessageList();
}

// Nobody types anything twice, also when several messages come back, or he has gone on typing.
void SocialController::giveBack(const Outbox::Letter& letter) {
    const ChatMessage& message = *letter.message;
    const bool isTyped = message.contentType.empty() && message.action.empty() && message.attachment.empty();
    if (!isTyped || !editBox) return;
    const auto behind = [&message](const std::string& text) {
        return text.empty() ? message.content : text + ' ' + message.content;
    };
    if (letter.sessionKey != shownChat) return keepDraft(letter.sessionKey, behind(takeDraft(letter.sessionKey)));
    editBox->setText(behind(editBox->text()));
    if (editBoxTip) editBoxTip->setVisible(false);
}

// --- What the service tells

void SocialController::receiveMessage(const rapidjson::Document& frame) {
    const Frame kind = Frame(JsonUtil::getInt(frame, "b"));
    const int id = JsonUtil::getInt(frame, "g");
    if (kind == Frame::Ack) return confirm(JsonUtil::getInt(frame, "a"), id);
    if (kind == Frame::Delete) refreshTexts();

    const std::string key = JsonUtil::getString(frame, "f");
    const auto isBlocked = [&](const auto& session) { return session->key == key && session->blocked; };
    if (currentSession->id < 1 || std::ranges::any_of(sessions, isBlocked)) return;
    if (kind == Frame::Delete && key == currentSession->key) {
        takeOut(id);
        refreshMessageList();
    }
    if (kind == Frame::Message && !JsonUtil::getString(frame, "k").empty())
        receive(readReceived(frame), JsonUtil::getString(frame, "n"));
}

// The hall says something that it does not keep.
void SocialController::showNote(std::shared_ptr<ChatMessage> note) {
    if (note->sessionKey != currentSession->key) return MessageController::tip(owner(), note->content);
    addMessage(std::move(note));
    refreshMessageList();
}

void SocialController::receive(std::shared_ptr<ChatMessage> message, const std::string& command) {
    if (message->id < 1) return showNote(std::move(message));
    newestKnown = std::max(newestKnown, message->id);
    if (message->sessionKey == currentSession->key) {
        const std::size_t before = conversation.size();
        addMessage(message);
        refreshMessageList();
        if (conversation.size() > before) executeMessage(command, fn::Source::Server);
    } else {
        markRow(message->sessionKey);
    }
    refreshSoon(); // also for the row of somebody new
    onWebSocketMessageCallBack(*message);
}

// --- Healing

void SocialController::onLine(qel::WebSocketState state) {
    engine::log("onInitWebSocket status %d", int(state));
    if (state == qel::WebSocketState::Open) {
        isChatWhole = false; // its page may be older than the line
        return heal();
    }
    if (state != qel::WebSocketState::Closed) return;
    if (std::exchange(isChatWhole, false)) wholeUntil = conversation.newest();
    if (std::exchange(isLineWhole, false) && !outbox.isEmpty()) MessageController::tip(owner(), ui::text("chat_waits"));
    mayHaveMissed = true;
    ++healings; // what is being read is not enough any more
    outbox.loseLine();
    const auto reconnect = [this](float) {
        if (!socket) return;
        socket->open();
        loadSessionList(false);
    };
    owner()->scheduleOnce(Reconnection, reconnect, SecondsToAskAgain);
}

// What was said without us stands in the history: of the open chat, and of those where something may have arrived. Only
// then it goes on, so that everything keeps its order.
void SocialController::heal() {
    if (!socket || !socket->isOpen()) return;
    isLineWhole = false;
    const unsigned healing = ++healings;
    std::vector<Outbox::Doubt> doubts = outbox.doubts();
    if (isOpened && !isChatWhole) {
        // Who looks at older messages sees which of them were taken back.
        const int until = isAtEnd() ? wholeUntil : std::min(wholeUntil, conversation.oldest());
        const auto open = std::ranges::find(doubts, currentSession->key, &Outbox::Doubt::sessionKey);
        if (open == doubts.end())
            doubts.push_back({currentSession->key, until});
        else
            open->after = std::min(open->after, until);
    }
    chatsToRead = int(doubts.size());
    if (doubts.empty()) return finishHealing();
    for (const Outbox::Doubt& doubt : doubts) {
        readBack(doubt.sessionKey, doubt.after, [this, healing, key = doubt.sessionKey](const auto& history, int from) {
            if (healing != healings) return;
            outbox.settle(key, history);
            if (key == currentSession->key && isOpened) showRead(history, from);
            if (--chatsToRead == 0) finishHealing();
        });
    }
}

void SocialController::finishHealing() {
    isLineWhole = true;
    sendWaiting();
    if (std::exchange(mayHaveMissed, false)) refreshSoon();
    if (!isOpened) return;
    onWebSocketSession(*currentSession, Frame::Enter);
}

// From the newest page back to what is known.
void SocialController::readBack(const std::string& sessionKey, int after, Read onRead, Conversation::Messages later) {
    const std::size_t offset = later.size();
    const unsigned healing = healings;
    const auto read = [=, this](int status, rapidjson::Document& page) mutable {
        if (healing != healings) return;
        if (status == NotInThatChat) return onRead(later, std::numeric_limits<int>::max());
        if (status != 200) { // the line stands, but the hall does not answer: in a moment again
            owner()->scheduleOnce(
                "healing", [this](float) { heal(); }, SecondsToAskAgain);
            return;
        }
        Conversation::Messages messages = readPage(page);
        for (const auto& message : messages)
            newestKnown = std::max(newestKnown, message->id);
        const int from = int(messages.size()) < PageToReadBack ? 0 : messages.front()->id;
        messages.insert(messages.end(), later.begin(), later.end());
        if (from <= after)
            onRead(messages, from);
        else
            readBack(sessionKey, after, std::move(onRead), std::move(messages));
    };
    askForPage(sessionKey, offset, PageToReadBack, read);
}

// Nothing is missing in that part of the history, which begins with the number `from`. What the screen shows there and
// the history does not was taken back meanwhile.
void SocialController::showRead(const Conversation::Messages& history, int from) {
    const auto isNew = [this](const auto& message) { return message->id > wholeUntil; };
    if (std::size_t(std::ranges::count_if(history, isNew)) > MostToCatchUp) return loadMessageList(false);
    std::set<int> ids;
    for (const auto& message : history)
        ids.insert(message->id);
    const int until = std::max(wholeUntil, ids.empty() ? 0 : *ids.rbegin());
    for (const auto& message : Conversation::Messages(conversation.messages()))
        if (message->id >= from && message->id <= until && !ids.contains(message->id)) takeOut(message->id);
    for (const auto& message : history)
        if (isNew(message)) addMessage(message);
    isChatWhole = true;
    if (isAtEnd() && from <= wholeUntil) forgetBefore(from);
    refreshMessageList();
}

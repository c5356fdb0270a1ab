#include "social/chat/Correspondence.h"

#include "engine/core/Log.h"
#include "engine/scene/Director.h"
#include "engine/store/Settings.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/ServiceCall.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"

#include <algorithm>
#include <limits>

namespace {

constexpr std::time_t SecondsToSend = 24 * 60 * 60; // by itself; after that the player decides
constexpr std::time_t SecondsOfPatience = 3;
constexpr double SecondsOfAMoment = 1;
constexpr int NewestPage = std::numeric_limits<int>::max();

UserManager* user() { return UserManager::getInstance(); }

} // namespace

std::shared_ptr<Correspondence> Correspondence::ofThePlayer() { return user()->ofThisSignIn<Correspondence>(); }

Correspondence::Correspondence()
    : unsentSetting_(user()->getNewKey("chat_unsent"))
    , draftSetting_(user()->getNewKey("chat_draft") + ' ') {
    line.onChange = [this] { onLineChanged(); };
    line.onFrame = [this](const rapidjson::Document& frame) { receive(frame); };
    readKept();
    if (!isEmpty()) line.onWebSocketInit();
}

Correspondence::~Correspondence() = default;

// --- Who shows it

void Correspondence::open(Reader* reader) {
    reader_ = reader;
    line.onWebSocketInit();
}

void Correspondence::close(const Reader* reader) {
    if (reader_ == reader) reader_ = nullptr;
}

void Correspondence::catchUp(const std::string& key, int after) {
    Chat& chat = chats_[key];
    if (chat.reading && chat.reading->after() <= after) return;
    const auto onRead = [this, key](const ChatReading::Part& part) {
        const auto self = shared_from_this();
        Chat& chat = chats_[key];
        chat.reading.reset();
        for (const auto& message : part.messages)
            see(message->id);
        chat.isPlaced = true;
        chat.outbox.settle(part.messages);
        keep();
        if (reader_) reader_->onHistory(key, part);
        send(key, chat);
    };
    chat.reading = std::make_unique<ChatReading>(key, after, newestKnown_, onRead);
}

// --- What the player writes

Letter& Correspondence::add(const ChatSession& chat, std::shared_ptr<ChatMessage> message) {
    if (message->sendText.empty()) message->sendText = message->content;
    std::erase_if(message->sendText, [](char character) { return character == '\\' || character == '"'; });
    message->content = message->sendText; // he sees what the others read
    message->id = 0;
    message->sessionId = chat.id;
    message->sessionType = chat.type;
    message->senderId = user()->user.id;
    message->variant = 1;
    message->direction = ChatMessage::Sent;
    message->state = ChatMessage::Sending;
    message->origin = "send";
    Outbox& outbox = chats_[chat.key].outbox;
    outbox.add({.message = std::move(message),
                .wish = service::newWish(),
                .time = std::time(nullptr),
                .since = engine::director().time()});
    return outbox.letters().back();
}

bool Correspondence::onWebSocketMessageSend(const ChatSession& session, std::shared_ptr<ChatMessage> message) {
    add(session, std::move(message));
    keep();
    send(session.key, chats_[session.key]);
    return line.isOpen();
}

void Correspondence::awaitFile(const ChatSession& session, std::shared_ptr<ChatMessage> message) {
    add(session, std::move(message)).awaitsFile = true;
}

void Correspondence::takeFile(const std::shared_ptr<ChatMessage>& message, const std::string& path) {
    for (auto& [key, chat] : chats_) {
        Letter* letter = chat.outbox.find(message.get());
        if (!letter) continue;
        if (path.empty()) {
            message->state = ChatMessage::Failed;
            return;
        }
        message->attachment = path;
        // It takes its place among the texts now.
        Letter ready = chat.outbox.take(letter);
        ready.awaitsFile = false;
        chat.outbox.add(std::move(ready));
        keep();
        return send(key, chat);
    }
}

void Correspondence::give(const ChatSession& session, qel::QELDirector::Params gift, std::string content,
                          std::function<void(bool isTaken)> onAnswered) {
    const auto isSame = [&gift](const Letter& letter) { return letter.gift == gift; };
    for (const auto& [key, chat] : chats_)
        if (const auto first = std::ranges::find_if(chat.outbox.letters(), isSame);
            first != chat.outbox.letters().end()) { // the hall has yet to answer
            if (std::time(nullptr) > first->time + SecondsOfPatience) MessageController::tip(ui::text("wish_waits"));
            return;
        }
    auto message = std::make_shared<ChatMessage>();
    message->content = std::move(content);
    add(session, message).gift = std::move(gift);
    keep();
    ask(session.key, message, std::move(onAnswered));
}

// While the player stays signed in this is asked until there is an answer, and when he comes back once more: the hall
// takes the gift once.
void Correspondence::ask(const std::string& key, const std::shared_ptr<ChatMessage>& message,
                         std::function<void(bool isTaken)> onAnswered) {
    const Letter* letter = chats_[key].outbox.find(message.get());
    const auto drop = [key, message, onAnswered] {
        const auto self = ofThePlayer();
        self->withdraw(*message);
        if (onAnswered) onAnswered(false);
    };
    const auto put = [key, message, onAnswered](const service::Reply& reply) {
        const auto self = ofThePlayer();
        Chat& chat = self->chats_[key];
        Letter* letter = chat.outbox.find(message.get());
        if (!letter) return;
        letter->gift.clear();
        message->content = message->sendText =
            qel::StringUtil::fill(message->content, JsonUtil::getString(reply.body, "9"));
        message->action = qel::StringUtil::fill("doAction:%d", JsonUtil::getInt(reply.body, "b"));
        self->keep();
        if (onAnswered) onAnswered(true);
        self->line.onWebSocketInit();
        self->send(key, chat);
    };
    service::ask({.path = "/rest/user2/action",
                  .values = letter->gift,
                  .keys = service::Account,
                  .onSuccess = put,
                  .onRefused =
                      [drop](const service::Reply& reply) {
                          drop();
                          reply.runMessage();
                      },
                  .onFailed = drop,
                  .changesCoins = true,
                  .wish = letter->wish,
                  .showsWaiting = bool(onAnswered)});
}

void Correspondence::send(const std::string& key, Chat& chat) {
    const auto canGo = [](const Letter& letter) { return letter.isReady() && !letter.isOnItsWay(); };
    if (!line.isOpen() || std::ranges::none_of(chat.outbox.letters(), canGo)) return;
    const bool hallKnowsWishes = user()->hallKnowsWishes;
    const std::optional<int> doubt = chat.outbox.doubt();
    if (doubt || (!hallKnowsWishes && !chat.isPlaced)) return catchUp(key, doubt.value_or(NewestPage));
    for (Letter& letter : chat.outbox.letters()) {
        if (!canGo(letter)) continue;
        letter.after = std::max(letter.after, newestKnown_);
        letter.message->id = ++sendCounter_;
        line.onWebSocketMessageSend(*letter.message, hallKnowsWishes ? letter.wish : "");
    }
    if (!hallKnowsWishes) keep(); // from here on they may have arrived
}

std::vector<std::shared_ptr<ChatMessage>> Correspondence::waiting(const std::string& key) const {
    std::vector<std::shared_ptr<ChatMessage>> messages;
    const auto chat = chats_.find(key);
    if (chat == chats_.end()) return messages;
    for (const Letter& letter : chat->second.outbox.letters())
        if (letter.gift.empty() && (!letter.isReady() || engine::director().time() > letter.since + SecondsOfAMoment))
            messages.push_back(letter.message);
    return messages;
}

const Letter* Correspondence::find(const ChatMessage& message) const {
    for (const auto& [key, chat] : chats_)
        if (const Letter* letter = chat.outbox.find(&message)) return letter;
    return nullptr;
}

bool Correspondence::isWaiting(const ChatMessage& message) const { return find(message); }

bool Correspondence::canWithdraw(const ChatMessage& message) const {
    const Letter* letter = find(message);
    return letter && !letter->isOnItsWay();
}

std::size_t Correspondence::countLetters() const {
    std::size_t count = 0;
    for (const auto& [key, chat] : chats_)
        for (const Letter& letter : chat.outbox.letters())
            count += letter.message->state != ChatMessage::Failed;
    return count;
}

void Correspondence::tryAgain(const ChatMessage& message) {
    for (auto& [key, chat] : chats_) {
        Letter* letter = chat.outbox.find(&message);
        if (!letter || letter->awaitsFile) continue;
        letter->message->state = ChatMessage::Sending;
        letter->time = std::time(nullptr);
        keep();
        send(key, chat);
    }
}

void Correspondence::withdraw(const ChatMessage& message) {
    for (auto& [key, chat] : chats_)
        if (const Letter* letter = chat.outbox.find(&message)) chat.outbox.take(letter);
    keep();
}

// --- What the hall says

// What was said meanwhile, and whatever was being read, is to be read from here on.
void Correspondence::onLineChanged() {
    const auto self = shared_from_this(); // a reader may let go of it
    for (auto& [key, chat] : chats_) {
        chat.reading.reset();
        if (!line.isOpen()) chat.outbox.loseLine(user()->hallKnowsWishes);
    }
    if (reader_) reader_->onLine();
    for (auto& [key, chat] : chats_)
        send(key, chat);
}

void Correspondence::receive(const rapidjson::Document& frame) {
    const auto self = shared_from_this();
    const int number = JsonUtil::getInt(frame, "a");
    const auto kind = ChatLine::Frame(JsonUtil::getInt(frame, "b"));
    if (kind == ChatLine::Frame::Ack) return confirm(number, JsonUtil::getInt(frame, "g"));
    if (reader_) return reader_->receiveMessage(frame);
    const std::string text = JsonUtil::getString(frame, "k"); // why it has not taken something
    if (kind == ChatLine::Frame::Message && number < 1 && !text.empty()) MessageController::tip(text);
}

void Correspondence::confirm(int number, int id) {
    for (auto& [key, chat] : chats_) {
        const Letter* letter = chat.outbox.findOnItsWay(number);
        if (!letter) continue;
        const std::shared_ptr<ChatMessage> message = chat.outbox.take(letter, id).message;
        keep();
        message->id = message->serverId = std::max(id, 0);
        if (id < 1) return refuse(key, *message);
        message->state = ChatMessage::Delivered;
        see(id);
        if (reader_) reader_->onTaken(key, message);
        return;
    }
}

// Nobody types anything twice. The hall says why in a message of its own.
void Correspondence::refuse(const std::string& key, const ChatMessage& message) {
    if (reader_) return reader_->onRefused(key, message);
    if (!message.isTyped()) return;
    const std::string before = takeDraft(key);
    keepDraft(key, before.empty() ? message.content : before + ' ' + message.content);
}

// --- What is kept

void Correspondence::keep() const {
    rapidjson::Document list(rapidjson::kArrayType);
    for (const auto& [key, chat] : chats_)
        chat.outbox.write(key, user()->hallKnowsWishes, list);
    if (list.Empty())
        engine::settings().remove(unsentSetting_);
    else
        engine::settings().setString(unsentSetting_, JsonUtil::docToString(list));
}

void Correspondence::readKept() {
    const rapidjson::Document list = JsonUtil::getDocument(engine::settings().getString(unsentSetting_));
    const std::time_t now = std::time(nullptr);
    for (const rapidjson::Value& record : JsonUtil::getArray(list)) {
        const std::optional<ChatSession> session = ChatSession::ofKey(JsonUtil::getString(record, "to"));
        if (!session) continue;
        Letter letter = Outbox::read(record);
        if (letter.wish.empty()) letter.wish = service::newWish();
        if (letter.time == 0) letter.time = now;
        const bool isOld = now > letter.time + SecondsToSend;
        if (!letter.gift.empty() && (isOld || !user()->hallKnowsWishes)) {
            engine::log("Nobody knows whether the hall has taken a gift for %s", session->key.c_str());
            continue;
        }
        ChatMessage& message = *letter.message;
        message.sessionId = session->id;
        message.sessionType = session->type;
        message.senderId = user()->user.id;
        message.variant = 1;
        message.direction = ChatMessage::Sent;
        if (message.state != ChatMessage::Failed) message.state = isOld ? ChatMessage::Failed : ChatMessage::Sending;
        message.origin = "send";
        const bool isGift = !letter.gift.empty();
        const std::shared_ptr<ChatMessage> gift = letter.message;
        chats_[session->key].outbox.add(std::move(letter));
        if (isGift) ask(session->key, gift, nullptr);
    }
}

void Correspondence::keepDraft(const std::string& chat, const std::string& text) const {
    if (!text.empty()) engine::settings().setString(draftSetting_ + chat, text);
}

std::string Correspondence::takeDraft(const std::string& chat) const {
    std::string text = engine::settings().getString(draftSetting_ + chat);
    if (!text.empty()) engine::settings().remove(draftSetting_ + chat);
    return text;
}

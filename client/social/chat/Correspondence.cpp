/*
 * Takes the player's letters from writing to the hall's answer, and passes on to the reader what
 * the line brings. add() puts a letter into its chat's outbox, keep() writes all outboxes to the
 * settings, send() gives the line what is ready, and confirm() takes the letter out again by its
 * number. Where it is in doubt whether a letter has arrived, send() has catchUp() read the history
 * first, and the end of that reading calls send() again. Callbacks into the reader may release
 * this object, so the methods that make them hold a shared pointer to it.
 */
#include "social/chat/Correspondence.h"

#include "engine/core/Log.h"
#include "engine/scene/Director.h"
#include "engine/scene/Notifications.h"
#include "engine/store/Settings.h"
#include "framework/JsonUtil.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "session/services/ServiceCall.h"
#include "ui/MessageController.h"

#include <algorithm>
#include <limits>

namespace {

constexpr std::time_t SecondsToSend = 24 * 60 * 60; // by itself; after that the player decides
constexpr double SecondsOfAMoment = 1;
// As the largest number it is also content with any reading already under way, see the comparison
// in catchUp().
constexpr int NewestPage = std::numeric_limits<int>::max();

UserManager* user() { return UserManager::getInstance(); }

} // namespace

std::shared_ptr<Correspondence> Correspondence::ofThePlayer() { return user()->ofThisSignIn<Correspondence>(); }

Correspondence::Correspondence()
    : unsentSetting_(user()->getNewKey("chat_unsent"))
    , draftSetting_(user()->getNewKey("chat_draft") + ' ') {
    // The callbacks are set and the kept letters read in before the line starts, so that its first
    // change already finds them.
    line.onChange = [this] { onLineChanged(); };
    line.onMessage = [this](std::shared_ptr<ChatMessage> message) { receive(std::move(message)); };
    line.onDelete = [this](const std::string& chat, int id) { forget(chat, id); };
    line.onAck = [this](int number, int id) { confirm(number, id); };
    readKept();
    line.onWebSocketInit();
}

Correspondence::~Correspondence() = default;

// --- Who shows it

void Correspondence::open(Reader* reader) { reader_ = reader; }

void Correspondence::close(const Reader* reader) {
    // A screen that closes late does not push out the one that has opened after it.
    if (reader_ == reader) reader_ = nullptr;
}

void Correspondence::catchUp(const std::string& key, int after) {
    Chat& chat = chats_[key];
    // A reading that begins at or before the wanted message covers it. With one under way from 40,
    // a call for 50 returns, while a call for 30 replaces it.
    if (chat.reading && chat.reading->after() <= after) return;
    const auto onRead = [this, key](const ChatReading::Part& part) {
        const auto self = shared_from_this();
        Chat& chat = chats_[key];
        chat.reading.reset();
        for (const auto& message : part.messages)
            see(message->id);
        chat.isPlaced = true;
        // settle() compares the letters with what the history holds. The numbers it returns belong
        // to withdrawn letters that had arrived after all, and these are deleted at the hall.
        for (const int id : chat.outbox.settle(part.messages))
            takeBack(key, id);
        keep();
        if (reader_) reader_->onHistory(key, part);
        // Comes last: the outbox is settled and the chat placed by now, so the letters that send()
        // held back can go.
        send(key, chat);
    };
    chat.reading = std::make_unique<ChatReading>(key, after, newestKnown_, onRead);
}

// --- What the player writes

Letter& Correspondence::add(const ChatSession& chat, std::shared_ptr<ChatMessage> message) {
    if (message->sendText.empty()) message->sendText = message->content;
    std::erase_if(message->sendText, [](char character) { return character == '\\' || character == '"'; });
    message->content = message->sendText; // he sees what the others read
    message->sessionId = chat.id;
    message->sessionType = chat.type;
    message->senderId = user()->user.id;
    message->variant = 1;
    message->direction = ChatMessage::Sent;
    message->state = ChatMessage::Sending;
    message->origin = "send";
    Outbox& outbox = chats_[chat.key].outbox;
    // Two clocks: time is that of the calendar, so that readKept() can tell the age after a
    // restart; since is that of the running program and serves only waiting().
    outbox.add({.message = std::move(message),
                .wish = service::newWish(),
                .time = std::time(nullptr),
                .since = engine::director().time(),
                .after = newestKnown_});
    return outbox.letters().back();
}

bool Correspondence::onWebSocketMessageSend(const ChatSession& session, std::shared_ptr<ChatMessage> message) {
    add(session, std::move(message));
    // On the disk before it leaves, so that an end of the program in between does not lose it.
    keep();
    send(session.key, chats_[session.key]);
    // Tells only that the line is open. The letter itself may still wait for a file or for the
    // history.
    return line.isOpen();
}

void Correspondence::send(const std::string& key, Chat& chat) {
    const auto canGo = [](const Letter& letter) { return letter.isReady() && !letter.isOnItsWay(); };
    const std::optional<int> doubt = chat.outbox.doubt();
    if (!line.isOpen() || (!doubt && std::ranges::none_of(chat.outbox.letters(), canGo))) return;
    const bool hallKnowsWishes = user()->hallKnowsWishes;
    // Sending now could put the same message there twice. Nothing is lost by returning, because
    // the reading calls send() when it is done.
    if (doubt || (!hallKnowsWishes && !chat.isPlaced)) return catchUp(key, doubt.value_or(NewestPage));
    for (Letter& letter : chat.outbox.letters()) {
        if (!canGo(letter)) continue;
        // The search for it in the history begins behind this message. A letter that was sent
        // before keeps its old start, since it may stand further back than the newest one known
        // now.
        if (!letter.wasSent) letter.after = std::max(letter.after, newestKnown_);
        // confirm() finds the letter by this number. The counter is shared by all chats, so no two
        // letters of a run have the same one.
        letter.number = ++sendCounter_;
        line.onWebSocketMessageSend(*letter.message, letter.number, hallKnowsWishes ? letter.wish : "");
    }
    if (!hallKnowsWishes) keep(); // from here on they may have arrived
}

std::vector<std::shared_ptr<ChatMessage>> Correspondence::waiting(const std::string& key) const {
    std::vector<std::shared_ptr<ChatMessage>> messages;
    const auto chat = chats_.find(key);
    if (chat == chats_.end()) return messages;
    // A letter that is confirmed within a second never shows up here, which spares the screen a
    // flicker. Failed ones and those that await a file are listed at once.
    for (const Letter& letter : chat->second.outbox.letters())
        if (!letter.isWithdrawn && (letter.message->state == ChatMessage::Failed || letter.awaitsFile ||
                                    engine::director().time() > letter.since + SecondsOfAMoment))
            messages.push_back(letter.message);
    return messages;
}

const Letter* Correspondence::find(const ChatMessage& message) const {
    for (const auto& [key, chat] : chats_)
        if (const Letter* letter = chat.outbox.find(&message)) return letter;
    return nullptr;
}

Letter* Correspondence::find(const ChatMessage& message) {
    // The cast is allowed because this object is not const here; both versions share one search.
    return const_cast<Letter*>(std::as_const(*this).find(message));
}

bool Correspondence::isWaiting(const ChatMessage& message) const { return find(message); }

bool Correspondence::canWithdraw(const ChatMessage& message) const {
    const Letter* letter = find(message);
    const bool isAskedFor = letter && !letter->isPaid() && letter->message->state != ChatMessage::Failed;
    return letter && !letter->isOnItsWay() && !isAskedFor; // else the hall may have taken the price already
}

std::size_t Correspondence::countLetters() const {
    std::size_t count = 0;
    for (const auto& [key, chat] : chats_)
        for (const Letter& letter : chat.outbox.letters())
            count += letter.message->state != ChatMessage::Failed && !letter.isWithdrawn;
    return count;
}

void Correspondence::withdraw(const ChatMessage& message) {
    for (auto& [key, chat] : chats_) {
        Letter* letter = chat.outbox.find(&message);
        if (!letter) continue;
        // A letter that was never sent can simply go. One that was sent stays, marked as
        // withdrawn, until the history shows whether the hall has it and takeBack() can delete it
        // there.
        letter->isWithdrawn = letter->mayHaveArrived = letter->wasSent;
        if (!letter->isWithdrawn) chat.outbox.take(letter);
        keep();
        return send(key, chat);
    }
}

// The hall had it already when the player took it back.
void Correspondence::takeBack(const std::string& key, int id) {
    // Wraps a step so that it runs only if this object still exists when the answer comes. It
    // takes whatever arguments the callback brings and ignores them.
    const auto whileHere = [self = weak_from_this()](auto then) {
        return [self, then](const auto&...) {
            if (const auto here = self.lock()) then(*here);
        };
    };
    const auto forget = whileHere([key, id](Correspondence& here) {
        here.chats_[key].outbox.forgetWithdrawn(id);
        here.keep();
    });
    const auto askAgain = [whileHere, key, id] {
        constexpr float Pause = 5; // seconds
        const auto again = whileHere([key, id](Correspondence& here) { here.takeBack(key, id); });
        // After a lost request the deletion is tried again in 5 seconds, and so on until an answer
        // comes. The number in the name gives each message a timer of its own.
        qel::QELDirector::getInstance()->schedule(user()->forThisUser([again](float) { again(); }), 0, 0, Pause, {},
                                                  "take back " + std::to_string(id));
    };
    service::ask({.method = service::Method::Delete,
                  .path = "/rest/message2/chat/message/{id}",
                  .id = std::to_string(id),
                  .keys = service::Chat,
                  .onSuccess = forget,
                  .onRefused = forget, // it is gone already
                  .failureTip = nullptr,
                  .onLost = askAgain});
}

// --- What the hall says

// What was said meanwhile, and whatever was being read, is to be read from here on.
void Correspondence::onLineChanged() {
    const auto self = shared_from_this(); // a reader may let go of it
    // All readings are dropped before the reader is told, since it may ask for a new one in
    // onLine(), which must not be dropped in turn.
    for (auto& [key, chat] : chats_) {
        chat.reading.reset();
        if (!line.isOpen()) chat.outbox.loseLine(user()->hallKnowsWishes);
    }
    if (reader_) reader_->onLine();
    // While the line was gone, messages may have come that nobody announced.
    if (!isRead() && line.hasComeBack()) tellOfNews();
    for (auto& [key, chat] : chats_)
        send(key, chat);
}

void Correspondence::receive(std::shared_ptr<ChatMessage> message) {
    const auto self = shared_from_this();
    // add() gives the player's own messages variant 1, so they are not announced to him as news.
    if (message->isKept() && message->variant == 0 && !isRead()) tellOfNews();
    if (reader_) return reader_->receiveMessage(std::move(message));
    if (!message->isKept()) MessageController::tip(message->content); // why the hall has not taken something
}

void Correspondence::forget(const std::string& chat, int message) {
    const auto self = shared_from_this();
    if (reader_) reader_->onDeleted(chat, message);
}

// The hall knows which of it is new to him.
void Correspondence::tellOfNews() { engine::notifications().post(GameServices::NewsWait); }

void Correspondence::confirm(int number, int id) {
    const auto self = shared_from_this();
    for (auto& [key, chat] : chats_) {
        const Letter* letter = chat.outbox.findOnItsWay(number);
        if (!letter) continue;
        // take() removes the letter from the outbox, so the message is held here for the steps
        // that follow. The loop must not go on after it.
        const std::shared_ptr<ChatMessage> message = chat.outbox.take(letter, id).message;
        keep();
        // Numbers below 1 mean a refusal: -1 becomes 0, and the message counts as one without a
        // number.
        message->id = std::max(id, 0);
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
    // The refused text is put behind the draft that is there: "hello" and a refused "see you"
    // become "hello see you".
    const std::string before = takeDraft(key);
    keepDraft(key, before.empty() ? message.content : before + ' ' + message.content);
}

// --- What is kept

void Correspondence::keep() const {
    rapidjson::Document list(rapidjson::kArrayType);
    // The whole list is written anew each time, so a letter that has left its outbox is gone from
    // the disk with the next call.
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
        // A record whose chat cannot be told is passed over, and the next keep() drops it from the
        // settings.
        if (!session) continue;
        Letter letter = Outbox::read(record);
        if (letter.wish.empty()) letter.wish = service::newWish();
        if (letter.time == 0) letter.time = now;
        // Counting it as sent makes withdraw() look for it in the history instead of just dropping
        // it.
        letter.wasSent = user()->hallKnowsWishes && letter.isReady(); // nobody has noted whether it was
        // A letter without a time has just been given the present one, so it has its full 86400
        // seconds from now.
        const bool isOld = now > letter.time + SecondsToSend;
        // Nobody knows whether such a hall has taken something already. The player decides.
        const bool isLost =
            (!letter.isPaid() && !user()->hallKnowsWishes) || (letter.awaitsFile && letter.file.empty());
        ChatMessage& message = *letter.message;
        message.sessionId = session->id;
        message.sessionType = session->type;
        message.senderId = user()->user.id;
        message.variant = 1;
        message.direction = ChatMessage::Sent;
        message.origin = "send";
        if (message.state != ChatMessage::Failed) message.state = ChatMessage::Sending;
        // It goes into the outbox all the same, so that waiting() still lists it and the player
        // can try it again.
        if (isOld || isLost) markFailed(letter);
        chats_[session->key].outbox.add(std::move(letter));
    }
    // Only after all records are in, because goOn() is handed references to a chat and its letter.
    // Letters that are ready need nothing here; send() takes them when the line opens.
    for (auto& [key, chat] : chats_)
        for (const Letter& letter : chat.outbox.letters())
            if (!letter.isReady() && letter.message->state != ChatMessage::Failed) goOn(key, chat, letter);
}

void Correspondence::keepDraft(const std::string& chat, const std::string& text) const {
    if (!text.empty()) engine::settings().setString(draftSetting_ + chat, text);
}

std::string Correspondence::takeDraft(const std::string& chat) const {
    std::string text = engine::settings().getString(draftSetting_ + chat);
    // A draft is handed out once. Whoever takes it and does not use it up has to give it back with
    // keepDraft(), as refuse() does.
    if (!text.empty()) engine::settings().remove(draftSetting_ + chat);
    return text;
}

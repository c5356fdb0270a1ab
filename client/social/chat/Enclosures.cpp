// What has to be done before a message can leave: its file goes to the file server, and the hall takes a gift or the
// price of an emote from the player.
#include "social/chat/Correspondence.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/services/ServiceCall.h"
#include "session/services/Uploads.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"
#include "wire/game2/shop.h"
#include "wire/user2.h"

#include <algorithm>

namespace {

// A second tap within this time gets no tip. With a letter from second 100, a tap at 103 stays
// quiet and one at 104 brings the tip.
constexpr std::time_t SecondsOfPatience = 3;

} // namespace

// --- Files

void Correspondence::awaitFile(const ChatSession& session, std::shared_ptr<ChatMessage> message) {
    add(session, std::move(message)).awaitsFile = true;
    keep();
}

void Correspondence::keepFile(const std::shared_ptr<ChatMessage>& message, const std::string& file) {
    Letter* letter = find(*message);
    if (!letter || !letter->awaitsFile) return;
    letter->file = file;
    keep();
}

// Just the message is known here, so the outboxes are searched for its letter; the chat need not
// be the one on the screen. Without a letter that waits for a file nothing changes.
void Correspondence::takeFile(const std::shared_ptr<ChatMessage>& message, const std::string& path) {
    for (auto& [key, chat] : chats_) {
        Letter* letter = chat.outbox.find(message.get());
        if (!letter || !letter->awaitsFile) continue;
        // An empty path means that the upload came to nothing. The letter stays with awaitsFile
        // set, so tryAgain() can bring the same file once more.
        if (path.empty()) return giveUp(message);
        message->attachment = path;
        message->state = ChatMessage::Sending;
        // It takes its place among the texts now.
        Letter ready = chat.outbox.take(letter);
        ready.awaitsFile = false;
        ready.since = 0; // it is on the screen already, and stays there
        chat.outbox.add(std::move(ready));
        keep();
        return send(key, chat);
    }
}

// The callback holds the message, not the letter: the letter may have left the outbox by the time
// the path comes, and takeFile() then finds nothing to do.
void Correspondence::bring(const Letter& letter) {
    uploads::sendFile(nullptr, letter.file, "chat",
                      [message = letter.message](const std::string& path) { ofThePlayer()->takeFile(message, path); });
}

// --- What the hall takes from the player

void Correspondence::give(const ChatSession& session, qel::QELDirector::Params gift, std::string content,
                          Answered onAnswered) {
    if (isAskedFor(session, gift, 0)) return;
    auto message = std::make_shared<ChatMessage>();
    message->content = std::move(content);
    add(session, message).gift = std::move(gift);
    // content changes after add(), while sendText keeps the place that put() fills later with the
    // hall's name for the gift.
    message->content = qel::StringUtil::fill(message->sendText, ui::text("gift_waiting")); // until the hall names it
    keep();
    ask(session.key, message, std::move(onAnswered));
}

void Correspondence::spend(const ChatSession& session, int item, std::shared_ptr<ChatMessage> emote,
                           Answered onAnswered) {
    if (isAskedFor(session, {}, item)) return onAnswered(false);
    add(session, emote).item = item;
    keep();
    ask(session.key, emote, std::move(onAnswered));
}

// Tells whether the same gift or item is still open in this chat. A failed letter does not count,
// and neither does one that the hall has taken, since put() has cleared its gift and item by then.
bool Correspondence::isAskedFor(const ChatSession& session, const qel::QELDirector::Params& gift, int item) const {
    const auto chat = chats_.find(session.key);
    if (chat == chats_.end()) return false;
    const auto& letters = chat->second.outbox.letters();
    const auto first = std::ranges::find_if(letters, [&](const Letter& letter) {
        return letter.gift == gift && letter.item == item && letter.message->state != ChatMessage::Failed;
    });
    if (first == letters.end()) return false;
    if (std::time(nullptr) > first->time + SecondsOfPatience) MessageController::tip(ui::text("wish_waits"));
    return true;
}

// While the player stays signed in this is asked until there is an answer, and when he comes back once more: the hall
// takes it once.
void Correspondence::ask(const std::string& key, const std::shared_ptr<ChatMessage>& message, Answered onAnswered) {
    // The letter must be in an outbox before ask() is called. The callbacks look it up again by
    // its message, because the outbox may have changed before they run.
    const Letter& letter = *find(*message);
    const auto drop = [message, onAnswered] {
        ofThePlayer()->withdraw(*message);
        if (onAnswered) onAnswered(false);
    };
    const auto put = [key, message, onAnswered](const service::Reply& reply) {
        const auto self = ofThePlayer();
        Letter* letter = self->find(*message);
        if (!letter) return;
        if (!letter->gift.empty()) {
            message->content = message->sendText =
                qel::StringUtil::fill(message->sendText, JsonUtil::getString(reply.body, user2::GiftText));
            // The number in the reply becomes the action: 5 gives "doAction:5".
            message->action = qel::StringUtil::fill("doAction:%d", JsonUtil::getInt(reply.body, user2::Number));
        }
        // Both are cleared before keep(), or the wish would be kept as still open although the
        // hall has taken it.
        letter->gift.clear();
        letter->item = 0;
        self->keep();
        if (onAnswered) onAnswered(true);
        self->send(key, self->chats_[key]);
    };
    // Refused or failed, the message is withdrawn. When the answer is lost the letter stays as
    // failed, and a later try carries the same wish. showsWaiting is set for a gift with a
    // listener, not for an emote or a try from goOn(), which passes null.
    service::Call call{.onSuccess = put,
                       .onRefused =
                           [drop](const service::Reply& reply) {
                               drop();
                               reply.runMessage();
                           },
                       .onFailed = drop,
                       .onLost =
                           [message, onAnswered] {
                               ofThePlayer()->giveUp(message);
                               if (onAnswered) onAnswered(false);
                           },
                       .changesCoins = true,
                       .wish = letter.wish,
                       .showsWaiting = onAnswered && letter.item == 0};
    if (letter.item > 0) {
        call.path = "/rest/game2/property/consume/{id}";
        call.id = std::to_string(letter.item);
        call.values = {{game2::item::Chat, key}};
        call.keys = service::Game;
    } else {
        call.path = "/rest/user2/action";
        call.values = letter.gift;
        call.keys = service::Account;
    }
    service::ask(std::move(call));
}

// --- When nothing has come of it

// It stays in its chat, where the player sees it and may try again.
void Correspondence::markFailed(const Letter& letter) {
    letter.message->state = ChatMessage::Failed;
    if (!letter.gift.empty()) letter.message->content = ui::text("gift_unanswered");
}

void Correspondence::giveUp(const std::shared_ptr<ChatMessage>& message) {
    const Letter* letter = find(*message);
    if (!letter) return;
    markFailed(*letter);
    keep();
}

void Correspondence::tryAgain(const ChatMessage& message) {
    for (auto& [key, chat] : chats_) {
        Letter* letter = chat.outbox.find(&message);
        if (!letter || message.state != ChatMessage::Failed) continue;
        // Without a file name there is nothing to upload again, so the message stays failed.
        if (letter->awaitsFile && letter->file.empty()) return MessageController::tip(ui::text("chat_no_file"));
        // Set before goOn(), so a second tap finds the message no longer failed and starts nothing
        // twice. The new time starts the patience of isAskedFor() afresh.
        letter->message->state = ChatMessage::Sending;
        letter->time = std::time(nullptr);
        keep();
        return goOn(key, chat, *letter);
    }
}

// With whatever the letter still waits for.
void Correspondence::goOn(const std::string& key, Chat& chat, const Letter& letter) {
    // Payment is looked at first, then the file, then the sending. One step is enough here, as
    // put() and takeFile() go on to send() by themselves.
    if (!letter.isPaid()) return ask(key, letter.message, nullptr);
    if (letter.awaitsFile) return bring(letter);
    send(key, chat);
}

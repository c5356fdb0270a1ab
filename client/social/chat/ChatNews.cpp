// What the player's correspondence brings: what others say and take back, what has become of his own words, and what
// was said while there was no line.
#include "social/chat/SocialController.h"

#include "engine/scene/Input.h"
#include "engine/scene/Notifications.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"

#include <algorithm>
#include <set>

namespace {

// Who has missed more starts over with the newest page, and finds the rest by scrolling up.
constexpr std::size_t MostToCatchUp = 100;

} // namespace

// --- Others

void SocialController::receiveMessage(std::shared_ptr<ChatMessage> message) {
    if (hears(message->sessionKey)) receive(std::move(message));
}

void SocialController::onDeleted(const std::string& chat, int id) {
    refreshTexts();
    if (chat != currentSession->key || !hears(chat)) return;
    takeOut(id);
    refreshMessageList();
}

// Not before the player is in a chat, nor whom he has blocked.
bool SocialController::hears(const std::string& chat) const {
    const auto session = findSession(chat);
    return currentSession->id > 0 && !(session && session->blocked);
}

// The hall says something that it does not keep.
void SocialController::showNote(std::shared_ptr<ChatMessage> note) {
    if (note->sessionKey != currentSession->key) return MessageController::tip(owner(), note->content);
    addMessage(std::move(note));
    refreshMessageList();
}

void SocialController::receive(std::shared_ptr<ChatMessage> message) {
    if (!message->isKept()) return showNote(std::move(message));
    if (isAway == isInView()) enterChat();
    mail->line.onWebSocketMessageCallBack(*message);
    refreshSoon(); // also for the row of somebody new
    if (message->sessionKey != currentSession->key) {
        if (message->variant == 0) markRow(message->sessionKey);
        return;
    }
    const std::size_t before = conversation.size();
    addMessage(message);
    refreshMessageList();
    if (conversation.size() > before) executeMessage(message->arrival, fn::Source::Server);
}

// --- The player's own words

void SocialController::onTaken(const std::string& chat, const std::shared_ptr<ChatMessage>& message) {
    refreshSoon();
    if (chat != currentSession->key) return;
    showWaiting(); // it leaves its place there first
    // The hall may have taken it long ago, and only its answer was lost: then it stands further up.
    if (isOpened && message->id < conversation.oldest()) return;
    addMessage(message);
    refreshMessageList();
}

// Nobody types anything twice, also when several messages come back, or he has gone on typing.
void SocialController::onRefused(const std::string& chat, const ChatMessage& message) {
    if (!message.isTyped() || !editBox) return;
    const auto behind = [&message](const std::string& text) {
        return text.empty() ? message.content : text + ' ' + message.content;
    };
    if (chat != shownChat) return mail->keepDraft(chat, behind(mail->takeDraft(chat)));
    editBox->setText(behind(editBox->text()));
    if (editBoxTip) editBoxTip->setVisible(false);
}

// What has been on its way for longer than a moment stands below what was said.
void SocialController::showWaiting() {
    std::vector<Waiting> now;
    for (const auto& message : mail->waiting(currentSession->key))
        now.emplace_back(message, message->state);
    if (now == waiting || !messageListView) return;
    std::size_t stay = 0;
    for (const Waiting& each : waiting) {
        if (stay < now.size() && now[stay] == each)
            ++stay;
        else
            removeBubble(each.first.get());
    }
    for (waiting.assign(now.begin(), now.begin() + std::ptrdiff_t(stay)); stay < now.size(); ++stay) {
        waiting.push_back(now[stay]);
        insertBubble(now[stay].first, messageListView->itemCount());
    }
    refreshMessageList();
}

// --- The line

void SocialController::onLine() {
    if (!mail->line.isOpen()) {
        conversation.openGap();
        if (!mail->isEmpty()) MessageController::tip(owner(), ui::text("chat_waits"));
        return;
    }
    refreshSoon();
    if (!isOpened) return;
    enterChat();
    catchUp();
}

// The dialogs of the chat itself leave it in view.
bool SocialController::isInView() const {
    const engine::Vec2 middle = engine::Vec2(owner()->contentSize()) * 0.5f;
    return !engine::input().isCovered(owner(), owner()->toWorldSpace(middle));
}

// The hall takes for seen what is said in the chat that the player has entered. Under another screen he has left it.
void SocialController::enterChat() {
    isAway = !isInView();
    mail->line.onWebSocketSession(currentSession->key, isAway ? ChatFrameType::Leave : ChatFrameType::Enter);
    if (!isAway) engine::notifications().post("chatIsSeen", currentSession->key);
}

// Who looks at older messages sees which of them were taken back.
void SocialController::catchUp() {
    if (!isOpened || !conversation.hasGap() || !mail->line.isOpen()) return;
    const int known = conversation.readUpTo();
    mail->catchUp(currentSession->key, isAtEnd() ? known : std::min(known, conversation.oldest()));
}

// What the screen shows there and the history does not was taken back meanwhile.
void SocialController::onHistory(const std::string& chat, const ChatReading::Part& part) {
    if (chat != currentSession->key || !isOpened || !conversation.hasGap()) return;
    const int known = conversation.readUpTo();
    if (part.isThere && part.from > known) return catchUp(); // somebody else has asked, for less
    const auto isNew = [known](const auto& message) { return message->id > known; };
    if (std::size_t(std::ranges::count_if(part.messages, isNew)) > MostToCatchUp) return loadMessageList(false);
    conversation.closeGap();
    if (!part.isThere) return;
    std::set<int> ids;
    for (const auto& message : part.messages)
        ids.insert(message->id);
    for (const auto& message : Conversation::Messages(conversation.messages()))
        if (message->id >= part.from && message->id <= part.until && !ids.contains(message->id)) takeOut(message->id);
    for (const auto& message : part.messages)
        if (isNew(message)) addMessage(message);
    if (isAtEnd()) forgetBefore(part.from);
    refreshMessageList();
}

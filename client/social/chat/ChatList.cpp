/*
 * Keeps the list of the player's chats, draws its rows and remembers which chats hold something
 * unread. Answers of the hall go through read, which replaces the sessions, and then through
 * refreshSessionList, which renews the open chat and fills the rows. Later changes ask for a fresh
 * list through refreshSoon, so that many at once cost one request. Marks live in a set of keys,
 * apart from the sessions, and so survive each new list. Between open and close the lobby's
 * setting is empty, and close writes it anew.
 */
#include "social/chat/ChatList.h"

#include "engine/ui/Widget.h"
#include "framework/JsonUtil.h"
#include "session/UserManager.h"
#include "social/chat/SocialController.h"
#include "ui/Load.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/message2.h"

#include <algorithm>

namespace {

constexpr const char* NewsOfChat = "push_msg_session"; // the lobby shows that there are some

std::shared_ptr<ChatSession> readSession(const rapidjson::Value& record, int place) {
    using namespace message2;
    auto session = std::make_shared<ChatSession>();
    session->id = JsonUtil::getInt(record, chat::Id);
    session->index = place;
    session->key = JsonUtil::getString(record, chat::Key);
    session->name = JsonUtil::getString(record, chat::Name);
    session->avatar = JsonUtil::getString(record, chat::Avatar);
    session->gender = JsonUtil::getInt(record, chat::Gender);
    session->level = JsonUtil::getInt(record, chat::Level);
    session->time = JsonUtil::getString(record, chat::Time);
    session->text = JsonUtil::getString(record, chat::Text);
    session->type = JsonUtil::getString(record, chat::Kind);
    session->blocked = JsonUtil::getBool(record, chat::IsBlocked);
    return session;
}

// fillRow puts the session on the row. A row without one gives null.
const ChatSession* sessionOf(const engine::Node* row) {
    const auto* session = row->userData<std::shared_ptr<ChatSession>>();
    return session ? session->get() : nullptr;
}

} // namespace

void ChatList::open() {
    UserManager* user = UserManager::getInstance();
    // Read before it is cleared: if no list ever arrives, close puts this value back through
    // unheardChat.
    newsBefore_ = user->getStringForKey(NewsOfChat);
    user->setStringForKey(NewsOfChat, "");
    user->setIntegerForKey("push_msg_count", 0);
    rows_.saysNothingHere = false;
    rows_.open(&chat_, "friendList", "layout/socialfriend_item.qel");
    // The pull needs the list view, so the rows are opened first.
    pull_.open(chat_.reader.get(), rows_.view(), "pullToRefreshNodeSession", "pullToRefreshLabelSession",
               [this] { loadSessionList(false); });
}

void ChatList::close() {
    pull_.forget();
    UserManager::getInstance()->setStringForKey(NewsOfChat, unheardChat());
}

// --- What the hall tells

// Also when no answer comes: nobody loses sight of his chats, and who is blocked stays so meanwhile.
void ChatList::loadSessionList(bool useCache) {
    const auto stopWaiting = [this] { WaitingController::hideDataWaiting(chat_.reader->find("dialog")); };
    const auto show = [this, stopWaiting](const rapidjson::Document& reply) {
        stopWaiting();
        // This answer is thrown away. refreshTexts asks for a new one about a second later, and
        // again as long as the finger stays.
        if (pull_.isTouched()) return refreshTexts(); // the row under the finger stays until it is let go
        read(reply);
        refreshSessionList();
        pull_.hide();
    };
    ui::load(chat_.owner(), {.url = "/rest/message2/chat/sessions",
                             .onAnswered = show,
                             .onRefused = [stopWaiting](int) { stopWaiting(); },
                             .useCache = useCache,
                             .showsWaiting = false,
                             .owner = &chat_});
}

// Each answer makes new session objects, so a pointer kept from before no longer equals the one in
// the list, though the keys agree. Marks are only added here, and a chat without news keeps the
// mark it has.
void ChatList::read(const rapidjson::Document& reply) {
    std::vector<std::shared_ptr<ChatSession>> read;
    for (const rapidjson::Value& record : JsonUtil::getArray(reply)) {
        read.push_back(readSession(record, int(read.size())));
        if (JsonUtil::getBool(record, message2::chat::HasNews))
            unread.insert(read.back()->key); // it was written to while he was elsewhere
    }
    sessions = std::move(read);
    for (const auto& session : sessions)
        if (session->type == message2::chat::OfPlayer) chat_.faces.update(*session);
}

// Calls during the wait are covered by the timer that runs already. It repeats every second until
// the list may be refreshed, and then stops itself.
void ChatList::refreshSoon() {
    constexpr const char* Timer = "fresh list";
    constexpr float Seconds = 1; // several messages may come at once
    if (chat_.owner()->isScheduled(Timer)) return;
    const auto refresh = [this](float) {
        const engine::ListView* list = rows_.view();
        // This is how far the list is scrolled down from its top. With a content of 1000 in a view
        // of 600, a position of -400 gives 0 and the list is loaded. At -300 it gives 100, and the
        // reader is left in peace unless old texts must go.
        const float below = list ? list->innerPosition().y + list->innerSize().height - list->contentSize().height : 0;
        if (below >= 1 && !hasOldTexts_) return;
        hasOldTexts_ = false;
        // The timer is removed before loading, so that refreshTexts can start a new one if the
        // answer finds a finger on the list.
        chat_.owner()->unschedule(Timer);
        loadSessionList(false);
    };
    chat_.owner()->schedule(Timer, refresh, Seconds);
}

// The flag lets the refresh go ahead even while the list is scrolled down.
void ChatList::refreshTexts() {
    hasOldTexts_ = true;
    refreshSoon();
}

// --- The rows

// Without an open chat the first one opens.
void ChatList::refreshSessionList() {
    const std::string open = chat_.currentSession->key;
    const auto session = open.empty() && !sessions.empty() ? sessions.front() : find(open);
    if (session) forgetMark(session->key);
    chat_.renew(session);
    rows_.show(sessions, [this](qel::QELReader* row, const auto& session) { fillRow(row, session); });
}

void ChatList::fillRow(qel::QELReader* row, const std::shared_ptr<ChatSession>& session) {
    if (session->name.empty()) session->name = ui::text("name_unkown");
    ui::setShortText(row->find<engine::Label>("name"), session->name);
    ui::setShortText(row->find<engine::Label>("content"), session->text);
    row->setLabelString("datetime", session->time);
    const auto* alone = row->find("nameAlone"); // where the name stands as long as nothing has been said
    // A chat with neither text nor time has an empty second line, and the name moves to the place
    // meant for that.
    if (auto* name = row->find("name"); name && alone && session->text.empty() && session->time.empty())
        name->setPosition(alone->position());
    chat_.showAvatar(row, session->avatar, session->gender, session->level);
    row->setNodeVisiable("block", session->blocked);
    // Either source is enough for the dot: the marks of this list or the one in the player's
    // settings.
    row->setNodeVisiable("dot", unread.contains(session->key) || chat_.hadSessionNewMsg(session->key));
    auto* button = row->addClickEventListener("btn", [this, session] { chat_.openSession(session); });
    if (!button) return;
    // sessionOf reads this from the row, and mark and showChosen depend on it.
    button->parent()->setUserData(session);
    // Objects are compared here, not keys, so the current session has to be the very object from
    // the list.
    button->setEnabled(session != chat_.currentSession); // the look of the chosen one
}

// Only buttons and dots of the present rows change, nothing is loaded or built anew. The mark is
// forgotten even when there are no rows.
void ChatList::showChosen() {
    forgetMark(chat_.currentSession->key);
    if (!rows_.view()) return;
    for (const engine::Node* row : rows_.view()->items()) {
        const bool isChosen = sessionOf(row) == chat_.currentSession.get();
        if (auto* button = engine::as<engine::Widget>(row->childByName("btn"))) button->setEnabled(!isChosen);
        if (engine::Node* dot = row->childByName("dot"); dot && isChosen) dot->setVisible(false);
    }
}

std::shared_ptr<ChatSession> ChatList::find(const std::string& key) const {
    const auto found = std::ranges::find(sessions, key, [](const auto& session) { return session->key; });
    return found == sessions.end() ? nullptr : *found;
}

void ChatList::setBlocked(const ChatSession& changed) {
    for (const auto& session : sessions)
        if (session->key == changed.key) session->blocked = changed.blocked;
}

// --- What is new. One chat has its mark also in the player's settings.

void ChatList::mark(const std::string& key) {
    unread.insert(key);
    if (!rows_.view()) return;
    for (const engine::Node* row : rows_.view()->items()) {
        const ChatSession* session = sessionOf(row);
        engine::Node* dot = row->childByName("dot");
        if (!session || session->key != key || !dot) continue;
        chat_.setSessionNewMsg(key, true);
        dot->setVisible(true);
    }
}

void ChatList::forgetMark(const std::string& key) {
    unread.erase(key);
    // The setting is touched only if it names this chat, so another chat's mark stays.
    if (chat_.hadSessionNewMsg(key)) chat_.setSessionNewMsg(key, false);
}

// The lobby marks the chats as long as somebody was not heard. What everybody says in the hall's groups does not count.
std::string ChatList::unheardChat() const {
    if (sessions.empty()) return newsBefore_;
    for (const std::string& key : unread) {
        const std::optional<ChatSession> chat = ChatSession::ofKey(key);
        const auto listed = find(key);
        if (chat && !chat->isOfTheHall() && !(listed && listed->blocked)) return key;
    }
    return "";
}

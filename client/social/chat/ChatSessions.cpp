// The list of chats at the left, and which of them is open.
#include "social/chat/SocialController.h"

#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/message2.h"

#include <algorithm>

namespace {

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

const ChatSession* sessionOf(const engine::Node* row) {
    const auto* session = row->userData<std::shared_ptr<ChatSession>>();
    return session ? session->get() : nullptr;
}

} // namespace

// What is there stays until the answer comes, and also when none comes: nobody loses sight of his chats, and who is
// blocked stays so meanwhile.
void SocialController::loadSessionList(bool useCache) {
    ui::AskAgain::forget(owner());
    const auto show = [this](int status, rapidjson::Document& reply) {
        const bool isAnswer = askAgain.isAnswer(status, owner(), [this] { loadSessionList(false); });
        if (isAnswer || status / 100 == 4) WaitingController::hideDataWaiting(inputPanel.get()); // else he waits on
        if (!isAnswer) return;
        if (isChoosing) return refreshTexts(); // the row under the finger stays until it is let go
        readSessions(reply);
        refreshSessionList();
        reader->setNodeVisiable("pullToRefreshNodeSession", false);
    };
    qel::QELDirector::getInstance()->httpGetJson("/rest/message2/chat/sessions", {}, lastSessions.only(show), this,
                                                 useCache);
}

void SocialController::readSessions(const rapidjson::Document& reply) {
    std::vector<std::shared_ptr<ChatSession>> read;
    for (const rapidjson::Value& record : JsonUtil::getArray(reply)) {
        read.push_back(readSession(record, int(read.size())));
        if (JsonUtil::getBool(record, message2::chat::HasNews))
            unread.insert(read.back()->key); // it was written to while he was elsewhere
    }
    sessions = std::move(read);
    for (const auto& session : sessions)
        if (session->type == "u") showNewFace(*session);
}

// Also beside what he has said.
void SocialController::showNewFace(const ChatSession& session) {
    const auto known = userAvatars.find(session.id);
    const std::string face = faceOf(session.avatar, session.gender, session.level);
    if (known == userAvatars.end() || known->second == face || session.id < ChatMessage::LastOfTheHall) return;
    ChatMessage message;
    message.senderId = session.id;
    refreshAvatarList(session.id, face, message);
}

// The lobby marks the chats as long as somebody was not heard. What everybody says in the hall's groups does not count.
std::string SocialController::unheardChat() const {
    if (sessions.empty()) return newsBefore;
    for (const std::string& key : unread) {
        const std::optional<ChatSession> chat = ChatSession::ofKey(key);
        const auto listed = findSession(key);
        const bool isOfTheHall = chat && chat->type == "g" && chat->id <= ChatSession::LastSystemGroup;
        if (chat && !isOfTheHall && !(listed && listed->blocked)) return key;
    }
    return "";
}

// The newest chat stands above, with its last message. Who looks further down the list finds it when he comes back.
void SocialController::refreshSoon() {
    constexpr float Seconds = 1; // several messages may come at once
    if (owner()->isScheduled("fresh list")) return;
    const auto refresh = [this](float) {
        const engine::ListView* list = sessionRows.view();
        const float below = list ? list->innerPosition().y + list->innerSize().height - list->contentSize().height : 0;
        if (below >= 1 && !hasOldTexts) return;
        hasOldTexts = false;
        owner()->unschedule("fresh list");
        loadSessionList(false);
    };
    owner()->schedule("fresh list", refresh, Seconds);
}

// What somebody has taken back goes out of sight also further down the list.
void SocialController::refreshTexts() {
    hasOldTexts = true;
    refreshSoon();
}

// One chat has its mark also in the player's settings.
void SocialController::forgetMark(const std::string& sessionKey) {
    unread.erase(sessionKey);
    if (hadSessionNewMsg(sessionKey)) setSessionNewMsg(sessionKey, false);
}

std::shared_ptr<ChatSession> SocialController::findSession(const std::string& key) const {
    const auto found = std::ranges::find(sessions, key, [](const auto& session) { return session->key; });
    return found == sessions.end() ? nullptr : *found;
}

// A chat that was open stays so, with its messages. Without one the first opens.
void SocialController::refreshSessionList() {
    const std::string openKey = currentSession->key;
    const bool isFirst = openKey.empty() && !sessions.empty();
    if (const auto session = isFirst ? sessions.front() : findSession(openKey)) {
        session->ownerId = currentSession->ownerId;
        const bool isSame = isOpened && session->key == shownChat;
        currentSession = session;
        forgetMark(session->key);
        if (isSame)
            ui::setShortText(reader->find<engine::Label>("curSessionName"), session->name);
        else
            loadMessageList(false);
    } else if (!isOpened) {
        loadMessageList(false);
    }
    sessionRows.show(sessions, [this](qel::QELReader* row, const auto& session) { fillRow(row, session); });
}

void SocialController::fillRow(qel::QELReader* row, const std::shared_ptr<ChatSession>& session) {
    if (session->name.empty()) session->name = ui::text("name_unkown");
    ui::setShortText(row->find<engine::Label>("name"), session->name);
    ui::setShortText(row->find<engine::Label>("content"), session->text);
    row->setLabelString("datetime", session->time);
    showAvatar(row, session->avatar, session->gender, session->level);
    row->setNodeVisiable("block", session->blocked);
    row->setNodeVisiable("dot", unread.contains(session->key) || hadSessionNewMsg(session->key));
    auto* button = row->addClickEventListener("btn", [this, session] { openSession(session); });
    if (!button) return;
    button->parent()->setUserData(session);
    button->setEnabled(session != currentSession); // the look of the chosen one
}

void SocialController::openSession(const std::shared_ptr<ChatSession>& session) {
    voices.leaveBubble();
    mail->line.onWebSocketSession(currentSession->key, ChatFrameType::Leave);
    currentSession = session;
    forgetMark(session->key);
    for (const engine::Node* row : sessionRows.view()->items()) {
        const bool isChosen = sessionOf(row) == session.get();
        if (auto* button = engine::as<engine::Widget>(row->childByName("btn"))) button->setEnabled(!isChosen);
        if (engine::Node* dot = row->childByName("dot"); dot && isChosen) dot->setVisible(false);
    }
    loadMessageList(false);
}

void SocialController::markRow(const std::string& sessionKey) {
    unread.insert(sessionKey);
    if (!sessionRows.view()) return;
    for (const engine::Node* row : sessionRows.view()->items()) {
        const ChatSession* session = sessionOf(row);
        engine::Node* dot = row->childByName("dot");
        if (!session || session->key != sessionKey || !dot) continue;
        setSessionNewMsg(sessionKey, true);
        dot->setVisible(true);
    }
}

bool SocialController::hasMembers(const ChatSession& session) {
    return session.type == "g" ? session.id > ChatSession::LastSystemGroup
                               : session.type == "r" || session.type == "mm";
}

void SocialController::editGroupTabShow() {
    if (!groupNode) return;
    groupNode->setVisible(hasMembers(*currentSession));
    if (groupNode->isVisible()) loadGroupMembers(currentSession, false);
}

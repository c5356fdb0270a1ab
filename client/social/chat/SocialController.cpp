#include "social/chat/SocialController.h"

#include "engine/scene/Input.h"
#include "engine/scene/Notifications.h"
#include "framework/LogMask.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "session/services/ServiceCall.h"
#include "social/PicturePreview.h"
#include "social/contacts/AddMenu.h"
#include "social/contacts/SocialUserInfoController.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"

#include <utility>

using ui::text;

namespace {

constexpr float SecondsToLoad = 0.3f; // the screen is seen before it fills
constexpr const char* ChatOpens = "chatOpens";

fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }

engine::Color3 colorOf(const qel::QELReader* reader, const char* node, engine::Color3 otherwise) {
    const engine::Node* sample = reader->find(node);
    return sample ? sample->color() : otherwise;
}

} // namespace

void SocialController::onEnter() {
    SocialBaseController::onEnter();
    // One chat at a time.
    engine::notifications().post(ChatOpens);
    engine::notifications().observe(
        ChatOpens, [this](const std::any&) { owner()->removeFromParent(); }, this);
    readUserData();
    recorderAvailable = bus()->invoke("platform", "audioRecorder check") == "yes";
    colors.click = colorOf(reader.get(), "colorClick", colors.click);
    colors.normal = colorOf(reader.get(), "colorNormal", colors.normal);

    chats.open();
    messages.open();
    members.open();
    input.open();
    joinRoomNode = reader->find("joinRoomNode");
    if (joinRoomNode) joinRoomNode->setVisible(false);
    reader->addClickEventListener("joinRoomBtn", [this] { joinRoom(); });
    notices_.open(reader.get());
    const User& self = UserManager::getInstance()->user;
    showAvatar(reader.get(), self.avatar, self.gender, self.level);

    answerBus();
    mail = Correspondence::ofThePlayer();
    mail->open(this);
    const auto comeBack = [this](float) {
        if (isAway_ && isInView()) enterChat();
    };
    owner()->schedule("in view", comeBack);
    WaitingController::showDataWaiting(reader->find("dialog"));
    owner()->scheduleOnce(
        "sessions", [this](float) { loadSessionList(false); }, SecondsToLoad);
}

// The chat that was asked for. Who comes back from a table finds the one that he has left.
void SocialController::readUserData() {
    currentSession = sessionOfKey(currentSession ? currentSession->key : owner()->userText());
}

// The list brings the rest. What is no key opens the newest chat.
std::shared_ptr<ChatSession> SocialController::sessionOfKey(const std::string& key) {
    std::optional<ChatSession> session = ChatSession::ofKey(key);
    if (session) session->name = text("session_short_time");
    return std::make_shared<ChatSession>(std::move(session).value_or(ChatSession()));
}

// What is half typed waits for the next time. That may be on this screen, when a table lay over it.
void SocialController::onExit() {
    engine::notifications().removeAll(this);
    input.keepDraft();
    mail->line.onWebSocketSession(currentSession->key, ChatFrameType::Leave);
    mail->close(this);
    mail.reset();
    shownChat.clear();
    messages.close();
    chats.close();
    if (voices.isPlaying()) voices.stop();
    SocialBaseController::onExit();
    GameServices::refreshScore(); // there may have been gifts
}

// --- What other screens and the phone tell

void SocialController::answerBus() {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    director->addFunction(
        "acceptRelation_callback", [this](const std::string&) { loadSessionList(false); }, this);
    director->addFunction(
        "audioPlayer_callback", [this](const std::string& answer) { voices.hear(answer); }, this);
    director->addFunction(
        "refreshList_callback", [this](const std::string& what) { onGroupChanged(what); }, this);
    const auto rename = [this](const std::string& name) {
        loadSessionList(false);
        reader->setLabelString("curSessionName", name);
    };
    director->addFunction("rename_callback", rename, this);
}

void SocialController::onGroupChanged(const std::string& what) {
    const std::vector<std::string> words = qel::StringUtil::splitString(what, " ");
    if (words.empty()) return;
    if (words[0] == "create" && words.size() > 1) {
        openSession(sessionOfKey(words[1]));
        loadSessionList(false);
    }
    if (words[0] == "add" || words[0] == "remove") loadGroupMembers(currentSession, false);
}

void SocialController::joinRoom() {
    if (currentSession->isRoom()) bus()->invoke("joinRoom", std::to_string(currentSession->id));
}

// --- The open chat

void SocialController::openSession(std::shared_ptr<ChatSession> session) {
    voices.leaveBubble();
    mail->line.onWebSocketSession(currentSession->key, ChatFrameType::Leave);
    currentSession = std::move(session);
    chats.showChosen();
    loadMessageList(false);
}

// A chat that was open stays so, with its messages.
void SocialController::renew(const std::shared_ptr<ChatSession>& session) {
    if (session) {
        session->ownerId = currentSession->ownerId;
        currentSession = session;
    }
    if (!messages.isOpened() || currentSession->key != shownChat)
        loadMessageList(false);
    else if (session)
        ui::setShortText(reader->find<engine::Label>("curSessionName"), session->name);
}

void SocialController::showParts() {
    const std::string last = std::exchange(shownChat, currentSession->key);
    if (last != shownChat) {
        input.enterChat(last);
        members.clear();
    }
    const bool isRoom = currentSession->isRoom();
    if (joinRoomNode) joinRoomNode->setVisible(isRoom);
    notices_.giveWay(isRoom);
    enterChat();
    const bool isService = currentSession->key == ChatSession::keyOfPlayer(ChatSession::CustomerService);
    chatBtnShowHide(isService ? "cs" : "other");
    editGroupTabShow();
}

// The hall takes for seen what is said in the chat that the player has entered. Under another screen he has left it.
void SocialController::enterChat() {
    isAway_ = !isInView();
    mail->line.onWebSocketSession(currentSession->key, isAway_ ? ChatFrameType::Leave : ChatFrameType::Enter);
    if (!isAway_) engine::notifications().post("chatIsSeen", currentSession->key);
}

// The dialogs of the chat itself leave it in view.
bool SocialController::isInView() const {
    const engine::Vec2 middle = engine::Vec2(owner()->contentSize()) * 0.5f;
    return !engine::input().isCovered(owner(), owner()->toWorldSpace(middle));
}

// --- What others say

// Not before the player is in a chat, nor whom he has blocked.
bool SocialController::hears(const std::string& chat) const {
    const auto session = chats.find(chat);
    return currentSession->id > 0 && !(session && session->blocked);
}

void SocialController::receiveMessage(std::shared_ptr<ChatMessage> message) {
    if (!hears(message->sessionKey)) return;
    if (!message->isKept()) return showNote(std::move(message));
    if (isAway_ == isInView()) enterChat();
    mail->line.onWebSocketMessageCallBack(*message);
    chats.refreshSoon(); // also for the row of somebody new
    if (message->sessionKey != currentSession->key) {
        if (message->variant == 0) chats.mark(message->sessionKey);
        return;
    }
    const bool isNew = addMessage(message);
    refreshMessageList();
    if (isNew) executeMessage(message->arrival, fn::Source::Server);
}

// The hall says something that it does not keep.
void SocialController::showNote(std::shared_ptr<ChatMessage> note) {
    if (note->sessionKey != currentSession->key) return MessageController::tip(owner(), note->content);
    addMessage(std::move(note));
    refreshMessageList();
}

void SocialController::onDeleted(const std::string& chat, int id) {
    chats.refreshTexts();
    if (chat != currentSession->key || !hears(chat)) return;
    messages.remove(id);
    refreshMessageList();
}

void SocialController::onLine() {
    if (!mail->line.isOpen()) {
        messages.conversation.openGap();
        if (!mail->isEmpty()) MessageController::tip(owner(), text("chat_waits"));
        return;
    }
    chats.refreshSoon();
    if (!messages.isOpened()) return;
    enterChat();
    messages.catchUp();
}

void SocialController::onHistory(const std::string& chat, const ChatReading::Part& part) {
    if (chat == currentSession->key) messages.onHistory(part);
}

// --- What the player says

void SocialController::sendMessage(std::shared_ptr<ChatMessage> message) {
    if (currentSession->id < 1) return;
    input.clear();
    sendTo(*currentSession, std::move(message));
}

// Who reads further up sees his own words come.
void SocialController::sendTo(const ChatSession& session, std::shared_ptr<ChatMessage> message) {
    if (session.id < 1) return;
    if (session.key == currentSession->key) messages.jumpToEnd();
    if (!mail->onWebSocketMessageSend(session, std::move(message))) MessageController::tip(owner(), text("chat_waits"));
}

void SocialController::onTaken(const std::string& chat, const std::shared_ptr<ChatMessage>& message) {
    chats.refreshSoon();
    if (chat == currentSession->key) messages.addOwn(message);
}

void SocialController::onRefused(const std::string& chat, const ChatMessage& message) {
    if (message.isTyped()) input.giveBack(chat, message.content);
}

// --- What a message leads to

// Other players' messages lead where the bus lets them; one's own only into the room that it invites to.
void SocialController::clickMessage(const ChatMessage& message) {
    if (message.action.empty()) {
        if (MainUtil::isValidUrl(message.content)) bus()->invoke("browser", message.content);
    } else if (message.variant != 1) {
        executeMessage(message.action, message.isOfTheHall() ? fn::Source::Server : fn::Source::Player);
    } else if (message.action.starts_with("joinRoom:")) {
        executeMessage(message.action, fn::Source::Own);
    }
}

void SocialController::executeMessage(const std::string& commandLine, fn::Source source) {
    if (commandLine.empty()) return;
    engine::log("action==%s", qel::maskCall(commandLine).c_str());
    bus()->invoke(commandLine, source);
}

void SocialController::deleteMessage(std::shared_ptr<ChatMessage> message) {
    if (mail->canWithdraw(*message)) return mail->withdraw(*message);
    const auto remove = [this, message](const service::Reply&) {
        MessageController::tipRes("main", "delete_message_ok");
        messages.remove(message->id);
        chats.refreshTexts();
        messages.jumpToEnd();
    };
    service::ask({.method = service::Method::Delete,
                  .path = "/rest/message2/chat/message/{id}",
                  .id = std::to_string(message->id),
                  .keys = service::Chat,
                  .onSuccess = remove,
                  .owner = this});
}

// --- Dialogs

void SocialController::showAddMenuDialog() { openAddMenu(this, reader->find<engine::Widget>("addFriBtn")); }

void SocialController::showSocialInfoDialog(std::shared_ptr<ChatSession> session) {
    if (session->id < 1) return;
    SocialUserInfoController::showSocialInfo(owner(), std::move(session), [this](const ChatSession& changed) {
        chats.setBlocked(changed);
        if (!owner()->isRunning()) return; // the card has closed together with the chat
        refreshSessionList();
        if (changed.key != currentSession->key) return;
        messages.conversation.openGap(); // while somebody is blocked nothing of his is shown
        if (!changed.blocked) messages.catchUp();
    });
}

void SocialController::showPreviewImageDialog(const engine::Node* picture) {
    const auto* message = picture ? picture->userData<std::shared_ptr<ChatMessage>>() : nullptr;
    if (message) showPicturePreview(owner(), (*message)->attachment);
}

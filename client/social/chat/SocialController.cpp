// Opening and leaving the chat, and what other screens and the phone tell it.
#include "social/chat/SocialController.h"

#include "engine/scene/Action.h"
#include "engine/scene/Notifications.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"

using qel::StringUtil;
using ui::text;

namespace {

constexpr float SecondsToLoad = 0.3f; // the screen is seen before it fills
constexpr const char* ChatOpens = "chatOpens";
constexpr const char* NewsOfChat = "push_msg_session"; // the lobby shows that there are some

UserManager* user() { return UserManager::getInstance(); }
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
    newsBefore = user()->getStringForKey(NewsOfChat);
    user()->setStringForKey(NewsOfChat, "");
    user()->setIntegerForKey("push_msg_count", 0);
    readUserData();
    recorderAvailable = bus()->invoke("platform", "audioRecorder check") == "yes";
    colors.click = colorOf(reader.get(), "colorClick", colors.click);
    colors.normal = colorOf(reader.get(), "colorNormal", colors.normal);

    setUpLists();
    editBoxTip = reader->find("editBoxTip");
    inputPanel = reader->find("dialog");
    editBox = reader->find<engine::EditBox>("editBox");
    if (editBox) {
        editBox->setInputMode(engine::EditBox::InputMode::SingleLine);
        editBox->setOnEvent([this](auto*, engine::TextInputWidget::Event event) { onEditEvent(event); });
    }
    chatBtnShowHide("init");
    joinRoomNode = reader->find("joinRoomNode");
    if (joinRoomNode) joinRoomNode->setVisible(false);
    reader->addClickEventListener("joinRoomBtn", [this] { joinRoom(); });
    notices.open(reader.get());
    const User* self = user()->getUser();
    showAvatar(reader.get(), self->avatar, self->gender, self->level);

    answerBus();
    mail = Correspondence::ofThePlayer();
    mail->open(this);
    WaitingController::showDataWaiting(inputPanel.get());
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

void SocialController::setUpLists() {
    sessionRows.saysNothingHere = memberRows.saysNothingHere = false;
    sessionRows.open(this, "friendList", "layout/socialfriend_item.qel");
    pullToRefreshMessageList(sessionRows.view());
    messageListView = reader->find<engine::ListView>("chatList");
    if (messageListView) {
        messageListView->setDirection(engine::ScrollView::Direction::Vertical);
        pullToRefreshMessageList(messageListView.get());
        messageListView->schedule("bubbles", [this](float) { showNearBubbles(); });
        messageListView->setOnScroll([this](auto*, engine::ScrollView::Event event) {
            if (event == engine::ScrollView::Event::Ended) onRest();
        });
    }
    groupNode = reader->find("groupNode");
    if (!groupNode) return;
    groupNode->setVisible(false);
    memberRows.open(this, "memberList", "layout/socialgroupedit_item2.qel");
    reader->addClickEventListener("groupAddBtn", [this] { editGroup("add"); });
    reader->addClickEventListener("groupRemoveBtn", [this] { editGroup("delete"); });
}

// What is half typed waits for the next time. That may be on this screen, when a table lay over it.
void SocialController::onExit() {
    engine::notifications().removeAll(this);
    if (editBox && !shownChat.empty()) {
        mail->keepDraft(shownChat, editBox->text());
        editBox->setText("");
    }
    mail->line.onWebSocketSession(currentSession->key, ChatFrameType::Leave);
    mail->close(this);
    mail.reset();
    shownChat.clear();
    isOpened = isChoosing = false; // a finger that was on a list is heard of no more
    if (voices.isPlaying()) voices.stop();
    SocialBaseController::onExit();
    user()->setStringForKey(NewsOfChat, unheardChat());
    GameServices::refreshScore(); // there may have been gifts
}

// --- What others tell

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
    const std::vector<std::string> words = StringUtil::splitString(what, " ");
    if (words.empty()) return;
    if (words[0] == "create" && words.size() > 1) {
        openSession(sessionOfKey(words[1]));
        loadSessionList(false);
    }
    if (words[0] == "add" || words[0] == "remove") loadGroupMembers(currentSession, false);
}

void SocialController::editGroup(const char* operation) {
    currentSession->operation = operation;
    qel::QELDirector::getInstance()->addNode("layout/socialgroupedit.qel", currentSession);
}

void SocialController::joinRoom() {
    if (currentSession->type == "r") bus()->invoke("joinRoom", std::to_string(currentSession->id));
}

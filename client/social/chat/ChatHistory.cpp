// What was said in the open chat: its newest page when it opens, and an older one each time the list is pulled down.
#include "social/chat/SocialController.h"

#include "engine/scene/Action.h"
#include "framework/JsonUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"

#include <algorithm>

namespace {

constexpr float PullThatCounts = 50;
constexpr float NearTheEnd = -100;   // who reads there follows the newest message
constexpr float RestsAtTheEnd = -10; // a pull that begins there does not mean older messages

// How far the content is pulled down past its top.
float pullOf(const engine::ListView* list) {
    return list->contentSize().height - list->innerSize().height - list->innerPosition().y;
}

} // namespace

void SocialController::loadMessageList(bool useCache, bool scrollToEnd, int offset, int count) {
    if (currentSession->id < 1) return;
    const bool isOlder = offset != 0;
    if (!isOlder) {
        isOpened = hasOldest = false;
        conversation.clear();
        conversation.openGap();
        waiting.clear();
        if (messageListView) messageListView->removeAllItems();
    }
    isOlderAwaited = isOlder;
    constexpr float Patience = 0.3f; // most pages are there sooner
    if (messageListView) WaitingController::dialog(messageListView.get(), "waiting_data", Patience, true, "");
    engine::log("curSession==%s", currentSession->key.c_str());
    ui::setShortText(reader->find<engine::Label>("curSessionName"), currentSession->name);

    const auto show = [this, isOlder, scrollToEnd, connection = mail->line.connection()](int status,
                                                                                         rapidjson::Document& page) {
        const bool isAskedAgain = status != 200 && !isOlder && status != ChatReading::NotInThatChat;
        if (messageListView && !isAskedAgain) WaitingController::hideDataWaiting(messageListView.get());
        isOlderAwaited = false;
        if (status != 200) {
            reader->setNodeVisiable("pullToRefreshNode", false);
            const auto askAgain = [this](float) {
                if (!isOpened) loadMessageList(false);
            };
            if (isAskedAgain) return owner()->scheduleOnce("page", askAgain, SecondsToAskAgain);
            if (!isOlder) showGone();
            return;
        }
        showPage(page, isOlder, scrollToEnd);
        // What is newer came over the line, if it was there all the time.
        if (!isOlder && connection != 0 && connection == mail->line.connection())
            conversation.closeGap();
        else if (!isOlder)
            catchUp();
    };
    ChatReading::askForPage(currentSession->key, std::size_t(offset), count, lastPage.only(show), this, useCache);
    if (!isOlder) showParts();
}

// The player is not in that chat, and does not wait for it.
void SocialController::showGone() {
    isOpened = hasOldest = true;
    conversation.closeGap();
    auto note = std::make_shared<ChatMessage>();
    note->sessionKey = currentSession->key;
    note->senderId = ChatSession::CustomerService;
    note->content = ui::text("chat_gone");
    showNote(std::move(note));
}

// What else belongs to the chat that opens.
void SocialController::showParts() {
    const std::string last = std::exchange(shownChat, currentSession->key);
    if (last != shownChat) {
        changeInput(last);
        forgetMembers();
    }
    const bool isRoom = currentSession->type == "r";
    if (joinRoomNode) joinRoomNode->setVisible(isRoom);
    notices.giveWay(isRoom);
    enterChat();
    const bool isService = currentSession->key == ChatSession::keyOfPlayer(ChatSession::CustomerService);
    chatBtnShowHide(isService ? "cs" : "other");
    editGroupTabShow();
}

void SocialController::showPage(const rapidjson::Document& page, bool isOlder, bool scrollToEnd) {
    const Conversation::Messages messages = ChatReading::readPage(page);
    hasOldest = messages.empty();
    isPulled = false;
    engine::Node* sign = reader->find("pullToRefreshNode");
    if (isOlder && sign && sign->isVisible()) {
        sign->stopAllActions();
        sign->runAction(engine::sequence({engine::wait(1), engine::hide()}));
        reader->setLabelRes("pullToRefreshLabel", "main",
                            messages.empty() ? "pulltorefresh_nodata" : "pulltorefresh_done");
    }
    const float before = messageListView ? messageListView->innerPosition().y : 0;
    for (auto message = messages.rbegin(); message != messages.rend(); ++message)
        addMessage(*message, Conversation::Side::Top);
    if (!isOlder) {
        isOpened = true;
        if (!messages.empty()) forgetBefore(messages.front()->id);        // own words that the hall had taken long ago
        conversation.openGap(messages.empty() ? 0 : messages.back()->id); // what came over the line may be newer
    }
    if (!messageListView) return;
    messageListView->layOut();
    if (scrollToEnd)
        messageListView->jumpToBottom();
    else if (messages.empty())
        messageListView->jumpToTop();
    else // what was read stays before the eyes, the older ones are above it
        messageListView->setInnerPosition({0, before});
}

void SocialController::refreshMessageList(Show direction) {
    if (!messageListView) return;
    if (!wantsLayout && !followsNewest) followsNewest = isAtEnd();
    wantsLayout = true;
    if (direction == Show::Top) messageListView->jumpToTop();
}

bool SocialController::isAtEnd() const { return !messageListView || messageListView->innerPosition().y > NearTheEnd; }

// Once a frame, however much was said. The bubble under a finger stays there until it is let go.
void SocialController::layOutMessages() {
    if (std::exchange(wantsLayout, false)) messageListView->layOut(); // what stands at the top of the view stays there
    if (followsNewest && !pressedNode) {
        followsNewest = false;
        messageListView->jumpToBottom();
    }
}

// --- Pulling for more

void SocialController::pullToRefreshMessageList(engine::ListView* list) {
    if (!list) return;
    const bool isMessages = list->name() == "chatList";
    const PullSign sign{reader->find(isMessages ? "pullToRefreshNode" : "pullToRefreshNodeSession"),
                        isMessages ? "pullToRefreshLabel" : "pullToRefreshLabelSession"};
    if (!sign.node) return;
    sign.node->setVisible(false);
    list->setOnTouch([this, list, sign](engine::Widget*, engine::TouchPhase phase) { onPull(list, sign, phase); });
}

void SocialController::onPull(engine::ListView* list, const PullSign& sign, engine::TouchPhase phase) {
    if (!sign.node) return;
    const bool isFarEnough = pullOf(list) > PullThatCounts;
    if (list == sessionRows.view())
        isChoosing = phase == engine::TouchPhase::Began || phase == engine::TouchPhase::Moved;
    switch (phase) {
    case engine::TouchPhase::Began:
        sign.node->stopAllActions();
        sign.node->setVisible(false);
        pullBeganY = list->innerPosition().y;
        isPulled = false;
        engine::log("listBeganY==%f", double(pullBeganY));
        break;
    case engine::TouchPhase::Moved:
        isPulled |= pullOf(list) > 0;
        if (!isFarEnough) break;
        sign.node->setVisible(true);
        reader->setLabelRes(sign.label, "main", "pulltorefresh_tip");
        break;
    default:
        engine::log("listEndY==%f", double(list->innerPosition().y));
        const bool isMeant = isFarEnough && pullBeganY <= RestsAtTheEnd;
        sign.node->setVisible(isMeant);
        if (!isMeant) break;
        reader->setLabelRes(sign.label, "main", "pulltorefresh_loading");
        if (list == messageListView.get())
            loadOlder();
        else
            loadSessionList(false);
    }
}

void SocialController::loadOlder() { loadMessageList(false, false, int(conversation.size())); }

// Who scrolls up to the top, with the mouse's wheel or a quick finger, goes on reading. One who pulls says so himself.
void SocialController::onRest() {
    const bool isAtTop = pullOf(messageListView.get()) > -1;
    const bool wasPulled = std::exchange(isPulled, false);
    if (isAtTop && !wasPulled && isOpened && !isOlderAwaited && !hasOldest && conversation.size() > 0) loadOlder();
}

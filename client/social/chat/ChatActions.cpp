// What a touch on a message does: a tap plays, opens or joins, a longer press offers what can be done with it.
#include "social/chat/SocialController.h"

#include "engine/ui/Widget.h"
#include "framework/LogMask.h"
#include "framework/StringUtil.h"
#include "session/services/ServiceCall.h"
#include "social/SocialDialog.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"

namespace {

constexpr const char* PressTimer = "pressTime";
constexpr const char* RestTimer = "enable";
constexpr float SecondsToMenu = 1;
constexpr float SecondsOfRest = 5; // after a tap: an invitation is followed once
constexpr float ScrolledWay = 5;
constexpr engine::Color3 Pressed{166, 166, 166};

fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }

} // namespace

// Sends to the chat on view; `currentSession` must be set. With an id below 1 it returns before
// the edit box is emptied, so what was typed stays.
void SocialController::sendMessage(std::shared_ptr<ChatMessage> message) {
    if (currentSession->id < 1) return;
    if (editBox) editBox->setText("");
    sendTo(*currentSession, std::move(message));
}

// Who reads further up sees his own words come.
void SocialController::sendTo(const ChatSession& session, std::shared_ptr<ChatMessage> message) {
    // Checked here too, because the session given need not be the current one.
    if (session.id < 1) return;
    // Jumps only if the message goes to the chat on view; one sent to another chat leaves the
    // reader's place alone.
    if (messageListView && session.key == currentSession->key) messageListView->jumpToBottom();
    // False means that the mail did not take the message, and the player is told so.
    if (!mail->onWebSocketMessageSend(session, std::move(message)))
        MessageController::tip(owner(), ui::text("chat_waits"));
}

// --- The finger on a bubble

void SocialController::listenToBubble(const MessageBubble& bubble) {
    // Used without a check, so the layout of each bubble needs a widget of this name.
    auto* button = bubble.parts()->find<engine::Widget>("btn");
    button->setTouchEnabled(true);
    button->setSwallowsTouches(false);
    // The bubble is copied into the handler, as the reference ends with this call; the controller
    // itself is held only by pointer.
    button->setOnTouch([this, bubble](engine::Widget*, engine::TouchPhase phase) { onBubbleTouch(bubble, phase); });
}

// Only scrolling ends a press: what others say meanwhile waits below, see layOutMessages().
void SocialController::onBubbleTouch(const MessageBubble& bubble, engine::TouchPhase phase) {
    // Moves need no handling, since scrolling is read from the button's position when the timer
    // ticks or the finger lifts.
    if (phase == engine::TouchPhase::Moved || !messageListView) return;
    engine::Node* button = bubble.parts()->find("btn");
    engine::Node* background = bubble.parts()->find("contentbg");
    // Compares the button's height on the screen with that at the start of the press, up or down.
    // It holds `button` by value, so the timer can use its copy after this function has returned.
    const auto isScrolled = [this, button] { return std::abs(button->toWorldSpace({}).y - pressY) > ScrolledWay; };
    if (phase == engine::TouchPhase::Began) {
        pressedNode = button;
        pressY = button->toWorldSpace({}).y;
        background->setColor(Pressed);
        pressTime = 0;
        const auto tick = [this, bubble, button, isScrolled](float seconds) {
            pressTime += seconds;
            // Waits while the press is both short and still. A button shifted by 8 after 0.3
            // seconds ends the wait, and so does one that rests for more than a second.
            if (pressTime <= SecondsToMenu && !isScrolled()) return;
            // Two things can end the wait, so scrolling is asked once more: if there was none, it
            // was the time, and the menu opens.
            const bool isLong = !isScrolled();
            pressTime = 0;
            button->unschedule(PressTimer);
            if (isLong) showMenuDialog(bubble.parts(), bubble.message());
        };
        return button->schedule(PressTimer, tick, 0.1f);
    }
    // Reached by each phase except Began and Moved. State, colour and timer are put back before
    // the checks below, so a cancelled press leaves nothing behind.
    pressedNode = nullptr;
    background->setColor(colors.rest);
    button->unschedule(PressTimer);
    // After a long press the menu is open when the finger lifts, and this release must not count
    // as a tap as well.
    const engine::Node* menu = owner()->childByTag(SocialDialog::MenuTag);
    // A press that ends in scrolling is cancelled.
    if (phase == engine::TouchPhase::Cancelled || (menu && menu->isVisible()) || isScrolled()) return;
    engine::log("pressTime==%f", double(pressTime));
    tapBubble(bubble);
}

// The order decides: sending again comes first, then the voice, then pictures, actions and links.
// Only the last group gives the button its rest.
void SocialController::tapBubble(const MessageBubble& bubble) {
    const ChatMessage& message = *bubble.message();
    if (message.state == ChatMessage::Failed) return mail->tryAgain(message);
    const bool isVoice = message.kind() == ChatMessage::Kind::Voice && recorderAvailable;
    const bool isPicture = message.kind() == ChatMessage::Kind::Picture;
    if (isVoice) return voices.play(bubble);
    // A picture passes even without an action or link, because it has a preview to show.
    if (!isPicture && message.action.empty() && !MainUtil::isValidUrl(message.content)) return;
    // A picture that also carries an action does both: the preview opens and clickMessage()
    // follows the action.
    if (isPicture && bubble.root()) showPreviewImageDialog(bubble.root()->childByName("imgSprite"));
    clickMessage(message);

    auto* button = bubble.parts()->find<engine::Widget>("btn");
    engine::Node* content = bubble.parts()->find("content");
    content->setColor(colors.normal);
    // Disabled only after the message was followed, and enabled again by wake() after
    // SecondsOfRest, so quick taps do not repeat a join.
    button->setEnabled(false);
    const auto wake = [this, button, content](float) {
        button->setEnabled(true);
        content->setColor(colors.click);
    };
    button->scheduleOnce(RestTimer, wake, SecondsOfRest);
}

// --- What a message leads to

// Other players' messages lead where the bus lets them; one's own only into the room that it invites to.
void SocialController::clickMessage(const ChatMessage& message) {
    // Without an action the content itself may be the link; other text leads nowhere.
    if (message.action.empty()) {
        if (MainUtil::isValidUrl(message.content)) bus()->invoke("browser", message.content);
    } else if (message.variant != 1) {
        // The source travels with the command, so that the bus can tell a message of the hall from
        // one that a player wrote.
        executeMessage(message.action, message.isOfTheHall() ? fn::Source::Server : fn::Source::Player);
    } else if (message.action.starts_with("joinRoom:")) {
        // For variant 1 the prefix decides: "joinRoom:12" is run, while an action with another
        // prefix is passed over in silence.
        executeMessage(message.action, fn::Source::Own);
    }
}

void SocialController::executeMessage(const std::string& commandLine, fn::Source source) {
    if (commandLine.empty()) return;
    // The log gets the call in masked form; the bus gets it whole.
    engine::log("action==%s", qel::maskCall(commandLine).c_str());
    bus()->invoke(commandLine, source);
}

// Takes one of two ways: what the mail can still withdraw is left to it, and anything else is
// deleted by a request to the server.
void SocialController::deleteMessage(std::shared_ptr<ChatMessage> message) {
    if (mail->canWithdraw(*message)) return mail->withdraw(*message);
    // Runs once the server has agreed, so a message that could not be deleted stays on the screen.
    // The shared pointer is captured to keep the message, and with it the id for takeOut(), until
    // the reply comes.
    const auto remove = [this, message](const service::Reply&) {
        MessageController::tipRes("main", "delete_message_ok");
        takeOut(message->id);
        refreshTexts();
        // Asked again at the time of the reply, when the list may be absent.
        if (messageListView) messageListView->jumpToBottom();
    };
    service::ask({.method = service::Method::Delete,
                  .path = "/rest/message2/chat/message/{id}",
                  .id = std::to_string(message->id),
                  .keys = service::Chat,
                  .onSuccess = remove,
                  .owner = this});
}

/*
 * Tells a tap from a long press on a message's button. Began starts press(), which remembers the
 * button and its height on the screen and runs a timer that opens the menu. A later phase other
 * than Moved ends the press and leads to tap() unless it was cancelled, scrolled or covered by the
 * menu. isHeld() reports the time in between.
 */
#include "social/chat/BubbleTouch.h"

#include "engine/ui/Widget.h"
#include "social/SocialDialog.h"
#include "social/chat/SocialController.h"
#include "ui/MainUtil.h"

#include <cmath>

namespace {

constexpr const char* PressTimer = "pressTime";
constexpr const char* RestTimer = "enable";
constexpr float SecondsToMenu = 1;
constexpr float SecondsOfRest = 5; // after a tap: an invitation is followed once
constexpr float ScrolledWay = 5;
constexpr engine::Color3 Pressed{166, 166, 166};

} // namespace

void BubbleTouch::listenTo(const MessageBubble& bubble) {
    auto* button = bubble.parts()->find<engine::Widget>("btn");
    button->setTouchEnabled(true);
    // The list below must get the touch as well, or one could not scroll from a bubble.
    button->setSwallowsTouches(false);
    // The handler keeps its own copy of the bubble but a plain `this`, so this object must live as
    // long as the button can be touched.
    button->setOnTouch([this, bubble](engine::Widget*, engine::TouchPhase phase) { onTouch(bubble, phase); });
}

// Only scrolling ends a press: what others say meanwhile waits below.
bool BubbleTouch::isScrolled(const engine::Node* button) const {
    // Measures how far the button has moved on the screen, not the finger: from 300 to 304 is
    // still a press, to 306 is scrolling.
    return std::abs(button->toWorldSpace({}).y - pressY_) > ScrolledWay;
}

void BubbleTouch::onTouch(const MessageBubble& bubble, engine::TouchPhase phase) {
    engine::Node* button = bubble.parts()->find("btn");
    if (phase == engine::TouchPhase::Moved) return;
    if (phase == engine::TouchPhase::Began) return press(bubble, button);
    pressedNode_ = nullptr;
    // Stopped on release, or the menu would open after the finger has gone.
    button->unschedule(PressTimer);
    const engine::Node* menu = chat_.owner()->childByTag(SocialDialog::MenuTag);
    const bool hasMenu = menu && menu->isVisible(); // which marks the message while it is open
    if (!hasMenu) bubble.parts()->find("contentbg")->setColor(chat_.colors.rest);
    // A press that ends in scrolling is cancelled.
    if (phase == engine::TouchPhase::Cancelled || hasMenu || isScrolled(button)) return;
    engine::log("pressTime==%f", double(pressTime));
    tap(bubble);
}

void BubbleTouch::press(const MessageBubble& bubble, engine::Node* button) {
    pressedNode_ = button;
    pressY_ = button->toWorldSpace({}).y;
    pressTime = 0;
    bubble.parts()->find("contentbg")->setColor(Pressed);
    // Adds up the time between ticks and goes on while the button rests and no more than a second
    // has passed. Scrolling ends the timer without a menu.
    const auto tick = [this, bubble, button](float seconds) {
        pressTime += seconds;
        const bool isLong = !isScrolled(button);
        if (isLong && pressTime <= SecondsToMenu) return;
        pressTime = 0;
        button->unschedule(PressTimer);
        if (isLong) chat_.showMenuDialog(bubble.parts(), bubble.message());
    };
    button->schedule(PressTimer, tick, 0.1f);
}

void BubbleTouch::tap(const MessageBubble& bubble) {
    const ChatMessage& message = *bubble.message();
    // Comes before the kinds: a failed message of any kind is sent again and does nothing else.
    if (message.state == ChatMessage::Failed) return chat_.mail->tryAgain(message);
    const bool isVoice = message.kind() == ChatMessage::Kind::Voice && chat_.recorderAvailable;
    const bool isPicture = message.kind() == ChatMessage::Kind::Picture;
    // Returns before the rest below, so a voice can be tapped again at once. Without a recorder it
    // is treated by its action or link.
    if (isVoice) return chat_.voices.play(bubble);
    // Plain text ends here and its button stays enabled.
    if (!isPicture && message.action.empty() && !MainUtil::isValidUrl(message.content)) return;
    if (isPicture && bubble.root()) chat_.showPreviewImageDialog(bubble.root()->childByName("imgSprite"));
    chat_.clickMessage(message);

    auto* button = bubble.parts()->find<engine::Widget>("btn");
    engine::Node* content = bubble.parts()->find("content");
    content->setColor(chat_.colors.normal);
    // A disabled button takes no second tap until wake() runs; the colour of the content changes
    // with it.
    button->setEnabled(false);
    const auto wake = [this, button, content](float) {
        button->setEnabled(true);
        content->setColor(chat_.colors.click);
    };
    button->scheduleOnce(RestTimer, wake, SecondsOfRest);
}

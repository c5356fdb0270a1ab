// What a finger on a message does: a tap plays, opens or joins, a longer press offers what can be done with it.
// Scrolling is neither.
#pragma once

#include "social/chat/MessageBubble.h"

class SocialController;

class BubbleTouch {
public:
    explicit BubbleTouch(SocialController& chat)
        : chat_(chat) {}

    void listenTo(const MessageBubble& bubble);
    bool isHeld() const { return pressedNode_.get() != nullptr; }

private:
    void onTouch(const MessageBubble& bubble, engine::TouchPhase phase);
    void press(const MessageBubble& bubble, engine::Node* button);
    bool isScrolled(const engine::Node* button) const;
    void tap(const MessageBubble& bubble);

    SocialController& chat_;
    float pressTime = 0;
    float pressY_ = 0;                       // where the bubble under the finger stood on the screen
    engine::Weak<engine::Node> pressedNode_; // its button
};

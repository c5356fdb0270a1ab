// Plays the voices of a chat, one at a time. The phone does it, and tells on the bus when a voice begins and ends; its
// bubble shows meanwhile how long it still speaks. The bubble may scroll away.
#pragma once

#include "social/chat/MessageBubble.h"

#include <memory>
#include <string>

class ChatVoices {
public:
    // In place of the voice that plays. The same bubble again only ends it.
    void play(const MessageBubble& bubble);
    void stop();
    bool isPlaying() const { return message_ != nullptr; }
    bool isPlaying(const ChatMessage* message) const { return message && message_.get() == message; }
    // What the phone tells: "playing <address>", "finish <address>".
    void hear(const std::string& answer);
    // Its bubble goes with the others; the voice goes on.
    void leaveBubble() { bubble_ = nullptr; }

private:
    void end();

    std::shared_ptr<ChatMessage> message_;
    engine::Weak<qel::QELReader> bubble_;
    int seconds_ = 0;
};

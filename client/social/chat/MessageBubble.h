// A message as the chat shows it: its layout, and how each kind of content is drawn in it.
#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "framework/layout/QELReader.h"
#include "social/chat/ChatMessage.h"

#include <memory>
#include <optional>

struct BubbleColors {
    engine::Color3 click{191, 56, 4}; // of what a tap leads somewhere with
    engine::Color3 normal{110, 39, 0};
    engine::Color3 special{220, 0, 0};   // of what specially marked people write
    engine::Color3 rest{255, 255, 255};  // of the bubble itself
    engine::Color3 playing{81, 137, 85}; // while one hears its voice
};

class MessageBubble {
public:
    // Reads the layout of the message's side. Without a file for it there is no layout.
    explicit MessageBubble(std::shared_ptr<ChatMessage> message);

    // The size of the content; none when there is nothing to show.
    std::optional<engine::Size> draw(bool canPlayVoices);

    const std::shared_ptr<ChatMessage>& message() const { return message_; }
    // They live with the layout.
    qel::QELReader* parts() const { return parts_; }
    engine::Node* layout() const { return layout_; }
    engine::Node* root() const { return parts_->find("root"); }

    // The length of a voice message in seconds, 1 when it does not say.
    static int secondsOf(const ChatMessage& message);

private:
    std::optional<engine::Size> drawText(const std::string& text);
    std::optional<engine::Size> drawMarkup();
    std::optional<engine::Size> drawEmote();
    std::optional<engine::Size> drawPicture();
    std::optional<engine::Size> drawVoice();
    engine::Sprite* addSprite(const char* name, engine::Vec2 position, engine::Vec2 anchor);

    std::shared_ptr<ChatMessage> message_;
    qel::QELReader* parts_;
    engine::Node* layout_;
};

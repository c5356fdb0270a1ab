// What has been said in one chat, as far as it is known here, the oldest first.
//
// The service numbers all messages in their order, so each finds its place by its number, wherever it comes from: over
// the line, from the history, or as one's own that was confirmed. None is there twice. A message without a number stays
// where it came.
#pragma once

#include "social/chat/ChatMessage.h"

#include <cstddef>
#include <memory>
#include <optional>
#include <vector>

class Conversation {
public:
    using Messages = std::vector<std::shared_ptr<ChatMessage>>;

    const Messages& messages() const { return messages_; }
    std::size_t size() const { return messages_.size(); }
    int newest() const { return messages_.empty() ? 0 : messages_.back()->id; }

    enum class Side { Top, Bottom };
    // The place that the message has taken; none when it is there already.
    std::optional<std::size_t> add(std::shared_ptr<ChatMessage> message, Side side);
    // The message of that number, which is gone then, or null.
    std::shared_ptr<ChatMessage> remove(int id);
    void clear() { messages_.clear(); }

private:
    Messages messages_;
};

// What has been said in one chat, as far as it is known here, the oldest first.
//
// The service numbers all messages in their order, so each finds its place by its number, wherever it comes from: over
// the line, from the history, or as one's own that was confirmed. None is there twice. A note of the hall has no
// number: it stays behind the message after which it came, and is not part of what the service keeps. What was taken
// back does not come again, however late an older page brings it.
#pragma once

#include "social/chat/ChatMessage.h"

#include <cstddef>
#include <memory>
#include <optional>
#include <set>
#include <vector>

class Conversation {
public:
    using Messages = std::vector<std::shared_ptr<ChatMessage>>;

    const Messages& messages() const { return messages_; }
    // How many of them the service keeps, and the number of the newest.
    std::size_t size() const { return size_; }
    int newest() const;
    int oldest() const;

    // Up to there nothing is missing. Behind a gap there may be newer ones all the same.
    int readUpTo() const { return gapBehind_.value_or(newest()); }
    bool hasGap() const { return gapBehind_.has_value(); }
    void openGap() { gapBehind_ = readUpTo(); }
    void openGap(int behind) { gapBehind_ = behind; }
    void closeGap() { gapBehind_.reset(); }

    enum class Side { Top, Bottom };
    // The place that the message has taken; none when it is there already.
    std::optional<std::size_t> add(std::shared_ptr<ChatMessage> message, Side side);
    // The message of that number, which is gone for good then, or null.
    std::shared_ptr<ChatMessage> remove(int id);
    // All that stood before that number, and is gone then.
    Messages removeBefore(int id);
    void clear();

private:
    Messages messages_;
    std::size_t size_ = 0;
    std::optional<int> gapBehind_;
    std::set<int> removed_;
};

#include "social/chat/Conversation.h"

#include <algorithm>

namespace {

int idOf(const std::shared_ptr<ChatMessage>& message) { return message->id; }

} // namespace

std::optional<std::size_t> Conversation::add(std::shared_ptr<ChatMessage> message, Side side) {
    auto place = side == Side::Top ? messages_.begin() : messages_.end();
    if (message->id > 0) {
        place = std::ranges::lower_bound(messages_, message->id, {}, idOf);
        if (place != messages_.end() && (*place)->id == message->id) return {};
    }
    const std::size_t index = std::size_t(place - messages_.begin());
    messages_.insert(place, std::move(message));
    return index;
}

std::shared_ptr<ChatMessage> Conversation::remove(int id) {
    const auto found = std::ranges::find(messages_, id, idOf);
    if (id < 1 || found == messages_.end()) return nullptr;
    std::shared_ptr<ChatMessage> message = std::move(*found);
    messages_.erase(found);
    return message;
}

/*
 * Holds the messages of a chat in one vector sorted by placeOf(), which the binary searches in
 * add() and removeBefore() rely on. Notes share the number of the message before them, so equal
 * places occur. size_ counts kept messages only and has to follow each insertion and removal.
 */
#include "social/chat/Conversation.h"

#include <algorithm>

namespace {

int placeOf(const std::shared_ptr<ChatMessage>& message) { return message->isKept() ? message->id : message->after; }

} // namespace

int Conversation::newest() const { return messages_.empty() ? 0 : placeOf(messages_.back()); }
int Conversation::oldest() const { return messages_.empty() ? 0 : placeOf(messages_.front()); }

std::optional<std::size_t> Conversation::add(std::shared_ptr<ChatMessage> message, Side side) {
    const bool isNote = !message->isKept();
    if (removed_.contains(message->id)) return {};
    if (isNote) message->after = side == Side::Top ? 0 : newest();
    // With 5, 7, a note behind 7, and 9, another note for 7 goes behind the first one, to index 3.
    // A kept message looks in front of equal places, so a second 7 meets the first and is turned
    // away.
    const auto place = isNote ? std::ranges::upper_bound(messages_, message->after, {}, placeOf)
                              : std::ranges::lower_bound(messages_, message->id, {}, placeOf);
    if (!isNote && place != messages_.end() && (*place)->id == message->id) return {};
    const std::size_t index = std::size_t(place - messages_.begin());
    messages_.insert(place, std::move(message));
    if (!isNote) ++size_;
    return index;
}

std::shared_ptr<ChatMessage> Conversation::remove(int id) {
    const auto found = std::ranges::find(messages_, id, &ChatMessage::id);
    // Noted even when the message is not here, because add() asks this set when a page brings it
    // later.
    if (id > 0) removed_.insert(id);
    if (id < 1 || found == messages_.end()) return nullptr;
    std::shared_ptr<ChatMessage> message = std::move(*found);
    messages_.erase(found);
    --size_;
    return message;
}

Conversation::Messages Conversation::removeBefore(int id) {
    const auto end = std::ranges::lower_bound(messages_, id, {}, placeOf);
    const Messages removed(messages_.begin(), end);
    // Notes go along with the messages they follow, but were never counted.
    size_ -= std::size_t(std::ranges::count_if(removed, [](const auto& message) { return message->isKept(); }));
    messages_.erase(messages_.begin(), end);
    return removed;
}

void Conversation::clear() { *this = {}; }

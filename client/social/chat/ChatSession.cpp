#include "social/chat/ChatSession.h"

#include <algorithm>
#include <charconv>

std::optional<ChatSession> ChatSession::ofKey(const std::string& key) {
    static constexpr const char* Types[] = {"u", "g", "r", "mm", "cm"};
    ChatSession session;
    const std::size_t colon = std::min(key.find(':'), key.size());
    session.type = key.substr(0, colon);
    if (colon < key.size()) std::from_chars(key.data() + colon + 1, key.data() + key.size(), session.id);
    session.key = session.type + ':' + std::to_string(session.id);
    const bool isOne = session.id > 0 && session.key == key && std::ranges::count(Types, session.type) > 0;
    return isOne ? std::optional(std::move(session)) : std::nullopt;
}

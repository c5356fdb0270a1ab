/*
 * Sorts chats by type and id, and turns keys of the form type:id into sessions. Groups up to
 * LastSystemGroup belong to the hall and count as having no members.
 */
#include "social/chat/ChatSession.h"

#include "wire/message2.h"

#include <algorithm>
#include <charconv>

using namespace message2;

bool ChatSession::isOfTheHall() const { return type == chat::OfGroup && id <= LastSystemGroup; }
bool ChatSession::isPlayersGroup() const { return type == chat::OfGroup && id > LastSystemGroup; }
bool ChatSession::isRoom() const { return type == chat::OfRoom; }
bool ChatSession::hasMembers() const { return isPlayersGroup() || isRoom() || type == chat::OfMatch; }

std::string ChatSession::keyOfPlayer(int id) { return std::string(chat::OfPlayer) + ':' + std::to_string(id); }

std::optional<ChatSession> ChatSession::ofKey(const std::string& key) {
    static constexpr const char* Types[] = {chat::OfPlayer, chat::OfGroup, chat::OfRoom, chat::OfMatch, "cm"};
    ChatSession session;
    // Without a colon the whole key becomes the type; the key built below has a colon, so the
    // comparison fails.
    const std::size_t colon = std::min(key.find(':'), key.size());
    session.type = key.substr(0, colon);
    if (colon < key.size()) std::from_chars(key.data() + colon + 1, key.data() + key.size(), session.id);
    session.key = session.type + ':' + std::to_string(session.id);
    // Comparing with the rebuilt key admits one spelling: "cm:12" passes, while "cm:012" and
    // "cm:12x" both give "cm:12" and are turned down.
    const bool isOne = session.id > 0 && session.key == key && std::ranges::count(Types, session.type) > 0;
    return isOne ? std::optional(std::move(session)) : std::nullopt;
}

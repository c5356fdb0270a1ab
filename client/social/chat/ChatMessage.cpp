/*
 * Translates between a message's kind and the name it carries for it, with one table that is
 * searched in both directions, and makes new messages by way of it.
 */
#include "social/chat/ChatMessage.h"

#include "wire/message2.h"

#include <algorithm>

namespace {

namespace content = message2::content;

struct KindName {
    ChatMessage::Kind kind;
    const char* name;
};
// The first name of a kind is the one that is sent.
constexpr KindName Names[] = {
    {ChatMessage::Kind::Text, ""},
    {ChatMessage::Kind::Text, content::PlainText},
    {ChatMessage::Kind::Markup, content::Markup},
    {ChatMessage::Kind::Emote, content::Emote},
    {ChatMessage::Kind::Picture, content::Picture},
    {ChatMessage::Kind::Voice, content::Voice},
};

} // namespace

// A name that is not in the table gives Unknown, so a message of a new kind can still be held.
ChatMessage::Kind ChatMessage::kind() const {
    const auto known = std::ranges::find(Names, contentType, &KindName::name);
    return known == std::end(Names) ? Kind::Unknown : known->kind;
}

// The kind must stand in the table, which Unknown does not.
const char* ChatMessage::nameOf(Kind kind) { return std::ranges::find(Names, kind, &KindName::kind)->name; }

// The id stays 0, so isKept() is false until a number is set.
std::shared_ptr<ChatMessage> ChatMessage::make(Kind kind, std::string content, std::string attachment) {
    auto message = std::make_shared<ChatMessage>();
    message->contentType = nameOf(kind);
    message->content = std::move(content);
    message->attachment = std::move(attachment);
    return message;
}

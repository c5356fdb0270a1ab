// What players say, show and throw at a poker table. Panels post it as the notification "chat_message", with the record
// as its payload; the table sends it to its server.
#pragma once

#include <string>

struct PokerChatMessage {
    static constexpr const char* Posted = "chat_message";

    int kind = 0;     // 0: chat
    int senderId = 0; // user ids
    int targetId = 0;
    int value = 0; // as TableMessage::code
    std::string text;
};

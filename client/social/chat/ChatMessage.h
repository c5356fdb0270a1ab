// One message of a chat: typed here, heard from the service, or read from the history.
#pragma once

#include <memory>
#include <string>

struct ChatMessage {
    enum Direction { FromHistory, Sent, Received };
    enum State { Unknown, Sending = 1, Failed, Delivered }; // Failed: its file did not arrive, or it is too old

    int id = 0;      // counts the messages of all chats; 0: the hall has not taken it yet, or it is a note of its own
    int after = 0;   // the message that a note stands behind
    int receipt = 0; // of a received one: the number that confirms it
    int direction = FromHistory;
    std::string sessionKey; // only of a received one
    int state = Unknown;
    int sessionId = 0; // of the session that it was sent to
    std::string sessionType;
    std::string time; // as the service writes it
    int senderId = 0;
    int variant = 0;         // of the bubble: 0 another player's, 1 one's own
    std::string contentType; // the name of its kind
    std::string content;     // what the bubble shows
    std::string sendText;    // what is sent in its place, when that differs
    std::string action;      // a command line that runs when the bubble is tapped, such as "joinRoom:100200"
    std::string arrival;     // one that runs when it is received
    std::string attachment;  // path of a picture, id of a voice file, number of an expression
    std::string origin;      // "send", "receive" or "list"

    enum class Kind { Text, Markup, Emote, Picture, Voice, Unknown };
    Kind kind() const;
    static const char* nameOf(Kind kind);
    static std::shared_ptr<ChatMessage> make(Kind kind, std::string content, std::string attachment = {});

    bool isKept() const { return id > 0; } // by the hall
    // A text of the player, as he can type it once more.
    bool isTyped() const { return contentType.empty() && action.empty() && attachment.empty(); }

    static constexpr int LastOfTheHall = 100; // the senders up to it speak for the hall
    bool isOfTheHall() const { return senderId > 0 && senderId <= LastOfTheHall; }
};

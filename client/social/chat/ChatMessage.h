// One message of a chat: typed here, heard from the service, or read from the history.
#pragma once

#include <string>

struct ChatMessage {
    enum Direction { FromHistory, Sent, Received };
    enum State { Unknown, Sending = 1, Delivered = 3 };

    int id = 0; // while it is being sent the number under which it was sent, then the service's; 0: a note of the hall
    int after = 0; // the message that a note stands behind
    int direction = FromHistory;
    std::string sessionKey; // only of a received one
    int serverId = 0;       // by which the service deletes it
    int state = Unknown;
    int sessionId = 0; // of the session that it was sent to
    std::string sessionType;
    std::string time; // as the service writes it
    int senderId = 0;
    int variant = 0;         // of the bubble: 0 another player's, 1 one's own
    std::string contentType; // "text/plain", "text/html", "exp", "image" or "audio"; "" is plain
    std::string content;     // what the bubble shows
    std::string sendText;    // what is sent in its place, when that differs
    std::string action;      // a command line that runs when the bubble is tapped, such as "joinRoom:100200"
    std::string attachment;  // path of a picture, id of a voice file, number of an expression
    std::string origin;      // "send", "receive" or "list"

    static constexpr int LastOfTheHall = 100; // the senders up to it speak for the hall
    bool isOfTheHall() const { return senderId > 0 && senderId <= LastOfTheHall; }
};

// What the player has written and the service has not confirmed yet.
//
// A line may be cut before a message has arrived, or after it, before that was confirmed. So once there is a line
// again, the history is read first: what stands there has arrived, and only the rest is sent again, in its old order.
// What is left when the chat is closed waits in the player's settings for the next time.
#pragma once

#include "social/chat/ChatMessage.h"
#include "social/chat/ChatSession.h"
#include "social/chat/Conversation.h"

#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class Outbox {
public:
    struct Letter {
        std::shared_ptr<ChatMessage> message; // its id is the number under which it was sent, 0 before that
        std::string sessionKey;
        int after = 0;               // the newest of all messages then known: in the history this one stands behind it
        bool mayHaveArrived = false; // it was sent over a line that has ended since
        bool isPlaced = true;        // it is known what stands before it in its chat; sooner it cannot be sent
    };

    void add(Letter letter) { letters_.push_back(std::move(letter)); }
    // The service has given the letter of that number this id. The letter is gone then; none when nothing waits there.
    std::optional<Letter> confirm(int number, int id);
    // What was sent may have arrived or not from here on.
    void loseLine();

    // The chats whose history has to be read before anything more is sent, each with the message back to which.
    struct Doubt {
        std::string sessionKey;
        int after = 0;
    };
    std::vector<Doubt> doubts() const;
    // Takes out what that part of a chat's history shows as arrived. The rest is to be sent again.
    void settle(const std::string& sessionKey, const Conversation::Messages& history);

    std::deque<Letter>& letters() { return letters_; }
    bool isEmpty() const { return letters_.empty(); }

    // As a text to be kept, "" when there is nothing.
    std::string write() const;
    void read(const std::string& text);

private:
    std::deque<Letter> letters_;
};

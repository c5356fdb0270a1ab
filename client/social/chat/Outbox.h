// What the player has written in one chat and the hall has neither taken nor refused yet, in its order.
//
// A line may be cut before a message has arrived, or after it, before that was confirmed. A hall that knows wishes
// takes the letter once, however often it is sent. With any other hall the history is read first: what stands there has
// arrived, and only the rest is sent again.
#pragma once

#include "framework/QELDirector.h"
#include "social/chat/ChatMessage.h"
#include "social/chat/ChatSession.h"
#include "social/chat/Conversation.h"

#include <ctime>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct Letter {
    std::shared_ptr<ChatMessage> message;
    std::string wish;     // see session/services/ServiceCall.h
    std::time_t time = 0; // when it was written
    // What the hall has yet to take from the player before it can leave: the form of a gift, whose message says what
    // has come of it, or the number of the item that an emote costs.
    qel::QELDirector::Params gift = {};
    int item = 0;
    bool awaitsFile = false; // which is still on its way to the file server
    std::string file = {};   // where the phone keeps it, if it tells
    int number = 0;          // under which it is on its way; 0: it waits
    double since = 0;        // when it was written, by the engine's clock; 0: before this run

    int after = 0; // the newest of all messages then known: in the history this one stands behind it

    // For a hall that knows no wishes.
    bool mayHaveArrived = false; // it was sent over a line that has ended since

    // For one that does. When the player takes back what was sent already, the history tells whether it has arrived.
    bool wasSent = false;
    bool isWithdrawn = false;

    bool isPaid() const { return gift.empty() && item == 0; }
    bool isReady() const { return isPaid() && !awaitsFile && message->state != ChatMessage::Failed && !isWithdrawn; }
    bool isOnItsWay() const { return number > 0; }
};

class Outbox {
public:
    void add(Letter letter) { letters_.push_back(std::move(letter)); }
    // Null when there is none.
    Letter* find(const ChatMessage* message);
    const Letter* find(const ChatMessage* message) const { return const_cast<Outbox*>(this)->find(message); }
    Letter* findOnItsWay(int number);
    // The hall has taken the letter under this id, has refused it (0), or the player wants it no more. It is gone then.
    Letter take(const Letter* letter, int id = 0);
    // What was on its way is to be sent again. Only the history tells whether it has arrived, unless the hall does.
    void loseLine(bool hallKnowsWishes);

    // The message back to which the history has to be read before anything more is sent.
    std::optional<int> doubt() const;
    // Takes out what that part of the history shows as arrived. The rest is to be sent again. Returns the messages that
    // the player has taken back meanwhile: their letters stay until the hall has deleted them.
    std::vector<int> settle(const Conversation::Messages& history);
    void forgetWithdrawn(int id);

    std::deque<Letter>& letters() { return letters_; }
    const std::deque<Letter>& letters() const { return letters_; }

    // As values to be kept.
    void write(const std::string& chat, bool hallKnowsWishes, rapidjson::Document& list) const;
    static Letter read(const rapidjson::Value& record);

private:
    template <class Matches>
    Letter* findFirst(Matches matches);

    std::deque<Letter> letters_;
};

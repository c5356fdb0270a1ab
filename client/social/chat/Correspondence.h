// What a player writes to others, on its way to them, and the line over which he hears from them.
//
// It belongs to his sign-in and to no screen. Whatever he writes is kept on the disk from that moment on, until the
// hall has taken it or has refused it: while there is no line, while a file is still being uploaded, and while the hall
// has yet to take a gift or the price of an emote from him, also over the end of the program. What is given up stays in
// its chat and says so; a tap tries it again. Each chat has letters and a reading of its own, and waits for no other
// one.
//
// A chat screen is its reader. Without one, or while another screen lies over it, the player is told that there are
// messages of others, and the hall knows that he has not seen them.
#pragma once

#include "social/chat/ChatLine.h"
#include "social/chat/ChatReading.h"
#include "social/chat/ChatSession.h"
#include "social/chat/Outbox.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

class Correspondence : public std::enable_shared_from_this<Correspondence> {
public:
    // That of the player who is signed in.
    static std::shared_ptr<Correspondence> ofThePlayer();

    Correspondence();
    ~Correspondence();

    // --- Who shows it

    class Reader {
    public:
        virtual ~Reader() = default;
        virtual bool isInView() const = 0;
        virtual void onLine() = 0; // it has opened or ended
        virtual void receiveMessage(std::shared_ptr<ChatMessage> message) = 0;
        virtual void onDeleted(const std::string& chat, int id) = 0;
        virtual void onHistory(const std::string& chat, const ChatReading::Part& part) = 0; // see catchUp()
        virtual void onTaken(const std::string& chat, const std::shared_ptr<ChatMessage>& message) = 0;
        virtual void onRefused(const std::string& chat, const ChatMessage& message) = 0;
    };
    void open(Reader* reader);
    void close(const Reader* reader);

    ChatLine line;

    // Reads in what was said in a chat behind that message. Its reader hears of it.
    void catchUp(const std::string& chat, int after);
    // The chat's page has come, or a message of it.
    void see(int message) { newestKnown_ = std::max(newestKnown_, message); }

    // --- What the player writes

    // False when it has to wait for the line.
    bool onWebSocketMessageSend(const ChatSession& chat, std::shared_ptr<ChatMessage> message);

    // The message of a picture or a voice waits in its chat until its file has arrived under that path. When none has
    // come of it ("") it stays there and says so. A file that the phone keeps can be sent again, also after a restart.
    void awaitFile(const ChatSession& chat, std::shared_ptr<ChatMessage> message);
    void keepFile(const std::shared_ptr<ChatMessage>& message, const std::string& file);
    void takeFile(const std::shared_ptr<ChatMessage>& message, const std::string& path);

    using Answered = std::function<void(bool isTaken)>; // by the hall, from the player
    // Has the hall take a gift from the player, and puts its message into the chat. In `content` the hall's word for
    // the gift takes the place of "%s".
    void give(const ChatSession& chat, qel::QELDirector::Params gift, std::string content, Answered onAnswered);
    // Sends an emote once the hall has taken the item that it costs.
    void spend(const ChatSession& chat, int item, std::shared_ptr<ChatMessage> emote, Answered onAnswered);

    // The messages of a chat that have been under way for longer than a moment.
    std::vector<std::shared_ptr<ChatMessage>> waiting(const std::string& chat) const;
    bool isWaiting(const ChatMessage& message) const;
    std::size_t countLetters() const; // that go on their way by themselves
    bool isEmpty() const { return countLetters() == 0; }
    void tryAgain(const ChatMessage& message);
    // As long as it is not on its way.
    bool canWithdraw(const ChatMessage& message) const;
    void withdraw(const ChatMessage& message);

    // --- What he has half typed

    void keepDraft(const std::string& chat, const std::string& text) const;
    std::string takeDraft(const std::string& chat) const;

private:
    struct Chat {
        Outbox outbox;
        std::unique_ptr<ChatReading> reading; // null while nothing is read
        bool isPlaced = false;                // it is known what stands before its letters
    };

    const Letter* find(const ChatMessage& message) const;
    Letter* find(const ChatMessage& message);
    Letter& add(const ChatSession& chat, std::shared_ptr<ChatMessage> message);
    void send(const std::string& key, Chat& chat);
    bool isRead() const { return reader_ && reader_->isInView(); }
    void onLineChanged();
    void receive(std::shared_ptr<ChatMessage> message);
    static void tellOfNews();
    void takeBack(const std::string& key, int id);
    void forget(const std::string& chat, int message);
    void confirm(int number, int id);
    void refuse(const std::string& key, const ChatMessage& message);
    void keep() const;
    void readKept();

    // What has to be done before a letter can leave (Enclosures.cpp)

    static void bring(const Letter& letter); // its file
    // Whether the hall has yet to answer to the same thing. Who is impatient hears so.
    bool isAskedFor(const ChatSession& chat, const qel::QELDirector::Params& gift, int item) const;
    void ask(const std::string& key, const std::shared_ptr<ChatMessage>& message, Answered onAnswered);
    void goOn(const std::string& key, Chat& chat, const Letter& letter);
    static void markFailed(const Letter& letter);
    void giveUp(const std::shared_ptr<ChatMessage>& message);

    // His settings stay his when a screen lets go of this after he has signed out.
    const std::string unsentSetting_;
    const std::string draftSetting_; // the chat's key follows
    std::map<std::string, Chat> chats_;
    Reader* reader_ = nullptr;
    int sendCounter_ = 0;
    int newestKnown_ = 0; // of all chats
};

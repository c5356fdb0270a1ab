// What players write to each other: in private, in groups, in the rooms of friends and in matches.
//
// A player knows a chat by its key: "u:100201" is the one with another player, "g:12" that of a group, "r:100200" that
// of a room, "mm:3" that of a match. Whoever is not in it neither reads nor writes it.
//
// The ids of messages grow over all chats, so the newest has the largest. What changes is told to the players who are
// there once it is kept, in order.
#pragma once

#include "hall/Limits.h"
#include "hall/Store.h"

#include <ctime>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace hall {

struct Hall;
class Socket;

struct ChatMessage {
    int id = 0;
    int sender = 0;
    std::time_t time = 0;
    std::string type; // "" for plain text
    std::string text;
    std::string action;     // what a tap on the message calls
    std::string attachment; // the picture, voice or emote that it shows

    // The number of the friends' room that it invites to; nothing when it is no invitation.
    std::optional<int> invitation() const;
};

// A key in its two parts.
struct ChatName {
    std::string kind;
    int number = 0;

    static ChatName read(std::string_view key);
    std::string key() const { return kind + ':' + std::to_string(number); }
};

class Chats {
public:
    static constexpr std::size_t LongestText = 4000; // bytes
    static constexpr int MostOfAPage = 100;

    explicit Chats(Hall& hall)
        : hall_(hall) {}

    bool isIn(int player, const std::string& key) const;
    // Its room, match or group has ended: nobody comes there any more.
    bool isOver(const std::string& key) const;

    // The id of the new message; none when the sender may not write there, or not that. Whoever has blocked the sender
    // never sees it.
    std::optional<int> write(int sender, const std::string& key, ChatMessage line);
    // The same for what a player says himself. The hall tells him why it did not take it. `line` is the one over which
    // he says it: his other programs hear him too.
    struct Said {
        int id = 0; // 0: not taken
        std::string refusal;
    };
    Said say(int player, const std::string& key, ChatMessage message, const Socket* line = nullptr);
    // How long he is to pause before he says more.
    std::time_t secondsToPause(int player) const;
    int mostInARow = 30; // messages of a player within some seconds

    // The author takes his message back from everybody, others only from their own sight. False when he cannot see it.
    bool remove(int player, int id);
    // What somebody was asked to do in private, and has done without having read of it.
    void takeBackUnseen(int sender, int player, const std::string& action);

    // He has written so much to a stranger that he waits for a word from him.
    bool isUnanswered(int sender, const ChatName& chat) const;

    // The oldest first; `offset` counts from the newest.
    std::vector<ChatMessage> read(int player, const std::string& key, int offset, int count) const;
    // Everybody whom the player has written to, and who has written to him; of strangers only the last ones.
    std::vector<int> partnersOf(int player) const;
    // Whether one of them has written to the other.
    bool haveWritten(int one, int other) const;
    // All chats that stand in a player's lists: with these, and those of his groups, rooms and matches.
    std::vector<ChatName> chatsOf(int player) const;
    // What a list shows of one of them; nothing when there is none of that name. A row has room for "房间 100200".
    struct Card {
        std::string name;
        std::string picture;
        int gender = 0; // these two of a player
        int level = 0;
    };
    std::optional<Card> cardOf(const ChatName& chat) const;

    // What a list tells of a chat. One question serves for all of them.
    struct Newest {
        ChatMessage line; // that the player can see; its id is 0 when there is none
        int unseen = 0;   // the newest message of others that he has not seen; 0 when there is none
    };
    std::vector<Newest> newestIn(int player, const std::vector<ChatName>& chats) const;

    // The player has seen what was said in that chat up to this message, or all of it.
    void see(int player, const std::string& key, int message);
    void seeAll(int player, const std::string& key);
    struct Unseen {
        std::string key;
        ChatMessage line;
    };
    // The newest message for him after `since` that he has not seen. What everybody says in the hall's own groups does
    // not count, nor does a `since` of another hall, such as one whose file was damaged.
    std::optional<Unseen> unseen(int player, int since) const;

    // Is told of each new message; the key is the one by which its sender knows the chat.
    std::function<void(const std::string& key, const ChatMessage& line)> onWritten;

    // --- What the server's lines carry

    struct News {
        int player = 0;  // who is to hear it
        std::string key; // as he knows the chat
        ChatMessage line;
        bool isRemoved = false;
        const Socket* speaker = nullptr; // the line that brought it, and hears an answer of its own
    };
    std::function<void(const News& news)> tell;
    std::function<std::vector<int>()> playersThere;
    // Tells what has changed since forget().
    void deliver();
    void forget() { news_.clear(); }

private:
    Limit inARow() const { return {"messages", mostInARow, 10}; }

    std::vector<int> listeners(int sender, const ChatName& chat) const;
    // Why that cannot be written there; "" when it can.
    std::string obstacle(int sender, const ChatName& chat, const ChatMessage& line) const;
    std::string invitationObstacle(const ChatMessage& line) const;
    bool isGivenOut(int message) const; // its id, or a later one, in this hall
    std::optional<int> write(int sender, const std::string& key, ChatMessage line, const Socket* speaker);

    Hall& hall_;
    std::vector<News> news_;
};

} // namespace hall

// Whoever one can write to: a player, a group, a friend room or a match. Screens share these records: a card or a panel
// that was opened from a list goes on with its record when the list is loaded again.
#pragma once

#include <optional>
#include <string>

// What a record of any list of people has.
struct Contact {
    int id = 0;      // of the player, group, room or match; below 1 there is nobody yet
    int index = 0;   // place in the list that it was read from
    std::string key; // its type, a colon and its id: "u:100201", "g:12", "r:100200", "mm:3"
    std::string name;
};

struct ChatSession : Contact {
    std::string avatar;
    int gender = 0;
    int level = 0;
    std::string time; // of the last message, as the service writes it
    std::string text; // the last message; "rank" when it was opened from a ranking
    std::string type; // "u", "g", "r" or "mm"
    bool blocked = false;
    std::string operation; // of the group's editor: "add" or "delete"
    int ownerId = 0;       // of a group
    std::string marker;    // "chat" when its card was opened from a group's chat

    // The hall's own groups, which nobody edits or leaves.
    static constexpr int LastSystemGroup = 10;
    // Speaks for the hall.
    static constexpr int CustomerService = 10;

    bool isOfTheHall() const;    // one of its own groups, which everybody hears
    bool isPlayersGroup() const; // one that somebody has opened
    bool isRoom() const;
    // Who is in it can be seen.
    bool hasMembers() const;

    static std::string keyOfPlayer(int id);
    // As far as a key tells of it; none when the key is not exactly that of a chat.
    static std::optional<ChatSession> ofKey(const std::string& key);
};

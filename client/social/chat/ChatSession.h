// Somebody to talk to: a player, a group, a room or a match. Screens that show players hand one to the player's card.
#pragma once

#include <string>

struct ChatSession {
    int id = 0; // of the player, group, room or match; below 1 there is nobody yet
    int index = 0;
    std::string key; // "u:100201"
    std::string name;
    std::string avatar;
    int gender = 0;
    int level = 0;
    std::string time;
    std::string text; // the last message; "rank" when it was opened from a ranking
    std::string type; // "u" for a player, "g" for a group
    bool blocked = false;
    std::string operation; // of the group's editor: "add" or "delete"
    int ownerId = 0;       // of a group
    std::string marker;
};

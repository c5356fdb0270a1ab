// The players of the house as company: whoever is alone in the hall finds somebody in them. They accept a friendship
// after a moment and answer what is written to them, or in the hall's own groups. Who is invited to a friends' room
// comes when a seat is free there, or declines.
//
// What they say stands in hall/world/talk.json. The hall lets them live() several times a second, and they go by its
// clock: a test moves that and calls them itself.
#pragma once

#include "hall/people/Chats.h"

#include <ctime>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace hall {

class Inhabitants {
public:
    explicit Inhabitants(Hall& hall);

    // Whoever is new finds a first message.
    void welcome(int player);
    // The customer service tells him what has happened while he was elsewhere, such as the end of a round that he has
    // left. It stands in his chats, and comes over his line at once when he is there. A tap runs the action.
    void inform(int player, const std::string& text, const std::string& action = "");
    // What is due by now.
    void live();
    // Who has promised to come to that friends' room. A promise outlives the hall's run.
    std::vector<int> guestsOf(int room) const;

private:
    struct Answer {
        std::time_t due;
        std::string key; // of the chat, as the inhabitant knows it
        std::string heard;
        int room = 0; // to which he is invited
    };
    // Several messages before the answer get one.
    void hear(const std::string& key, const ChatMessage& line);
    void acceptFriends();
    void answer();
    bool canCome(int inhabitant, int room) const;
    std::string findWords(const std::string& heard, int inhabitant) const;

    Hall& hall_;
    std::map<std::pair<int, std::string>, Answer> answers_;     // by who gives them, and the chat
    std::map<std::pair<int, int>, std::time_t> friendRequests_; // when they were noticed, by who was asked and who asks
};

} // namespace hall

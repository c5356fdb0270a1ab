// What the players of a table say to each other, and what they throw: phrases and voices stand beside their figures,
// items fly from one to the other, and the great pictures play in the middle of the table.
#pragma once

#include "room/RoomMessage.pb.h"

#include <map>
#include <string>
#include <vector>

namespace engine {
class Node;
}

class BaseGameLayer;

class TableTalk {
public:
    explicit TableTalk(BaseGameLayer& table)
        : table_(table) {}

    void show(const protocol::RGameMessage& message);
    // The phone has fetched the sound of this address and plays it: one sees now who speaks.
    void onVoiceBegins(const std::string& address);

private:
    engine::Node* figureOf(std::int64_t player) const;
    void showPhrase(const protocol::RGameMessage& message);
    void playVoice(const protocol::RGameMessage& message);
    void showBubble(std::int64_t speaker, const std::string& text, float seconds);
    void showAnimation(int code);

    BaseGameLayer& table_;
    std::vector<std::string> m_vecChatNames;
    std::vector<std::string> m_vecChatContents;
    // By the address of the sound that is still to start.
    std::map<std::string, protocol::RGameMessage> m_mapVoiceMessage;
};

// What players say at a table: phrases, whose words stand beside them, and voice messages.
#pragma once

#include "engine/core/Geometry.h"

#include <optional>
#include <string>

namespace engine {
class Node;
}

namespace tables {

constexpr float SecondsOfPhrase = 3;

// Says the phrase of that number (UserManager::chatPhrases) in the voice of its speaker, and gives its words; "" when
// there is none of that number. 1 is a woman.
std::string sayPhrase(int number, int gender);

// The phone fetches a voice message and plays it. It tells the bus by "audioPlayer_callback" that `address` begins.
struct Voice {
    std::string address;
    int seconds = 0;
};
// `text` is that of TableMessage::Voice. Nothing when it names no file.
std::optional<Voice> startVoice(const std::string& text);

// Where the player's own words begin, from the middle of his figure: above his hand, and short of the buttons beside
// it.
inline const engine::Vec2 OwnWords(-72, 146);

// As wide as its words, so that it covers little. `frame` is the bubble, with its tail below.
engine::Node* speechBubble(const std::string& frame, const std::string& text);

} // namespace tables

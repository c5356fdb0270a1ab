// What the players of a poker table say and throw, as everybody sees and hears it there.
#pragma once

#include "framework/QELController.h"
#include "poker/kit/PokerChatMessage.h"
#include "poker/kit/PokerPlayer.h"

#include <map>
#include <string>

namespace poker {

class Speech {
public:
    explicit Speech(const qel::QELController& table)
        : table_(table) {}

    void show(const PokerChatMessage& message);
    // "playing <address>": the phone has fetched a voice message, and plays it. Its bubble comes with the sound.
    void onVoiceStarts(const std::string& argument);

private:
    void showBubble(const PokerPlayer& speaker, const std::string& text, float seconds);

    struct Voice {
        int speaker = 0;
        float seconds = 0;
    };
    const qel::QELController& table_;
    std::map<std::string, Voice> pendingVoiceMessages; // by the address of the sound that is still to start
};

} // namespace poker

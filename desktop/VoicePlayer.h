// Fetches the voices of other players and plays them, one at a time. The bus hears by "audioPlayer_callback" what
// becomes of an address: "playing <address>", then "finish <address>", which comes alone when it can't be had.
#pragma once

#include "framework/Owner.h"

#include <string>

class VoicePlayer {
public:
    ~VoicePlayer() { stop(); }

    void start(const std::string& address);
    void stop();

private:
    void play(const std::string& address, const std::string& file);

    const qel::Owner self_ = qel::Owner::makeNew();
    int sound_ = -1;
};

// Records what is said into the machine's microphone.
#pragma once

#include <cstdint>
#include <string>

class VoiceRecorder {
public:
    ~VoiceRecorder() { cancel(); }

    static bool hasMicrophone();

    // False, with a log line, when the microphone cannot be used. A recording that nobody ends goes after a while.
    bool start();
    // Returns what was said as a WAV file, "" when nothing was recorded.
    std::string stop();
    void cancel();

private:
    std::uint32_t device_ = 0;
};

// A recorded silence, as a phone writes it.
#pragma once

#include <string>

// Puts a 44-byte RIFF header before the zeros. One second at the defaults has 2-byte frames, so
// the data size is 32000 and the size after "RIFF" is 32036.
inline std::string wav(int samples, int rate = 16000, int channels = 1, int bits = 16) {
    // Lowest byte first. The fourth byte is fixed at 0, so a number must stay below 16777216.
    const auto number = [](int value) { return std::string({char(value), char(value >> 8), char(value >> 16), 0}); };
    const int frame = channels * bits / 8;
    return "RIFF" + number(36 + frame * samples) + "WAVEfmt " + number(16) + std::string({1, 0, char(channels), 0}) +
           number(rate) + number(rate * frame) + std::string({char(frame), 0, char(bits), 0}) + "data" +
           number(frame * samples) + std::string(std::size_t(frame * samples), '\0');
}

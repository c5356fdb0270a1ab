// A stereo recording that sounds are laid into. It grows as needed.
#pragma once

#include "Noise.h"

#include <filesystem>

class Recording {
public:
    Recording() = default;
    Recording(Samples left, Samples right)
        : left_(std::move(left))
        , right_(std::move(right)) {}

    // Pan runs from -1, left, to 1, right.
    Recording& add(const Samples& sound, float second, float level, float pan = 0);
    Recording& add(const Recording& other, float second, float level);

    // The room: late, soft repetitions. The level is that of the room beside the sound itself.
    Recording& echo(float level);

    // Makes a round of so many seconds of it: what rings on past its end is heard at its beginning, so that it can be
    // repeated without a hole.
    Recording& loop(float seconds);

    // How loud the loudest part of it is to an ear, in decibels: 0 would be as loud as a recording can be.
    float loudness() const;

    // Writes an MP3 file that is as loud as asked for. Where its peaks would rise above the ceiling, they are turned
    // down for a moment: sounds that meet must have room beside each other.
    void write(const std::filesystem::path& file, float loudness, float ceiling) const;

private:
    Samples gains(float gain, float ceiling) const;

    Samples left_;
    Samples right_;
    bool isRound_ = false;
};

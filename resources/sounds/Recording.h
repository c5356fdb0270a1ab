#pragma once

#include "Instrument.h"

#include <filesystem>

// A stereo recording that sounds are laid into. It grows as needed.
class Recording {
public:
    // Pan runs from -1, left, to 1, right.
    Recording& add(const Samples& sound, float second, float level, float pan = 0);

    // Plays a melody in numbered notation, words apart by blanks: a note, or "-" while the last one rings on.
    Recording& melody(const Instrument& instrument, std::string_view notes, float secondsPerWord, float level,
                      float pan = 0, float begin = 0);
    // The same on a flute, which holds a note as long as it is written.
    Recording& sing(std::string_view notes, float secondsPerWord, float level, float pan = 0, float begin = 0);

    // The room: late, soft repetitions. The level is that of the room beside the sound itself.
    Recording& echo(float level);

    // Brings the loudest moment to the level, lets the end fade, and writes an MP3 file.
    void write(const std::filesystem::path& file, float loudest) const;

private:
    Samples left_;
    Samples right_;
};

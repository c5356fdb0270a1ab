// What a small ensemble plays on sampled instruments. Notes are written down in time, and recorded all at once.
//
// Music stands in numbered notation, in D: words apart by blanks, each a note or "-" while the last one goes on. "1" to
// "7" are the notes, each "'" behind them is an octave up, each "," one down.
#pragma once

#include "Recording.h"

#include <string_view>
#include <vector>

// Who plays, and where he sits.
struct Musician {
    int instrument;     // by its number in General MIDI, from 0 on
    float pan = 0;      // from -1, left, to 1, right
    bool holds = false; // a note sounds as long as it is written; else it rings on
    float room = 0.35f; // how far away he sits: the room beside the sound itself
};

// A drum of the General MIDI drum set.
enum class Drum { Clave = 75, HighBlock = 76, LowBlock = 77, Shaker = 82 };

class Score {
public:
    // Strength runs from 0 to 1. It is how hard a note is played: a soft one also sounds softer.
    Score& play(const Musician& musician, std::string_view notes, float secondsPerWord, float strength,
                float begin = 0);
    Score& strike(Drum drum, float second, float strength);

    Recording record() const; // until all has died away

private:
    struct Note {
        float begin;
        float end;
        int channel;
        int key;
        int strength; // 1 to 127
    };
    int channelOf(const Musician& musician);

    std::vector<Musician> musicians_;
    std::vector<Note> notes_;
};

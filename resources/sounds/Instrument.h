#pragma once

#include <string_view>
#include <vector>

constexpr int kSampleRate = 44100;

// Sound of one channel, as samples around 0.
using Samples = std::vector<float>;

// One of the sine waves that a struck or plucked thing gives off.
struct Partial {
    float ratio; // to the note's frequency
    float level;
    float decay; // how fast it dies: after 1 / decay seconds about a third is left
};

// A thing that rings when it is hit, told by its partials.
class Instrument {
public:
    explicit Instrument(std::vector<Partial> partials)
        : partials_(std::move(partials)) {}

    Samples play(float frequency, float seconds) const;

    static const Instrument zither; // plucked silk strings
    static const Instrument bell;
    static const Instrument wood; // a small wooden block
    static const Instrument coin;

private:
    std::vector<Partial> partials_;
};

// A bamboo flute: it swells, holds the note with a slow tremble, and lets it go.
Samples flute(float frequency, float seconds);

// A drum whose pitch falls from the first frequency to the second.
Samples drum(float from, float to, float seconds);

// A rush of air: noise around a pitch that moves from the first frequency to the second.
Samples rush(float from, float to, float seconds);

// The frequency of a note in numbered notation in D: "1" to "7", each "'" an octave up, each "," one down.
float noteFrequency(std::string_view note);

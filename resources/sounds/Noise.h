// What no instrument plays: thuds and rushes of air.
#pragma once

#include <vector>

constexpr int kSampleRate = 44100;

// Sound of one channel, as samples around 0.
using Samples = std::vector<float>;

// A thud whose pitch falls from the first frequency to the second.
Samples thud(float from, float to, float seconds);

// A rush of air: noise around a pitch that moves from the first frequency to the second.
Samples rush(float from, float to, float seconds);

/*
 * Makes unpitched effects from formulas: a sine whose pitch drops, and noise through a filter
 * whose pitch glides. Each call begins with fresh state and a fixed seed, so equal arguments give
 * equal samples.
 */
#include "Noise.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

Samples thud(float from, float to, float seconds) {
    Samples result(size_t(seconds * kSampleRate));
    float turn = 0;
    for (size_t index = 0; index < result.size(); ++index) {
        const float time = float(index) / kSampleRate;
        turn += (to + (from - to) * std::exp(-time * 18)) / kSampleRate;
        // Rises within 1.25 milliseconds and is drawn to zero over the last 20, so that neither
        // end clicks.
        result[index] = std::sin(2 * std::numbers::pi_v<float> * turn) * std::exp(-time * 4 / seconds) *
                        std::min({1.f, time * 800, (seconds - time) * 50});
    }
    return result;
}

Samples rush(float from, float to, float seconds) {
    Samples result(size_t(seconds * kSampleRate));
    std::minstd_rand random(7);
    std::uniform_real_distribution<float> noise(-1, 1);
    // A resonant filter (state variable): `band` is what passes around the moving pitch.
    float low = 0, band = 0;
    for (size_t index = 0; index < result.size(); ++index) {
        const float part = float(index) / result.size();
        // Glides by equal ratios: from 200 to 800, the middle is 400. Neither pitch may be 0.
        const float pitch = from * std::pow(to / from, part);
        const float tuning = 2 * std::sin(std::numbers::pi_v<float> * std::min(pitch, 7000.f) / kSampleRate);
        low += tuning * band;
        band += tuning * (noise(random) - low - 0.9f * band);
        // The power puts the loudest moment early, at about 0.31 of the length.
        result[index] = band * std::sin(std::numbers::pi_v<float> * std::pow(part, 0.6f));
    }
    return result;
}

/*
 * Computes sounds sample by sample from formulas. A struck or plucked thing is a sum of dying sine
 * waves, told by a table of partials, while the flute, drum and rush carry a running phase or a
 * filter state from one sample to the next. Noise comes from generators with fixed seeds, so equal
 * arguments give equal samples. Written notes become the frequencies that the pitched sounds take.
 */
#include "Instrument.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <numbers>
#include <random>

namespace {

constexpr float kTurn = 2 * std::numbers::pi_v<float>;

std::vector<Partial> stringPartials() {
    constexpr float kPluckedAt = 0.21f; // of the string's length
    std::vector<Partial> partials;
    for (int number = 1; number <= 12; ++number) {
        // The place of the pluck decides the level: a partial that has a still point near it is
        // hardly stirred. The first gets about 0.61, the fifth |sin(1.05 pi)| / 5, about 0.03.
        const float level = std::abs(std::sin(number * std::numbers::pi_v<float> * kPluckedAt)) / number;
        // The upper partials lie a little sharp, as on a stiff string: the twelfth at 12 * 1.0432,
        // about 12.52 times the note.
        partials.push_back({float(number) * (1 + 0.0003f * number * number), level, 1.1f + 0.85f * number});
    }
    return partials;
}

size_t samples(float seconds) { return size_t(seconds * kSampleRate); }

} // namespace

const Instrument Instrument::zither(stringPartials());
const Instrument Instrument::bell({{1, 1, 2.2f}, {2.76f, .5f, 4}, {5.4f, .3f, 7}, {8.93f, .12f, 12}});
const Instrument Instrument::wood({{1, 1, 38}, {2.42f, .5f, 60}, {4.1f, .25f, 90}});
const Instrument Instrument::coin({{1, .8f, 9}, {1.51f, .7f, 11}, {2.63f, .6f, 14}, {4.22f, .35f, 20}});

Samples Instrument::play(float frequency, float seconds) const {
    Samples result(samples(seconds));
    for (const auto& partial : partials_) {
        const float pitch = frequency * partial.ratio;
        // A wave above half the sample rate would fold back as a false lower tone. The limit here
        // is about 19.8 kHz.
        if (pitch > kSampleRate * 0.45f) continue;
        // Turning a pointer by a fixed angle for each sample gives a sine that dies away, without computing one.
        const auto step = std::polar(std::exp(-partial.decay / kSampleRate), kTurn * pitch / kSampleRate);
        std::complex<float> pointer(partial.level, 0);
        for (auto& sample : result)
            sample += (pointer *= step).imag();
    }
    // A sound that began or ended at once would click.
    const size_t edge = std::min<size_t>(60, result.size() / 2);
    for (size_t index = 0; index < edge; ++index) {
        result[index] *= float(index) / edge;
        result[result.size() - 1 - index] *= float(index) / edge;
    }
    return result;
}

Samples flute(float frequency, float seconds) {
    constexpr std::array<float, 4> overtones{1, 0.32f, 0.14f, 0.05f};
    Samples result(samples(seconds));
    std::minstd_rand random(3);
    std::uniform_real_distribution<float> noise(-1, 1);
    float turn = 0, air = 0;
    for (size_t index = 0; index < result.size(); ++index) {
        const float time = float(index) / kSampleRate;
        const float tremble = std::sin(kTurn * 4.8f * time) * std::min(1.f, time);
        turn += frequency * (1 + 0.0035f * tremble) / kSampleRate;
        // Dropping whole turns keeps the float precise in long notes. It makes no jump, since the
        // overtones are whole multiples of the turn.
        turn -= std::floor(turn);
        for (size_t number = 0; number < overtones.size(); ++number)
            result[index] += overtones[number] * std::sin(kTurn * turn * float(number + 1));
        air += (noise(random) - air) * 0.2f;
        const float swell = std::min({1.f, time / 0.07f, (seconds - time) / 0.16f});
        result[index] = (result[index] * (0.9f + 0.1f * tremble) + 0.12f * air) * swell;
    }
    return result;
}

Samples drum(float from, float to, float seconds) {
    Samples result(samples(seconds));
    float turn = 0;
    for (size_t index = 0; index < result.size(); ++index) {
        const float time = float(index) / kSampleRate;
        // The pitch changes all the time, so the phase is summed up; after 1/18 second about a
        // third of the way down is left.
        turn += (to + (from - to) * std::exp(-time * 18)) / kSampleRate;
        result[index] = std::sin(kTurn * turn) * std::exp(-time * 4 / seconds) * std::min(1.f, time * 800);
    }
    return result;
}

Samples rush(float from, float to, float seconds) {
    Samples result(samples(seconds));
    std::minstd_rand random(7);
    std::uniform_real_distribution<float> noise(-1, 1);
    // A resonant filter (state variable): `band` is what passes around the moving pitch.
    float low = 0, band = 0;
    for (size_t index = 0; index < result.size(); ++index) {
        const float part = float(index) / result.size();
        const float pitch = from * std::pow(to / from, part);
        // The cap keeps the factor below 1, as this kind of filter runs away when it is tuned too
        // high.
        const float tuning = 2 * std::sin(std::numbers::pi_v<float> * std::min(pitch, 7000.f) / kSampleRate);
        low += tuning * band;
        band += tuning * (noise(random) - low - 0.9f * band);
        result[index] = band * std::sin(std::numbers::pi_v<float> * std::pow(part, 0.6f));
    }
    return result;
}

float noteFrequency(std::string_view note) {
    constexpr std::array<int, 8> kSemitones{0, 0, 2, 4, 5, 7, 9, 11};
    // A first character outside "0" to "7", or an empty note, throws std::out_of_range. "5'" gives
    // 7 + 12 = 19 semitones above D, about 880 Hz.
    int semitone = kSemitones.at(note.at(0) - '0');
    for (const char mark : note.substr(1))
        semitone += mark == '\'' ? 12 : -12;
    constexpr float kMiddleD = 293.66f;
    return kMiddleD * std::pow(2.f, semitone / 12.f);
}

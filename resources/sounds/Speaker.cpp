/*
 * Speaks pinyin with eSpeak NG and shapes the raw voice into a finished recording. The constructor
 * starts the synthesiser once for the program and sets voice, pitch and speed. For each text the
 * samples arrive through a callback, are retuned to the size of the throat, filtered, trimmed of
 * silence, levelled, and given breath and a little room. Trimming comes after the filters and
 * before the levelling, so that its threshold meets the filtered voice at its own loudness.
 */
#include "Speaker.h"

#include <algorithm>
#include <cmath>
#include <espeak-ng/speak_lib.h>
#include <numbers>
#include <random>
#include <stdexcept>
#include <utility>

namespace {

// The synthesiser hands over the sound piece by piece, and the user data lead back to the buffer
// that say() passed in. A call without sound adds nothing; returning 0 asks it to go on.
int keepSound(short* sound, int count, espeak_EVENT* events) {
    if (sound && count > 0) {
        auto* samples = static_cast<Samples*>(events->user_data);
        for (int index = 0; index < count; ++index)
            samples->push_back(float(sound[index]) / 32768);
    }
    return 0;
}

// A filter with two poles and two zeros, as the cookbooks give it.
class Band {
public:
    // Lifts or lowers what lies around a pitch.
    static Band peak(float pitch, float width, float decibels) {
        // The square root of the wanted factor, since it works once above and once below the
        // fraction: 3.5 decibels give 1.22, and 1.22 squared is about 1.5 at the centre.
        const float gain = std::pow(10.f, decibels / 40);
        const float turn = 2 * std::numbers::pi_v<float> * pitch / kSampleRate;
        const float alpha = std::sin(turn) * width / 2;
        return Band(1 + alpha * gain, -2 * std::cos(turn), 1 - alpha * gain, 1 + alpha / gain, -2 * std::cos(turn),
                    1 - alpha / gain);
    }
    // Lets through what lies below the pitch, or above it.
    static Band pass(float pitch, bool below) {
        const float turn = 2 * std::numbers::pi_v<float> * pitch / kSampleRate;
        const float cosine = std::cos(turn);
        // A divisor of 1.414 gives the flattest passage without a bump at the edge.
        const float alpha = std::sin(turn) / 1.414f;
        const float edge = below ? 1 - cosine : 1 + cosine;
        return Band(edge / 2, below ? edge : -edge, edge / 2, 1 + alpha, -2 * cosine, 1 - alpha);
    }

    // Works in place, so the incoming sample is kept in `in1` before its slot is overwritten. The
    // memory starts at zero in each call.
    void apply(Samples& samples) const {
        float in1 = 0, in2 = 0, out1 = 0, out2 = 0;
        for (float& sample : samples) {
            const float out = b0_ * sample + b1_ * in1 + b2_ * in2 - a1_ * out1 - a2_ * out2;
            in2 = std::exchange(in1, sample);
            out2 = std::exchange(out1, out);
            sample = out;
        }
    }

private:
    Band(float b0, float b1, float b2, float a0, float a1, float a2)
        : b0_(b0 / a0)
        , b1_(b1 / a0)
        , b2_(b2 / a0)
        , a1_(a1 / a0)
        , a2_(a2 / a0) {}
    float b0_, b1_, b2_, a1_, a2_;
};

// Runs between -1 and 1 as a throat's tension does: never still, never sudden.
class Waver {
public:
    float next() {
        const float aim = noise_(random_);
        // Follows the noise with a lag of about 1100 calls. That leaves only a faint movement,
        // which the factor 42 lifts back to a usable range before it is clamped.
        slow_ += (aim - slow_) * 0.0009f;
        return std::clamp(slow_ * 42, -1.f, 1.f);
    }

private:
    std::minstd_rand random_{11};
    std::uniform_real_distribution<float> noise_{-1, 1};
    float slow_ = 0;
};

// Plays the sound at another rate. A smaller throat is a faster tape; the synthesiser speaks lower and slower for it.
Samples retune(const Samples& sound, float samplesPerStep) {
    constexpr float kWaver = 0.011f;
    Samples result;
    Waver waver;
    // The place starts at 1 and stops two short of the end because each value is drawn from one
    // sample before it and two after. A sound of fewer than four samples gives nothing. The waver
    // changes the step by at most 1.1 percent.
    for (float place = 1; place + 2 < float(sound.size()); place += samplesPerStep * (1 + kWaver * waver.next())) {
        const auto index = size_t(place);
        const float t = place - float(index);
        const float a = sound[index - 1], b = sound[index], c = sound[index + 1], d = sound[index + 2];
        // A cubic curve through the four neighbours; at t = 0 it gives exactly `b`.
        result.push_back(b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a))));
    }
    return result;
}

// Breath comes and goes with the voice.
void addBreath(Samples& samples, float level) {
    Samples air(samples.size());
    std::minstd_rand random(5);
    std::uniform_real_distribution<float> noise(-1, 1);
    float loudness = 0;
    for (size_t index = 0; index < samples.size(); ++index) {
        // Follows the voice's loudness with a lag of about 500 samples, so the noise swells with
        // the words and sinks in the pauses.
        loudness += (std::abs(samples[index]) - loudness) * 0.002f;
        air[index] = noise(random) * loudness * level;
    }
    Band::pass(2600, false).apply(air);
    for (size_t index = 0; index < samples.size(); ++index)
        samples[index] += air[index];
}

// Without the silence around the words.
Samples spoken(const Samples& samples) {
    constexpr float kSilence = 0.006f;
    constexpr size_t kRoom = kSampleRate / 100;
    const auto isHeard = [](float sample) { return std::abs(sample) > kSilence; };
    const auto begin = size_t(std::find_if(samples.begin(), samples.end(), isHeard) - samples.begin());
    const auto end = size_t(samples.rend() - std::find_if(samples.rbegin(), samples.rend(), isHeard));
    // When nothing is heard, the first search ends at the size and the second at 0, so the result
    // is empty.
    if (begin >= end) return {};
    // Ten milliseconds are kept on either side, as far as there are any, so that soft beginnings
    // and endings are not clipped.
    return {samples.begin() + std::ptrdiff_t(begin > kRoom ? begin - kRoom : 0),
            samples.begin() + std::ptrdiff_t(std::min(end + kRoom, samples.size()))};
}

// Brings the voice to the same loudness whatever it says, and rounds off what sticks out.
void level(Samples& samples) {
    double energy = 0;
    size_t count = 0;
    // Pauses are left out of the mean, or a text with many of them would come out louder.
    for (const float sample : samples)
        if (std::abs(sample) > 0.02f) energy += double(sample) * sample, ++count;
    const float gain = 0.34f / float(std::sqrt(energy / double(std::max<size_t>(count, 1))) + 1e-6);
    for (float& sample : samples)
        sample = std::tanh(sample * gain * 1.25f);
}

} // namespace

Speaker::Speaker(const Character& character)
    : character_(character) {
    // It is never told to end: its own thread goes with the program.
    static const int sampleRate = espeak_Initialize(AUDIO_OUTPUT_SYNCHRONOUS, 0, nullptr, espeakINITIALIZE_DONT_EXIT);
    // The synthesiser answers with its own sample rate, or with a negative number when it fails;
    // say() needs the rate for retuning.
    sampleRate_ = sampleRate;
    if (sampleRate_ <= 0) throw std::runtime_error("the speech synthesiser does not start");
    espeak_SetSynthCallback(keepSound);
    const std::string voice = std::string("cmn-latn-pinyin+") + character.variant;
    if (espeak_SetVoiceByName(voice.c_str()) != EE_OK) throw std::runtime_error("there is no voice " + voice);
    // Voice and parameters belong to the whole library, so the speaker made last sets them.
    espeak_SetParameter(espeakPITCH, character.pitch, 0);
    espeak_SetParameter(espeakRANGE, character.liveliness, 0);
    // Retuning speeds the voice up by 1 / size, so it is read slower beforehand: at size 0.8, 200
    // words are read as 160 and come out as 200.
    espeak_SetParameter(espeakRATE, int(float(character.wordsPerMinute) * character.size), 0);
}

Recording Speaker::say(const std::string& pinyin) const {
    Samples read;
    // In synchronous mode this returns after the last callback, so the local buffer outlives its
    // use. The length counts the closing zero.
    if (espeak_Synth(pinyin.c_str(), pinyin.size() + 1, 0, POS_CHARACTER, 0, espeakCHARS_UTF8, nullptr, &read) != EE_OK)
        throw std::runtime_error("cannot be spoken: " + pinyin);
    // Above 1, the step shortens the sound and raises it. A synthesiser at 22050 Hz and a size of
    // 0.8 give 0.5 / 0.8 = 0.625 samples a step.
    Samples voice = retune(read, float(sampleRate_) / kSampleRate / character_.size);
    Band::pass(85, false).apply(voice);
    Band::peak(260, 1.1f, 3.5f).apply(voice);
    Band::peak(3400, 0.9f, -4).apply(voice);
    Band::pass(8200, true).apply(voice);
    voice = spoken(voice);
    if (voice.empty()) throw std::runtime_error("nothing was said: " + pinyin);
    level(voice);
    // Added after the levelling, so the breath stands in a fixed proportion to the finished voice.
    addBreath(voice, character_.breath);
    return Recording().add(voice, 0, 1).echo(0.16f);
}

/*
 * Mixes sounds into two channels of floats and writes them as an MP3 file of a chosen loudness.
 * Sounds and other recordings are added at their times, then a room may be laid over them and the
 * whole folded into a round. Writing measures the loudness through an ear-like filter, derives a
 * gain for each sample from it, and trims and fades what is not a round. The echo adds a second at
 * the end, so it belongs before the folding, which brings that tail back to the beginning.
 */
#include "Recording.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <sndfile.h>
#include <stdexcept>

namespace {

// Adds to what is already there and lengthens the target with silence where the sound reaches past
// its end.
void lay(const Samples& sound, size_t begin, float level, Samples& into) {
    if (into.size() < begin + sound.size()) into.resize(begin + sound.size());
    for (size_t index = 0; index < sound.size(); ++index)
        into[begin + index] += sound[index] * level;
}

// What an ear makes of the sound: it hears little of the lowest tones, and more of those around a voice's edge. These
// are the two filters by which broadcasters measure loudness.
class Ear {
public:
    float hear(float sample) { return low_.apply(edge_.apply(sample)); }

private:
    struct Filter {
        std::array<float, 5> factors; // of the last three samples, and of the last two results
        float in1 = 0, in2 = 0, out1 = 0, out2 = 0;

        // Each result depends on the two before it, so one filter serves one channel and must be
        // fed its samples in order.
        float apply(float in) {
            const float out =
                factors[0] * in + factors[1] * in1 + factors[2] * in2 - factors[3] * out1 - factors[4] * out2;
            in2 = in1, in1 = in;
            out2 = out1, out1 = out;
            return out;
        }
    };
    Filter edge_{{1.530841f, -2.650980f, 1.169079f, -1.663655f, 0.712595f}};
    Filter low_{{1, -2, 1, -1.9891697f, 0.9891990f}};
};

} // namespace

Recording& Recording::add(const Samples& sound, float second, float level, float pan) {
    // Pan becomes an angle from 0 to a quarter turn. The squares of cosine and sine add up to 1,
    // so a sound keeps its power wherever it sits: in the middle both sides get about 0.71.
    const float turn = (pan + 1) * std::numbers::pi_v<float> / 4;
    const auto begin = size_t(second * kSampleRate);
    lay(sound, begin, level * std::cos(turn), left_);
    lay(sound, begin, level * std::sin(turn), right_);
    return *this;
}

Recording& Recording::add(const Recording& other, float second, float level) {
    const auto begin = size_t(second * kSampleRate);
    lay(other.left_, begin, level, left_);
    lay(other.right_, begin, level, right_);
    return *this;
}

Recording& Recording::echo(float level) {
    const size_t tail = kSampleRate;
    for (auto* side : {&left_, &right_}) {
        // Each delay is fed from this untouched copy; otherwise the later ones would echo the
        // earlier ones as well.
        const Samples dry = *side;
        side->resize(dry.size() + tail);
        // Four echoes of lengths without a common measure blur into a room. The sides differ a little.
        for (const int delay : {1427, 1789, 2153, 2531}) {
            const size_t length = delay + (side == &right_ ? 37 : 0);
            Samples wet(dry.size() + tail);
            for (size_t index = length; index < wet.size(); ++index) {
                const size_t source = index - length;
                // Feeding the result back repeats the sound every `length` samples, each time at
                // 0.72 of the last. The longest delay comes round about 17 times in the added
                // second and has then sunk below 0.004.
                wet[index] = (source < dry.size() ? dry[source] : 0) + 0.72f * wet[source];
                (*side)[index] += wet[index] * level * 0.25f;
            }
        }
    }
    return *this;
}

Recording& Recording::loop(float seconds) {
    const auto length = size_t(seconds * kSampleRate);
    for (auto* side : {&left_, &right_}) {
        // With a round of 4 seconds, what lay at 4.5 is added at 0.5; a shorter recording is
        // filled up with silence. The length must come to at least one sample, as it is the
        // divisor below.
        const Samples all = *side;
        side->assign(length, 0);
        for (size_t index = 0; index < all.size(); ++index)
            (*side)[index % length] += all[index];
    }
    // Tells write() to neither trim nor fade, which would tear a hole where the end meets the
    // beginning.
    isRound_ = true;
    return *this;
}

float Recording::loudness() const {
    constexpr size_t Step = kSampleRate / 10, Steps = 4; // an ear takes in 0.4 seconds at a time
    // Energy is gathered in tenths of a second. The extra steps give even a very short sound one
    // full window of four.
    std::vector<float> energy(left_.size() / Step + Steps);
    for (const Samples* side : {&left_, &right_}) {
        Ear ear;
        for (size_t index = 0; index < side->size(); ++index) {
            const float heard = ear.hear((*side)[index]);
            energy[index / Step] += heard * heard;
        }
    }
    // The small floor keeps the logarithm finite for silence.
    float loudest = 1e-9f;
    for (size_t first = 0; first + Steps <= energy.size(); ++first)
        loudest = std::max(loudest, energy[first] + energy[first + 1] + energy[first + 2] + energy[first + 3]);
    return 10 * std::log10(loudest / (Step * Steps));
}

// How much each sample is raised, so that none comes above the ceiling. It changes within 5 milliseconds, before the
// peak comes: sudden changes are heard as cracks.
Samples Recording::gains(float gain, float ceiling) const {
    // 220 samples on either side.
    constexpr size_t Reach = kSampleRate / 200;
    const size_t length = left_.size();
    Samples lowest(length, gain);
    for (size_t index = 0; index < length; ++index) {
        const float peak = std::max(std::abs(left_[index]), std::abs(right_[index]));
        // Both sides share one gain, taken from the louder, so that a peak does not shift the
        // sound sideways.
        if (peak * gain <= ceiling) continue;
        const size_t end = std::min(length, index + Reach + 1);
        for (size_t near = index > Reach ? index - Reach : 0; near < end; ++near)
            lowest[near] = std::min(lowest[near], ceiling / peak);
    }
    // A running mean over 441 samples smooths the steps. Around a peak every value in that window
    // is already at or below ceiling / peak, so the mean is too. With a gain of 2 and a ceiling of
    // 0.9, a peak of 0.6 is held to 1.5.
    Samples result(length);
    double sum = 0;
    const auto at = [&](std::ptrdiff_t index) {
        return lowest[size_t(std::clamp(index, std::ptrdiff_t(0), std::ptrdiff_t(length) - 1))];
    };
    const auto reach = std::ptrdiff_t(Reach);
    for (std::ptrdiff_t near = -reach; near <= reach; ++near)
        sum += at(near);
    for (std::ptrdiff_t index = 0; index < std::ptrdiff_t(length); ++index) {
        result[size_t(index)] = float(sum / double(2 * reach + 1));
        // Slides the window on by one sample: one value enters, one leaves. The sum is a double so
        // that rounding does not pile up.
        sum += at(index + reach + 1) - at(index - reach);
    }
    return result;
}

void Recording::write(const std::filesystem::path& file, float loudness, float ceiling) const {
    // Decibels of amplitude: 6 more mean a factor of about 2.
    const Samples levels = gains(std::pow(10.f, (loudness - this->loudness()) / 20), ceiling);
    size_t length = left_.size(), fade = 0;
    if (!isRound_) { // what rings on below hearing is left out
        constexpr float Silence = 0.0004f;
        while (length > 0 &&
               std::max(std::abs(left_[length - 1]), std::abs(right_[length - 1])) * levels[length - 1] < Silence)
            --length;
        fade = std::min<size_t>(length, kSampleRate / 20);
    }
    std::vector<float> both;
    both.reserve(length * 2);
    for (size_t index = 0; index < length; ++index) {
        // The last twentieth of a second falls in a straight line. For a round `fade` is 0, so the
        // division is not reached.
        const float level = levels[index] * (length - index < fade ? float(length - index) / float(fade) : 1);
        both.push_back(left_[index] * level);
        both.push_back(right_[index] * level);
    }

    std::filesystem::create_directories(file.parent_path());
    SF_INFO format{};
    format.samplerate = kSampleRate;
    format.channels = 2;
    format.format = SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III;
    SNDFILE* stream = sf_open(file.c_str(), SFM_WRITE, &format);
    if (!stream) throw std::runtime_error(file.string() + ": " + sf_strerror(nullptr));
    const auto frames = sf_count_t(length);
    const bool complete = sf_writef_float(stream, both.data(), frames) == frames;
    // The stream is closed first in this condition, so it is released even when too few frames
    // were written.
    if (sf_close(stream) != 0 || !complete) throw std::runtime_error(file.string() + ": cannot be written");
}

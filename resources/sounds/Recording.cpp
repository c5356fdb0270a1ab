#include "Recording.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>
#include <sndfile.h>
#include <sstream>
#include <stdexcept>

Recording& Recording::add(const Samples& sound, float second, float level, float pan) {
    const auto begin = size_t(second * kSampleRate);
    if (left_.size() < begin + sound.size()) {
        left_.resize(begin + sound.size());
        right_.resize(begin + sound.size());
    }
    const float turn = (pan + 1) * std::numbers::pi_v<float> / 4;
    for (size_t index = 0; index < sound.size(); ++index) {
        left_[begin + index] += sound[index] * level * std::cos(turn);
        right_[begin + index] += sound[index] * level * std::sin(turn);
    }
    return *this;
}

Recording& Recording::melody(const Instrument& instrument, std::string_view notes, float secondsPerWord, float level,
                             float pan, float begin) {
    std::istringstream words{std::string(notes)};
    std::string word;
    for (float second = begin; words >> word; second += secondsPerWord)
        if (word != "-") add(instrument.play(noteFrequency(word), 2.6f), second, level, pan);
    return *this;
}

Recording& Recording::sing(std::string_view notes, float secondsPerWord, float level, float pan, float begin) {
    constexpr int kBreath = 6; // words that one breath lasts
    std::istringstream stream{std::string(notes)};
    const std::vector<std::string> words(std::istream_iterator<std::string>(stream), {});
    for (size_t place = 0; place < words.size(); ++place) {
        if (words[place] == "-") continue;
        int length = 1;
        while (length < kBreath && place + length < words.size() && words[place + length] == "-")
            ++length;
        add(flute(noteFrequency(words[place]), secondsPerWord * float(length) + 0.1f),
            begin + secondsPerWord * float(place), level, pan);
    }
    return *this;
}

Recording& Recording::echo(float level) {
    const size_t tail = kSampleRate;
    for (auto* side : {&left_, &right_}) {
        const Samples dry = *side;
        side->resize(dry.size() + tail);
        // Four echoes of lengths without a common measure blur into a room. The sides differ a little.
        for (const int delay : {1427, 1789, 2153, 2531}) {
            const size_t length = delay + (side == &right_ ? 37 : 0);
            Samples wet(dry.size() + tail);
            for (size_t index = length; index < wet.size(); ++index) {
                const size_t source = index - length;
                wet[index] = (source < dry.size() ? dry[source] : 0) + 0.72f * wet[source];
                (*side)[index] += wet[index] * level * 0.25f;
            }
        }
    }
    return *this;
}

void Recording::write(const std::filesystem::path& file, float loudest) const {
    float peak = 1e-6f;
    for (size_t index = 0; index < left_.size(); ++index)
        peak = std::max({peak, std::abs(left_[index]), std::abs(right_[index])});
    // What rings on below hearing is left out.
    constexpr float kSilence = 0.001f;
    size_t length = left_.size();
    while (length > 0 && std::max(std::abs(left_[length - 1]), std::abs(right_[length - 1])) < kSilence * peak)
        --length;
    const size_t fade = std::min<size_t>(length, kSampleRate / 20);
    std::vector<float> both;
    both.reserve(length * 2);
    for (size_t index = 0; index < length; ++index) {
        const float level = loudest / peak * std::min(1.f, float(length - index) / fade);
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
    if (sf_close(stream) != 0 || !complete) throw std::runtime_error(file.string() + ": cannot be written");
}

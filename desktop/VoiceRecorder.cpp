/*
 * Records from the default microphone through SDL's own queue and returns the samples as a WAV
 * file. start() opens the device and sets a time limit, stop() empties the queue, and cancel()
 * closes the device for both. A device_ of 0 means that nothing is being recorded.
 */
#include "desktop/VoiceRecorder.h"

#include "engine/core/Log.h"
#include "framework/QELDirector.h"

#include <SDL.h>

namespace {

// What a voice needs; the library makes it of whatever the microphone gives.
constexpr int SamplesPerSecond = 16000;
constexpr int BytesPerSample = 2;
constexpr float LongestRecording = 65; // seconds
constexpr const char* Clock = "desktop voice recorder";

// Lowest byte first, as WAV wants it: 16000 is 0x3E80, so two bytes give 80 3E.
std::string number(std::uint32_t value, int bytes) {
    std::string text;
    for (int i = 0; i < bytes; ++i)
        text += char(value >> (8 * i) & 0xff);
    return text;
}

std::string writeWav(const std::string& samples) {
    const auto length = std::uint32_t(samples.size());
    constexpr int Plain = 1, Channels = 1;
    // The first size leaves out its own eight bytes of the 44-byte header, hence 36 + length.
    return "RIFF" + number(36 + length, 4) + "WAVEfmt " + number(16, 4) + number(Plain, 2) + number(Channels, 2) +
           number(SamplesPerSecond, 4) + number(SamplesPerSecond * BytesPerSample, 4) + number(BytesPerSample, 2) +
           number(8 * BytesPerSample, 2) + "data" + number(length, 4) + samples;
}

bool hasSound() {
    static const bool isReady = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
    return isReady;
}

} // namespace

// SDL gives -1 when it cannot list the devices, though one may still open; that counts as a
// microphone.
bool VoiceRecorder::hasMicrophone() { return hasSound() && SDL_GetNumAudioDevices(SDL_TRUE) != 0; }

bool VoiceRecorder::start() {
    cancel();
    SDL_AudioSpec wanted{};
    wanted.freq = SamplesPerSecond;
    wanted.format = AUDIO_S16LSB;
    wanted.channels = 1;
    wanted.samples = 1024;
    // Without a callback SDL queues the samples for stop() to fetch; with no changes allowed it
    // converts to the wanted format.
    device_ = hasSound() ? SDL_OpenAudioDevice(nullptr, SDL_TRUE, &wanted, nullptr, 0) : 0;
    if (device_ == 0) {
        engine::log("Cannot record: %s", SDL_GetError());
        return false;
    }
    SDL_PauseAudioDevice(device_, SDL_FALSE);
    // When the limit is reached the recording is dropped, and a later stop() returns "".
    qel::QELDirector::getInstance()->schedule([this](float) { cancel(); }, 0, 0, LongestRecording, {}, Clock);
    return true;
}

std::string VoiceRecorder::stop() {
    if (device_ == 0) return "";
    std::string samples(SDL_GetQueuedAudioSize(device_), '\0');
    // Cut to what really came; this has to happen before cancel(), as closing the device discards
    // the queue.
    samples.resize(SDL_DequeueAudio(device_, samples.data(), Uint32(samples.size())));
    cancel();
    return samples.empty() ? "" : writeWav(samples);
}

void VoiceRecorder::cancel() {
    if (device_ == 0) return;
    SDL_CloseAudioDevice(device_);
    device_ = 0;
    qel::QELDirector::getInstance()->unschedule({}, Clock);
}

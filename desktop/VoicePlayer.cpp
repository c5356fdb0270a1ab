#include "desktop/VoicePlayer.h"

#include "engine/sound/Audio.h"
#include "engine/sound/Voice.h"
#include "engine/store/Files.h"
#include "framework/QELDirector.h"

#include <filesystem>

namespace {

void tell(const char* state, const std::string& address) {
    fn::FunctionFactory::getInstance()->invoke("audioPlayer_callback", std::string(state) + " " + address);
}

} // namespace

void VoicePlayer::start(const std::string& address) {
    stop();
    qel::QELDirector* director = qel::QELDirector::getInstance();
    director->downloadFile(
        address, [this, address](const std::string& file) { play(address, file); }, self_);
    constexpr float Often = 0.1f;
    const auto look = [this, address, director](float) {
        if (director->isValidTarget(self_) || engine::audio().isPlaying(sound_)) return;
        stop(); // or it could not be had
        tell("finish", address);
    };
    director->schedule(look, Often, -1u, 0, self_);
}

void VoicePlayer::stop() {
    self_.leave();
    if (sound_ != engine::Audio::None) engine::audio().stop(std::exchange(sound_, engine::Audio::None));
}

// A machine without a sound device is silent, but the message shows all the same. What is no voice, as where a network
// has answered with a page of its own, is fetched anew the next time.
void VoicePlayer::play(const std::string& address, const std::string& file) {
    if (!engine::isVoice(engine::files().readText(file))) {
        std::error_code ignored;
        std::filesystem::remove(file, ignored);
        return;
    }
    sound_ = engine::audio().play(file);
    tell("playing", address);
}

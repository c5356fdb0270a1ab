#include "desktop/VoicePlayer.h"

#include "engine/sound/Audio.h"
#include "framework/QELDirector.h"

namespace {

void tell(const char* state, const std::string& address) {
    fn::FunctionFactory::getInstance()->invoke("audioPlayer_callback", std::string(state) + " " + address);
}

} // namespace

void VoicePlayer::start(const std::string& address) {
    stop();
    qel::QELDirector::getInstance()->downloadFile(
        address, [this, address](const std::string& file) { play(address, file); }, self_);
}

void VoicePlayer::stop() {
    self_.leave();
    if (sound_ != engine::Audio::None) engine::audio().stop(std::exchange(sound_, engine::Audio::None));
}

// A machine without a sound device is silent, but the message shows all the same.
void VoicePlayer::play(const std::string& address, const std::string& file) {
    sound_ = engine::audio().play(file);
    tell("playing", address);
    constexpr float often = 0.1f;
    qel::QELDirector::getInstance()->schedule(
        [this, address](float) {
            if (engine::audio().isPlaying(sound_)) return;
            stop();
            tell("finish", address);
        },
        often, -1u, 0, self_);
}

// The director's sounds. The server decides for each user which of the two ways of playing is used.
#include "framework/QELDirector.h"

#include "engine/sound/Audio.h"
#include "engine/store/Settings.h"

namespace qel {

namespace {

constexpr const char* EffectsVolume = "EffectsVolume";
constexpr const char* MusicVolume = "MusicVolume";
constexpr int StandardVolume = 50;

enum AudioType { SoundsWithIds = 1, MusicChannel = 2 };

// Was to play while the music was turned off. It begins once somebody turns it up.
struct Tune {
    std::string file;
    bool loop = true;
};
Tune mutedTune;

float share(int percent) { return float(percent) / 100; }

} // namespace

void QELDirector::setEffectsVolume(int volume) { engine::settings().setInt(EffectsVolume, volume); }

int QELDirector::getEffectsVolume() const { return engine::settings().getInt(EffectsVolume, StandardVolume); }

void QELDirector::setMusicVolume(int volume) {
    engine::settings().setInt(MusicVolume, volume);
    if (musicId_ >= 0) engine::audio().setVolume(musicId_, share(volume));
    if (const Tune tune = mutedTune; volume > 0 && !tune.file.empty()) playMusic(tune.file, tune.loop);
}

int QELDirector::getMusicVolume() const { return engine::settings().getInt(MusicVolume, StandardVolume); }

void QELDirector::playEffect(const std::string& file, bool loop) {
    const int volume = getEffectsVolume();
    if (volume > 0 && (audioType == SoundsWithIds || audioType == MusicChannel))
        engine::audio().play(file, loop, share(volume));
}

void QELDirector::playMusic(const std::string& file, bool loop) {
    const int volume = getMusicVolume();
    if (volume <= 0) {
        mutedTune = {file, loop};
        return;
    }
    stopMusic();
    if (audioType == SoundsWithIds) musicId_ = engine::audio().play(file, loop, share(volume));
    if (audioType == MusicChannel) engine::audio().playMusic(file, loop, share(volume));
    engine::log("playMusic %s %f musicId= %d", file.c_str(), double(share(volume)), musicId_);
}

void QELDirector::stopMusic() {
    mutedTune = {};
    if (audioType != SoundsWithIds && audioType != MusicChannel) return;
    // Both: the type may have changed while the music played.
    if (musicId_ >= 0) engine::audio().stop(musicId_);
    engine::audio().stopMusic();
}

} // namespace qel

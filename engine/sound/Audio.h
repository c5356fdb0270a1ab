// Sounds with ids, and one music channel apart from them. A missing file is silence with a log line; a machine without
// a sound device stays silent.
#pragma once

#include <memory>
#include <string>

namespace engine {

class Audio {
public:
    static constexpr int None = -1;

    // Volumes from 0 to 1. The id is None when nothing plays.
    int play(const std::string& file, bool loop = false, float volume = 1);
    void stop(int id);
    void setVolume(int id, float volume);
    bool isPlaying(int id) const;
    void stopAll();
    // Music too. A sound of the game that begins until resumeAll() is not played, unless it is repeated.
    void pauseAll();
    void resumeAll();

    // What is repeated goes on where it was stopped the last time; so does a repeated sound that is streamed.
    void playMusic(const std::string& file, bool loop, float volume);
    void stopMusic();
    void setMusicVolume(float volume);

private:
    friend Audio& audio();
    Audio();
    ~Audio();
    struct State;
    std::unique_ptr<State> state_;
};

Audio& audio();

} // namespace engine

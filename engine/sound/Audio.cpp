#include "engine/sound/Audio.h"

#include "engine/core/Log.h"
#include "engine/sound/Voice.h"
#include "engine/store/Files.h"

#include <SDL.h>
#include <SDL_mixer.h>
#include <algorithm>
#include <array>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <utility>

namespace engine {

namespace {

constexpr int Channels = 32;
constexpr int Stream = Channels; // the mixer's place for one piece of music, which it reads while it plays

// Sounds up to this size (some 10 seconds) are kept for the next time; music played as a sound is not.
constexpr std::size_t KeptSize = 2 << 20;

using Chunk = std::shared_ptr<Mix_Chunk>;
using Music = std::unique_ptr<Mix_Music, void (*)(Mix_Music*)>;

// Of another player. What is checked is what is played: the file is read once.
Mix_Chunk* loadVoice(const std::string& path) {
    const std::string bytes = files().readText(path);
    if (isVoice(bytes)) return Mix_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1);
    Mix_SetError("it is no voice");
    return nullptr;
}

int mixerVolume(float volume) { return int(std::clamp(volume, 0.f, 1.f) * MIX_MAX_VOLUME + 0.5f); }

} // namespace

// Opening the device and decoding a piece of music take longer than a frame, so a thread of its own does all of that,
// in the order of the calls. What both sides know is which sounds have not ended yet.
struct Audio::State {
    std::mutex mutex;
    std::condition_variable filled;
    std::deque<std::function<void()>> tasks;
    std::set<int> playing;
    std::array<int, Channels + 1> channelSounds{}; // the id that plays on each channel, 0 when none does
    bool silent = false;                           // there is no device
    bool stopped = false;
    int lastId = 0;

    // Of the sound thread.
    std::map<std::string, Chunk> kept;
    std::array<Chunk, Channels> chunks;
    Music music{nullptr, Mix_FreeMusic};
    std::string repeated;                 // the file of the music that plays, if it is repeated
    std::map<std::string, double> places; // the second at which repeated music was stopped
    bool paused = false;
    static inline State* current = nullptr; // for the mixer's callback, which takes no data
    std::thread thread{[this] { work(); }};

    void run(std::function<void()> task) {
        std::lock_guard lock(mutex);
        if (silent) return;
        tasks.push_back(std::move(task));
        filled.notify_one();
    }

    void work() {
        const bool isOpen = openDevice();
        std::unique_lock lock(mutex);
        silent = !isOpen;
        if (silent) playing.clear();
        while (!silent) {
            filled.wait(lock, [this] { return stopped || !tasks.empty(); });
            if (stopped) break;
            const std::function<void()> task = std::move(tasks.front());
            tasks.pop_front();
            lock.unlock();
            task();
            lock.lock();
        }
        tasks.clear();
        lock.unlock();
        if (isOpen) closeDevice();
    }

    bool openDevice() {
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || Mix_OpenAudio(44100, MIX_DEFAULT_FORMAT, 2, 1024) != 0) {
            log("No sound here: %s", SDL_GetError());
            SDL_QuitSubSystem(SDL_INIT_AUDIO);
            return false;
        }
        Mix_Init(MIX_INIT_MP3 | MIX_INIT_OGG);
        Mix_AllocateChannels(Channels);
        current = this;
        Mix_ChannelFinished([](int channel) { current->channelFinished(channel); });
        return true;
    }

    void closeDevice() {
        Mix_HaltChannel(-1);
        music.reset();
        chunks = {};
        kept.clear();
        Mix_CloseAudio();
        Mix_Quit();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    // Comes on the device's thread.
    void channelFinished(int channel) {
        std::lock_guard lock(mutex);
        playing.erase(std::exchange(channelSounds[std::size_t(channel)], 0));
    }

    // What the game says while all is held would come out at once in the end. Voices wait: nobody repeats them.
    bool isMissed(const std::string& path, bool loop) const { return paused && !loop && isOfTheGame(path); }

    void start(int id, const std::string& path, bool loop, float volume) {
        // What is repeated is music as a rule: decoded as a whole, it would hold up the sounds behind it.
        if (loop && !music && isOfTheGame(path)) return startStream(id, path, volume);
        const Chunk chunk = isMissed(path, loop) ? nullptr : load(path);
        for (int channel = 0; channel < Channels; ++channel)
            if (!Mix_Playing(channel)) chunks[std::size_t(channel)].reset();
        const auto free = std::find(chunks.begin(), chunks.end(), nullptr);
        const int channel = int(free - chunks.begin());
        {
            std::lock_guard lock(mutex);
            if (!chunk || free == chunks.end()) playing.erase(id);
            if (!playing.contains(id)) return; // or it was stopped meanwhile
            channelSounds[std::size_t(channel)] = id;
        }
        *free = chunk;
        Mix_Volume(channel, mixerVolume(volume));
        Mix_PlayChannel(channel, chunk.get(), loop ? -1 : 0);
        if (paused) Mix_Pause(channel);
    }

    // And no voice of another player.
    static bool isOfTheGame(const std::string& path) { return !path.starts_with(files().writablePath()); }

    Chunk load(const std::string& path) {
        const auto found = kept.find(path);
        if (found != kept.end()) return found->second;
        const Chunk chunk(isOfTheGame(path) ? Mix_LoadWAV(path.c_str()) : loadVoice(path), [](Mix_Chunk* sound) {
            if (sound) Mix_FreeChunk(sound);
        });
        if (!chunk) log("Cannot play %s: %s", path.c_str(), Mix_GetError());
        if (chunk && isOfTheGame(path) && chunk->alen <= KeptSize) kept[path] = chunk;
        return chunk;
    }

    void startStream(int id, const std::string& path, float volume) {
        {
            std::lock_guard lock(mutex);
            if (!playing.contains(id)) return; // it was stopped meanwhile
            channelSounds[Stream] = id;
        }
        startMusic(path, true, volume);
        if (!music) channelFinished(Stream);
    }

    void stopMusic() {
        if (music && !repeated.empty()) places[repeated] = Mix_GetMusicPosition(music.get());
        music.reset();
        channelFinished(Stream);
    }

    // Repeated music goes on where it was stopped. Each round changes the tune: else one would hear no more than its
    // beginning all evening.
    void startMusic(const std::string& path, bool loop, float volume) {
        constexpr int FadeIn = 600; // milliseconds
        repeated = loop ? path : "";
        const double place = loop ? std::max(0., places[path]) : 0;
        music.reset(Mix_LoadMUS(path.c_str()));
        Mix_VolumeMusic(mixerVolume(volume));
        if (!music || Mix_FadeInMusicPos(music.get(), loop ? -1 : 1, place > 0 ? FadeIn : 0, place) != 0)
            log("Cannot play %s: %s", path.c_str(), Mix_GetError());
        if (paused) Mix_PauseMusic();
    }

    // Does something with the channel that plays the sound, if it still does.
    void onChannel(int id, std::function<void(int channel)> change) {
        run([this, id, change = std::move(change)] {
            std::unique_lock lock(mutex);
            const auto found = std::find(channelSounds.begin(), channelSounds.end(), id);
            lock.unlock();
            if (found != channelSounds.end()) change(int(found - channelSounds.begin()));
        });
    }
};

Audio::Audio()
    : state_(std::make_unique<State>()) {}

Audio::~Audio() {
    {
        std::lock_guard lock(state_->mutex);
        state_->stopped = true;
        state_->filled.notify_one();
    }
    state_->thread.join();
}

int Audio::play(const std::string& file, bool loop, float volume) {
    const std::string path = files().find(file);
    if (path.empty()) log("No such sound: %s", file.c_str());
    int id = None;
    {
        std::lock_guard lock(state_->mutex);
        if (path.empty() || state_->silent) return None;
        id = ++state_->lastId;
        state_->playing.insert(id);
    }
    state_->run([state = state_.get(), id, path, loop, volume] { state->start(id, path, loop, volume); });
    return id;
}

void Audio::stop(int id) {
    state_->onChannel(id, [state = state_.get()](int channel) {
        channel == Stream ? state->stopMusic() : void(Mix_HaltChannel(channel));
    });
    std::lock_guard lock(state_->mutex);
    state_->playing.erase(id);
}

void Audio::setVolume(int id, float volume) {
    state_->onChannel(id, [volume](int channel) {
        channel == Stream ? Mix_VolumeMusic(mixerVolume(volume)) : Mix_Volume(channel, mixerVolume(volume));
    });
}

bool Audio::isPlaying(int id) const {
    std::lock_guard lock(state_->mutex);
    return state_->playing.contains(id);
}

void Audio::stopAll() {
    state_->run([state = state_.get()] {
        Mix_HaltChannel(-1);
        std::unique_lock lock(state->mutex);
        const bool isStreamed = state->channelSounds[Stream] != 0; // and no music of playMusic()
        lock.unlock();
        if (isStreamed) state->stopMusic();
    });
    std::lock_guard lock(state_->mutex);
    state_->playing.clear();
}

void Audio::pauseAll() {
    state_->run([state = state_.get()] {
        state->paused = true;
        Mix_Pause(-1);
        Mix_PauseMusic();
    });
}

void Audio::resumeAll() {
    state_->run([state = state_.get()] {
        state->paused = false;
        Mix_Resume(-1);
        Mix_ResumeMusic();
    });
}

void Audio::playMusic(const std::string& file, bool loop, float volume) {
    const std::string path = files().find(file);
    if (path.empty()) log("No such music: %s", file.c_str());
    state_->run([state = state_.get(), path, loop, volume] {
        state->stopMusic();
        if (!path.empty()) state->startMusic(path, loop, volume);
    });
}

void Audio::stopMusic() {
    state_->run([state = state_.get()] { state->stopMusic(); });
}

void Audio::setMusicVolume(float volume) {
    state_->run([volume] { Mix_VolumeMusic(mixerVolume(volume)); });
}

Audio& audio() {
    static Audio audio;
    return audio;
}

} // namespace engine

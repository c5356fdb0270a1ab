/*
 * Writes music down as timed notes and plays them through FluidSynth into a stereo recording.
 * Words of notation become keys with small human deviations, and each player gets a MIDI channel
 * by instrument and seat. Recording seats the players, turns the notes into a sorted list of
 * begins and ends, and feeds these to the synthesiser between small blocks of sound. One
 * synthesiser serves the whole program and is reset before each use, so recordings must be made
 * one after another.
 */
#include "Score.h"

#include <algorithm>
#include <array>
#include <fluidsynth.h>
#include <iterator>
#include <map>
#include <memory>
#include <random>
#include <ranges>
#include <sstream>
#include <stdexcept>
#include <string>
#include <utility>

namespace {

constexpr int Drums = 9; // their channel
// Seconds until the key is let go, for players who do not hold their notes.
constexpr float RingsOn = 3.5f;
constexpr float LongestBreath = 8; // words

// The samples, as Debian's packages bring them.
constexpr const char* SoundFonts[] = {"/usr/share/sounds/sf3/FluidR3Mono_GM.sf3",
                                      "/usr/share/sounds/sf2/FluidR3_GM.sf2"};

// Middle D is key 62, so "5'" gives 62 + 7 + 12 = 81. A first character outside "0" to "7" throws
// std::out_of_range.
int keyOf(std::string_view note) {
    constexpr std::array<int, 8> Semitones{0, 0, 2, 4, 5, 7, 9, 11};
    constexpr int MiddleD = 62;
    int key = MiddleD + Semitones.at(size_t(note.at(0) - '0'));
    for (const char mark : note.substr(1))
        key += mark == '\'' ? 12 : -12;
    return key;
}

// The lower bound matters for strength: in MIDI a note begun with 0 is a note ended. The upper one
// catches accents that lift a strong note above 1.
int midi(float share) { return std::clamp(int(share * 127), 1, 127); }

// The synthesiser that plays the samples. It takes a moment to read them, so there is one for all recordings.
class Stage {
public:
    Stage()
        : settings_(new_fluid_settings(), delete_fluid_settings) {
        fluid_set_log_function(FLUID_INFO, nullptr, nullptr);
        fluid_set_log_function(FLUID_WARN, nullptr, nullptr);
        fluid_settings_setnum(settings_.get(), "synth.sample-rate", kSampleRate);
        fluid_settings_setnum(settings_.get(), "synth.gain", 0.5);
        fluid_settings_setint(settings_.get(), "synth.chorus.active", 0);
        fluid_settings_setint(settings_.get(), "synth.polyphony", 512);
        fluid_settings_setint(settings_.get(), "synth.dynamic-sample-loading", 1);
        // Made only now, because the synthesiser takes settings such as the sample rate when it is
        // created.
        synth_ = {new_fluid_synth(settings_.get()), delete_fluid_synth};
        // The first file that loads is enough; the second is tried when that fails.
        const bool isLoaded = std::ranges::any_of(SoundFonts, [this](const char* file) {
            return fluid_is_soundfont(file) && fluid_synth_sfload(synth_.get(), file, 1) != FLUID_FAILED;
        });
        if (!isLoaded) throw std::runtime_error("there are no sampled instruments: install fluidr3mono-gm-soundfont");
    }

    fluid_synth_t* synth() { return synth_.get(); }

private:
    // Declared before the synthesiser and therefore destroyed after it, which still uses the
    // settings.
    std::unique_ptr<fluid_settings_t, void (*)(fluid_settings_t*)> settings_;
    std::unique_ptr<fluid_synth_t, void (*)(fluid_synth_t*)> synth_{nullptr, delete_fluid_synth};
};

fluid_synth_t* emptyStage() {
    static Stage stage;
    // Silences notes and clears the controllers that an earlier recording left behind.
    fluid_synth_system_reset(stage.synth());
    return stage.synth();
}

void seat(fluid_synth_t* synth, int channel, const Musician& musician) {
    constexpr int Volume = 7, Pan = 10, Room = 91;
    // The drum channel keeps the drum set that it has after a reset.
    if (channel != Drums) fluid_synth_program_change(synth, channel, musician.instrument);
    fluid_synth_cc(synth, channel, Volume, 110);
    fluid_synth_cc(synth, channel, Pan, midi((musician.pan + 1) / 2));
    fluid_synth_cc(synth, channel, Room, midi(musician.room));
}

} // namespace

// Finds the player's channel or gives him a new one. Room is not compared, so the first player of
// an instrument and seat settles it for later ones. Places from 9 on move up by one to leave the
// drum channel free; MIDI's sixteen channels hold fifteen players beside it.
int Score::channelOf(const Musician& musician) {
    const auto same = [&](const Musician& other) {
        return other.instrument == musician.instrument && other.pan == musician.pan;
    };
    const auto known = std::ranges::find_if(musicians_, same);
    const int place = int(known - musicians_.begin());
    if (known == musicians_.end()) musicians_.push_back(musician);
    return place < Drums ? place : place + 1;
}

// People play neither quite in time nor all notes alike: the first of a bar is the strongest.
Score& Score::play(const Musician& musician, std::string_view notes, float secondsPerWord, float strength,
                   float begin) {
    std::istringstream stream{std::string(notes)};
    const std::vector<std::string> words(std::istream_iterator<std::string>(stream), {});
    const int channel = channelOf(musician);
    // Seeded by the notes written so far: the same score always comes out the same, while later
    // parts stray differently.
    std::minstd_rand random(unsigned(notes_.size()) + 1);
    std::uniform_real_distribution<float> human(-1, 1);
    for (size_t place = 0; place < words.size(); ++place) {
        if (words[place] == "-") continue;
        const auto next = std::find_if(words.begin() + std::ptrdiff_t(place) + 1, words.end(),
                                       [](const std::string& word) { return word != "-"; });
        // Counts the words up to the next note: in "1 - - 2" the first lasts 3. A "-" before any
        // note is a rest.
        const float written = std::min(LongestBreath, float(next - words.begin()) - float(place));
        const float second = std::max(0.f, begin + secondsPerWord * float(place) + 0.008f * human(random));
        // A bar is eight words: the first is strongest, the fifth a little raised, the others are
        // held back.
        const float accent = place % 8 == 0 ? 1.12f : place % 4 == 0 ? 1.05f : 0.95f;
        notes_.push_back({second, second + (musician.holds ? written * secondsPerWord : RingsOn), channel,
                          keyOf(words[place]), midi(strength * accent * (1 + 0.07f * human(random)))});
    }
    return *this;
}

Score& Score::strike(Drum drum, float second, float strength) {
    notes_.push_back({second, second + 0.1f, Drums, int(drum), midi(strength)});
    return *this;
}

Recording Score::record() const {
    constexpr float DiesAway = 4;
    constexpr size_t Step = 64; // samples; the synthesiser begins notes no more exactly
    fluid_synth_t* synth = emptyStage();
    for (size_t place = 0; place < musicians_.size(); ++place)
        seat(synth, int(place) + (int(place) >= Drums), musicians_[place]);
    seat(synth, Drums, {});

    std::vector<Note> notes = notes_;
    // The parts were written one after another, but the walk below needs them in order of time.
    std::ranges::stable_sort(notes, {}, &Note::begin);
    struct Event {
        float second;
        const Note* note;
        bool isEnd;
    };
    std::vector<Event> events;
    std::map<std::pair<int, int>, float> again; // when each key of a channel is struck next
    // Going backwards, the map knows when each key is struck next. An end names only the key, so a
    // note that rang past the next stroke would cut that one off: struck at 0 and again at 1, the
    // first ends at 1, not at 3.5.
    for (const Note& note : std::views::reverse(notes)) {
        float& next = again.try_emplace({note.channel, note.key}, note.end).first->second;
        events.insert(events.end(), {{note.begin, &note, false}, {std::min(note.end, next), &note, true}});
        next = note.begin;
    }
    // At the same moment ends come before begins, or a repeated key would be silenced as soon as
    // it is struck.
    std::ranges::sort(events, {}, [](const Event& event) { return std::pair(event.second, !event.isEnd); });

    const float end = events.empty() ? 0 : events.back().second + DiesAway;
    Samples left(size_t(end * kSampleRate) / Step * Step), right(left.size());
    auto next = events.begin();
    for (size_t sample = 0; sample < left.size(); sample += Step) {
        // Events take effect at the first block that starts at or after their time, so at most
        // about 1.5 milliseconds late.
        for (; next != events.end() && next->second * kSampleRate <= float(sample); ++next) {
            const auto& [begin, finish, channel, key, strength] = *next->note;
            next->isEnd ? fluid_synth_noteoff(synth, channel, key) : fluid_synth_noteon(synth, channel, key, strength);
        }
        fluid_synth_write_float(synth, Step, left.data(), int(sample), 1, right.data(), int(sample), 1);
    }
    return {std::move(left), std::move(right)};
}

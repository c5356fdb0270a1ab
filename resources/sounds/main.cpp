// Makes the hall's sounds: sound_maker OUT_FOLDER
#include "Recording.h"

#include <cstdio>
#include <functional>
#include <iterator>
#include <sstream>

namespace {

// Notes one after the other, in a room.
Recording run(const Instrument& instrument, const char* notes, float secondsApart) {
    return Recording().melody(instrument, notes, secondsApart, 1).echo(0.4f);
}

Recording tap(float frequency) { return Recording().add(Instrument::wood.play(frequency, 0.12f), 0, 1); }

Recording deal() {
    return Recording().add(rush(1800, 5200, 0.11f), 0, 1).add(Instrument::wood.play(900, 0.05f), 0.08f, 0.25f);
}

Recording playCards() {
    return Recording()
        .add(rush(3200, 900, 0.1f), 0, 0.8f)
        .add(drum(190, 90, 0.16f), 0.06f, 0.9f)
        .add(Instrument::wood.play(700, 0.08f), 0.06f, 0.4f);
}

Recording coins() {
    Recording recording;
    float second = 0;
    for (const float pitch : {2100.f, 2500.f, 1900.f, 2800.f, 2300.f, 3100.f}) {
        recording.add(Instrument::coin.play(pitch, 0.5f), second, 0.7f, pitch > 2400 ? 0.4f : -0.4f);
        second += 0.065f;
    }
    return recording.echo(0.2f);
}

Recording bomb() {
    return Recording()
        .add(drum(150, 34, 1.6f), 0, 1)
        .add(rush(2400, 90, 1.3f), 0, 0.9f)
        .add(drum(90, 28, 1.2f), 0.12f, 0.7f)
        .echo(0.5f);
}

Recording wheel() {
    Recording recording;
    float second = 0;
    for (float pause = 0.045f; pause < 0.42f; pause *= 1.085f) {
        recording.add(Instrument::wood.play(1500, 0.06f), second, 0.8f);
        second += pause;
    }
    return recording;
}

Recording magic() {
    return Recording()
        .add(rush(600, 6000, 0.5f), 0, 0.5f)
        .melody(Instrument::bell, "5' 1'' 3''", 0.09f, 0.6f)
        .echo(0.5f);
}

Recording splash() { return Recording().add(rush(2600, 240, 0.28f), 0, 1).add(drum(240, 70, 0.2f), 0, 0.8f); }

Recording plane() { return Recording().add(rush(300, 2600, 1.1f), 0, 1).add(rush(2600, 200, 1.2f), 0.9f, 1); }

Recording thunder() {
    return Recording().add(rush(5000, 400, 0.5f), 0, 1).add(drum(220, 40, 0.6f), 0.05f, 1).echo(0.4f);
}

// The tunes of the tables. A word is half a beat.
constexpr const char* kEvening = "5 - 6 1' 5 - 3 - 2 - 3 5 2 - - - 1 - 2 3 5 - 6 - 5 - - - - - - - "
                                 "6 - 1' 2' 6 - 5 - 3 - 5 6 3 - 2 - 1 - 2 3 2 - 6, - 1 - - - - - - - "
                                 "3' - 2' 1' 2' - - - 1' - 6 5 6 - - - 5 - 3 5 6 - 1' - 2' - - - - - - - "
                                 "3' - 2' 1' 6 - 5 - 6 - 5 3 2 - 3 - 5 - 3 2 1 - 6, - 1 - - - - - - -";
constexpr const char* kEveningBass =
    "1, - 5, - 1 - 5, - 6,, - 3, - 6, - 3, - 1, - 5, - 1 - 5, - 5,, - 2, - 5, - 2, - "
    "6,, - 3, - 6, - 3, - 1, - 5, - 1 - 5, - 6,, - 3, - 5,, - 2, - 1, - 5, - 1 - - - "
    "1, - 5, - 1 - 5, - 6,, - 3, - 6, - 3, - 6,, - 3, - 6, - 3, - 5,, - 2, - 5, - 2, - "
    "1, - 5, - 1 - 5, - 6,, - 3, - 6, - 3, - 5,, - 2, - 5, - 2, - 1, - 5, - 1 - - -";
constexpr const char* kLake = "1' - - 6 5 - 6 - 3 - - 5 6 - - - 1' - - 2' 3' - 2' 1' 6 - - - - - - - "
                              "5 - - 6 1' - 6 5 3 - - 2 3 - - - 5 - 3 2 1 - 2 3 5, - - - - - - - "
                              "3 - - 5 6 - 5 6 1' - - 6 5 - - - 6 - 5 3 2 - 3 5 1 - - - - - - -";
constexpr const char* kLakeBass = "6,, - 3, - 6, - 3, - 1, - 5, - 1 - 5, - 6,, - 3, - 6, - 3, - 6,, - 3, - 6, - - - "
                                  "1, - 5, - 1 - 5, - 6,, - 3, - 6, - 3, - 1, - 5, - 1 - 5, - 5,, - 2, - 5, - - - "
                                  "1, - 5, - 1 - 5, - 6,, - 3, - 6, - 3, - 5,, - 2, - 5, - 2, - 1, - 5, - 1 - - -";
constexpr const char* kRace = "6 6 1' 6 5 6 3 5 6 6 1' 2' 3' 2' 1' 6 5 5 6 5 3 5 2 3 5 3 5 6 1' 6 5 3 "
                              "6 6 1' 6 5 6 3 5 6 1' 2' 3' 5' 3' 2' 1' 2' 1' 6 5 6 5 3 2 3 5 6 1' 6 - - -";
constexpr const char* kRaceBass =
    "6,, 6, 3, 6, 6,, 6, 3, 6, 6,, 6, 3, 6, 1, 1 5, 1 5,, 5, 2, 5, 5,, 5, 2, 5, 1, 1 5, 1 1, 1 5, 1 "
    "6,, 6, 3, 6, 6,, 6, 3, 6, 1, 1 5, 1 1, 1 5, 1 5,, 5, 2, 5, 5,, 5, 2, 5, 3,, 3, 6, 3, 6,, - - -";

Recording tune(const char* melody, const char* bass, float secondsPerWord) {
    return Recording()
        .melody(Instrument::zither, melody, secondsPerWord, 0.8f, 0.25f)
        .melody(Instrument::zither, bass, secondsPerWord, 0.4f, -0.3f)
        .echo(0.5f);
}

// Every fourth word of a melody: what bells recall of it.
std::string remembered(const std::string& melody) {
    std::istringstream words(melody);
    std::string result;
    std::string word;
    for (int place = 0; words >> word; ++place)
        result += (place % 4 == 0 ? word : "-") + " ";
    return result;
}

// Music for a whole evening: the tune goes round four times, in other hands each time, with a quiet verse before the
// last.
Recording evening(const std::string& melody, const char* bass, float secondsPerWord) {
    std::istringstream words(melody);
    const auto count = std::distance(std::istream_iterator<std::string>(words), {});
    const float verse = float(count) * secondsPerWord;
    Recording recording;
    for (int number = 0; number < 4; ++number)
        recording.melody(Instrument::zither, bass, secondsPerWord, 0.4f, -0.3f, verse * float(number));
    return recording.melody(Instrument::zither, melody, secondsPerWord, 0.8f, 0.25f)
        .sing(melody, secondsPerWord, 0.17f, -0.1f, verse)
        .melody(Instrument::bell, remembered(melody), secondsPerWord, 0.13f, 0.3f, verse * 2)
        .melody(Instrument::zither, melody, secondsPerWord, 0.6f, 0.3f, verse * 3)
        .sing(remembered(melody), secondsPerWord, 0.09f, -0.2f, verse * 3)
        .echo(0.5f);
}

Recording race() {
    constexpr float kWord = 0.19f;
    auto recording = tune(kRace, kRaceBass, kWord);
    for (int word = 0; word < 60; ++word) {
        if (word % 4 == 0) recording.add(drum(170, 60, 0.3f), word * kWord, 0.9f);
        if (word % 4 == 2) recording.add(Instrument::wood.play(1100, 0.1f), word * kWord, 0.35f, 0.3f);
    }
    return recording;
}

struct Sound {
    const char* name;
    float loudest;
    std::function<Recording()> make;
};

const Instrument& zither = Instrument::zither;
const Instrument& bell = Instrument::bell;

// As the screens and tables ask for them.
const Sound kSounds[] = {
    // buttons and messages
    {"SpecOk", .5f, [] { return tap(1050); }},
    {"button_close", .2f, [] { return tap(720); }},
    {"poker_audio_button_click", .5f, [] { return tap(1050); }},
    {"poker_audio_button_return", .5f, [] { return tap(720); }},
    {"new_msg", .5f, [] { return run(bell, "5' 1''", 0.11f); }},
    {"coins", .5f, coins},
    {"turn", .5f, wheel},
    {"user_level", .7f, [] { return run(zither, "1 3 5 1' 3' 5' 1''", 0.09f); }},
    // cards
    {"SpecSelectCard", .4f, [] { return tap(1500); }},
    {"poker_card_click", .4f, [] { return tap(1500); }},
    {"Special_Dispatch", .4f, deal},
    {"Special_give", .6f, playCards},
    {"poker_audio_dc", .6f, playCards},
    {"Special_Bomb", .9f, bomb},
    {"Special_plane", .7f, plane},
    {"Special_alert", .6f, [] { return run(bell, "3'' 3''", 0.16f); }},
    // the round
    {"poker_audio_ready", .5f, [] { return run(zither, "5 1'", 0.1f); }},
    {"poker_audio_begin", .7f, [] { return run(zither, "1 5 1' 5'", 0.08f); }},
    {"poker_audio_clock", .5f, [] { return tap(1300).add(Instrument::wood.play(980, 0.1f), 0.5f, 1); }},
    {"poker_audio_tg1", .5f, [] { return run(bell, "1' 5'", 0.09f); }},
    {"MusicEx_Win", .8f, [] { return run(zither, "1 3 5 1' 3' - 2' 3' 5' - - 1''", 0.13f); }},
    {"MusicEx_Lose", .7f, [] { return run(zither, "6 - 5 - 3 - 2 - 6,", 0.2f); }},
    {"Special_flower", .7f, magic},
    // what players throw at each other
    {"exp", .5f, [] { return run(bell, "1'' 3''", 0.06f); }},
    {"mf_dianzan", .6f, [] { return run(bell, "1' 3' 5'", 0.07f); }},
    {"mf_xihongshi", .7f, splash},
    {"mf_meigui", .6f, magic},
    {"mf_love", .6f, [] { return run(zither, "3' 5' 1''", 0.12f); }},
    {"mf_lengjing", .6f, splash},
    {"mf_flash", .6f, thunder},
    // music, looping
    {"MusicEx_Normal", .6f, [] { return evening(kEvening, kEveningBass, 0.34f); }},
    {"MusicEx_Normal2", .6f, [] { return evening(kLake, kLakeBass, 0.38f); }},
    {"poker_audio_bg", .6f, [] { return tune(kLake, kLakeBass, 0.32f); }},
    {"MusicEx_Exciting", .7f, race},
};

} // namespace

int main(int count, char** values) {
    if (count != 2) {
        std::fputs("usage: sound_maker OUT_FOLDER\n", stderr);
        return 2;
    }
    try {
        for (const auto& sound : kSounds)
            sound.make().write(std::filesystem::path(values[1]) / (std::string(sound.name) + ".mp3"), sound.loudest);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "sound_maker: %s\n", error.what());
        return 1;
    }
}

// Makes the hall's sounds: sound_maker OUT_FOLDER
#include "Score.h"
#include "Tunes.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

const Musician Zither{107};
const Musician Bells{8, 0, false, 0.5f};
const Musician Block{115, 0, false, 0.1f}; // of wood

Recording run(const Musician& musician, const char* notes, float secondsApart, float strength = 0.8f) {
    return Score().play(musician, notes, secondsApart, strength).record();
}

Recording tap(const char* note) { return run(Block, note, 0.1f); }

// A card that slips over the felt. No two of them sound quite the same.
Recording slip(int number) {
    const float pitch = 4600 + 300 * float(number * 7 % 5);
    return Recording().add(rush(1800, pitch, 0.1f), 0, 1, 0.2f * float(number % 3 - 1));
}

// Seventeen cards, one every 0.23 seconds: CardSeconds in client/landlord/table/Deal.cpp.
Recording deal() {
    Recording recording;
    for (int card = 0; card < 17; ++card)
        recording.add(slip(card), 0.23f * float(card), 1);
    return recording;
}

Recording playCards() {
    return Recording()
        .add(rush(3200, 900, 0.1f), 0, 0.8f)
        .add(thud(190, 90, 0.16f), 0.06f, 0.9f)
        .add(tap("1''"), 0.06f, 1);
}

// It flies in for 0.48 seconds and bursts then: the first four frames of BombLayer in client/tables/TableEffects.cpp.
Recording bomb() {
    constexpr float Bursts = 0.48f;
    return Recording()
        .add(rush(900, 3600, Bursts), 0, 0.15f)
        .add(thud(150, 34, 1.6f), Bursts, 1)
        .add(rush(2400, 90, 1.3f), Bursts, 0.9f)
        .add(thud(90, 28, 1.2f), Bursts + 0.12f, 0.7f)
        .echo(0.5f);
}

// One tick for each peg that passes, as TurntableController::turn() moves the wheel: by about 3,300 degrees in 5
// seconds, ever slower, then by 480 in 2 and by 180 in 1.5.
Recording wheel() {
    const auto degrees = [](float second) {
        return 3300 * std::sqrt(std::min(1.f, second / 5)) + 240 * std::clamp(second - 5, 0.f, 2.f) +
               120 * std::clamp(second - 7, 0.f, 1.5f);
    };
    constexpr float Peg = 30, ShortestPause = 0.05f;
    const Recording tick = tap("5''");
    Recording recording;
    float last = -1;
    int peg = 0;
    for (float second = 0; second < 8.5f; second += 0.001f) {
        const int now = int(degrees(second) / Peg);
        if (now == peg || second - last < ShortestPause) continue;
        recording.add(tick, second, 1);
        peg = now;
        last = second;
    }
    return recording;
}

Recording magic() { return Recording().add(rush(600, 6000, 0.5f), 0, 0.1f).add(run(Bells, "5' 1'' 3''", 0.09f), 0, 1); }

Recording splash() { return Recording().add(rush(2600, 240, 0.28f), 0, 1).add(thud(240, 70, 0.2f), 0, 0.8f); }

Recording plane() { return Recording().add(rush(300, 2600, 1.1f), 0, 1).add(rush(2600, 200, 1.2f), 0.9f, 1); }

Recording thunder() {
    return Recording().add(rush(5000, 400, 0.5f), 0, 1).add(thud(220, 40, 0.6f), 0.05f, 1).echo(0.4f);
}

// How loud a sound is in decibels, and how high its peaks may rise. Music, a voice and what happens on the table are
// heard at once: together they stay below 1 at three quarters of the volume.
struct Level {
    float loudness;
    float ceiling;
};
constexpr Level Touch{-30, 0.2f}; // of a button or a card
constexpr Level Quiet{-24, 0.25f};
constexpr Level Event{-18, 0.35f};
constexpr Level Burst{-13, 0.5f};
constexpr Level Music{-19, 0.3f};

struct Sound {
    const char* name;
    Level level;
    Recording (*make)();
};

// As the screens and tables ask for them.
const Sound Sounds[] = {
    // buttons and messages
    {"SpecOk", Touch, [] { return tap("1''"); }},
    {"button_close", Touch, [] { return tap("5'"); }},
    {"poker_audio_button_click", Touch, [] { return tap("1''"); }},
    {"poker_audio_button_return", Touch, [] { return tap("5'"); }},
    {"new_msg", Event, [] { return run(Bells, "5' 1''", 0.11f); }},
    {"turn", Quiet, wheel},
    {"user_level", Event, [] { return run(Zither, "1 3 5 1' 3' 5' 1''", 0.09f); }},
    // cards
    {"SpecSelectCard", Touch, [] { return tap("3''"); }},
    {"poker_card_click", Touch, [] { return tap("3''"); }},
    {"Special_Dispatch", Quiet, deal},
    {"Special_give", Quiet, playCards},
    {"poker_audio_dc", Quiet, playCards},
    {"Special_Bomb", Burst, bomb},
    {"Special_plane", Event, plane},
    {"Special_alert", Quiet, [] { return run(Bells, "3' 3'", 0.2f, 0.5f); }}, // a voice says more at the same time
    // the round
    {"poker_audio_ready", Quiet, [] { return run(Zither, "5 1'", 0.1f); }},
    {"poker_audio_begin", Quiet, [] { return run(Zither, "1 5", 0.12f, 0.5f); }}, // also when a hand ends, won or lost
    {"poker_audio_clock", Quiet, [] { return run(Block, "5'' 2''", 0.5f); }},
    {"poker_audio_tg1", Quiet, [] { return run(Bells, "1' 5'", 0.09f); }},
    {"MusicEx_Win", Event, [] { return run(Zither, "1 3 5 1' 3' - 2' 3' 5' - - 1''", 0.13f); }},
    {"MusicEx_Lose", Event, [] { return run(Zither, "6 - 5 - 3 - 2 - 6,", 0.2f, 0.6f); }},
    {"Special_flower", Event, magic},
    // what players throw at each other
    {"exp", Quiet, [] { return run(Bells, "1'' 3''", 0.06f); }},
    {"mf_dianzan", Event, [] { return run(Bells, "1' 3' 5'", 0.07f); }},
    {"mf_xihongshi", Event, splash},
    {"mf_meigui", Event, magic},
    {"mf_love", Event, [] { return run(Zither, "3' 5' 1''", 0.12f); }},
    {"mf_lengjing", Event, splash},
    {"mf_flash", Event, thunder},
    // music, looping
    {"poker_audio_bg", Music, tunes::lanterns},
    {"MusicEx_Normal", Music, tunes::evening},
    {"MusicEx_Normal2", Music, tunes::lake},
    {"MusicEx_Exciting", Music, tunes::race},
};

} // namespace

int main(int count, char** values) {
    if (count != 2) {
        std::fputs("usage: sound_maker OUT_FOLDER\n", stderr);
        return 2;
    }
    try {
        for (const auto& [name, level, make] : Sounds)
            make().write(std::filesystem::path(values[1]) / (std::string(name) + ".mp3"), level.loudness,
                         level.ceiling);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "sound_maker: %s\n", error.what());
        return 1;
    }
}

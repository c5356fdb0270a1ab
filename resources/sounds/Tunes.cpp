/*
 * Builds looping pieces of music from short texts of notes. A Tune gives a melody and one chord
 * letter for each bar; small functions of the same shape derive further lines from it, and tables
 * of Parts say who plays which line in which verses. perform() places all of them in one Score by
 * time, which is then recorded and looped. All lengths are counted from the words of the melody,
 * so the lines stay together only while every bar has eight words.
 */
#include "Tunes.h"

#include "Score.h"

#include <iterator>
#include <map>
#include <span>
#include <sstream>
#include <string>
#include <vector>

namespace tunes {

namespace {

// The melody needs eight words for each chord letter: Lanterns has 128 words and 16 letters, Lake
// 96 and 12. Otherwise the accompaniment ends before the verse does or runs into the next one.
struct Tune {
    float secondsPerWord;
    std::string melody; // a word is half a beat
    // Spaces only group the letters. Each letter must be a key in the bars of every accompaniment
    // that is played with the tune.
    const char* chords; // of each bar, by its lowest note
};

const Tune Lanterns{0.31f,
                    "3 - 5 6 1' - 6 5 6 - 5 3 5 - - - 1 - 2 3 5 - 3 2 3 - - - - - - - "
                    "3 - 5 6 1' - 2' 1' 6 - 5 6 1' - - - 6 - 5 3 2 - 1 2 1 - - - - - - - "
                    "1' - 2' 3' 2' - 1' 6 1' - 6 5 6 - - - 5 - 6 1' 6 - 5 3 5 - - - - - - - "
                    "3' - 2' 1' 2' - 1' 6 5 - 6 1' 3 - - - 2 - 3 5 6 - 5 3 2 - 3 - 1 - - -",
                    "1156 1651 6215 6151"};

const Tune Evening{0.34f,
                   "5 - 6 1' 5 - 3 - 2 - 3 5 2 - - - 1 - 2 3 5 - 6 - 5 - - - - - - - "
                   "6 - 1' 2' 6 - 5 - 3 - 5 6 3 - 2 - 1 - 2 3 2 - 6, - 1 - - - - - - - "
                   "3' - 2' 1' 2' - - - 1' - 6 5 6 - - - 5 - 3 5 6 - 1' - 2' - - - - - - - "
                   "3' - 2' 1' 6 - 5 - 6 - 5 3 2 - 3 - 5 - 3 2 1 - 6, - 1 - - - - - - -",
                   "1515 6651 1665 1651"};

const Tune Lake{0.38f,
                "1' - - 6 5 - 6 - 3 - - 5 6 - - - 1' - - 2' 3' - 2' 1' 6 - - - - - - - "
                "5 - - 6 1' - 6 5 3 - - 2 3 - - - 5 - 3 2 1 - 2 3 5, - - - - - - - "
                "3 - - 5 6 - 5 6 1' - - 6 5 - - - 6 - 5 3 2 - 3 5 1 - - - - - - -",
                "6166 1615 1651"};

const Tune Race{0.19f,
                "6 6 1' 6 5 6 3 5 6 6 1' 2' 3' 2' 1' 6 5 5 6 5 3 5 2 3 5 3 5 6 1' 6 5 3 "
                "6 6 1' 6 5 6 3 5 6 1' 2' 3' 5' 3' 2' 1' 2' 1' 6 5 6 5 3 2 3 5 6 1' 6 - - - "
                "3' 3' 2' 3' 1' 2' 6 1' 3' 3' 5' 3' 2' 1' 6 1' 2' 2' 1' 2' 6 1' 5 6 1' 6 5 3 5 6 1' 2' "
                "3' 5' 3' 2' 1' 2' 1' 6 5 6 1' 2' 3' 2' 1' 6 5 5 6 5 3 5 2 3 5 6 1' 2' 6 - - -",
                "6651 6156 6121 6156"};

// --- What else there is to play beside a melody

std::vector<std::string> wordsOf(const std::string& notes) {
    // Splits at any white space, and a "-" counts as a word like a note does, so the number of
    // words is a measure of time.
    std::istringstream words(notes);
    return {std::istream_iterator<std::string>(words), {}};
}

// A bar for each chord.
std::string accompany(const Tune& tune, const std::map<char, const char*>& bars) {
    std::string notes;
    // A letter without a bar makes at() throw std::out_of_range, so a new chord has to be added to
    // each accompaniment.
    for (const char* chord = tune.chords; *chord; ++chord)
        if (*chord != ' ') notes += std::string(bars.at(*chord)) + " ";
    return notes;
}

std::string melody(const Tune& tune) { return tune.melody; }

// The roots 5 and 6 are written an octave lower than 1 and 2, which keeps the lowest notes close
// together, from 5,, up to 2,.
std::string strings(const Tune& tune) {
    return accompany(tune, {{'1', "1, - 5, - 1 - 5, -"},
                            {'2', "2, - 6, - 2 - 6, -"},
                            {'5', "5,, - 2, - 5, - 2, -"},
                            {'6', "6,, - 3, - 6, - 3, -"}});
}

// The same roots as in strings(), but with a note on all eight words and no "-", which makes the
// bar sound twice as busy.
std::string gallop(const Tune& tune) {
    return accompany(tune, {{'1', "1, 1 5, 1 1, 1 5, 1"},
                            {'2', "2, 2 6, 2 2, 2 6, 2"},
                            {'5', "5,, 5, 2, 5, 5,, 5, 2, 5,"},
                            {'6', "6,, 6, 3, 6, 6,, 6, 3, 6,"}});
}

// One note through the bar, and another one above it.
std::string ground(const Tune& tune) {
    return accompany(
        tune,
        {{'1', "1, - - - - - - -"}, {'2', "2, - - - - - - -"}, {'5', "5,, - - - - - - -"}, {'6', "6,, - - - - - - -"}});
}
// A fifth above the note of ground(), except for chord 5, where it is the octave: 5, over 5,,.
std::string above(const Tune& tune) {
    return accompany(
        tune,
        {{'1', "5, - - - - - - -"}, {'2', "6, - - - - - - -"}, {'5', "5, - - - - - - -"}, {'6', "3, - - - - - - -"}});
}

// What one recalls of a melody: the notes that fall on a beat.
std::string remembered(const Tune& tune) {
    std::string notes;
    int place = 0;
    // Words in between become "-" instead of being dropped, so the line stays as long as the
    // melody. The bar "6 6 1' 6 5 6 3 5" turns into "6 - - - 5 - - -".
    for (const std::string& word : wordsOf(tune.melody))
        notes += (place++ % 4 == 0 ? word : "-") + " ";
    return notes;
}

// --- Who plays what, and when

const Musician Zither{107, 0.25f};
const Musician LowZither{107, -0.3f};
const Musician Dulcimer{15, -0.15f};
const Musician Flute{77, -0.1f, true, 0.6f};
const Musician Bells{8, 0.4f, false, 0.6f};
const Musician Violins{48, 0, true, 0.7f};

struct Part {
    // A reference: the musician must outlive the part.
    const Musician& musician;
    std::string (*line)(const Tune& tune);
    float strength;
    const char* verses; // in which he plays
};

// For Lanterns 128 words of 0.31 seconds, which is 39.68 seconds a verse.
float secondsOf(const Tune& tune) { return float(wordsOf(tune.melody).size()) * tune.secondsPerWord; }

// Each digit in a part's verses adds the whole line once, starting at (digit - 1) verses: "124" in
// Lanterns starts at 0, 39.68 and 119.04 seconds.
Score perform(const Tune& tune, std::span<const Part> parts) {
    Score score;
    for (const Part& part : parts)
        for (const char* verse = part.verses; *verse; ++verse)
            score.play(part.musician, part.line(tune), tune.secondsPerWord, part.strength,
                       float(*verse - '1') * secondsOf(tune));
    return score;
}

// The second verse is sung, the third one only remembered, and all come together in the last.
constexpr Part Verses[] = {
    {Zither, melody, 0.75f, "124"},   {LowZither, strings, 0.45f, "1234"}, {Flute, melody, 0.5f, "2"},
    {Bells, remembered, 0.45f, "34"}, {Violins, ground, 0.3f, "34"},       {Violins, above, 0.25f, "34"},
    {Dulcimer, melody, 0.5f, "4"},    {Flute, remembered, 0.3f, "3"},
};
// Has to match the highest digit in Verses, as the loop is cut to this many verses.
constexpr int NumberOfVerses = 4;

Recording inVerses(const Tune& tune) { return perform(tune, Verses).record().loop(NumberOfVerses * secondsOf(tune)); }

} // namespace

Recording lanterns() { return inVerses(Lanterns); }
Recording evening() {
    // Evening takes 4 * 43.52 = 174.08 seconds and Lake 4 * 36.48 = 145.92, so Lake enters at
    // 174.08 and the whole goes round after 320 seconds.
    const float first = NumberOfVerses * secondsOf(Evening), second = NumberOfVerses * secondsOf(Lake);
    return perform(Evening, Verses).record().add(perform(Lake, Verses).record(), first, 1).loop(first + second);
}
Recording lake() { return inVerses(Lake); }

Recording race() {
    constexpr Part Riders[] = {{Zither, melody, 0.85f, "12"},
                               {LowZither, gallop, 0.6f, "12"},
                               {Dulcimer, melody, 0.7f, "2"},
                               {Violins, ground, 0.4f, "12"},
                               {Flute, remembered, 0.5f, "2"}};
    const float seconds = 2 * secondsOf(Race);
    Score score = perform(Race, Riders);
    Recording drums;
    // One round is four words, 0.76 seconds, which makes 64 rounds in 48.64 seconds. The 0.01
    // keeps a rounding error in the summed float from adding a 65th round at the very end.
    for (float second = 0; second < seconds - 0.01f; second += 4 * Race.secondsPerWord) {
        score.strike(Drum::LowBlock, second + 2 * Race.secondsPerWord, 0.5f)
            .strike(Drum::Shaker, second + 3 * Race.secondsPerWord, 0.4f);
        drums.add(thud(170, 60, 0.3f), second, 0.25f);
    }
    // The thuds are recordings and not notes of the score, so they are mixed in after it is
    // recorded, but before the loop is closed.
    return score.record().add(drums, 0, 1).loop(seconds);
}

} // namespace tunes

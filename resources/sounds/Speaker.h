#pragma once

#include "Recording.h"

#include <string>

// Somebody at a table who speaks Mandarin. A speech synthesiser reads the words; what makes it sound like a machine is
// then taken back: the steady pitch wavers as a throat does, the body of the voice is warmed and the hiss between 3 and
// 4 kHz held down, some breath is added, and all phrases come out equally loud.
//
// All speakers share one synthesiser: the one that was made last is heard.
class Speaker {
public:
    struct Character {
        const char* variant; // of the synthesiser's voice
        int pitch;           // 0 to 100
        int liveliness;      // how far the melody goes up and down, 0 to 100
        int wordsPerMinute;
        float size;   // of the throat and mouth: below 1 as a woman's or a child's, above 1 as a large man's
        float breath; // beside the voice
    };

    explicit Speaker(const Character& character);

    // The words in pinyin, each with the number of its tone: "jiao4 di4 zhu3". Throws when they cannot be read.
    Recording say(const std::string& pinyin) const;

private:
    Character character_;
    int sampleRate_ = 0;
};

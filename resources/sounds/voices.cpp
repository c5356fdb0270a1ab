// Speaks what the players of the landlord tables say: voice_maker OUT_FOLDER
#include "Speaker.h"

#include <cstdio>

namespace {

constexpr float Loudness = -13, Ceiling = 0.5f; // beside the other sounds: see main.cpp

struct Line {
    const char* name;
    const char* words;
};

// The calls of a round, as the table asks for them: "Man_Order.mp3", "Woman_Order.mp3".
const Line kCalls[] = {
    {"Order", "jiao4 di4 zhu3"},
    {"NoOrder", "bu2 jiao4"},
    {"Rob1", "qiang3 di4 zhu3"},
    {"Rob2", "wo3 qiang3"},
    {"Rob3", "wo3 ye3 qiang3"},
    {"NoRob", "bu4 qiang3"},
    {"jiabei", "jia1 bei4"},
    {"bujiabei", "bu4 jia1 bei4"},
    {"baojing1", "jiu4 sheng4 yi4 zhang1 le5"},
    {"baojing2", "jiu4 sheng4 liang3 zhang1 le5"},
    {"buyao1", "bu2 yao4"},
    {"buyao2", "guo4"},
    {"buyao3", "yao4 bu5 qi3"},
    {"buyao4", "zhe4 ge5 fang4 guo4"},
    {"dani1", "da4 ni3"},
    {"dani2", "guan3 shang4"},
    {"dani3", "ya1 zhu4 ni3"},
    {"shunzi", "shun4 zi5"},
    {"liandui", "lian2 dui4"},
    {"feiji", "fei1 ji1"},
    {"sandaiyi", "san1 dai4 yi1"},
    {"sandaiyidui", "san1 dai4 yi2 dui4"},
    {"sidaier", "si4 dai4 er4"},
    {"sidailiangdui", "si4 dai4 liang3 dui4"},
    {"zhadan", "zha4 dan4"},
    {"wangzha", "wang2 zha4"},
};

// The ranks from the ace on; with two decks the jokers make pairs too.
const char* const kRanks[] = {"jian1", "er4",  "san1", "si4",   "wu3",  "liu4",        "qi1",      "ba1",
                              "jiu3",  "shi2", "gou1", "quan1", "kei4", "xiao3 wang2", "da4 wang2"};
constexpr int kTriples = 13;

// What can be said with one tap, in the order of the texts "chat_msg1" to "chat_msg12".
const char* const kPhrases[] = {
    "da4 jia1 hao3",
    "kuai4 yi4 dian3 ba5 , cha2 dou1 liang2 le5",
    "zhe4 shou3 pai2 da3 de5 piao4 liang5",
    "bie2 ji2 , rang4 wo3 xiang3 yi5 xiang3",
    "da1 dang4 , ni3 xian1 zou3",
    "zhe4 yi4 ba3 wen3 le5",
    "ai1 ya5 , shou3 qi4 tai4 cha4 le5",
    "bu4 hao3 yi4 si5 , chu1 cuo4 pai2 le5",
    "hao3 xian3 , jiu4 cha4 yi4 dian3 dian3",
    "xie4 xie5 da1 dang4",
    "zai4 lai2 yi4 ju2 ba5",
    "wo3 xian1 zou3 le5 , xia4 ci4 zai4 wan2",
};

struct Person {
    const char* prefix;
    int firstPhrase; // its number is the file's name
    Speaker::Character character;
};

const Person kPeople[] = {
    {"Man_", 1000, {"m3", 80, 86, 205, 1.0f, 0.10f}},
    {"Woman_", 2000, {"f2", 68, 88, 212, 0.92f, 0.16f}},
};

void speak(const Person& person, const std::filesystem::path& folder) {
    const Speaker speaker(person.character);
    const auto write = [&](const std::string& name, const std::string& words) {
        speaker.say(words).write(folder / (name + ".mp3"), Loudness, Ceiling);
    };
    for (const Line& call : kCalls)
        write(std::string(person.prefix) + call.name, call.words);
    int number = 0;
    for (const std::string rank : kRanks) {
        const std::string suffix = std::to_string(++number);
        write(person.prefix + suffix, rank);
        write(person.prefix + ("dui" + suffix), "dui4 " + rank);
        if (number <= kTriples) write(person.prefix + ("tuple" + suffix), "san1 ge5 " + rank);
    }
    number = person.firstPhrase;
    for (const char* phrase : kPhrases)
        write(std::to_string(number++), phrase);
}

} // namespace

int main(int count, char** values) {
    if (count != 2) {
        std::fputs("usage: voice_maker OUT_FOLDER\n", stderr);
        return 2;
    }
    try {
        for (const Person& person : kPeople)
            speak(person, values[1]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "voice_maker: %s\n", error.what());
        return 1;
    }
}

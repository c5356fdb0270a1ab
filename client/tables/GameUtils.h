// The dice of the card tables, their rules to read, and a few helpers around them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Node;
}

class GameUtils {
public:
    // Every piece between separators, empty ones too: "a,b," gives "a", "b" and "".
    static std::vector<std::string> split(const std::string& text, const std::string& separator);

    // One generator for all that the table draws: voices, idle animations. It begins the same in every run.
    static void doRandomSeed(int seed);         // 0 takes the time
    static int getRandomInt(int low, int high); // both included
    static float getRandomFloat(float low, float high);
    // From the engine's generator; the bounds may come in any order.
    static float rangerandom(int a, int b);

    // The local time as "20:15".
    static std::string clockText();
    // Writes what is on screen into a file of the writable folder, and gives its name.
    static bool getScreenData(std::string& fileName);

    // The title that a score has earned.
    static std::string caclLevel(long long score);

    // Opens the rules of a game type over `parent`, or closes them when they are open there. `article` is the post that
    // tells more, below 1 for none. Null when it closed them, and for a game without rules.
    static engine::Node* showHelp(engine::Node* parent, int gameType, int article);

private:
    static std::uint32_t draw();
    static std::uint32_t m_iSeed;
};

// What the tables of all card games share and no single one owns: names of games, texts of numbers and times, the
// rules.
#pragma once

#include "tables/GameUtils.h"

#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Label;
class Node;
} // namespace engine

class PokerGameUtil : public GameUtils {
public:
    // --- Names of a game type in files: of the table's layout, and of its language
    static std::string getGameName(int gameType);
    static std::string getGameFileName(int gameType);

    // --- Time. The second of the day begins anew at midnight.
    static int getCurTime();
    static void showClock(engine::Label* label);

    // 12345 as "1.2万".
    static std::string getStringByWanDot(std::int64_t number);
    static void vectorLog(const std::vector<int>& numbers);
    // The children of a node that is visible itself.
    static void setNodeChildVisiable(const engine::Node* node, bool visible);

    // Opens the rules of a game type over `parent`, or closes them when they are open there. `article` is the post that
    // tells more, below 1 for none. Null when it closed them, and for a game without rules.
    static engine::Node* showHelp(engine::Node* parent, int gameType, int article);
};

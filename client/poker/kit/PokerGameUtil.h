// What the poker tables share: names of games, texts of numbers and times, numbers of groups and blocks of cards.
#pragma once

#include "poker/kit/PokerCard.h"
#include "tables/GameUtils.h"

#include <cstdint>
#include <map>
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

    static void showClock(engine::Label* label);

    // 12345 as "1.2万".
    static std::string getStringByWanDot(std::int64_t number);
    static void vectorLog(const std::vector<int>& numbers);

    // The number of a seat's group of cards.
    static constexpr int batchNum(PokerSeat seat, PokerBatch batch) { return seat * 10 + batch; }

    // --- Lists of cards in blocks, which a -1 ends
    // Whether some block holds `card` exactly `count` times.
    static bool blockContains(const std::vector<int>& cards, int card, int count);
    // How many there are: "count" of separators before the last entry, "three" and "four" of runs of just as many equal
    // cards. A run that reaches the end of the list does not count.
    static std::map<std::string, int> blockMapInfo(const std::vector<int>& cards);

    // The children of a node that is visible itself.
    static void setNodeChildVisiable(const engine::Node* node, bool visible);
};

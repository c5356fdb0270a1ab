/*
 * Stateless helpers for the poker tables: they choose the file names that belong to a game type,
 * shorten amounts for display, and scan flat card lists in which -1 closes a block.
 */
#include "poker/kit/PokerGameUtil.h"

#include "engine/core/Log.h"
#include "engine/draw/Label.h"
#include "framework/StringUtil.h"
#include "session/GameTypes.h"
#include "session/UserManager.h"
#include "ui/Texts.h"

#include <algorithm>

namespace {

constexpr int BlockEnd = -1;

} // namespace

std::string PokerGameUtil::getGameName(int gameType) { return gameOfType(gameType).table; }

// What the player sits at decides as long as he sits there.
std::string PokerGameUtil::getGameFileName(int gameType) {
    // A stored choice wins over gameType, which counts only while nothing is stored.
    const std::string chosen = UserManager::getInstance()->getStringForKey("cur_game_language");
    return chosen.empty() ? gameOfType(gameType).language : chosen;
}

void PokerGameUtil::showClock(engine::Label* label) {
    if (label) label->setText(clockText());
}

// Negative numbers also take the first return, so -25000 is written out in full. Above the limit
// one decimal is kept and rounded: 19999 gives 2.0.
std::string PokerGameUtil::getStringByWanDot(std::int64_t number) {
    if (number < 10000) return std::to_string(number);
    const std::string unit = ui::text("text_wan");
    return qel::StringUtil::fill("%.1f%s", double(number) / 10000, unit);
}

void PokerGameUtil::vectorLog(const std::vector<int>& numbers) {
    std::string line = qel::StringUtil::fill("vector: size=%d,array=", numbers.size());
    for (int number : numbers)
        line += " " + std::to_string(number);
    engine::log("%s", line.c_str());
}

// With {5, 5, -1, 5}, card 5 and count 1, the first block has two and fails, the second matches.
// The last block needs no -1. A count of 0 is met by any block without the card, even an empty
// one.
bool PokerGameUtil::blockContains(const std::vector<int>& cards, int card, int count) {
    auto begin = cards.begin();
    while (true) {
        const auto end = std::find(begin, cards.end(), BlockEnd);
        if (std::count(begin, end, card) == count) return true;
        if (end == cards.end()) return false;
        begin = end + 1;
    }
}

std::map<std::string, int> PokerGameUtil::blockMapInfo(const std::vector<int>& cards) {
    vectorLog(cards);
    std::map<std::string, int> info{{"count", 0}, {"three", 0}, {"four", 0}};
    int run = 1;
    // Written as i + 1 < size because size() - 1 would wrap around on an empty list. {3, 3, 3, -1,
    // 4} gives count 1 and three 1: the run is booked when the -1 differs from it.
    for (std::size_t i = 0; i + 1 < cards.size(); ++i) {
        if (cards[i] == BlockEnd) ++info["count"];
        if (cards[i] == cards[i + 1]) {
            ++run;
            continue;
        }
        if (cards[i] != BlockEnd && run == 3) ++info["three"];
        if (cards[i] != BlockEnd && run == 4) ++info["four"];
        run = 1;
    }
    return info;
}

void PokerGameUtil::setNodeChildVisiable(const engine::Node* node, bool visible) {
    if (!node || !node->isVisible()) return;
    for (const auto& child : node->children())
        child->setVisible(visible);
}

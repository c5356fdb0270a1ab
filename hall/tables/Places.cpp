/*
 * Builds the sentences and commands that name the place of a round. The sentences take the place
 * from placeOf(); it and wayTo() both look for a match first, then for a friends' room, and take
 * the zone if there is neither.
 */
#include "hall/tables/Places.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

namespace hall::tables {

namespace {

struct Name {
    int kind;
    const char* text;
};

// The zones by kind, as their cards in the hall call them.
constexpr Name zones[] = {
    {0, "自由场"}, {1, "新手场"}, {2, "普通场"}, {3, "高手场"}, {4, "大师场"}, {5, "富豪场"}, {6, "至尊场"},
};

std::string placeOf(const Zone& zone, const Occasion& occasion) {
    if (occasion.match > 0) return zone.gameName + "比赛场";
    if (occasion.friendRoom > 0) return zone.gameName + "好友房 " + std::to_string(occasion.friendRoom);
    // A kind that is not in the list, such as one below 0, leaves the name of the game alone.
    const auto* name = std::ranges::find(zones, zone.kind, &Name::kind);
    return zone.gameName + (name == std::end(zones) ? "" : name->text);
}

} // namespace

std::string unfinishedAt(const Zone& zone, const Occasion& occasion) {
    return "您有一局还没有打完，请先回那里接着打：" + placeOf(zone, occasion);
}

std::string leftAt(const Zone& zone, const Occasion& occasion) {
    return "牌局还在打，点这里回去接着打。现在由牌厅替您出牌（" + placeOf(zone, occasion) + "）";
}

std::string wayTo(const Zone& zone, const Occasion& occasion) {
    if (occasion.match > 0) return ToMatch + std::to_string(occasion.match);
    if (occasion.friendRoom > 0) return ToRoom + std::to_string(occasion.friendRoom);
    return "doAction:zone" + std::to_string(zone.id);
}

std::string endedAt(const Zone& zone, const Occasion& occasion, std::int64_t score) {
    // The words carry the sign, the number does not: -300 reads "您输了 300 金币".
    const std::string result =
        score == 0 ? "没有输赢" : (score > 0 ? "您赢了 " : "您输了 ") + std::to_string(std::abs(score)) + " 金币";
    return "牌局打完了，" + result + "（" + placeOf(zone, occasion) + "）";
}

} // namespace hall::tables

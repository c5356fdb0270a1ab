#include "hall/tables/Places.h"

#include <algorithm>
#include <iterator>

namespace hall::tables {

namespace {

struct Name {
    int number;
    const char* text;
};

constexpr Name games[] = {
    {1, "斗地主"},    {2, "癞子斗地主"},  {21, "斗地主"},     {22, "癞子斗地主"},
    {23, "天地癞子"}, {24, "二人斗地主"}, {25, "四人斗地主"}, {26, "跑得快"},
};

// The zones by kind, as their cards in the hall call them.
constexpr Name zones[] = {
    {0, "自由场"}, {1, "新手场"}, {2, "普通场"}, {3, "高手场"}, {4, "大师场"}, {5, "富豪场"}, {6, "至尊场"},
};

template <std::size_t Count>
std::string nameOf(const Name (&names)[Count], int number) {
    const Name* name = std::ranges::find(names, number, &Name::number);
    return name == std::end(names) ? "" : name->text;
}

std::string placeOf(const Zone& zone, const Occasion& occasion) {
    const std::string game = nameOf(games, zone.game);
    if (occasion.match > 0) return game + "比赛场";
    if (occasion.friendRoom > 0) return game + "好友房 " + std::to_string(occasion.friendRoom);
    return game + nameOf(zones, zone.kind);
}

} // namespace

std::string unfinishedAt(const Zone& zone, const Occasion& occasion) {
    return "您在" + placeOf(zone, occasion) + "的牌局还没有打完，请先回那里接着打";
}

} // namespace hall::tables

#include "hall/HousePlayers.h"

#include <algorithm>

namespace hall {

namespace {

// The first has the lowest number. Nobody else may be called like them, in older characters either: Names.cpp lists
// those that their names have.
constexpr HousePlayer players[] = {
    {1'900'000'000, "钓鱼的老周", 0, 5}, {1'900'000'001, "桂花糕", 1, 3}, {1'900'000'002, "三缺一等我", 0, 7},
    {1'900'000'003, "湖心亭", 0, 8},     {1'900'000'004, "小满", 1, 2},   {1'900'000'005, "一壶清茶", 0, 9},
    {1'900'000'006, "月下剥莲子", 1, 6}, {1'900'000'007, "摇橹人", 0, 4}, {1'900'000'008, "阿秀出牌慢", 1, 4},
    {1'900'000'009, "二叔公", 0, 10},    {1'900'000'010, "灯芯草", 1, 1}, {1'900'000'011, "炸弹留到过年", 0, 6},
};

} // namespace

std::span<const HousePlayer> housePlayers() { return players; }

bool isOfHouse(int player) { return std::ranges::count(players, player, &HousePlayer::id) > 0; }

const HousePlayer& customerService() {
    static constexpr HousePlayer service{10, "客服小灯", 1, 11};
    return service;
}

} // namespace hall

/*
 * Makes up the player of the house who takes an empty seat. Someone invited who is not yet present
 * is preferred; otherwise one is drawn at random until the draw falls on somebody absent. His
 * coins are drawn anew each time, while the rest comes from his entry in the house.
 */
#include "hall/tables/House.h"

#include "hall/HousePlayers.h"
#include "hall/Levels.h"

#include <algorithm>

namespace hall::tables {

Player findOpponent(const Zone& zone, const std::vector<Player>& present, const std::vector<int>& invited,
                    std::mt19937& random) {
    const auto house = housePlayers();
    const auto isPresent = [&](const HousePlayer& player) {
        return std::ranges::find(present, player.id, &Player::id) != present.end();
    };
    const auto guest = std::ranges::find_if(house, [&](const HousePlayer& player) {
        return std::ranges::count(invited, player.id) > 0 && !isPresent(player);
    });
    std::size_t chosen = std::size_t(guest - house.begin());
    // Without a guest, chosen equals the size and the drawing starts. It ends only on somebody
    // absent, so the house must have more players than can be present.
    while (chosen == house.size() || isPresent(house[chosen]))
        chosen = std::uniform_int_distribution<std::size_t>(0, house.size() - 1)(random);

    const HousePlayer& found = house[chosen];
    Player player;
    player.id = found.id;
    player.name = found.name;
    // With a minimum of 2000 and a cap of 5000 he brings between 6000 and 18000.
    player.score = static_cast<std::int64_t>(double(std::max(zone.minimum, zone.cap) + 1000) *
                                             std::uniform_real_distribution(1.0, 3.0)(random));
    player.gender = found.gender;
    player.level = found.level;
    player.levelName = levelName(found.level);
    player.played = found.played();
    player.won = found.won();
    player.run = found.run();
    return player;
}

} // namespace hall::tables

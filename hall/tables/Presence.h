// Tells the hall who sits where in a room, whenever that has changed.
#pragma once

#include "hall/tables/Player.h"

#include <utility>

namespace hall::tables {

class Presence {
public:
    // Both outlive it.
    Presence(Players& players, const std::vector<Zone>& zones)
        : players_(players)
        , zones_(zones) {}

    // `tables` are the tables of the room, by their ids.
    template <class Tables>
    void show(const Tables& tables) {
        std::vector<std::pair<int, std::int64_t>> places; // zones and ids
        std::vector<Seated> everybody;
        for (const auto& [id, table] : tables) {
            for (Player& player : table->players()) {
                places.emplace_back(table->zone.id, player.id);
                everybody.push_back({table->zone.id, std::move(player)});
            }
        }
        if (places == shown_) return;
        shown_ = std::move(places);
        players_.show(zones_, everybody);
    }

private:
    Players& players_;
    const std::vector<Zone>& zones_;
    std::vector<std::pair<int, std::int64_t>> shown_; // what the hall was told last
};

} // namespace hall::tables

// Tells the hall who sits where in a room, and which places friends keep there, whenever that has changed.
#pragma once

#include "hall/tables/Player.h"

#include <map>
#include <utility>
#include <vector>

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
        showSeats(tables);
        showKeptPlaces(tables);
    }

private:
    template <class Tables>
    void showSeats(const Tables& tables) {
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

    template <class Tables>
    void showKeptPlaces(const Tables& tables) {
        std::map<int, std::vector<std::int64_t>> kept;
        for (const auto& [room, players] : kept_) // some tables are gone
            kept[room];
        for (const auto& [id, table] : tables)
            if (table->isOfFriends()) kept[table->occasion.friendRoom] = table->keptPlaces();
        for (auto& [room, players] : kept)
            if (players != kept_[room] && players_.keepPlaces(room, players)) kept_[room] = std::move(players);
        std::erase_if(kept_, [](const auto& room) { return room.second.empty(); });
    }

    Players& players_;
    const std::vector<Zone>& zones_;
    std::vector<std::pair<int, std::int64_t>> shown_; // what the hall was told last
    std::map<int, std::vector<std::int64_t>> kept_;   // the same by rooms of friends
};

} // namespace hall::tables

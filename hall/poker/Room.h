// The poker room: every table of the family, and who sits where.
//
// Players come over lines, numbered by whoever holds the connections; where they want to play stands in the address of
// the line. The room takes messages and time and gives messages; there is no socket and no thread in it.
//
// People who ask for a table of the same zone at the same time meet at one. Whoever comes back while his hand is still
// running finds it as it stands, and hears where it is when he asks for another place.
#pragma once

#include "hall/poker/Table.h"
#include "hall/tables/Presence.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>

namespace hall::poker {

class Room : private TableHost {
public:
    using Line = int;

    struct Outlet {
        std::function<void(Line line, const Message& message)> send;
        std::function<void(Line line)> close;
        // Something that no client of ours should do. It changes nothing at the tables.
        std::function<void(const std::string& what)> complain;
    };

    Room(tables::Players& players, std::vector<Zone> zones, Outlet outlet);

    // `friendRoom` is below 1 for any table of the zone.
    void open(Line line, std::int64_t player, int zone, int friendRoom);
    void receive(Line line, const Message& message);
    void close(Line line);
    void advance(double seconds);

    bool isPlaying() const;                // somewhere a round is running
    void finish() { isFinishing_ = true; } // no new round begins

    // The next table deals these cards, and so on in their order.
    void dealNext(Deal deal) { deals_.push_back(std::move(deal)); }
    // The same seed and the same messages make the same evening.
    void seed(unsigned seed) { random_.seed(seed); }

    // The table at which the player sits, or null.
    const Table* tableOf(std::int64_t player) const;

private:
    struct Guest {
        Line line = 0;
        Zone zone;
        int friendRoom = 0;
        int table = 0;
    };

    void welcome(Line line, const Table& table);
    void refuse(Line line, const std::string& reason);
    void sit(std::int64_t player);
    Table& findTable(const Guest& guest);
    Table* findTableOf(std::int64_t player);

    void send(std::int64_t player, const Message& message) override;
    void complain(std::int64_t player, const std::string& what) override;
    Deal nextDeal(const Game& game) override;
    tables::Players& players() override { return players_; }
    bool mayGoOn(std::int64_t player, const Zone& zone, int friendRoom) override {
        return players_.agreedZone({.friendRoom = friendRoom}, player, zone).has_value();
    }
    std::mt19937& random() override { return random_; }
    bool mayDeal() override { return !isFinishing_; }

    tables::Players& players_;
    const std::vector<Zone> zones_;
    const Outlet outlet_;
    std::mt19937 random_{std::random_device{}()};
    std::deque<Deal> deals_;
    std::map<Line, std::int64_t> lines_;
    std::map<std::int64_t, Guest> guests_;
    std::map<int, std::unique_ptr<Table>> tables_;
    int lastTable_ = 0;
    bool isFinishing_ = false;
    tables::Presence presence_{players_, zones_};
};

} // namespace hall::poker

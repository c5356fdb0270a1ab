// The landlord room: every table on which the landlord game is played, and who sits where.
//
// Players come over lines, numbered by whoever holds the connections. The room takes messages and time and gives
// messages; there is no socket and no thread in it.
//
// People who ask for a table of the same zone at the same time meet at one. Whoever comes back while a round of his is
// still running finds it as it stands, and hears where it is when he asks for another place.
#pragma once

#include "hall/landlord/Table.h"
#include "hall/tables/Presence.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>

namespace hall::landlord {

class Room : private TableHost {
public:
    using Line = int;

    struct Outlet {
        std::function<void(Line line, const protocol::RMessageWrapper& message)> send;
        // Something that no client of ours should do. It changes nothing at the tables.
        std::function<void(const std::string& what)> complain;
    };

    Room(Players& players, std::vector<Zone> zones, Outlet outlet);

    // A player is there, or somebody whom his first request will name (0). Such a line cannot take the place of one
    // whose player is known.
    void open(Line line, std::int64_t player);
    void receive(Line line, const protocol::RMessageWrapper& message);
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
        bool isKnown = false;     // he has signed in, and not only said who he is
        std::optional<Zone> zone; // where he has asked for a table
        Occasion occasion;
        int lastTable = 0;
    };

    void welcome(std::int64_t player, Line line, bool isKnown);
    void enter(std::int64_t player, const protocol::REnterRequest& request);
    void changeTable(std::int64_t player);
    void seatAt(std::int64_t player, int stake, int otherThan);
    Table& findTable(const Guest& guest, int otherThan);
    void refuseEntry(std::int64_t player, protocol::REnterResult::REnterResultType reason);
    enum class Notice { Message = 1, Tip = 2 }; // as clients number them: one that is closed, one that goes by itself
    void refuseEntry(std::int64_t player, Notice notice, const std::string& why);
    Table* findTableOf(std::int64_t player);
    Table* findLastTableOf(std::int64_t player); // where he sits, or has sat last

    void send(std::int64_t player, const protocol::RMessageWrapper& message) override;
    void complain(std::int64_t player, const std::string& what) override;
    Deal nextDeal(bool withWildcards) override;
    Players& players() override { return players_; }
    std::mt19937& random() override { return random_; }
    bool mayDeal() override { return !isFinishing_; }

    Players& players_;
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

} // namespace hall::landlord

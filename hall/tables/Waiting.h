// For whom the people at a table wait, and until when.
//
// The wait begins when the first of them is ready for cards and somebody is missing, and ends with the deal or when
// nobody is ready any more. Among friends everybody is waited for by himself, each of them once until he has played
// again, and all of them together for two minutes at the most.
#pragma once

#include "hall/tables/Seat.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace hall::tables {

// All times are in seconds, by the clock of the table.
class Waiting {
public:
    Waiting(int seats, bool isAmongFriends)
        : seats_(seats)
        , isAmongFriends_(isAmongFriends) {}

    void begin(double now) { since_ = since_.value_or(now); }
    void end() {
        since_.reset();
        missing_.clear();
    }
    void endRound(double now) { roundEnded_ = now; }
    std::optional<double> roundEnded() const { return roundEnded_; } // the last one

    // Until when he keeps his seat. Who is ready has it for as long as he likes.
    double until(const Occupant& who) const;
    bool isOverForWhoIsNear(double now) const;

    // --- Friends, as long as somebody waits
    // He has come to the room, and others may follow him.
    void enter(std::int64_t player, double now) { entered_.try_emplace(player, now); }
    struct Wait {
        double until;
        std::string names; // "朋友小明、小红", of those who are known to be on their way; "" for nobody in particular
        bool isShort;      // not worth a word
    };
    Wait forFriends(Players& players, const Occasion& occasion, const std::vector<std::optional<Seat>>& seats,
                    double now);
    // They have waited for all that there is to wait for: the house does not get up any more for who comes now.
    bool isOver(double now) const;
    // Where the house does not play: of the friends who are missing, those who have let the others wait for so long
    // that they have left the room.
    std::vector<std::int64_t> goneForGood(const std::vector<std::int64_t>& missing, double now);
    // His time begins anew.
    void forget(std::int64_t player) { missing_.erase(player); }

private:
    const int seats_;
    const bool isAmongFriends_;
    std::optional<double> since_;
    std::optional<double> roundEnded_;
    std::map<std::int64_t, double> entered_; // players of the room, when they came for the first time
    std::map<std::int64_t, double> missing_; // the same, since when he has let the others wait
    std::map<std::string, double> invited_;  // chats, when it was asked there for the first time
};

} // namespace hall::tables

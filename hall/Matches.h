// Matches: at fixed times those who have signed up play some rounds at tables of their own, and whoever has won the
// most is paid for it.
//
// What is offered stands in hall/world/matches.json. A match begins every so many minutes; it is written down when
// somebody first looks at it. The opponents of the house take part in every one, so nobody is alone in its results.
#pragma once

#include "hall/Store.h"
#include "hall/World.h"

#include <cstdint>
#include <ctime>
#include <functional>
#include <map>
#include <optional>
#include <vector>

namespace hall {

class Matches {
public:
    Matches(Store& store, const World& world)
        : store_(store)
        , world_(world) {}

    // While the results are counted nobody sits down any more, but the last rounds may still be played.
    enum class State { Open, Running, Counting, Ended };

    static constexpr std::time_t LastRound = 5 * 60; // for what was begun in time

    struct Match {
        int id = 0;
        const boost::json::object* offer = nullptr;
        std::time_t begins = 0;
        std::time_t ends = 0;
        bool isPaid = false;       // for: so it has ended, even where the clock was set back since
        bool hasBusyHouse = false; // paid when the house still played all its rounds elsewhere, whatever it did here

        std::time_t resultAt() const { return ends + LastRound; }
        State stateAt(std::time_t now) const {
            if (isPaid) return State::Ended;
            if (now < begins) return State::Open;
            return now < ends ? State::Running : now < resultAt() ? State::Counting : State::Ended;
        }
        // A whole number of the offer, such as its "fee".
        int number(const char* word) const;
    };

    // What a player can see: of each offer the match that runs, the next one, and the last one that he has played.
    std::vector<Match> visibleTo(int player, std::time_t now);
    std::optional<Match> find(int id) const;

    bool isMember(int match, int player) const;
    std::vector<int> members(int match) const; // without the house
    int countMembers(int match) const;         // with it
    void join(int match, int player);
    // He has signed up, it runs, and there are rounds left for him.
    bool mayPlay(int match, int player, std::time_t now) const;
    using Amounts = std::map<int, std::int64_t>; // by player
    void countRound(int match, const Amounts& scores);
    // What one of the house has won at a table with people. It comes on top of what he wins elsewhere.
    void countHouse(int match, int player, std::int64_t score);

    struct Place {
        int player = 0;
        std::int64_t score = 0;
        int reward = 0; // of the place
        int number = 0; // from 1 on; 0 for who has signed up and did not play
    };
    // The best first. While a match runs the house is still playing too.
    std::vector<Place> places(const Match& match, std::time_t now) const;
    // Ends the matches whose results are there since, once, and names each of the people who have played.
    void settle(std::time_t now, const std::function<void(const Match&, const Place&)>& tell);

    // Who has signed up for a match that runs, has not come, and was not called yet.
    struct Missing {
        Match match;
        int player = 0;
    };
    std::vector<Missing> missing(std::time_t now) const;
    void noteCalled(int match, int player);

private:
    Match readMatch(const Row& row) const;
    bool hasRoundsLeft(const Match& match, int player) const;
    Match matchAt(const boost::json::object& offer, std::time_t begins);

    Store& store_;
    const World& world_;
};

} // namespace hall

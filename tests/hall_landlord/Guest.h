// Somebody who plays in the landlord room by the messages alone, as the client does. What kind of player it is shows in
// its answers.
#pragma once

#include "hall/landlord/Room.h"

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <random>
#include <vector>

namespace hall_landlord {

using hall::landlord::Cards;
using Wrapper = protocol::RMessageWrapper;

enum class Kind {
    Sensible, // takes the first hint
    Wild,     // plays anything that is allowed
    Silent,   // never answers
    Flighty,  // loses its line all the time
};

class Guest {
public:
    Guest(std::int64_t id, Kind kind, int zone, std::function<void(const Wrapper&)> send, unsigned seed = 1)
        : id(id)
        , kind(kind)
        , zone(zone)
        , send_(std::move(send))
        , random_(seed) {}

    const std::int64_t id;
    const Kind kind;
    const int zone;

    void askForSeat(int stake = 1, int friendRoom = -1);
    void hear(const Wrapper& message);
    // Answers what it was asked, if it is the kind that does.
    void think();

    // --- What it has learned
    int seat = 0;
    int table = 0;
    Cards hand;
    int wildcard = 0;
    bool isPlaying = false; // dealt cards, not settled
    int rounds = 0;         // settled ones
    int restored = 0;
    std::int64_t change = 0; // of its score, in all rounds
    std::optional<protocol::RCardEndResult> settlement;

    // All that it knows of the round, in one text.
    std::string memory() const;

private:
    enum class Question { None, Role, Play, Reading };

    void takeOff(const Cards& cards);
    void hearPlay(const protocol::RCardActionResult& result);
    void hearState(const protocol::RReconnectResult& state);
    void ask(int seatOnTurn, Question question) { question_ = seatOnTurn == seat ? question : Question::None; }
    int chance(int most) { return std::uniform_int_distribution(0, most)(random_); }
    Cards choosePlay();

    std::function<void(const Wrapper&)> send_;
    std::mt19937 random_;
    Question question_ = Question::None;
    std::vector<Cards> last_; // the plays and passes of the trick, the latest at the end
    int lastType_ = 0;        // of the latest play
    protocol::RCardTypeSelect readings_;
    Cards gone_; // from any hand, as far as it was there to see it
};

} // namespace hall_landlord

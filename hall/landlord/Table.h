// A table of the landlord room: three seats, the round that is played on it, and what its players hear.
//
// It takes messages and time and gives messages. There is no socket and no thread in it.
//
// Whoever sits down is dealt cards as soon as the table is full; opponents of the house fill it when nobody else comes.
// After a round the people get up, and sit down again when they want another one; until then they still hear each
// other. The seat of a player whose line is cut is kept: the house plays for him until he is back.
#pragma once

#include "hall/landlord/Round.h"
#include "hall/tables/Agenda.h"
#include "hall/tables/Player.h"
#include "room/RoomMessage.pb.h"

#include <array>
#include <initializer_list>
#include <optional>
#include <random>
#include <string>
#include <vector>

namespace hall::landlord {

using tables::Agenda;
using tables::Occasion;
using tables::Player;
using tables::Players;
using tables::Result;
using tables::Seated;
using tables::Zone;

// As the hall's files number the two games.
constexpr int NORMAL_GAME = 1;
constexpr int WILDCARD_GAME = 2;
constexpr bool withWildcards(const Zone& zone) { return zone.game == WILDCARD_GAME; }

// What a table needs of the room around it.
class TableHost {
public:
    virtual ~TableHost() = default;
    virtual void send(std::int64_t player, const protocol::RMessageWrapper& message) = 0;
    // Something that no client of ours should do.
    virtual void complain(std::int64_t player, const std::string& what) = 0;
    virtual Deal nextDeal(bool withWildcards) = 0;
    virtual Players& players() = 0;
    virtual std::mt19937& random() = 0;
    virtual bool mayDeal() = 0; // else the hall is about to end
};

// What opponents of the house say, by the numbers of the table's phrases.
enum class Phrase {
    GoodEvening = 1,
    HurryUp = 2,
    WellPlayed = 3,
    LetMeThink = 4,
    SafeNow = 6,
    BadLuck = 7,
    CloseCall = 9
};

class Table {
public:
    // Friends who have opened a room of their own get more time to gather.
    Table(int id, const Zone& zone, const Occasion& occasion, TableHost& host);

    const int id;
    const Zone zone;
    const Occasion occasion;

    bool isRunning() const { return round_.has_value(); }
    bool isFull() const { return freeSeats().empty(); }
    bool hasPeople() const { return countPeople() > 0; }
    std::vector<Player> players() const;
    bool seats(std::int64_t player) const { return seatOf(player) != NO_SEAT; }

    // Somebody new sits down. The stake is what he asked for by showing his cards, else 1.
    void sit(const Player& player, int stake);
    // Back after the line was cut, or after getting up and asking again: he hears how the table stands.
    void comeBack(std::int64_t player);
    // Gets up, and goes. During a round the seat is kept.
    void leave(std::int64_t player);

    void receive(std::int64_t player, const protocol::RMessageWrapper& message);
    // What somebody says who sits here, or has just played here.
    void chat(std::int64_t player, const protocol::RGameMessage& message);
    void advance(double seconds) { agenda_.advance(seconds); }

    const Round* round() const { return round_ ? &*round_ : nullptr; }

private:
    struct Seat {
        Player player;
        bool isPerson = false;
        std::int64_t stake = 0;   // what is held of his coins for the round
        bool isAway = false;      // the line is cut
        bool isAutomatic = false; // the house plays for him
        bool isRestored = false;  // came back within this turn
        bool isLate = false;      // the house has answered for him, as his time was up
    };

    int seatOf(std::int64_t player) const;
    std::vector<int> freeSeats() const;
    int countPeople() const;
    bool isPlayedByHouse(int seat) const;
    bool isAsked(int seat) const; // it is his turn to bid or to play
    bool canDouble(int seat) const;
    double moment(double least, double most); // somewhere between

    // --- Gathering (Table.cpp)
    void expectOpponent();
    void seatOpponent();
    void take(int seat, const Seat& who, int stake);
    void enterResult(int seat);

    // --- A round (TableRound.cpp)
    void deal();
    void holdStake(Seat& seat);
    void openTurn(double pause = 0);
    void waitForTurn(double pause = 0);
    void actFor(int seat);
    void playFor(int seat);
    void bid(int seat, bool yes);
    void endBidding();
    void endDoubling();
    void lead();
    void answerDouble(int seat, bool yes);
    void play(int seat, const Cards& cards);
    void pass(int seat);
    void announcePlay();
    void settle();
    void setAutomatic(int seat, bool automatic);
    void restore(int seat);
    void refuse(int seat, Refusal refusal);

    // --- What players hear (Table.cpp)
    void tell(int seat, const protocol::RMessageWrapper& message);
    void tellAll(const protocol::RMessageWrapper& message);
    void tellOthers(int seat, const protocol::RMessageWrapper& message);
    void describe(int seat, protocol::RPlayerJoin& join) const;
    void chatter(int seat, double likelihood, std::initializer_list<Phrase> phrases);

    TableHost& host_;
    Agenda agenda_;
    std::array<std::optional<Seat>, SEATS> seats_;
    std::array<int, SEATS> stakes_{}; // for the next round
    std::optional<Round> round_;
    std::array<bool, SEATS> hasAnswered_{}; // whether to double
    int regulars_ = 0;                      // people who have played the last round here
    std::vector<std::int64_t> lingering_;   // those of them who neither sit again nor have gone
    int unwantedDeals_ = 0;
    double turnBegan_ = 0;
};

} // namespace hall::landlord

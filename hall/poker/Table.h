// A table of the poker family: its seats, the hand that is played on it, and what its players hear.
//
// It takes messages and time and gives messages. There is no socket and no thread in it.
//
// Whoever sits down is ready for the first hand; opponents of the house fill the table when nobody else comes. After a
// hand people stay, and say when they are ready for the next. The seat of a player whose line is cut is kept for the
// hand and a while after it: the house plays for him until he is back.
#pragma once

#include "hall/poker/Round.h"
#include "hall/tables/Agenda.h"
#include "hall/tables/Player.h"

#include <boost/json/object.hpp>

#include <optional>
#include <string>
#include <vector>

namespace hall::poker {

using tables::Agenda;
using tables::Occasion;
using tables::Player;
using tables::Zone;
using Message = boost::json::object;

// What a table needs of the room around it.
class TableHost {
public:
    virtual ~TableHost() = default;
    virtual void send(std::int64_t player, const Message& message) = 0;
    // Something that no client of ours should do.
    virtual void complain(std::int64_t player, const std::string& what) = 0;
    virtual Deal nextDeal(const Game& game) = 0;
    virtual tables::Players& players() = 0;
    // Whether the friends' room has a round left for him.
    virtual bool mayGoOn(std::int64_t player, const Zone& zone, int friendRoom) = 0;
    virtual std::mt19937& random() = 0;
    virtual bool mayDeal() = 0; // else the hall is about to end
};

class Table {
public:
    Table(int id, const Game& game, const Zone& zone, int friendRoom, TableHost& host);

    const int id;
    const Game& game;
    const Zone zone;
    const int friendRoom; // 0 for an ordinary table

    bool isRunning() const { return round_.has_value(); }
    bool isFull() const { return freeSeats().empty(); }
    bool hasPeople() const { return countPeople() > 0; }
    // Somebody plays here or may still come back to his seat.
    bool isNeeded() const;
    std::vector<Player> players() const;
    bool seats(std::int64_t player) const { return seatOf(player) != NO_SEAT; }

    // What the table is, for somebody who has just come.
    Message info() const;
    void sit(const Player& player);
    // Back after the line was cut: he hears how the table stands, unasked.
    void comeBack(std::int64_t player);
    // Gets up. During a hand the seat is kept.
    void leave(std::int64_t player);

    void receive(std::int64_t player, const Message& message);
    void advance(double seconds) { agenda_.advance(seconds); }

    const Round* round() const { return round_ ? &*round_ : nullptr; }

private:
    // To think, in seconds: about a bid, and about a play.
    static constexpr int ACTION_SECONDS = 15;
    static constexpr int PLAY_SECONDS = 25;

    struct Seat {
        Player player;
        bool isPerson = false;
        std::int64_t stake = 0; // what is held of his coins for the hand
        bool isReady = false;
        bool isAway = false;      // the line is cut
        bool isAutomatic = false; // the house plays for him
        bool hasAnswered = false; // whether to double
        bool isLate = false;      // the house has bid for him, as his time was up
    };

    Seat& at(int seat) { return *seats_[static_cast<std::size_t>(seat)]; }
    const Seat& at(int seat) const { return *seats_[static_cast<std::size_t>(seat)]; }
    int seatOf(std::int64_t player) const;
    std::vector<int> freeSeats() const;
    int countPeople() const;
    bool isPlayedByHouse(int seat) const;
    bool isAsked(int seat) const; // it is his turn to bid or to play, and he knows it
    double turnTimeLeft() const;
    double moment(double least, double most); // somewhere between

    // --- Gathering (Table.cpp)
    void expectPlayers();
    void take(int seat, Seat who);
    void getUp(int seat);
    void ready(int seat);
    const char* reasonToEnd(int seat) const;
    void sendAway(int seat, const std::string& reason);
    Message ownJoin(int seat) const;
    Message join(int seat) const;

    // --- A hand (TableRound.cpp)
    void deal();
    void holdStake(Seat& seat);
    void openTurn(double pause = 0);
    void waitForTurn();
    void actFor(int seat);
    void playFor(int seat);
    void bid(int seat, bool yes);
    void announceLandlord();
    void askToDouble();
    void answerDouble(int seat, bool yes);
    void openPlay();
    void play(int seat, const Cards& cards);
    void pass(int seat);
    void announcePlay();
    void settle();
    void setAutomatic(int seat, bool automatic);
    // What opens a turn, as the seat on turn is told and as the others are.
    Message turnMessage(int seat) const;
    Message turnOfAnother() const;
    Message snapshot(int seat) const;
    void addPlay(int seat, Message& join) const;
    void refuse(int seat, Refusal refusal);
    void sync(int seat, int position);

    // --- What players hear (Table.cpp)
    void tell(int seat, const Message& message);
    void tellAll(const Message& message);
    void tellOthers(int seat, const Message& message);
    void chat(int seat, const Message& message);

    TableHost& host_;
    Agenda agenda_;
    std::vector<std::optional<Seat>> seats_;
    std::optional<Round> round_;
    std::optional<Message> lastEnd_; // of the last hand, for who was away when it came
    int unwantedDeals_ = 0;
    int regulars_ = 0;     // people who have played the last hand here
    double turnBegan_ = 0; // or will begin
};

} // namespace hall::poker

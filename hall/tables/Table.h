// A table of any card game: who sits there and who is awaited, whose turn it is and for how long, for whom the house
// plays, and what everybody wins in the end. It knows no message: a game derives its own table and says what is dealt
// and told.
//
// It takes time and gives none: there is no socket and no thread in it.
//
// Whoever sits down is dealt cards as soon as the table is full and all are ready; opponents of the house fill it when
// nobody else comes, and leave a moment to who is about to. Who is away is played for by the house until he is back,
// and his stake is never raised for him.
//
// In a room of friends a member's chair is his until the agreed rounds are over, or until he has left and another
// friend wants it for whom the table does not wait any more. While he is away the house may sit in for him; when he
// comes in the middle of a round, he takes over from the next deal on. For whom the others wait before that, and how
// long, stands in Waiting.h. Where the house sits in for nobody, who lets the others wait for ten minutes has left.
#pragma once

#include "hall/tables/Agenda.h"
#include "hall/tables/Deadlines.h"
#include "hall/tables/Player.h"
#include "hall/tables/Round.h"
#include "hall/tables/Seat.h"
#include "hall/tables/Waiting.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <random>
#include <string>
#include <vector>

namespace hall::tables {

// What a player may not have heard, told when he is back; he has so many coins by then.
using News = std::function<void(std::int64_t wealth)>;

constexpr char AtStakeElsewhere[] = "您的金币还押在另一局里，打完那一局再来吧";
constexpr char SeatGivenUp[] = "您的座位已经空出来了，输入房间号可以再进来";
constexpr char OutOfReach[] = "牌厅一时没有回应，请稍后再试";

class Table;

// What a table needs of the room around it.
class Host {
public:
    virtual ~Host() = default;
    virtual Players& players() = 0;
    virtual std::mt19937& random() = 0;
    virtual bool mayDeal() = 0; // else the hall is about to end, and deals no more
    // Somebody is at the place of this table and sits nowhere yet, or has just got up there.
    virtual bool isAnybodyNear(const Table& table) = 0;
    // They have let this table wait for nothing: no other waits for them until they ask for a place.
    virtual void expectNobodyNear(const Table& table) = 0;
    // Something that no client of ours should do.
    virtual void complain(std::int64_t player, const std::string& what) = 0;
    // He has no place here any more.
    virtual void sendAway(std::int64_t player, const std::string& why) = 0;
    // A round of his has ended there. Who `isThere` has been told, if his line still holds.
    virtual void keepNews(std::int64_t player, const Table& table, std::int64_t score, bool isThere, News news) = 0;
};

// The same for a game that speaks in such messages and deals such cards.
template <class Message, class Deal>
class GameHost : public Host {
public:
    virtual void send(std::int64_t player, const Message& message) = 0;
    virtual std::optional<Deal> chosenDeal() = 0; // what a test wants to see dealt
};

class Table {
public:
    Table(int id, int seats, const Zone& zone, const Occasion& occasion, Host& host);
    virtual ~Table() = default;
    Table(const Table&) = delete;
    Table& operator=(const Table&) = delete;

    const int id;
    const Zone zone;
    const Occasion occasion;

    bool isRunning() const { return current_; }
    // The last round has ended a moment ago: clients still show how.
    bool showsResult() const {
        return !isRunning() && waiting_.roundEnded() && agenda_.now() < *waiting_.roundEnded() + deadlines::ResultShown;
    }
    bool isOfFriends() const { return occasion.friendRoom > 0; }
    bool hasPeople() const { return countPeople() > 0; } // who are not away
    // The coins of a round that was called off are still held.
    bool hasDebts() const { return agenda_.expects(Agenda::Kind::Debt); }
    // Somebody new would be dealt cards at once, or as soon as the table is full.
    bool isGathering() const;
    std::vector<Player> players() const;
    // He sits here, or a chair is kept for him.
    bool seats(std::int64_t player) const { return seatOf(player) != NoSeat || chairOf(player) != NoSeat; }
    // A round runs in which he plays, or the house in his place.
    bool isPlaying(std::int64_t player) const { return isRunning() && seatOf(player) != NoSeat; }
    // Friends whose places in their room nobody else may have: they are here or play, or the others wait for them.
    std::vector<std::int64_t> keptPlaces() const;

    // Somebody new sits down; where friends play, from the next deal on. False when there is no place for him.
    bool sit(const Player& player);
    // Back after the line was cut: he hears how the table stands.
    void comeBack(std::int64_t player);
    // Back to see how the round has ended that he has missed.
    void comeBackToRead(std::int64_t player);
    // He wants another round.
    void getReady(std::int64_t player);
    // Gets up, and goes. During a round the seat is kept, and his chair among friends.
    virtual void leave(std::int64_t player);
    // He cannot play here any more.
    void giveUp(std::int64_t player);
    void advance(double seconds) { agenda_.advance(seconds); }
    // Nobody knows how to go on here. A round that runs counts as never played, and everybody can sit elsewhere.
    void callOff();

protected:
    // How long things take, in seconds.
    struct Pace {
        double dealing;       // the client lays the cards out that long
        double bidding;       // to think about a bid, as the client's clock shows it
        double playing;       // and about a play
        double landlordShown; // before anybody is asked to double
        double doubling;      // to think about the stake
        double lastWord;      // for everybody to read the last answer
        bool isClockRenewed;  // clients start it anew for who comes back in his turn
        bool areSeatsKept;    // by people who look at their result, in the zones
    };
    virtual const Pace& pace() const = 0;

    // --- What a game says
    // Deals the cards. The round is there until endRound(), or the next deal when nobody wanted this one.
    virtual Round& beginRound(bool landlordInAnyCase) = 0;
    virtual void endRound() = 0;
    virtual bool wantsRole(int seat, int eagerness) = 0;
    virtual bool wantsToDouble(int seat) = 0;
    virtual Cards choosePlay(int seat) = 0; // none for a pass
    // Some clients answer for who cannot double, others are not asked.
    virtual bool isAskedToDouble(int seat) { return at(seat).round->mayDouble; }

    // --- What players hear
    virtual void tellSeat(int seat, std::int64_t player) = 0; // one who sits there now, or after the round
    virtual void tellJoin(int seat) = 0;                      // the others
    virtual void tellReady(int seat) = 0;
    virtual void tellLeave(int seat) = 0;
    virtual void say(std::int64_t player, const std::string& words) = 0;  // which go by themselves
    virtual void post(std::int64_t player, const std::string& words) = 0; // which stay until there are others, or none
    virtual void tellDeal() = 0;
    virtual void tellTurn(int seat, double time) {}
    virtual void tellBid(int seat, bool yes, bool isRob) = 0;
    virtual void tellLandlord() = 0;
    virtual void tellUnwanted() {}
    virtual void tellDoubling(int seat) {} // he is asked
    virtual void tellDoubled(int seat, bool yes) = 0;
    virtual void tellLead() {}                             // the doubling is over
    virtual void tellPlay() = 0;                           // the latest one
    virtual void tellAutomatic(int seat, bool byHall) = 0; // the house plays for him, or no longer
    virtual void restore(int seat) = 0;
    // How the round has ended. News are what somebody who is away will hear.
    virtual void tellEnd(const std::vector<std::int64_t>& scores) = 0;
    virtual News newsOfEnd(int seat, const std::vector<std::int64_t>& scores) = 0;

    // --- What a game asks
    Seat& at(int seat) { return *seats_[std::size_t(seat)]; }
    const Seat& at(int seat) const { return *seats_[std::size_t(seat)]; }
    bool isTaken(int seat) const { return seats_[std::size_t(seat)].has_value(); }
    // For cards, or he has them.
    bool isReady(int seat) const { return isRunning() || at(seat).where == Occupant::Where::Ready; }
    int countSeats() const { return int(seats_.size()); }
    int seatOf(std::int64_t player) const;
    int chairOf(std::int64_t player) const; // on which the house sits for him
    // The others play, or read how they have played, before he gets his first cards: nobody there is ready for him.
    bool isKeptWaiting(int seat, std::int64_t player) const;
    bool isPlayedByHouse(int seat) const;
    bool isAsked(int seat) const;             // it is his turn to bid or to play, and he knows it
    double turnTimeLeft() const;              // as the client's clock shows it
    double moment(double least, double most); // somewhere between
    Agenda& agenda() { return agenda_; }

    // --- What a player does
    void bid(int seat, bool yes);
    void answerDouble(int seat, bool yes);
    void playFor(int seat);      // as the house would
    void announcePlay(int seat); // which has just played or passed; the round goes on
    void waitForTurn();
    void setAutomatic(int seat, bool automatic);
    void refuse(int seat, Refusal refusal);

private:
    static constexpr double BeforeDeal = 1; // once everybody sits and is ready
    static constexpr double Look = 1;       // between two looks for somebody who may come

    void sayToAll(const std::string& words);
    void sayOnce(Occupant& who, const std::string& words); // until the next round has ended
    void showAtTop(int seat, const std::string& words);
    void tellWaiting(const std::string& why);
    void tellWhy(int seat, const std::string& words); // he waits: for a moment, and at the top as long as it is so
    std::vector<Result> people() const;               // of a round
    std::vector<int> freeSeats() const;
    int countPeople() const;

    // --- Gathering (Table.cpp)
    void gather();
    void hurry(int seat);
    void callReaders();
    bool isSpare(int seat);
    void seatOpponent(int seat);
    void take(int seat, Occupant who);
    void getUp(int seat);
    void sendAway(int seat, const std::string& why);
    void goAway(Occupant& who);
    void beginToRead(Occupant& who); // how the round has ended
    Agreement::State agreementWith(std::int64_t player) const;
    bool mayAllPlay();
    bool putOff();

    // --- Friends (TableFriends.cpp)
    void lookForFriends();
    void lend(int seat, Occupant house);
    void giveChairsBack();
    void giveChair(int seat, Occupant who);
    void freeChairs();
    void giveUpFriends();
    bool isAnybody(bool (Occupant::*what)() const) const;
    std::string namesOf(bool (Occupant::*what)() const) const;
    std::string aboutReaders() const; // for who waits for them; "" when nobody reads
    std::string aboutWaiting() const; // for who lets them wait; "" when nobody waits
    void tellAbsence(const Seat& who);
    std::string companyOf(int seat) const;
    void hurryReaders();
    void letNewcomersIn();
    void callBack();
    double expectFriends();
    void tellThePoor(Seat& who);

    // --- A round (TableRound.cpp)
    void deal();
    bool holdStakes();
    void openTurn(double pause = 0);
    void actFor(int seat);
    bool canOnlyPass(int seat) const;
    void askToDouble();
    void lead();
    void settle(int tries = 1);
    bool book(std::vector<Result>& results, std::vector<std::int64_t>& scores);
    void giveBack(const std::vector<Result>& stakes);
    void standUp(int seat);

    Host& host_;
    Agenda agenda_;
    std::vector<std::optional<Seat>> seats_;
    Round* current_ = nullptr; // the game's round; it is there from the first deal to the settlement
    int unwantedDeals_ = 0;
    double turnBegan_ = 0;              // or will begin
    std::optional<double> resultUntil_; // friends read how the round has ended
    Waiting waiting_;
    double callIsReadUntil_ = 0; // by who looks at his result: who waits for him
};

} // namespace hall::tables

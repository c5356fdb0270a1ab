// The tables of every game as one test sees them: a room, and somebody who plays there, whatever the messages are.
#pragma once

#include "hall_landlord/Guest.h"
#include "hall_poker/Guest.h"

#include "hall/landlord/Mind.h"
#include "hall/landlord/Words.h"
#include "hall/poker/Mind.h"
#include "hall/poker/Words.h"
#include "hall/tables/HallPlayers.h"
#include "room/protocol/GameMessage.h"
#include "support/Games.h"

#include <deque>
#include <memory>
#include <set>

namespace hall_tables {

using namespace pokertable;

// How a table stands.
struct Look {
    int table = 0;
    int zone = 0;
    bool isRunning = false;
    // Borrowed from the table, and null for a player without a table, so test it before use.
    const hall::tables::Round* round = nullptr;
    std::vector<hall::tables::Player> players; // by their seats, if all are taken
};

// One player as a test drives him, with the same calls for both games. The public fields are what
// he has gathered from the room's messages; they change as messages reach him or when he looks,
// not when the test reads them.
class Visitor {
public:
    Visitor(int id, int zone)
        : id(id)
        , zone(zone) {}
    virtual ~Visitor() = default;

    // Over a new line, to this room of friends or to any table of the zone.
    virtual void come(int friendRoom = 0) = 0;
    virtual void cut() = 0;
    // The line is gone, and the room has not noticed.
    virtual void lose() = 0;
    // Plays, and asks for the next round, if he wants one.
    virtual void act() = 0;

    virtual void say(const TableMessage& message) = 0;
    // Each message that there is, with the smallest, largest and emptiest values.
    virtual void sayEverything() = 0;

    virtual int rounds() const = 0; // whose end he has heard
    virtual bool hasCards() const = 0;
    virtual std::vector<std::string> faults() const { return {}; }

    const int id;
    const int zone;
    bool wantsMore = true;
    std::string farewell;                       // why there is no place for him
    std::vector<std::string> tips;              // words that go by themselves
    std::string notice;                         // those at the top, which stay
    bool isKeptWaiting = false;                 // the others play, as his table shows them
    std::map<std::int64_t, std::int64_t> coins; // of the others there, as his table shows them
    std::vector<std::string> heard;             // at the table: "<speaker> <code> <text> > <for whom>"
    bool isClosed = false;

protected:
    // Speaker 7 saying "hello" with code 3 to 0 is kept as "7 3 hello > 0", so a test can compare
    // whole lines.
    void listen(std::int64_t speaker, const TableMessage& message) {
        heard.push_back(std::to_string(speaker) + ' ' + std::to_string(message.code) + ' ' + message.text + " > " +
                        std::to_string(message.to));
    }
};

// Lets one test run over both games: it invites visitors, moves the time on and compares what they
// have heard with what the room itself knows through look.
class GameRoom {
public:
    virtual ~GameRoom() = default;
    virtual Visitor& invite(int id, int zone) = 0;
    virtual void advance(double seconds) = 0;
    virtual Look look(int player) const = 0;
    virtual bool isPlaying() const = 0;
    virtual bool showsResult() const = 0;
    virtual void finish(bool isHallAwaited) = 0;
    virtual void seed(unsigned seed) = 0;
    // Of the plays that the hall offers to the seat on turn, those that it would refuse.
    virtual int badHints(int player) = 0;
    std::vector<std::string> complaints;
};

// Holds the real room and collects what it reports through its callbacks: lines it closed,
// complaints, and lines it wants a sign of life from. The derived classes add the visitors and
// decide how messages get to them.
template <class Room>
class RoomOf : public GameRoom {
public:
    using Outlet = typename Room::Outlet;

    // Answers the room's questions from the last step before time goes on. A broken line stays
    // silent, which is how the room can find out that it is lost. The list is emptied first, so
    // questions that come up meanwhile wait for the next step.
    void advance(double seconds) override {
        for (const int line : std::exchange(asked, {}))
            if (!broken.contains(line)) room.hasHeard(line);
        room.advance(seconds);
    }
    // A player without a table gets the default Look, with table 0 and no round.
    Look look(int player) const override {
        const auto* table = room.tableOf(player);
        return table ? Look{table->id, table->zone.id, table->isRunning(), table->round(), table->players()} : Look{};
    }
    bool isPlaying() const override { return room.isPlaying(); }
    bool showsResult() const override { return room.showsResult(); }
    void finish(bool isHallAwaited) override {
        room.finish([isHallAwaited] { return isHallAwaited; });
    }
    void seed(unsigned seed) override { room.seed(seed); }
    // Counts the refused hints for the position at the player's table; without a round in its
    // playing phase there is nothing to try, and the result is 0.
    int badHints(int player) override {
        const auto* table = room.tableOf(player);
        if (!table || !table->round() || table->round()->phase != hall::tables::Round::Phase::Playing) return 0;
        const auto& round = *table->round();
        // Tries a position once, though a test may ask for several players after the same play.
        // The count is stored plus one, so that 0 means nothing tried yet: with 5 plays 6 is
        // stored, and the next call with 5 plays returns here. A round without plays gives 1 and
        // is still tried.
        if (std::exchange(seen, round.plays.size() + 1) == round.plays.size() + 1) return 0;
        int bad = 0;
        for (const hall::tables::Cards& hint : offered(round)) {
            // Playing changes the round, so each hint gets a fresh copy and the table's own round
            // stays untouched.
            auto tried = round;
            // A null result means that the play was accepted; anything else adds one.
            bad += tried.play(tried.turn, hint) != nullptr;
        }
        return bad;
    }

protected:
    // The overload is picked by the type of the round. At poker tables a seat that leads gets its
    // choices from rankLeads, and one that must beat a play gets them from hints.
    static std::vector<hall::tables::Cards> offered(const hall::poker::Round& round) {
        return round.isLead() ? rankLeads(round, round.turn) : round.hints();
    }
    static std::vector<hall::tables::Cards> offered(const hall::landlord::Round& round) { return round.hints(); }

    // The send function of a derived class reaches members that are built after this base, and the
    // other callbacks fill sets and lists declared after the room. So the callbacks may run only
    // once construction is over.
    RoomOf(hall::tables::Players& players, const std::vector<hall::tables::Zone>& zones,
           std::function<void(int line, const typename Room::Message& message)> send)
        : room(players, zones,
               {std::move(send), [this](int line) { closed.insert(line); },
                [this](const std::string& what) { complaints.push_back(what); },
                [this](int line) { asked.push_back(line); }}) {}

    Room room;
    // Lines closed by the room itself; visitors look themselves up here to set isClosed.
    std::set<int> closed;
    std::set<int> broken; // without the room's notice
    // Lines the room has asked about since the last advance, which answers them.
    std::vector<int> asked;
    // Counted up before use, so the first line is 1 and 0 can stand for having none.
    int lastLine = 0;
    std::size_t seen = 0; // plays of the round whose hints were tried
};

// Puts the room's messages into a queue instead of handing them over at once. A guest may answer
// while he hears, and the room would otherwise be called again in the middle of its own work.
class LandlordRoom : public RoomOf<hall::landlord::Room> {
public:
    LandlordRoom(hall::tables::Players& players, const std::vector<hall::tables::Zone>& zones)
        : RoomOf(players, zones,
                 [this](int line, const hall_landlord::Wrapper& message) { letters.emplace_back(line, message); }) {}
    // The visitors are held by pointer, so the returned reference stays good when more are
    // invited.
    Visitor& invite(int id, int zone) override {
        return *visitors.emplace_back(std::make_unique<Player>(*this, id, zone));
    }

private:
    class Player : public Visitor {
    public:
        // The guest's messages go out over whatever line is current when he sends, because the
        // lambda reads the member and not a copy. After a new come he needs no new guest.
        Player(LandlordRoom& host, int id, int zone)
            : Visitor(id, zone)
            , host_(host)
            , guest_(id, hall_landlord::Kind::Sensible, zone,
                     [this](const hall_landlord::Wrapper& message) { host_.room.receive(line, message); }) {}
        // The line must be open before he asks for a seat, since the request is sent over it. Each
        // call takes a fresh number, so letters still queued for his former line no longer reach
        // him.
        void come(int friendRoom) override {
            farewell.clear();
            friendRoom_ = friendRoom;
            line = ++host_.lastLine;
            host_.room.open(line, id);
            ask();
        }
        // The line becomes 0 before the room hears of the end, and act then does nothing until he
        // comes again.
        void cut() override { host_.room.close(std::exchange(line, 0)); }
        // The room is not told. Marking the line as broken stops advance from answering for it.
        void lose() override { host_.broken.insert(std::exchange(line, 0)); }
        // Hears the waiting letters first, so that he thinks about the table as it is now, and
        // delivers again so that the others learn of his play.
        void act() override {
            host_.deliver();
            if (line == 0) return;
            guest_.think();
            // Asks once for each round that ended: with asked_ at 2 and rounds at 3 he asks, and
            // ask sets asked_ to 3.
            if (wantsMore && guest_.rounds > asked_) ask();
            host_.deliver();
        }
        void say(const TableMessage& message) override {
            host_.room.receive(line, protocol::wrap(message, {.id = id}));
            host_.deliver();
        }
        // Sends every valid message type below 64 with each of the four numbers, his own zone
        // being the one that is plausible. Each goes out filled and then again with nothing but
        // its type, to show that the room copes with absent parts.
        void sayEverything() override {
            for (const int number : {0, -1, INT32_MAX, zone})
                for (int type = 0; type < 64; ++type) {
                    if (!hall_landlord::Wrapper::RMessageType_IsValid(type)) continue;
                    hall_landlord::Wrapper message;
                    message.set_messagetype(hall_landlord::Wrapper::RMessageType(type));
                    // Generic, because the four requests are different types that share these two
                    // setters.
                    const auto fill = [&](auto& request) {
                        request.set_positionid(number);
                        request.set_tableid(number);
                    };
                    fill(*message.mutable_robrequest());
                    fill(*message.mutable_duborequest());
                    fill(*message.mutable_doublerequest());
                    fill(*message.mutable_cardrequest());
                    // The user id stays his own while the other values go to their limits.
                    message.mutable_enterrequest()->set_userid(id);
                    message.mutable_enterrequest()->set_peerid(number);
                    message.mutable_gamemessage()->set_userid(id);
                    host_.room.receive(line, message);
                    // Built on the spot: the same type, with no part set.
                    host_.room.receive(line, [&] {
                        hall_landlord::Wrapper empty;
                        empty.set_messagetype(message.messagetype());
                        return empty;
                    }());
                }
            host_.deliver();
        }
        // Updates the visitor's fields and then passes the message on to the guest, whose answers
        // thus come after the fields are current.
        void hear(const hall_landlord::Wrapper& message) {
            if (message.messagetype() == hall_landlord::Wrapper::RNotice) {
                const bool isAtTop = message.notice().type() == int(hall::landlord::Notice::InTheBar);
                if (isAtTop)
                    notice = message.notice().content();
                else
                    tips.push_back(notice_ = message.notice().content());
            }
            if (message.messagetype() == hall_landlord::Wrapper::REnterResult) {
                isKeptWaiting = message.enterresult().isplaying();
                // The result lists the others at the new table, so the coins seen at the former
                // one go first. Players who join later are added one by one.
                coins.clear();
                for (const auto& other : message.enterresult().otherplayer().player())
                    coins[other.userid()] = other.score();
            }
            if (message.messagetype() == hall_landlord::Wrapper::RPlayerJoin)
                coins[message.playjoin().userid()] = message.playjoin().score();
            // A refusal takes the last passing notice as its reason, or "refused" if there was
            // none. Taking it out keeps it from explaining a later refusal as well.
            if (message.messagetype() == hall_landlord::Wrapper::REnterResult &&
                message.enterresult().enterresulttype() != protocol::REnterResult::ROOMOK)
                farewell = notice_.empty() ? "refused" : std::exchange(notice_, "");
            if (message.messagetype() == hall_landlord::Wrapper::RGameMessage)
                listen(message.gamemessage().userid(), protocol::unwrap(message.gamemessage()));
            guest_.hear(message);
        }
        int rounds() const override { return guest_.rounds; }
        bool hasCards() const override { return guest_.isPlaying; }

        int line = 0;

    private:
        // Notes the round count before asking, so act waits for the next end. Without a room of
        // friends it passes -1; otherwise the number kept from come, so that further rounds are
        // asked for in the same room.
        void ask() {
            asked_ = guest_.rounds;
            guest_.askForSeat(1, friendRoom_ > 0 ? friendRoom_ : -1);
            host_.deliver();
        }

        LandlordRoom& host_;
        hall_landlord::Guest guest_;
        std::string notice_;
        int friendRoom_ = 0;
        int asked_ = 0;
    };

    // Hands out letters until none are left, including those caused by the answers to earlier
    // ones. Each is taken off the queue before it is heard, because hearing may append more. A
    // letter whose line no visitor has any more is dropped, and isClosed stays set once it was.
    void deliver() {
        while (!letters.empty()) {
            const auto [line, message] = std::move(letters.front());
            letters.pop_front();
            for (const auto& visitor : visitors) {
                if (visitor->line == line) visitor->hear(message);
                visitor->isClosed |= closed.contains(visitor->line);
            }
        }
    }

    std::deque<std::pair<int, hall_landlord::Wrapper>> letters;
    std::vector<std::unique_ptr<Player>> visitors;
};

// Unlike the landlord's room this one has no queue: a visitor hears each message while the room is
// still in the call that sent it. The guest talks to the room directly and keeps his line himself,
// and the visitor copies the results from him.
class PokerRoom : public RoomOf<hall::poker::Room> {
public:
    PokerRoom(hall::tables::Players& players, const std::vector<hall::tables::Zone>& zones)
        : RoomOf(players, zones, [this](int line, const hall::poker::Message& message) {
            for (const auto& visitor : visitors)
                if (visitor->guest.line == line) visitor->hear(message);
        }) {}
    Visitor& invite(int id, int zone) override {
        return *visitors.emplace_back(std::make_unique<Player>(*this, id, zone));
    }

private:
    class Player : public Visitor {
    public:
        Player(PokerRoom& host, int id, int zone)
            : Visitor(id, zone)
            , guest(host.room, id, zone, static_cast<unsigned>(id))
            , host_(host) {}
        // Looks right after connecting, because a refusal may already have come during that call.
        void come(int friendRoom) override {
            guest.farewell.clear();
            guest.connect(friendRoom);
            look();
        }
        void cut() override { guest.cut(); }
        void lose() override { host_.broken.insert(std::exchange(guest.line, 0)); }
        void act() override {
            look();
            // Someone who wants no more rounds still acts while he has cards, so that the round
            // can end.
            if (guest.line != 0 && (wantsMore || hasCards())) guest.act();
            look();
        }
        void say(const TableMessage& message) override {
            host_.room.receive(guest.line, {{MessageCode, int(PokerMessageCode::InRoom)},
                                            {MessageKind, int(PokerMessageKind::Chat)},
                                            {Target, message.to},
                                            {Item, message.code},
                                            {Text, message.text}});
        }
        void hear(const hall::poker::Message& message) {
            using namespace hall::poker;
            if (codeOf(message) == PokerMessageCode::InRoom &&
                number(message, MessageKind, -1) == int(PokerMessageKind::Chat))
                listen(number(message, Speaker), {number(message, Item), text(message, Text), number(message, Target)});
            if (codeOf(message) == PokerMessageCode::InRoom) {
                const auto kind = PokerMessageKind(number(message, MessageKind, -1));
                // A notice replaces the one before it and stays until a reset clears it.
                if (kind == PokerMessageKind::Notice) notice = text(message, Text);
                if (kind == PokerMessageKind::NoticeReset) notice.clear();
            }
            // A Join about himself tells whether he has to wait; one about another player brings
            // that player's coins. A Join may also list the others who are there, which the last
            // step reads.
            if (codeOf(message) == PokerMessageCode::Join && number(message, PlayerId) == id)
                isKeptWaiting = number(message, IsPlaying) != 0;
            if (codeOf(message) == PokerMessageCode::Join && number(message, PlayerId) != id)
                coins[number(message, PlayerId)] = number(message, Coins);
            if (codeOf(message) == PokerMessageCode::Join && message.contains(Others))
                for (const auto& other : message.at(Others).as_array())
                    coins[number(other.as_object(), PlayerId)] = number(other.as_object(), Coins);
            guest.hear(message);
        }
        // Sends each code from -1 to 39 alone, then three times with values: 0, -1 and the largest
        // number, along with texts of 100,000 characters. Codes outside the protocol are meant to
        // be among them.
        void sayEverything() override {
            const std::string words(100'000, '1');
            for (int code = -1; code < 40; ++code) {
                host_.room.receive(guest.line, {{"b", code}});
                for (const std::int64_t number : {std::int64_t{0}, std::int64_t{-1}, INT64_MAX})
                    host_.room.receive(guest.line, {{"b", code},
                                                    {"e", number},
                                                    {"n", number},
                                                    {"U", number},
                                                    {"I", number},
                                                    {"q", words},
                                                    {"w", words}});
            }
            look();
        }
        int rounds() const override { return guest.handsPlayed; }
        // Asks the room and not the guest: he counts as having cards while a round is on at a
        // table that lists him, even if his line is gone.
        bool hasCards() const override { // the house may play in his place
            const Look look = host_.look(id);
            return look.round && std::ranges::count(look.players, id, &hall::tables::Player::id) > 0;
        }
        std::vector<std::string> faults() const override { return guest.faults; }

        Guest guest;

    private:
        // Copies what the guest has gathered into the fields that tests read; isClosed stays set
        // even after he gets another line.
        void look() {
            farewell = guest.farewell;
            tips = guest.tips;
            isClosed |= host_.closed.contains(guest.line);
        }
        PokerRoom& host_;
    };

    std::vector<std::unique_ptr<Player>> visitors;
};

} // namespace hall_tables

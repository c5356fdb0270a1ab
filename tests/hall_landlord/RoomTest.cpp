/*
 * Tests the landlord room in a single thread, without network or real time. The room puts what it
 * sends into a queue of letters, deliver() hands these to the guests, and their answers go
 * straight back into the room. Time passes only through advance(), so a test decides what happens
 * between two moments. A store in memory keeps the scores and can be made to fail. One fixture
 * lets guests play by themselves; the one built on it seats three silent guests and speaks for
 * them, seat by seat.
 */
#include "Guest.h"

#include "landlord/rules/LaiziCardRules.h"

#include <gmock/gmock.h>

#include <memory>
#include <numeric>
#include <set>
#include <sstream>

namespace {

using namespace hall::landlord;
using hall_landlord::Guest;
using hall_landlord::Kind;
using hall_landlord::Wrapper;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

// These must match the ids of the zones that the fixture gives to the room.
constexpr int NORMAL = 101;
constexpr int WILDCARDS = 201;
constexpr int FRIENDS = 109;

// The store of players, in memory. While isBroken is set, hold() and settle() throw and release()
// returns false, so tests can see how the room copes with both kinds of failure.
class Purse : public Players {
public:
    std::int64_t signedIn(const std::string&) override { return 0; }
    std::optional<Player> find(std::int64_t id) override {
        const auto player = players.find(id);
        return player == players.end() ? std::nullopt : std::optional(player->second);
    }
    bool hold(std::vector<Result>&, std::int64_t, const Zone&, const Occasion&) override {
        // Nothing is taken off the score here: a stake is either held or the call throws.
        if (isBroken) throw std::logic_error("nobody has thought of that");
        return true;
    }
    bool release(const std::vector<Result>& round) override {
        // Counts the results and not their amounts, so a round of three gives 3. A failed call
        // counts nothing.
        if (!isBroken) released += round.size();
        return !isBroken;
    }
    bool settle(std::vector<Result>& results, const Occasion&, const std::function<void()>& share) override {
        if (isBroken) throw std::logic_error("nor of that");
        // share() must find the wealth from before the round, so the old scores are filled in
        // first. What it leaves in the results is booked after it: 1000000 and 7200 make 1007200.
        for (Result& result : results)
            result.wealth = players[result.player].score;
        share();
        for (Result& result : results) {
            result.wealth = players[result.player].score += result.score;
            players[result.player].run += result.ranAway;
        }
        return true;
    }
    void show(const std::vector<Zone>&, const std::vector<Seated>& everybody) override {
        // The list names everybody who is seated now, so the counts start from nothing. Otherwise
        // those who left would still be counted.
        online.clear();
        for (const Seated& seated : everybody) {
            ++online[seated.zone];
        }
    }
    std::map<std::int64_t, Player> players;
    std::map<int, int> online;
    bool isBroken = false;
    std::size_t released = 0; // stakes
};

// A landlord room whose guests talk to it without any line between them.
class LandlordRoom : public testing::Test {
protected:
    LandlordRoom() { room.seed(7); }

    // The number is the guest's place in the list plus one, and serves as player id, as line and
    // as seed. deliver() finds a guest by it, so guests are never taken out of the list. The
    // reference stays good when more are invited, because the list holds pointers.
    Guest& invite(Kind kind, int zone, std::int64_t score = 1'000'000) {
        const int number = int(guests.size()) + 1;
        Player& player = purse.players[number];
        player.id = number;
        player.name = "guest " + std::to_string(number);
        player.score = score;
        room.open(number, number);
        guests.push_back(std::make_unique<Guest>(
            number, kind, zone, [this, number](const Wrapper& message) { room.receive(number, message); }, number));
        return *guests.back();
    }

    // Lets everybody hear and answer while the time passes.
    void pass(double seconds) {
        // Letters are delivered after each single guest has thought, so the next one already knows
        // what the one before him did.
        room.advance(seconds);
        deliver();
        for (const auto& guest : guests) {
            guest->think();
            deliver();
        }
    }

    void deliver() {
        while (!letters.empty()) {
            // The letter is moved out first, since pop_front() destroys what the reference points
            // to.
            const auto [line, message] = std::move(letters.front());
            letters.pop_front();
            guests[line - 1]->hear(message);
        }
    }

    // Every card of the deck is at one place.
    void expectWholeDeck(const Round& round, const Deal* = nullptr) {
        // Cards are counted in the hands and in the plays. A multiset keeps a card that is there
        // twice, and the comparison with the set of different cards shows it.
        std::multiset<int> seen;
        for (const Cards& hand : round.hands) {
            seen.insert(hand.begin(), hand.end());
        }
        for (const Round::Play& play : round.plays) {
            seen.insert(play.own.begin(), play.own.end());
        }
        const std::set<int> different(seen.begin(), seen.end());
        ASSERT_EQ(seen.size(), different.size()) << "a card is there twice";
        // Three hands of 17 make 51. The three bottom cards belong to a hand only when there is a
        // landlord, which makes 54.
        ASSERT_EQ(seen.size(), round.landlord == NoSeat ? 51u : 54u);
    }

    // The room refers to the store, the letters and the complaints, so these are declared before
    // it: they exist when it is built and outlive it.
    Purse purse;
    std::vector<std::string> complaints;
    std::deque<std::pair<int, Wrapper>> letters;
    // A maximum of 0 sets no upper limit: guests with 100000000 play in such zones. The second
    // callback does nothing, so a line that the room wants closed stays as it is in these tests.
    Room room{purse,
              {{.id = NORMAL,
                .game = 1,
                .kind = 1,
                .gameName = "斗地主",
                .minimum = 1000,
                .maximum = 0,
                .base = 10,
                .cap = 20000},
               {.id = WILDCARDS,
                .game = WildcardGame,
                .gameName = "癞子斗地主",
                .minimum = 1000,
                .maximum = 0,
                .base = 10,
                .cap = 20000},
               {.id = FRIENDS, .game = 1, .gameName = "斗地主", .isForFriends = true, .base = 10, .cap = 10000},
               {.id = 102, .game = 1, .kind = 2, .minimum = 20000, .maximum = 30000, .base = 100, .cap = 200000}},
              {[this](int line, const Wrapper& message) { letters.emplace_back(line, message); }, [](int) {},
               [this](const std::string& what) { complaints.push_back(what); }}};
    std::vector<std::unique_ptr<Guest>> guests;
};

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr int ROUNDS = 50; // more take minutes there
#else
constexpr int ROUNDS = 1000;
#endif

// Four kinds of players, in both games: every round ends, nothing is won that nobody has lost, no card is there twice.
TEST_F(LandlordRoom, BringsEveryRoundToItsEnd) {
    constexpr Kind kinds[] = {Kind::Sensible, Kind::Wild, Kind::Silent, Kind::Flighty};
    // Three guests of each kind go to each of the two zones, since 12 guests share four kinds.
    for (int i = 0; i < 24; ++i) {
        invite(kinds[i % 4], i < 12 ? NORMAL : WILDCARDS, 100'000'000);
    }
    std::mt19937 random(3);
    std::map<std::int64_t, int> idle; // steps since the last round ended
    const auto settled = [&] {
        // Each guest counts his own rounds, so one round with three guests counts three times and
        // one with two from the house counts once.
        return std::accumulate(guests.begin(), guests.end(), 0,
                               [](int sum, const auto& guest) { return sum + guest->rounds; });
    };
    while (settled() < 3 * ROUNDS) {
        for (const auto& guest : guests) {
            // In about one step of eight the line goes and is back at once. The guest is made to
            // forget that he plays, so he asks for a seat below and is restored into his round.
            if (guest->kind == Kind::Flighty && random() % 8 == 0) {
                room.close(int(guest->id));
                room.open(int(guest->id), guest->id);
                guest->isPlaying = false;
            }
            const Table* table = room.tableOf(guest->id);
            if (!table || !guest->isPlaying) guest->askForSeat(random() % 5 == 0 ? 5 : 1);
            if (table && table->round()) expectWholeDeck(*table->round());
        }
        const int before = settled();
        pass(0.5 + random() % 3);
        for (const auto& guest : guests) {
            // Twelve guests and more share this room, so each has his own count. A table that
            // hangs is noticed even while the others go on.
            ASSERT_LT(++idle[guest->id], 2000) << "guest " << guest->id << " never gets to the end of a round";
            if (!guest->settlement) continue;
            idle[guest->id] = 0;
            std::int64_t sum = 0;
            // What one side wins the other has lost, also when players of the house are among
            // them.
            for (const auto& score : guest->settlement->scoreend()) {
                sum += score.score();
            }
            ASSERT_EQ(sum, 0);
            // Taken away once it is checked, so that the same settlement does not reset the count
            // of idle steps again.
            guest->settlement.reset();
        }
        ASSERT_GE(settled(), before);
    }
    EXPECT_THAT(complaints, IsEmpty());
    for (const auto& guest : guests) {
        // The sum of what he heard is compared with the store only for guests who keep their line
        // and so hear each settlement.
        if (guest->kind == Kind::Flighty) {
            EXPECT_GT(guest->restored, 0);
        } else {
            EXPECT_EQ(purse.players[guest->id].score, 100'000'000 + guest->change);
        }
    }
}

// What a message says, in short.
std::string tell(const Wrapper& message) {
    const auto list = [](const auto& cards) { return testing::PrintToString(Cards(cards.begin(), cards.end())); };
    std::stringstream text;
    switch (message.messagetype()) {
    case Wrapper::REnterResult:
        text << "enter " << message.enterresult().enterresulttype();
        break;
    case Wrapper::RPlayerJoin:
        text << "join";
        break;
    case Wrapper::RBeginCardResult:
        text << "deal " << message.begincardresult().cards_size();
        break;
    case Wrapper::RRobActionResult: {
        const protocol::RRobActionResult& bid = message.robactionresult();
        text << "bid " << bid.positionid() << (bid.rob() ? " yes" : " no") << (bid.isend() ? " end" : "");
        // The next seat is told only when the message has one, as in "bid 0 yes next 1". The last
        // bid has none.
        if (bid.has_nextpositionid()) text << " next " << bid.nextpositionid();
        break;
    }
    case Wrapper::RRobEndResult: {
        const protocol::RRobEndResult& end = message.robendresult();
        text << "landlord " << end.robpositionid() << " bottom " << list(end.dipai().card()) << " x" << end.dipaibet();
        if (end.has_laizi()) text << " wild " << end.laizi();
        break;
    }
    case Wrapper::RDoubleResult:
        text << "double " << message.doubleresult().positionid() << (message.doubleresult().doubled() ? " yes" : " no");
        break;
    case Wrapper::RDizhuChupai:
        text << "lead " << message.dizhuchupai().positionid();
        break;
    case Wrapper::RCardActionResult: {
        const protocol::RCardActionResult& play = message.cardactionresult();
        // In this message tableid() is the number of cards left in the hand, hence "left".
        text << play.positionid() << " plays " << list(play.cardchu().card()) << " type " << play.cardtype() << " left "
             << play.tableid() << (play.isfirstcard() ? " first" : "") << (play.end() ? " end" : "");
        break;
    }
    case Wrapper::RCardEndResult:
        text << "bombs " << message.cardendresult().bomb() << (message.cardendresult().spring() ? " spring" : "");
        for (const auto& score : message.cardendresult().scoreend()) {
            text << ", " << score.positionid() << " " << score.score() << " type " << score.wintype() << " has "
                 << score.totalscore();
        }
        break;
    case Wrapper::RReconnectResult:
        text << "restored";
        break;
    case Wrapper::RRobotNotify:
        text << "played for";
        break;
    case Wrapper::RGameMessage:
        text << "says " << message.gamemessage().contentidx();
        break;
    default:
        text << "type " << message.messagetype();
    }
    return text.str();
}

// Seat 0 holds a row from three to ace, four twos and the small joker.
Deal greatHand() {
    Deal deal;
    // Adding 13 to a card gives the same rank in the next suit: 2, 15, 28 and 41 are the twos, and
    // 16 and 29 in the bottom are threes like 3. With the bottom, this hand can be played out in
    // four plays.
    deal.hands[0] = {3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 1, 2, 15, 28, 41, 53};
    deal.bottom = {54, 16, 29};
    Cards rest;
    // The other 34 cards are dealt in rising order, 17 to each of the two other seats, so tests
    // know these hands too.
    for (int card = 1; card <= 54; ++card) {
        if (!CardUtils::contain(deal.hands[0], card) && !CardUtils::contain(deal.bottom, card)) rest.push_back(card);
    }
    deal.hands[1].assign(rest.begin(), rest.begin() + 17);
    deal.hands[2].assign(rest.begin() + 17, rest.end());
    return deal;
}

// Three people at one table who do only what the test says.
class LandlordTable : public LandlordRoom {
protected:
    // The room decides who gets which seat, so the guests are looked up by the seat they were
    // told. This needs three guests at one table with three different seats; otherwise the search
    // finds nobody to point to.
    void sitDown(int zone = NORMAL) {
        for (int i = 0; i < Seats; ++i) {
            invite(Kind::Silent, zone);
        }
        for (const auto& guest : guests) {
            guest->askForSeat();
        }
        deliver();
        for (int seat = 0; seat < Seats; ++seat) {
            bySeat[seat] = std::ranges::find(guests, seat, &Guest::seat)->get();
        }
    }

    // The message goes over the line of the guest in this seat, whatever seat or table it names
    // inside. Tests can therefore let one player speak for another.
    void request(int seat, Wrapper::RMessageType type, const std::function<void(Wrapper&)>& fill) {
        Wrapper message;
        message.set_messagetype(type);
        fill(message);
        room.receive(int(bySeat[seat]->id), message);
    }
    void bid(int seat, bool yes) {
        request(seat, Wrapper::RRobRequest, [&](Wrapper& message) {
            message.mutable_robrequest()->set_positionid(seat);
            message.mutable_robrequest()->set_tableid(bySeat[seat]->table);
            message.mutable_robrequest()->set_rob(yes);
        });
    }
    // The first seat, which has the great hand.
    void makeLandlord() {
        // The deal must be laid ready before the table fills, because the cards go out within the
        // second that follows. Seat 0 is the first to bid, and two refusals after his bid make him
        // landlord.
        room.dealNext(greatHand());
        sitDown();
        pass(1);
        bid(0, true);
        bid(1, false);
        bid(2, false);
    }
    void answerDouble(int seat, bool yes) {
        request(seat, Wrapper::RDouble, [&](Wrapper& message) {
            message.mutable_doublerequest()->set_positionid(seat);
            message.mutable_doublerequest()->set_tableid(bySeat[seat]->table);
            message.mutable_doublerequest()->set_doubled(yes);
        });
    }
    void play(int seat, const Cards& cards) { // none for a pass
        request(seat, Wrapper::RCardRequest, [&](Wrapper& message) {
            protocol::RCardRequest& request = *message.mutable_cardrequest();
            request.set_positionid(seat);
            request.set_tableid(bySeat[seat]->table);
            request.set_cardrequesttype(cards.empty() ? protocol::RCardRequest::CARD_PASS
                                                      : protocol::RCardRequest::CARD_CHU);
            request.mutable_cardchu()->mutable_card()->Assign(cards.begin(), cards.end());
        });
    }

    // What the player in this seat has heard since the last look.
    std::vector<std::string> heardAt(int seat) {
        std::vector<std::string> heard;
        for (const auto& [line, message] : letters) {
            if (line == bySeat[seat]->id) heard.push_back(tell(message));
        }
        deliver();
        return heard;
    }

    std::array<Guest*, Seats> bySeat{};
};

TEST_F(LandlordTable, ATableThatCannotGoOnKeepsNobody) {
    sitDown();
    // The store breaks after the guests have sat down and before the cards are dealt, so holding
    // the stakes throws. The room complains once, frees the seats, and can seat the same guests
    // again when the store works.
    purse.isBroken = true;
    pass(2);
    EXPECT_EQ(complaints.size(), 1u);
    EXPECT_FALSE(room.tableOf(1));
    purse.isBroken = false;
    for (const auto& guest : guests) {
        guest->askForSeat();
    }
    pass(2);
    EXPECT_TRUE(room.isPlaying());
}

// The store comes back when everybody has gone.
TEST_F(LandlordTable, OwesNobodyHisStakeAfterABrokenRound) {
    makeLandlord();
    purse.isBroken = true;
    // Nobody plays, so the room plays the round to its end for them. The settlement then throws,
    // which is the one complaint that ends the loop.
    for (int minutes = 0; complaints.empty() && minutes < 60; ++minutes)
        pass(60);
    ASSERT_EQ(complaints.size(), 1u);
    for (const auto& guest : guests)
        room.close(int(guest->id));
    // Release is refused while the store is broken, and nothing is counted. The room must remember
    // the stakes although the table has nobody left.
    pass(60);
    EXPECT_EQ(purse.released, 0u);
    purse.isBroken = false;
    // It tries again by itself: one stake for each of the three seats comes back.
    pass(2);
    EXPECT_EQ(purse.released, std::size_t(Seats));
}

TEST_F(LandlordTable, TellsARoundInItsOrder) {
    room.dealNext(greatHand());
    sitDown();
    pass(1);
    // pass() has delivered the letters of the deal already, so nothing is waiting here.
    EXPECT_THAT(heardAt(1), IsEmpty());
    EXPECT_EQ(bySeat[1]->hand, greatHand().hands[1]);
    bid(0, true);
    bid(1, false);
    bid(2, false);
    answerDouble(1, true);
    EXPECT_THAT(heardAt(1), ElementsAre("bid 0 yes next 1", "bid 1 no next 2", "bid 2 no end",
                                        "landlord 0 bottom { 54, 16, 29 } x2", "double 1 yes"));
    // Six seconds end the time for doubling. The landlord leads after that.
    pass(6);
    answerDouble(0, true); // too late, and no fault
    // The landlord's 20 cards go in four plays: 12 in the row leave 8, four twos leave 4, both
    // jokers leave 2, and the pair of threes leaves none. The others pass twice after each, so he
    // leads again.
    play(0, {3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 1});
    play(1, {});
    play(2, {});
    play(0, {2, 15, 28, 41});
    play(1, {});
    play(2, {});
    play(0, {53, 54});
    play(1, {});
    play(2, {});
    play(0, {16, 29});
    EXPECT_THAT(heardAt(1), ElementsAre("0 plays { 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 1 } type 5 left 8 first",
                                        "1 plays {} type 0 left 17", "2 plays {} type 0 left 17",
                                        "0 plays { 2, 15, 28, 41 } type 6 left 4 first", "1 plays {} type 0 left 17",
                                        "2 plays {} type 0 left 17", "0 plays { 53, 54 } type 7 left 2 first",
                                        "1 plays {} type 0 left 17", "2 plays {} type 0 left 17",
                                        "0 plays { 16, 29 } type 12 left 0 first end"));
    // 10 * 15 * 2 * 4 * 2 is 2400, which seat 2 loses. Seat 1 has doubled and loses 4800. The
    // landlord wins both, 7200.
    room.advance(2);
    // 10 for the zone, 15 to begin with, 2 for the bottom cards, 4 for the bombs, 2 for the spring.
    EXPECT_THAT(heardAt(1), ElementsAre("bombs 2 spring, 0 7200 type 1 has 1007200, 1 -4800 type 4 has 995200, "
                                        "2 -2400 type 4 has 997600"));
    EXPECT_THAT(complaints, IsEmpty());
    EXPECT_EQ(purse.players[bySeat[1]->id].score, 995200);
}

TEST_F(LandlordTable, ComplainsAboutWhatNoClientShouldSend) {
    room.dealNext(greatHand());
    sitDown();
    // Nobody has been dealt cards yet, so this play belongs to no round.
    play(0, {3});
    pass(1);
    // Seat 0 is on turn. The refused bid does not move the turn, so the three bids after it are
    // accepted.
    bid(2, true);
    bid(0, true);
    bid(1, false);
    bid(2, false);
    pass(6);
    // The hand has three threes, but they are the cards 3, 16 and 29. Card 3 itself is there once,
    // so naming it twice asks for a card that is not in the hand.
    play(0, {3, 3});
    play(0, {3, 4});
    play(0, {});
    // After three refused attempts the landlord is still on turn. This play is allowed and brings
    // no complaint.
    play(0, {53, 54});
    // All 17 cards at once are in the hand, but they are no combination.
    play(1, greatHand().hands[1]);
    request(1, Wrapper::RBeginCardResult, [](Wrapper&) {});
    request(1, Wrapper::RChangeTable, [](Wrapper&) {});
    // Sent over the line of seat 1 while it names seat 2.
    request(1, Wrapper::RCardRequest, [](Wrapper& message) { message.mutable_cardrequest()->set_positionid(2); });
    const auto player = [&](int seat) { return "player " + std::to_string(bySeat[seat]->id) + " "; };
    EXPECT_THAT(complaints,
                ElementsAre(player(0) + "plays although no round is running", player(2) + "bids out of turn",
                            player(0) + "plays cards that are not in the hand",
                            player(0) + "plays cards that are no combination", player(0) + "passes although it leads",
                            player(1) + "plays cards that are no combination",
                            player(1) + "sends what only the hall says", player(1) + "changes the table during a round",
                            player(1) + "speaks for another seat or table"));
}

// Numbers out of any range, at any moment: the round goes on with all its cards.
TEST_F(LandlordTable, IsNotShakenByNonsense) {
    sitDown();
    std::mt19937 random(11);
    const auto number = [&] {
        static constexpr int numbers[] = {0, 1, 2, 3, -1, 13, 54, 55, 1000, INT32_MAX, INT32_MIN};
        return numbers[random() % std::size(numbers)];
    };
    constexpr Wrapper::RMessageType types[] = {
        Wrapper::REnterRequest, Wrapper::RRobRequest,  Wrapper::RCardRequest, Wrapper::RRobotRequest,  Wrapper::RDubo,
        Wrapper::RDouble,       Wrapper::RGameMessage, Wrapper::RPing,        Wrapper::RCardEndResult,
    };
    for (int step = 0; step < 30000; ++step) {
        const int seat = int(random() % Seats);
        // Three messages of four name the right seat and table. With random numbers alone nearly
        // all would be turned away at the first check, and the rest of the room would not be
        // reached.
        const bool isClose = random() % 4 != 0; // to what is allowed
        const auto fill = [&](auto& request) {
            request.set_positionid(isClose ? seat : number());
            request.set_tableid(isClose ? bySeat[seat]->table : number());
        };
        request(seat, types[random() % std::size(types)], [&](Wrapper& message) {
            // The parts for several kinds of message are filled in each time, whatever the type
            // says. The room has to go by the type and ignore the rest.
            fill(*message.mutable_robrequest());
            fill(*message.mutable_duborequest());
            fill(*message.mutable_doublerequest());
            fill(*message.mutable_cardrequest());
            message.mutable_duborequest()->set_dubo(number());
            message.mutable_doublerequest()->set_doubled(random() % 2);
            message.mutable_gamemessage()->set_userid(isClose ? bySeat[seat]->id : number());
            message.mutable_gamemessage()->set_contentidx(number());
            message.mutable_enterrequest()->set_userid(isClose ? bySeat[seat]->id : number());
            message.mutable_enterrequest()->set_peerid(isClose ? NORMAL : number());
            // From 0 to 24 cards, which is more than the 20 that a landlord can hold.
            for (auto cards = random() % 25; cards > 0; --cards) {
                message.mutable_cardrequest()->mutable_cardchu()->add_card(number());
            }
        });
        // Time passes in one step of ten, so several messages meet the same state.
        if (step % 10 == 0) pass(1);
        const Table* table = room.tableOf(bySeat[seat]->id);
        if (table && table->round()) expectWholeDeck(*table->round());
    }
    const auto rounds = [&] { return bySeat[0]->rounds + bySeat[1]->rounds + bySeat[2]->rounds; };
    // One round that all three guests hear to its end gives this sum. It shows that the nonsense
    // did not stop the game.
    EXPECT_GE(rounds(), 3);
}

TEST_F(LandlordTable, LeavesTimeToReadThatSomebodyDidNotDouble) {
    makeLandlord();
    answerDouble(1, true);
    // Clears the letters of the bidding and of the first answer, so the next look shows only what
    // the clock has done.
    heardAt(0);
    // After five seconds the room answers no for the two who said nothing. The lead is announced
    // only a second later, and the late answer falls into that second.
    room.advance(5);
    EXPECT_THAT(heardAt(0), ElementsAre("double 0 no", "double 2 no"));
    answerDouble(2, true); // too late, and no fault
    room.advance(1);
    EXPECT_THAT(heardAt(0), ElementsAre("lead 0"));
    EXPECT_THAT(complaints, IsEmpty());
}

// Only what was done in the trick that lies on the table.
TEST_F(LandlordTable, TellsWhoComesBackNothingOfATrickThatIsOver) {
    makeLandlord();
    pass(6);
    // Cuts the line of seat 1, asks for the seat again and tells which actions the state contains,
    // the older one first. The letters are delivered before he asks, so the last letter after it
    // is the answer with the state.
    const auto lastActions = [&] {
        const int line = int(bySeat[1]->id);
        room.close(line);
        room.open(line, line);
        deliver();
        bySeat[1]->askForSeat();
        const protocol::RReconnectResult& state = letters.back().second.reconnectresult();
        std::string told;
        for (const auto* action : {state.has_lastprevcardaction() ? &state.lastprevcardaction() : nullptr,
                                   state.has_lastcardaction() ? &state.lastcardaction() : nullptr})
            if (action) told += std::to_string(action->positionid()) + (action->has_cards() ? " plays, " : " passes, ");
        deliver();
        return told;
    };
    EXPECT_EQ(lastActions(), "");
    play(0, {3});
    EXPECT_EQ(lastActions(), "0 plays, ");
    play(1, {});
    EXPECT_EQ(lastActions(), "0 plays, 1 passes, ");
    // With the second pass the trick is over, and the play of the 3 is no longer told. What
    // remains are the two passes, which mean that seat 0 leads.
    play(2, {});
    EXPECT_EQ(lastActions(), "1 passes, 2 passes, ");
    // A new lead begins a new trick, so the passes before it are gone as well.
    play(0, {4});
    EXPECT_EQ(lastActions(), "0 plays, ");
    EXPECT_THAT(complaints, IsEmpty());
}

TEST_F(LandlordTable, PlaysForWhoDoesNotAnswer) {
    makeLandlord();
    pass(6);
    // Clears the letters, so that the silence below is measured from the lead on.
    heardAt(0);
    room.advance(31); // the clock has shown 0 for a moment
    EXPECT_THAT(heardAt(0), IsEmpty());
    // After 33 seconds in all the room takes over: it tells the player so and plays for him in the
    // same moment.
    room.advance(2);
    EXPECT_THAT(heardAt(0), ElementsAre("played for", testing::HasSubstr("0 plays")));
    play(1, {});
    play(2, {});
    // Now he is marked as absent, and three seconds are enough instead of more than thirty.
    room.advance(3);
    EXPECT_THAT(heardAt(0), testing::Contains(testing::HasSubstr("0 plays"))); // and quicker from now on

    // He takes his seat back, and has all the time again.
    request(0, Wrapper::RRobotRequest, [](Wrapper& message) { message.mutable_robotrequest()->set_enter(false); });
    // The room has just played for seat 0, so the two passes bring the turn back to it. 29 seconds
    // of silence show that the short time no longer holds.
    play(1, {});
    play(2, {});
    heardAt(0);
    room.advance(29);
    EXPECT_THAT(heardAt(0), IsEmpty());
    EXPECT_THAT(complaints, IsEmpty());
}

// Within five seconds. A second pass of the same turn would count for his next one.
TEST_F(LandlordTable, LetsTheClientPassWhereNothingBeats) {
    makeLandlord();
    pass(6);
    // Nothing beats both jokers, so seat 1 can only pass. The client does that by itself, and the
    // room leaves it time for it.
    play(0, {53, 54});
    heardAt(0);
    room.advance(6.5);
    EXPECT_THAT(heardAt(0), IsEmpty());
    // 8.5 seconds after the play the room passes for him, long before the thirty seconds that a
    // player has who could answer.
    room.advance(2);
    EXPECT_THAT(heardAt(0), ElementsAre("1 plays {} type 0 left 17")) << "the others do not wait for long";
}

TEST_F(LandlordTable, BidsForWhoDoesNotAnswerAndForgivesTheLateBid) {
    room.dealNext(greatHand());
    sitDown();
    pass(1);
    // Long enough for the room to say no for seat 0, which moves the turn to seat 1.
    room.advance(37);
    EXPECT_THAT(heardAt(1), testing::Contains("bid 0 no next 1"));
    // Seat 0 was on turn until a moment ago, so his bid may have crossed the room's own on the way
    // and is dropped without a complaint.
    bid(0, true);
    EXPECT_THAT(complaints, IsEmpty());
    // Seat 2 has not had a turn yet, so for him the same message is a fault.
    bid(2, true);
    EXPECT_THAT(complaints, ElementsAre(testing::HasSubstr("bids out of turn")));
}

TEST_F(LandlordTable, PassesOnWhatPlayersSay) {
    sitDown();
    request(1, Wrapper::RGameMessage, [&](Wrapper& message) {
        protocol::RGameMessage& phrase = *message.mutable_gamemessage();
        // Seat 1 speaks but gives the id of seat 0. The letters must carry the id that belongs to
        // the line.
        phrase.set_userid(bySeat[0]->id); // nobody speaks in another name
        phrase.set_contentidx(3);
    });
    for (int seat = 0; seat < Seats; ++seat) {
        // The letters are searched directly, because heardAt() would deliver them all after the
        // first seat.
        const auto heard = std::ranges::count_if(letters, [&](const auto& letter) {
            return letter.first == bySeat[seat]->id && tell(letter.second) == "says 3" &&
                   letter.second.gamemessage().userid() == bySeat[1]->id;
        });
        EXPECT_EQ(heard, 1) << seat; // the speaker hears himself, too
    }
}

// Until they sit down again or go.
TEST_F(LandlordTable, LetsPeopleTalkOnAfterTheirRound) {
    sitDown();
    while (bySeat[0]->rounds == 0)
        pass(5);
    // Gives the seats that hear the phrase, in rising order, such as "012". The seats are those of
    // the round that is over, also for who has asked for a new one since.
    const auto whoHears = [&](int speaker) {
        room.advance(2); // one after the other
        request(speaker, Wrapper::RGameMessage, [&](Wrapper& message) {
            message.mutable_gamemessage()->set_userid(bySeat[speaker]->id);
            message.mutable_gamemessage()->set_contentidx(3);
        });
        std::string hearers;
        for (int seat = 0; seat < Seats; ++seat)
            for (const auto& [line, message] : letters)
                if (line == bySeat[seat]->id && tell(message) == "says 3") hearers += std::to_string(seat);
        deliver();
        return hearers;
    };
    EXPECT_EQ(whoHears(1), "012");
    // Asking for a new seat takes him out of the old company. He no longer hears the others, and
    // they do not hear him.
    bySeat[2]->askForSeat();
    EXPECT_EQ(whoHears(1), "01");
    EXPECT_EQ(whoHears(2), "2");
    // A closed line gets no more letters, so the speaker is left with himself.
    room.close(int(bySeat[0]->id));
    EXPECT_EQ(whoHears(1), "1");
    EXPECT_THAT(complaints, IsEmpty());
}

// Elsewhere he would see another game or other stakes, or friends would wait for him.
TEST_F(LandlordRoom, RestoresARoundInItsOwnPlaceOnly) {
    // The places without a name are used only as wrong ones to come back to. The last of them
    // would also refuse this guest for his score, yet the answer must point to his round first.
    const struct Place {
        int zone;
        int friendRoom;
        const char* name = nullptr; // of those where a round is played here
    } places[] = {{NORMAL, -1, "斗地主新手场"},
                  {WILDCARDS, -1, "癞子斗地主自由场"},
                  {FRIENDS, 555555, "斗地主好友房 555555"},
                  {FRIENDS, 777777},
                  {102, -1}};
    const auto ask = [&](const Guest& guest, const Place& place) {
        // Delivers what is waiting, so that afterwards the letters hold nothing but the answers to
        // this request.
        deliver();
        Wrapper message;
        message.set_messagetype(Wrapper::REnterRequest);
        message.mutable_enterrequest()->set_userid(guest.id);
        message.mutable_enterrequest()->set_dubo(1);
        message.mutable_enterrequest()->set_peerid(place.zone);
        message.mutable_enterrequest()->set_roomid(place.friendRoom);
        message.mutable_enterrequest()->set_matchid(-1);
        room.receive(int(guest.id), message);
    };
    for (const Place& own : places) {
        if (!own.name) continue;
        Guest& guest = invite(Kind::Silent, own.zone);
        ask(guest, own);
        // 36 seconds in all, so that also a table of friends, which waits longer, has dealt its
        // cards.
        pass(30); // the house sits in for friends who do not come
        pass(3);
        pass(3);
        ASSERT_TRUE(guest.isPlaying) << own.name;
        const int line = int(guest.id);
        room.close(line);
        room.open(line, guest.id);
        // No time passes during these requests, so the round stands still while the guest tries
        // the wrong places.
        for (const Place& other : places) {
            if (&other == &own) continue;
            ask(guest, other);
            // First a notice that ends with the name of the place where his round is, then the
            // refusal.
            ASSERT_EQ(letters.size(), 2u) << own.name << " from " << other.zone;
            EXPECT_THAT(letters[0].second.notice().content(), testing::EndsWith("：" + std::string(own.name)));
            EXPECT_EQ(tell(letters[1].second), "enter 3");
        }
        ask(guest, own);
        deliver();
        // Exactly one restore: none of the wrong places has let him in.
        EXPECT_EQ(guest.restored, 1) << own.name;
    }
}

// The line is cut at any moment, and is back at once: what the player knows of the round is the same as before.
TEST_F(LandlordRoom, LosesNothingWithTheLine) {
    for (const int zone : {NORMAL, WILDCARDS}) {
        Guest& guest = invite(Kind::Sensible, zone, 100'000'000);
        std::mt19937 random(1);
        for (int cuts = 0; cuts < 100;) {
            if (!guest.isPlaying) guest.askForSeat();
            room.advance(0.3);
            deliver();
            // Cuts come only during a round, and after the letters were delivered. Nothing is
            // under way then that could make the two texts differ.
            if (guest.isPlaying && random() % 16 == 0) {
                const auto before = guest.memory();
                room.close(int(guest.id));
                room.open(int(guest.id), guest.id);
                guest.askForSeat();
                deliver();
                ASSERT_EQ(guest.memory(), before) << "after " << cuts << " cuts";
                ++cuts;
            }
            // The guest answers in one step of four, so that many cuts fall while a question is
            // still open. The text contains that question, so a lost turn would be noticed.
            if (random() % 4 == 0) guest.think();
            deliver();
        }
        EXPECT_GT(guest.rounds, 3);
        EXPECT_EQ(purse.players[guest.id].score, 100'000'000 + guest.change);
        // He was back at once each time, so none of the cuts may count as running away.
        EXPECT_EQ(purse.players[guest.id].run, 0);
    }
    EXPECT_THAT(complaints, IsEmpty());
}

// The client lays the cards out for almost four seconds; then the opponents take one to three a turn.
TEST_F(LandlordRoom, GivesTheOpponentsTheirTime) {
    Guest& guest = invite(Kind::Sensible, NORMAL, 100'000'000);
    double now = 0, last = 0;
    double shortest = 100, longest = 0, firstBid = 100;
    int phrases = 0;
    for (std::string before; guest.rounds < 30; now += 0.05) {
        if (!guest.isPlaying) guest.askForSeat();
        // Time moves in steps of 0.05 seconds, so a measured wait can be off by about one step.
        // The limits below leave room for that: 0.94 for one second and 3.06 for three.
        room.advance(0.05);
        for (const auto& [line, message] : letters) {
            const std::string heard = tell(message);
            const bool isPlay = message.messagetype() == Wrapper::RCardActionResult;
            const bool isOwn = isPlay && message.cardactionresult().positionid() == guest.seat;
            // The first bid is timed from the deal, and only when an opponent makes it. In seat 0
            // the guest would be timing himself.
            if (message.messagetype() == Wrapper::RRobActionResult && before.starts_with("deal") && guest.seat != 0) {
                firstBid = std::min(firstBid, now - last);
            }
            if (isPlay && !isOwn) {
                shortest = std::min(shortest, now - last);
                longest = std::max(longest, now - last);
            }
            // Phrases come at any moment and are nobody's turn. If they set the time anew, the
            // waits after them would look too short.
            if (message.messagetype() == Wrapper::RGameMessage) {
                ++phrases;
            } else {
                before = heard;
                last = now;
            }
        }
        deliver();
        guest.think();
    }
    EXPECT_GT(phrases, 3);
    EXPECT_LT(phrases, 60);
    EXPECT_GE(firstBid, 4);
    EXPECT_GE(shortest, 0.94);
    EXPECT_LE(longest, 3.06);
}

TEST_F(LandlordRoom, LetsPeopleMeetWhoWaitAtTheSameTime) {
    Guest& first = invite(Kind::Silent, NORMAL);
    Guest& second = invite(Kind::Silent, NORMAL);
    Guest& elsewhere = invite(Kind::Silent, WILDCARDS);
    first.askForSeat();
    // A tenth of a second apart, well before the house takes the free seats.
    pass(0.1);
    second.askForSeat();
    elsewhere.askForSeat();
    pass(0.1);
    EXPECT_EQ(first.table, second.table);
    EXPECT_NE(first.seat, second.seat);
    EXPECT_NE(first.table, elsewhere.table);
    pass(5);
    EXPECT_TRUE(first.isPlaying && second.isPlaying && elsewhere.isPlaying);
    // The two guests and one player of the house at their table. The third guest is counted in his
    // own zone.
    EXPECT_EQ(purse.online[NORMAL], 3);
}

TEST_F(LandlordRoom, KeepsASeatForWhoStandsAtTheTableAlready) {
    Guest& first = invite(Kind::Silent, NORMAL);
    Guest& second = invite(Kind::Silent, NORMAL);
    first.askForSeat();
    // The second guest has a line but has not asked for anything. After six seconds his seat must
    // still be free, or he could not sit down at this table.
    pass(6);
    second.askForSeat();
    pass(5);
    EXPECT_EQ(first.table, second.table);
    EXPECT_TRUE(first.isPlaying && second.isPlaying);
}

// Who stands there and asks for nothing delays one round, and not everybody's for ever.
TEST_F(LandlordRoom, KeepsASeatOnlyOnceForWhoAsksForNone) {
    // This guest never asks, so his zone does not matter: the room knows of an open line and no
    // more.
    invite(Kind::Silent, WILDCARDS);
    const auto secondsToDeal = [this] {
        Guest& guest = invite(Kind::Silent, NORMAL);
        guest.askForSeat();
        int seconds = 0;
        for (; !guest.isPlaying && seconds < 60; ++seconds)
            pass(1);
        return seconds;
    };
    // The first player waits more than eight seconds for him. The second is dealt his cards
    // sooner, although the other still stands there.
    EXPECT_GT(secondsToDeal(), 8);
    EXPECT_LT(secondsToDeal(), 8);
}

// One of two friends plays a round with the house, while the other waits until he is back.
TEST_F(LandlordRoom, KeepsASeatForWhoHasPlayedThereHoweverLongHeStands) {
    Guest& first = invite(Kind::Sensible, NORMAL);
    Guest& second = invite(Kind::Sensible, NORMAL);
    second.askForSeat();
    // The second friend has asked for the first round only. The first one plays on alone with the
    // house until he has two.
    for (const int rounds : {1, 2}) {
        first.askForSeat();
        while (first.rounds < rounds)
            pass(1);
    }
    EXPECT_EQ(second.rounds, 1);
    first.askForSeat();
    pass(5);
    // The seat is still kept five seconds after the first friend has asked, although the second
    // has stood there for a whole round.
    second.askForSeat();
    pass(5);
    EXPECT_EQ(first.table, second.table);
    EXPECT_TRUE(first.isPlaying && second.isPlaying);
}

// Who opens a room of his own waits for those who know its number.
TEST_F(LandlordRoom, LetsFriendsMeetInTheirRoom) {
    std::vector<Guest*> friends;
    for (const int number : {555555, 777777, 555555}) {
        friends.push_back(&invite(Kind::Silent, FRIENDS));
        friends.back()->askForSeat(1, number);
        pass(7);
    }
    EXPECT_EQ(friends[0]->table, friends[2]->table);
    EXPECT_NE(friends[0]->table, friends[1]->table);
    // The first has waited 21 seconds by now, and still nobody from the house has sat down.
    EXPECT_FALSE(friends[0]->isPlaying);
    pass(30); // nobody else comes, so the house sits in
    EXPECT_TRUE(friends[0]->isPlaying);
    // Two friends and one player of the house sit in this room. The next friend gets that last
    // seat, and the one after him finds the room full.
    invite(Kind::Silent, FRIENDS).askForSeat(1, 555555);
    EXPECT_EQ(tell(letters.front().second), "enter 2"); // he takes over from the house
    invite(Kind::Silent, FRIENDS).askForSeat(1, 555555);
    EXPECT_EQ(tell(letters.back().second), "enter 1");
}

// Friends who are too few play on with the house, without waiting for others each time.
TEST_F(LandlordRoom, LetsFriendsPlayOn) {
    constexpr int ROOM = 555555;
    Guest& guest = invite(Kind::Sensible, FRIENDS);
    guest.askForSeat(1, ROOM);
    // At most 1500 seconds of room time, so a round that never ends fails the check below and does
    // not hang the test.
    for (int i = 0; i < 3000 && guest.rounds == 0; ++i) {
        pass(0.5);
    }
    ASSERT_EQ(guest.rounds, 1);
    guest.askForSeat(1, ROOM);
    // Twelve seconds in all, well under the time that the house waited before it sat in for the
    // first round.
    pass(5);
    pass(5);
    pass(2);
    EXPECT_TRUE(guest.isPlaying);
}

// Clients say no for who is not asked.
TEST_F(LandlordRoom, LetsNobodySpeakOfDoublingWhoWasNotAsked) {
    Guest& guest = invite(Kind::Sensible, FRIENDS);
    guest.askForSeat(1, 555555);
    std::vector<std::string> heard;
    for (int i = 0; i < 3000 && guest.rounds == 0; ++i) {
        room.advance(0.5);
        // The letters are written down before they are delivered, which would empty the queue.
        for (const auto& [line, message] : letters)
            heard.push_back(tell(message));
        deliver();
        guest.think();
    }
    // The lead comes after the moment for doubling. Without this check, a round that never got so
    // far would also have no word of doubling.
    EXPECT_THAT(heard, Contains(StartsWith("lead ")));
    EXPECT_THAT(heard, Not(Contains(StartsWith("double "))));
}

TEST_F(LandlordRoom, LetsAWinnerGoOnUntilHeLeaves) {
    Guest& guest = invite(Kind::Sensible, 102, 25000);
    guest.askForSeat();
    for (int i = 0; i < 3000 && guest.rounds == 0; ++i)
        pass(0.5);
    ASSERT_EQ(guest.rounds, 1);
    // Set by hand, so that the outcome of the round plays no part. 40000 is above the zone's
    // maximum of 30000.
    purse.players[guest.id].score = 40000;
    guest.askForSeat();
    EXPECT_EQ(tell(letters.back().second), "enter 2");
    deliver();
    const int line = int(guest.id);
    // With a new line he comes as a stranger, and the maximum counts for him again.
    room.close(line);
    room.open(line, guest.id);
    guest.askForSeat();
    EXPECT_EQ(tell(letters.back().second), "enter 6");
}

TEST_F(LandlordRoom, SeatsOnlyWhoFitsIn) {
    const struct {
        int zone;
        std::int64_t score;
        const char* answer;
    } cases[] = {{102, 20000, "enter 2"}, {102, 19999, "enter 4"}, {102, 30001, "enter 6"}, {7, 20000, "enter 3"}};
    for (const auto& [zone, score, answer] : cases) {
        invite(Kind::Silent, zone, score).askForSeat();
        EXPECT_EQ(tell(letters.back().second), answer) << zone << " with " << score;
        deliver();
    }
}

} // namespace

// Whole evenings at the poker tables, without sockets and in no time.
#include "hall/poker/Words.h"
#include "hall_poker/Guest.h"

#include <gmock/gmock.h>

#include <cstdlib>

using namespace hall::poker;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Stands in for the keeper of players that the room asks about wealth, agreements and results,
// with plain maps instead of a store. What the room says goes through byLine() to the guest on
// that line, and step() lets time pass and the guests answer. Tests change scores and roundsLeft
// directly to bring about what they need.
class PokerRoomTest : public testing::Test, public hall::tables::Players {
protected:
    static constexpr std::int64_t Wealth = 1'000'000'000;
    static constexpr int HigherStake = 100; // from a game's zone to its other one

    // A fixed seed, so that a failure can be played again.
    PokerRoomTest() { room.seed(7); }

    std::int64_t signedIn(const std::string&) override { return 0; }
    std::optional<Player> find(std::int64_t id) override {
        Player player;
        player.id = id;
        player.name = "guest " + std::to_string(id);
        // Whoever is asked for first gets Wealth; later calls find the entry and leave it as it
        // is.
        player.score = scores.try_emplace(id, Wealth).first->second;
        return player;
    }
    hall::tables::Agreement agreement(const Occasion& occasion, std::int64_t, const Zone& zone) override {
        using State = hall::tables::Agreement::State;
        // A friend room that no test has given rounds reads as 0 and has ended, so roundsLeft is
        // set before anybody connects to one.
        return {roundsLeft[occasion.friendRoom] > 0 ? State::Open : State::Ended, zone};
    }
    // Nothing is set aside here: hold() and release() agree without touching scores.
    bool hold(std::vector<hall::tables::Result>&, std::int64_t, const hall::tables::Zone&,
              const hall::tables::Occasion&) override {
        return true;
    }
    bool release(const std::vector<hall::tables::Result>&) override { return true; }
    bool settle(std::vector<hall::tables::Result>& results, const Occasion& occasion,
                const std::function<void()>& share) override {
        // Each settled hand uses up one round, which is how agreement() comes to an end.
        --roundsLeft[occasion.friendRoom];
        // share() has to find the wealth from before the hand. The scores are read after it has
        // run, and the new totals go into both the book and the results: 1000 and -60 leave 940.
        for (auto& result : results)
            result.wealth = scores[result.player];
        share();
        for (auto& result : results)
            result.wealth = scores[result.player] += result.score;
        return true;
    }

    // Two zones for each game: type 26 gets 26 at base 10 and 126 at base 100. Both minimums lie
    // far below Wealth, so a guest is not short of coins.
    static std::vector<Zone> zones() {
        std::vector<Zone> zones;
        for (const Game& game : games) {
            zones.push_back({.id = game.type, .game = game.type, .kind = 1, .minimum = 1000, .base = 10, .cap = 20000});
            zones.push_back({.id = HigherStake + game.type,
                             .game = game.type,
                             .kind = 2,
                             .minimum = 1000,
                             .base = 100,
                             .cap = 200000});
        }
        return zones;
    }

    Guest& invite(std::int64_t id, int zone, unsigned seed = 1) {
        // The guests are held by pointer, so the reference stays good when later invitations make
        // the vector grow. One id may be invited twice, as one player on two lines.
        return *guests.emplace_back(std::make_unique<Guest>(room, id, zone, seed));
    }
    Guest* byLine(int line) {
        for (const auto& guest : guests)
            if (guest->line == line) return guest.get();
        // What is said on a line that has been cut finds nobody and is dropped.
        return nullptr;
    }
    bool isRunning(std::int64_t id) const { return room.tableOf(id) && room.tableOf(id)->isRunning(); }
    // Seconds until it is so.
    template <class Condition>
    double stepUntil(Condition condition) {
        // Asked before each step, so what is true already takes 0 seconds. It gives up at 1000
        // without a word, which is why callers check the outcome themselves.
        double seconds = 0;
        for (; !condition() && seconds < 1000; seconds += 0.5)
            step();
        return seconds;
    }
    // A moment at the tables.
    void step(double seconds = 0.5) {
        // First the room moves on and asks, then the guests answer, so an answer arrives before
        // time passes again.
        room.advance(seconds);
        for (const auto& guest : guests)
            guest->act();
    }

    std::vector<std::unique_ptr<Guest>> guests;
    std::map<std::int64_t, std::int64_t> scores;
    std::map<int, int> roundsLeft; // by friend room
    std::vector<std::string> complaints;
    // Declared last, so that it is built after the guests, maps and complaints that its calls
    // reach, and is gone before them.
    Room room{*this,
              zones(),
              {[this](int line, const Message& message) {
                   if (Guest* guest = byLine(line)) guest->hear(message);
               },
               [](int) {}, [this](const std::string& what) { complaints.push_back(what); }}};
};

int evenings() {
    const char* wanted = std::getenv("LONG_PLAY");
    // The number of hands to play. Text that is no number gives 0, and then the loops do not run
    // at all.
    return wanted ? std::atoi(wanted) : 12;
}

TEST(PokerRoundTest, WhatWasPlayedLastStaysWhenSomebodyHasWon) {
    std::mt19937 random(7);
    const Game& game = *findGame(26);
    Round round(game, Deal::shuffle(game, random), true);
    round.phase = Round::Phase::Playing;
    round.hands = {{7, 8}, {9}, {5, 6}};
    round.turn = 2;
    // Seat 2 plays 5, seat 0 plays 7 and seat 1 plays 9, his only card, and wins. After that each
    // seat must still have its own last card lying before it.
    for (const int card : {5, 7, 9})
        ASSERT_EQ(round.play(round.turn, {card}), nullptr);
    ASSERT_EQ(round.winner, 1);
    for (const auto& [seat, card] : {std::pair(0, 7), {1, 9}, {2, 5}}) {
        ASSERT_TRUE(round.lyingBefore(seat)) << seat;
        EXPECT_EQ(round.lyingBefore(seat)->cards, Cards{card});
    }
}

class AllGames : public PokerRoomTest, public testing::WithParamInterface<Game> {};

TEST_P(AllGames, HandsArePlayedByTheHintsAndEveryCoinIsCounted) {
    Guest& guest = invite(1, GetParam().type);
    Guest& friendly = invite(2, GetParam().type, 2);
    guest.connect();
    friendly.connect();
    // At half a second a step this allows 1000 seconds for each hand; a table that stands still
    // then fails the count below instead of running for ever.
    for (int i = 0; i < 2000 * evenings() && guest.handsPlayed < evenings(); ++i)
        step();
    EXPECT_EQ(guest.handsPlayed, evenings());
    EXPECT_THAT(guest.faults, IsEmpty());
    EXPECT_THAT(friendly.faults, IsEmpty());
    EXPECT_THAT(complaints, IsEmpty());
    // What the guest was told last must agree with the book.
    EXPECT_EQ(guest.score, scores[1]);
}

TEST_P(AllGames, AHandGoesOnWhenTheLineIsCut) {
    std::mt19937 random(3);
    room.seed(9);
    Guest& guest = invite(1, GetParam().type);
    guest.connect();
    for (int i = 0; i < 2000 * evenings() && guest.handsPlayed < evenings(); ++i) {
        step();
        const Table* table = room.tableOf(1);
        // Cut only while a hand is running, on about one step in twenty.
        if (!table || !table->isRunning() || random() % 20 != 0) continue;
        guest.cut();
        // Away for 0 to 7 steps, up to 3.5 seconds; 0 means that he comes back at once.
        for (unsigned away = random() % 8; away > 0; --away)
            step();
        guest.connect();
    }
    EXPECT_GE(guest.handsPlayed, evenings());
    EXPECT_THAT(guest.faults, IsEmpty());
    EXPECT_THAT(complaints, IsEmpty());
}

TEST_P(AllGames, WhoIsAwayWhenTheHandEndsHearsTheResultLater) {
    Guest& guest = invite(1, GetParam().type);
    guest.connect();
    stepUntil([&] { return isRunning(1); });
    ASSERT_TRUE(isRunning(1));
    guest.cut();
    stepUntil([&] { return !isRunning(1); });
    step();
    guest.connect();
    // No step lies between connect() and this check: the result has to come while the line is
    // being opened.
    EXPECT_EQ(guest.handsPlayed, 1);
    EXPECT_EQ(guest.score, scores[1]);
    // He has not acted since coming back, so the ReadyRequest that End has queued is dropped with
    // the line. Then 30 seconds pass.
    guest.cut();
    for (int i = 0; i < 60; ++i) // and the seat is not kept for ever
        step();
    EXPECT_EQ(room.tableOf(1), nullptr);
}

TEST_P(AllGames, FriendsPlayTheRoundsThatTheyHaveAgreedOn) {
    constexpr int FriendRoom = 123456;
    roundsLeft[FriendRoom] = 3;
    Guest& owner = invite(1, GetParam().type);
    Guest& friendly = invite(2, GetParam().type, 2);
    owner.connect(FriendRoom);
    friendly.connect(FriendRoom);
    ASSERT_EQ(room.tableOf(1), room.tableOf(2));
    // Up to 3000 seconds, or until the table has let the owner go after the third round.
    for (int i = 0; i < 6000 && room.tableOf(1); ++i)
        step();
    for (const Guest* guest : {&owner, &friendly}) {
        EXPECT_EQ(guest->handsPlayed, 3);
        // Throws if the guest has heard no Exit, and a second one would fail as well.
        EXPECT_EQ(guest->heard.at(Code::Exit), 1);
        EXPECT_EQ(room.tableOf(guest->id), nullptr);
        EXPECT_THAT(guest->faults, IsEmpty());
    }
    EXPECT_THAT(complaints, IsEmpty());
}

// Until the cards come, the others still look at what he has won or lost.
TEST_P(AllGames, WhoHasGotCoinsBetweenTwoHandsIsSeenWithThemInTheNext) {
    constexpr int FriendRoom = 123456;
    roundsLeft[FriendRoom] = 3;
    Guest& owner = invite(1, GetParam().type);
    Guest& friendly = invite(2, GetParam().type, 2);
    owner.connect(FriendRoom);
    friendly.connect(FriendRoom);
    stepUntil([&] { return owner.handsPlayed == 1 && !isRunning(1); });
    const std::int64_t before = scores[2];
    // Written straight into the book, without a word to the room, as if the coins came from
    // elsewhere.
    scores[2] += 5000;
    // Looks at each moment up to the next hand, not just at its end.
    for (; !isRunning(1); step())
        ASSERT_EQ(owner.coins[2], before);
    EXPECT_EQ(owner.coins[2], before + 5000);
    EXPECT_EQ(friendly.coins[1], scores[1]);
    stepUntil([&] { return owner.handsPlayed == 2; });
    EXPECT_THAT(owner.faults, IsEmpty());
}

// His chair is kept, and the house sits on it now and then.
TEST_P(AllGames, AFriendWhoHasGoneIsNotSeenAtTheTable) {
    constexpr int FriendRoom = 123456;
    // One round more than the three that are played without him, so that there is still a hand to
    // come back to.
    roundsLeft[FriendRoom] = 4;
    Guest& owner = invite(1, GetParam().type);
    Guest& friendly = invite(2, GetParam().type, 2);
    owner.connect(FriendRoom);
    friendly.connect(FriendRoom);
    const auto isSeen = [&] {
        return std::ranges::any_of(owner.others, [](const auto& other) { return other.second == 2; });
    };
    stepUntil([&] { return isRunning(1); });
    friendly.cut();
    EXPECT_TRUE(isSeen()) << "the house plays his cards";
    stepUntil([&] { return owner.handsPlayed == 1; });
    int times = 0;
    // The condition counts as it is asked, once before each step, so times holds the moments at
    // which he was seen from the end of the first hand to the end of the third.
    stepUntil([&] {
        times += isSeen();
        return owner.handsPlayed == 3;
    });
    // Without this, a table that had stopped would pass the next check for lack of hands.
    ASSERT_EQ(owner.handsPlayed, 3);
    EXPECT_EQ(times, 0);
    friendly.connect(FriendRoom);
    stepUntil([&] { return isRunning(1); });
    EXPECT_TRUE(isSeen());
}

TEST_P(AllGames, WhoGoesElsewhereIsNotLedBackToHisOldTable) {
    constexpr int FriendRoom = 123456;
    roundsLeft[FriendRoom] = 3;
    const int zone = GetParam().type;
    // To a higher stake, from an open table to a friend room, and from a friend room to an open
    // table. The place is what the farewell has to name, that of the table where his hand still
    // runs.
    const struct {
        int from, fromRoom, to, toRoom;
        const char* place;
    } ways[] = {{zone, 0, zone + HigherStake, 0, "新手场"},
                {zone, 0, zone, FriendRoom, "新手场"},
                {zone, FriendRoom, zone, 0, "好友房 123456"}};
    std::int64_t id = 0;
    for (const auto& way : ways) {
        // A new player for each way, so that no table of an earlier one is still his.
        ++id;
        Guest& here = invite(id, way.from);
        Guest& there = invite(id, way.to);
        here.connect(way.fromRoom);
        stepUntil([&] { return isRunning(id); });
        ASSERT_TRUE(isRunning(id));
        // Good to look at below because the hand is still running there.
        const Table* old = room.tableOf(id);
        here.cut();
        there.connect(way.toRoom);
        EXPECT_THAT(there.farewell, HasSubstr(way.place));
        there.cut();
        // Being turned away must neither move him nor stop the old hand.
        EXPECT_EQ(room.tableOf(id), old);
        EXPECT_TRUE(old->isRunning());

        // Once that hand is over, the same connect() has to lead to the new place.
        stepUntil([&] { return !isRunning(id); });
        there.connect(way.toRoom);
        // Lets the guest send a JoinRequest if TableInfo has made him queue one.
        step();
        ASSERT_TRUE(room.tableOf(id));
        EXPECT_EQ(room.tableOf(id)->zone.id, way.to);
        EXPECT_EQ(room.tableOf(id)->occasion.friendRoom, way.toRoom);
        there.cut();
    }
}

TEST_P(AllGames, FriendsAreWaitedForOnlyOnce) {
    constexpr int FriendRoom = 123456;
    roundsLeft[FriendRoom] = 3;
    Guest& owner = invite(1, GetParam().type);
    owner.connect(FriendRoom);
    // He is alone, so the first hand keeps the empty chairs open for more than 20 seconds; the
    // later ones must start sooner.
    EXPECT_GT(stepUntil([&] { return isRunning(1); }), 20);
    // Stops after the second of three rounds, since nothing follows the last.
    for (int hand = 1; hand < 3; ++hand) {
        stepUntil([&] { return owner.handsPlayed == hand; });
        ASSERT_EQ(owner.handsPlayed, hand);
        EXPECT_LT(stepUntil([&] { return isRunning(1); }), 20);
    }
}

// Whatever he does with the robot and with his line.
TEST_P(AllGames, ATurnLastsNoLongerThanItsTime) {
    Guest& guest = invite(1, GetParam().type);
    guest.connect();
    // True while cards are being played and the turn is with player 1.
    const auto isAsked = [&] {
        const Table* table = room.tableOf(1);
        const Round* round = table ? table->round() : nullptr;
        return round && round->phase == Round::Phase::Playing &&
               table->players()[static_cast<std::size_t>(round->turn)].id == 1;
    };
    // The other way round than step(): the guest answers first and then time passes, so the loop
    // ends with his turn open and no answer sent.
    for (int i = 0; i < 2000 && !isAsked(); ++i) {
        guest.act();
        room.advance(0.5);
    }
    ASSERT_TRUE(isAsked());
    double seconds = 0;
    // From here act() is not called, so he plays nothing himself. By turns he comes back on a new
    // line or switches Auto on and off, and neither may start his time afresh.
    for (int i = 0; isAsked() && seconds < 100; ++i) {
        if (i % 2) {
            room.receive(guest.line, {{"b", int(Code::Auto)}, {"I", 1}});
            room.receive(guest.line, {{"b", int(Code::Auto)}, {"I", 0}});
        } else {
            guest.cut();
            guest.connect();
        }
        room.advance(0.5);
        seconds += 0.5;
    }
    // More than 20 shows that neither of the two ends his turn early either.
    EXPECT_GT(seconds, 20);
    EXPECT_LE(seconds, 33); // with the deal of a game that begins with a play, and some grace
    EXPECT_THAT(complaints, IsEmpty());
}

// Each test above runs once for every entry in games, with the type in its name.
INSTANTIATE_TEST_SUITE_P(Poker, AllGames, testing::ValuesIn(games),
                         [](const auto& info) { return "Game" + std::to_string(info.param.type); });

} // namespace

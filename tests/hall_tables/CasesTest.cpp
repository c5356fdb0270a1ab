// What can happen around a table, tried at every game of the hall: with its accounts, its zones and its rooms of
// friends.
#include "Visitor.h"

#include "hall/Routes.h"
#include "hall/Server.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <numeric>

using namespace hall_tables;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

constexpr std::int64_t Coins = 1'000'000;

class TablesTest : public testing::Test {
protected:
    explicit TablesTest(int game)
        : game(game) {
        std::vector<hall::tables::Zone> zones;
        server.visit([&](hall::Hall& hall) {
            zones = hall::tables::zonesOf(hall.world, {std::begin(Games), std::end(Games)});
        });
        for (hall::tables::Zone& zone : zones) {
            zone.maximum = 0;
            if (zone.game != game) continue;
            if (zone.kind == 1) everyday = zone;
            if (zone.kind == -1) ofFriends = zone;
        }
        if (game < 20)
            room = std::make_unique<LandlordRoom>(players, zones);
        else
            room = std::make_unique<PokerRoom>(players, zones);
        room->seed(7);
    }

    int signUp(std::int64_t coins = Coins) {
        int id = 0;
        server.visit([&](hall::Hall& hall) {
            hall::Account& account = hall.accounts.create("guest-" + std::to_string(++guests), "客人");
            account.score = coins;
            id = account.id;
        });
        return id;
    }
    hall::Account accountOf(const Visitor& visitor) {
        hall::Account account;
        server.visit([&](hall::Hall& hall) { account = *hall.accounts.byId(visitor.id); });
        return account;
    }
    int openRoom(const Visitor& owner, bool hasHousePlayers = true) {
        int number = 0;
        server.visit([&](hall::Hall& hall) {
            number = *hall.rooms.open({.owner = owner.id,
                                       .zone = ofFriends.id,
                                       .rounds = 8,
                                       .stake = 10,
                                       .fee = 300,
                                       .hasHousePlayers = hasHousePlayers});
        });
        return number;
    }
    void join(const Visitor& visitor, int number) {
        server.visit([&](hall::Hall& hall) { EXPECT_TRUE(hall.rooms.join(visitor.id, number, 4)); });
    }
    Visitor& invite(const hall::tables::Zone& zone, std::int64_t coins = Coins) {
        return *visitors.emplace_back(&room->invite(signUp(coins), zone.id));
    }

    // Seconds until it is so.
    template <class Condition>
    double playUntil(Condition condition, double most = 2000) {
        double seconds = 0;
        for (; !condition() && seconds < most; seconds += 0.5) {
            room->advance(0.5);
            for (Visitor* visitor : visitors)
                visitor->act();
        }
        return seconds;
    }
    bool isRunning(const Visitor& visitor) const { return room->look(visitor.id).isRunning; }
    int seats() const { return game == 25 ? 4 : game == 24 ? 2 : 3; }

    const int game;
    hall::Server server;
    hall::tables::HallPlayers players{[this](const auto& task) { server.visit(task); }};
    hall::tables::Zone everyday;
    hall::tables::Zone ofFriends;
    std::unique_ptr<GameRoom> room;
    std::vector<Visitor*> visitors;
    int guests = 0;
};

class EveryGame : public TablesTest, public testing::WithParamInterface<int> {
protected:
    EveryGame()
        : TablesTest(GetParam()) {}
    ~EveryGame() override {
        EXPECT_THAT(room->complaints, IsEmpty());
        for (const Visitor* visitor : visitors)
            EXPECT_THAT(visitor->faults(), IsEmpty());
    }
};

// Who presses start much later than his friend still has his chair, and pays for no round that he has not played.
TEST_P(EveryGame, KeepsTheChairOfAFriend) {
    Visitor& owner = invite(ofFriends);
    Visitor& slow = invite(ofFriends);
    const int number = openRoom(owner);
    join(slow, number);
    owner.come(number);
    slow.come(number);
    slow.wantsMore = false;
    playUntil([&] { return owner.rounds() == 1; });
    ASSERT_EQ(slow.rounds(), 1);
    const std::int64_t coins = accountOf(slow).score;
    playUntil([&] { return isRunning(owner); }); // the house has sat in for him
    playUntil([&] { return false; }, 10);
    ASSERT_TRUE(isRunning(owner));
    slow.wantsMore = true;
    playUntil([&] { return slow.rounds() == 2; });
    EXPECT_EQ(owner.rounds(), 3);
    EXPECT_EQ(slow.farewell, "");
    EXPECT_EQ(room->look(slow.id).table, room->look(owner.id).table);
    EXPECT_NE(coins, 0);
}

TEST_P(EveryGame, GivesTheChairOfWhoHasLeftToAnotherFriend) {
    std::vector<Visitor*> friends;
    for (int i = 0; i < seats(); ++i)
        friends.push_back(&invite(ofFriends));
    const int number = openRoom(*friends[0]);
    for (Visitor* visitor : friends) {
        join(*visitor, number);
        visitor->come(number);
    }
    friends.back()->wantsMore = false;
    playUntil([&] { return friends[0]->rounds() == 1; });
    server.visit([&](hall::Hall& hall) { hall.rooms.leave(friends.back()->id, number); });
    Visitor& next = invite(ofFriends);
    join(next, number);
    next.come(number);
    playUntil([&] { return friends[0]->rounds() == 2; });
    EXPECT_EQ(next.rounds(), 1);
    EXPECT_EQ(next.farewell, "");
}

TEST_P(EveryGame, LetsALateFriendTakeOverFromTheHouse) {
    Visitor& owner = invite(ofFriends);
    Visitor& late = invite(ofFriends);
    const int number = openRoom(owner);
    join(late, number);
    owner.come(number);
    EXPECT_GE(playUntil([&] { return isRunning(owner); }), 25);
    late.come(number);
    late.act();
    EXPECT_EQ(late.farewell, "");
    playUntil([&] { return owner.rounds() == 1; });
    EXPECT_EQ(late.rounds(), 0);
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(late.rounds(), 1);
    EXPECT_EQ(late.farewell, "");
}

TEST_P(EveryGame, TakesTheFeeOfAFriendsRoomAndNoOtherCoin) {
    std::vector<Visitor*> friends;
    for (int i = 0; i < seats(); ++i)
        friends.push_back(&invite(ofFriends));
    const int number = openRoom(*friends[0]);
    for (Visitor* visitor : friends) {
        join(*visitor, number);
        visitor->come(number);
    }
    EXPECT_LT(playUntil([&] { return friends[0]->rounds() == 1; }), 2000);
    playUntil([&] { return friends[0]->rounds() == 3; });
    std::int64_t sum = 0;
    for (const Visitor* visitor : friends) {
        EXPECT_EQ(visitor->rounds(), 3);
        sum += accountOf(*visitor).score;
    }
    EXPECT_EQ(sum, seats() * Coins - 300);
}

TEST_P(EveryGame, DealsNothingInAClosedRoom) {
    Visitor& owner = invite(ofFriends);
    Visitor& waiting = invite(ofFriends);
    const int number = openRoom(owner);
    join(waiting, number);
    waiting.come(number);
    playUntil([] { return false; }, 10);
    server.visit([&](hall::Hall& hall) { hall.rooms.end(number); });
    playUntil([] { return false; }, 60);
    EXPECT_THAT(waiting.farewell, HasSubstr("已经结束"));
    EXPECT_FALSE(isRunning(waiting));
    EXPECT_EQ(accountOf(waiting).score, Coins);
}

// Whoever has gone for good does not hold up the others for ever.
TEST_P(EveryGame, GivesUpWhoDoesNotComeBack) {
    Visitor& owner = invite(ofFriends);
    Visitor& gone = invite(ofFriends);
    const int number = openRoom(owner, false);
    join(gone, number);
    owner.come(number);
    gone.come(number);
    gone.cut();
    const auto isMember = [&] {
        bool isIn = false;
        server.visit([&](hall::Hall& hall) { isIn = hall.rooms.isIn(gone.id, number); });
        return isIn;
    };
    playUntil([] { return false; }, 590);
    EXPECT_TRUE(isMember());
    playUntil([] { return false; }, 20);
    EXPECT_FALSE(isMember());
}

// In each phase of a round, from the deal to the last play: he is back at once, or when it is over.
TEST_P(EveryGame, LosesNothingWithTheLine) {
    for (int second = 0; second < 120; second += 5) {
        Visitor& visitor = invite(everyday);
        visitor.come();
        playUntil([&] { return isRunning(visitor); });
        playUntil([&] { return visitor.rounds() > 0; }, second);
        if (visitor.rounds() > 0) break;
        visitor.wantsMore = false;
        visitor.cut();
        playUntil([&] { return !isRunning(visitor); }, second % 10 ? 1 : 2000);
        const hall::Account before = accountOf(visitor);
        EXPECT_EQ(before.run, 0 + (second % 10 == 0 && before.run > 0)) << second;
        visitor.come();
        playUntil([&] { return visitor.rounds() > 0; });
        EXPECT_EQ(visitor.rounds(), 1) << second;
        EXPECT_EQ(accountOf(visitor).played, 1) << second;
        EXPECT_EQ(accountOf(visitor).atStake, 0) << second;
        visitor.cut();
    }
}

TEST_P(EveryGame, GivesTheSeatToTheNewerWindow) {
    Visitor& older = invite(everyday);
    older.come();
    playUntil([&] { return isRunning(older); });
    Visitor& newer = *visitors.emplace_back(&room->invite(older.id, everyday.id));
    newer.come();
    older.act();
    EXPECT_TRUE(older.isClosed);
    EXPECT_THAT(older.farewell, HasSubstr("另一个窗口"));
    EXPECT_EQ(newer.farewell, "");
    playUntil([&] { return newer.rounds() == 1; });
    EXPECT_EQ(newer.rounds(), 1);
    EXPECT_EQ(older.rounds(), 0);
}

// Whatever a player gives away in the middle of a round, he can pay what he loses.
TEST_P(EveryGame, HoldsWhatARoundMayCost) {
    std::vector<Visitor*> all;
    const int seats = this->seats();
    const std::int64_t few = (seats - 1) * everyday.cap + everyday.cap / 2;
    for (int i = 0; i < seats; ++i)
        all.push_back(&invite(everyday, few));
    for (Visitor* visitor : all)
        visitor->come();
    std::int64_t given = 0;
    for (int round = 1; round <= 4; ++round) {
        playUntil([&] { return isRunning(*all[0]); }, 300);
        if (!isRunning(*all[0])) break;
        server.visit([&](hall::Hall& hall) {
            hall::Account& account = *hall.accounts.byId(all[0]->id);
            EXPECT_EQ(account.atStake, std::min((seats - 1) * everyday.cap, account.score - account.score / 10));
            EXPECT_FALSE(account.pay(account.free() + 1, "送出金币"));
            EXPECT_TRUE(account.pay(account.score / 20, "送出金币"));
            given += account.changes.back().amount;
        });
        playUntil([&] { return all[0]->rounds() == round; });
        std::int64_t sum = 0;
        for (const Visitor* visitor : all) {
            EXPECT_EQ(accountOf(*visitor).atStake, 0);
            EXPECT_GE(accountOf(*visitor).score, 0);
            sum += accountOf(*visitor).score;
        }
        EXPECT_TRUE(round > 1 || sum == seats * few + given) << sum;
    }
}

TEST_P(EveryGame, EndsTheHallBetweenTwoRounds) {
    Visitor& visitor = invite(everyday);
    visitor.come();
    playUntil([&] { return isRunning(visitor); });
    room->finish();
    EXPECT_TRUE(room->isPlaying());
    playUntil([&] { return visitor.rounds() == 1; });
    playUntil([] { return false; }, 60);
    EXPECT_FALSE(room->isPlaying());
    EXPECT_EQ(visitor.rounds(), 1);
}

// Too poor for the zone: nothing that he asks for then changes anything.
TEST_P(EveryGame, HearsNothingFromWhoWasRefused) {
    Visitor& poor = invite(everyday, everyday.minimum - 1);
    poor.come();
    poor.act();
    EXPECT_NE(poor.farewell, "");
    poor.sayEverything();
    playUntil([] { return false; }, 30);
    EXPECT_EQ(room->look(poor.id).table, 0);
    EXPECT_EQ(accountOf(poor).score, everyday.minimum - 1);
    room->complaints.clear(); // there is a lot to complain of
}

INSTANTIATE_TEST_SUITE_P(Hall, EveryGame, testing::ValuesIn(Games),
                         [](const auto& info) { return "Game" + std::to_string(info.param); });

// --- A long play

// Full tables of people for whom the house plays, by the tables' own clock. LONG_PLAY says how many rounds of each
// game.
class LongPlay : public EveryGame {};

TEST_P(LongPlay, NoTableStandsStillAndEveryCoinIsThere) {
    const char* wanted = std::getenv("LONG_PLAY");
    const int rounds = wanted ? std::atoi(wanted) : 15;
    const int seats = this->seats();
    std::vector<Visitor*> all;
    for (int i = 0; i < seats; ++i)
        all.push_back(&invite(everyday, 1'000'000'000));
    int badHints = 0;
    for (int played = 0; played < rounds; ++played) {
        for (Visitor* visitor : all)
            visitor->come();
        ASSERT_LT(playUntil([&] { return isRunning(*all[0]); }), 100) << "after " << played << " rounds";
        for (Visitor* visitor : all)
            visitor->cut();
        double seconds = 0;
        for (; room->isPlaying() && seconds < 2000; seconds += 0.5) {
            room->advance(0.5);
            badHints += room->badHints(all[0]->id);
        }
        ASSERT_LT(seconds, 2000) << "after " << played << " rounds";
    }
    std::int64_t sum = 0;
    for (const Visitor* visitor : all)
        sum += accountOf(*visitor).score;
    EXPECT_EQ(sum, seats * std::int64_t{1'000'000'000});
    EXPECT_EQ(badHints, 0);
}

INSTANTIATE_TEST_SUITE_P(Hall, LongPlay, testing::ValuesIn(Games),
                         [](const auto& info) { return "Game" + std::to_string(info.param); });

} // namespace

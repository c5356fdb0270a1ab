// What can happen around a table, tried at every game of the hall: with its accounts, its zones and its rooms of
// friends.
#include "Visitor.h"

#include "hall/HousePlayers.h"
#include "hall/Routes.h"
#include "hall/Server.h"
#include "hall/tables/News.h"
#include "support/Wav.h"

#include <gmock/gmock.h>

#include <array>
#include <climits>
#include <cstdlib>
#include <numeric>

using namespace hall_tables;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

namespace {

constexpr std::int64_t Coins = 1'000'000;

// The hall's players while its store makes trouble.
class TroubledPlayers : public hall::tables::HallPlayers {
public:
    explicit TroubledPlayers(hall::Server& server)
        : HallPlayers([&server, this](const auto& task) {
            server.visit([&](hall::Hall& hall) {
                task(hall);
                if (isOutOfReach) throw std::runtime_error("nothing can be written");
            });
        }) {}
    bool settle(std::vector<hall::tables::Result>& results, const hall::tables::Occasion& occasion,
                const std::function<void()>& share) override {
        return !refusesRounds && HallPlayers::settle(results, occasion, share);
    }
    bool isOutOfReach = false;  // and what is done there is lost
    bool refusesRounds = false; // whatever comes
};

class TablesTest : public testing::Test {
protected:
    explicit TablesTest(int game)
        : game(game) {
        server.visit([&](hall::Hall& hall) {
            hall.now = [this, start = hall.now()] { return start + std::time_t(passed); };
            zones = hall::tables::zonesOf(hall.world, cardGames());
        });
        for (hall::tables::Zone& zone : zones) {
            zone.maximum = 0;
            if (zone.game != game) continue;
            if (zone.kind == 1) everyday = zone;
            if (zone.kind == -1) ofFriends = zone;
        }
        openTables();
    }

    // Others than before, of which nobody knows any more.
    void openTables() {
        if (!hall::poker::findGame(game))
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

    struct Meeting {
        std::vector<Visitor*> friends; // as many as there are seats; the first one has opened the room
        int number;
    };
    Meeting meet(bool hasHousePlayers = true, bool doesLastOneCome = true) {
        std::vector<Visitor*> friends;
        for (int i = 0; i < seats(); ++i)
            friends.push_back(&invite(ofFriends));
        const int number = openRoom(*friends[0], hasHousePlayers);
        for (Visitor* visitor : friends) {
            join(*visitor, number);
            if (visitor != friends.back() || doesLastOneCome) visitor->come(number);
        }
        return {friends, number};
    }

    // Seconds until it is so.
    template <class Condition>
    double playUntil(Condition condition, double most = 2000) {
        double seconds = 0;
        for (; !condition() && seconds < most; seconds += 0.5) {
            room->advance(0.5);
            passed += 0.5;
            for (Visitor* visitor : visitors)
                visitor->act();
        }
        return seconds;
    }
    // What the customer service has written to him, the newest last.
    std::vector<std::string> letters(const Visitor& visitor) {
        std::vector<std::string> letters;
        server.visit([&](hall::Hall& hall) {
            for (const hall::ChatMessage& line :
                 hall.chats.read(visitor.id, hall::ChatName{"u", hall::customerService().id}.key(), 0, 100))
                letters.push_back(line.text);
        });
        return letters;
    }
    void passInTheHall(std::time_t seconds) {
        server.visit([&](hall::Hall& hall) {
            hall.now = [now = hall.now() + seconds] { return now; };
            hall::tables::deliverNews(hall);
        });
    }
    // His line is cut in the middle of it, and the house plays it to its end.
    void missRound(Visitor& visitor) {
        visitor.come();
        playUntil([&] { return isRunning(visitor); });
        visitor.wantsMore = false;
        visitor.cut();
        playUntil([&] { return !isRunning(visitor); });
    }
    bool isRunning(const Visitor& visitor) const { return room->look(visitor.id).isRunning; }
    int seats() const { return seatsOf(game); }

    const int game;
    double passed = 0; // seconds at the tables
    hall::Server server;
    TroubledPlayers players{server};
    std::vector<hall::tables::Zone> zones;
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

    // Two meet in a public zone and play a round. The second one reads his result from then on.
    void playARound(Visitor& quick, Visitor& reader) {
        quick.come();
        reader.come();
        playUntil([&] { return isRunning(reader); });
        reader.wantsMore = false;
        playUntil([&] { return quick.rounds() == 1 && reader.rounds() == 1; });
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
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(accountOf(slow).score, coins) << "the house has played for itself";
    playUntil([&] { return slow.rounds() == 2; });
    EXPECT_EQ(owner.rounds(), 3);
    EXPECT_EQ(slow.farewell, "");
    EXPECT_EQ(room->look(slow.id).table, room->look(owner.id).table);
}

TEST_P(EveryGame, SaysOnceWhyNothingHappensYet) {
    const Meeting meeting = meet(true, false);
    playUntil([] { return false; }, 10);
    EXPECT_FALSE(isRunning(*meeting.friends[0]));
    EXPECT_THAT(meeting.friends[0]->tips, Contains(HasSubstr("在等朋友入座")).Times(1));
}

// Between the notice and the table lie a question and a few taps.
TEST_P(EveryGame, WaitsForWhoWasInvited) {
    Visitor& owner = invite(ofFriends);
    Visitor& guest = invite(ofFriends);
    const int number = openRoom(owner);
    const auto ask = [&](int whom) {
        server.visit([&](hall::Hall& hall) {
            hall.accounts.byId(guest.id)->name = "小明";
            EXPECT_GT(hall.chats
                          .say(owner.id, hall::ChatName{"u", whom}.key(),
                               {.text = "来打牌", .action = "joinRoom:" + std::to_string(number)})
                          .id,
                      0);
        });
    };
    owner.come(number);
    playUntil([] { return false; }, 15);
    ask(guest.id);
    playUntil([] { return false; }, 10);
    ask(hall::housePlayers().front().id); // needs no time
    ask(guest.id);                        // has had his
    playUntil([&] { return isRunning(owner); }, 33);
    EXPECT_FALSE(isRunning(owner));
    EXPECT_THAT(owner.tips, Contains(HasSubstr("在等朋友小明入座")).Times(1));
    EXPECT_LT(playUntil([&] { return isRunning(owner); }), 8);

    // The same after a round.
    Visitor& other = invite(ofFriends);
    owner.wantsMore = false;
    playUntil([&] { return owner.rounds() == 1; });
    ask(other.id);
    owner.wantsMore = true;
    playUntil([] { return false; }, 22);
    ASSERT_FALSE(isRunning(owner));
    join(other, number);
    other.come(number);
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(other.rounds(), 1);
}

// One who has come may be followed by others, also after a round.
TEST_P(EveryGame, WaitsForFriendsOfWhoHasJustCome) {
    if (seats() == 2) return; // there nobody is missing any more
    Visitor& owner = invite(ofFriends);
    const int number = openRoom(owner);
    owner.come(number);
    playUntil([] { return false; }, 20);
    Visitor& second = invite(ofFriends);
    join(second, number);
    second.come(number);
    const double seconds = playUntil([&] { return isRunning(owner); });
    EXPECT_GE(seconds, 25);
    EXPECT_LT(seconds, 32);
    playUntil([&] { return second.rounds() == 1; });
    EXPECT_LT(playUntil([&] { return isRunning(owner); }), 12) << "each of them counts once";
}

TEST_P(EveryGame, TellsAFriendWhoReadsHisResultWhoWaits) {
    Visitor& owner = invite(ofFriends);
    Visitor& reader = invite(ofFriends);
    const int number = openRoom(owner);
    join(reader, number);
    owner.come(number);
    reader.come(number);
    owner.wantsMore = reader.wantsMore = false;
    playUntil([&] { return owner.rounds() == 1; });
    playUntil([] { return false; }, 10);
    EXPECT_THAT(reader.tips, Not(Contains(HasSubstr("在等您"))));
    const bool seesHim = hall::poker::findGame(game) != nullptr; // the other clients clear their table
    EXPECT_EQ(reader.notice.find("也还在这里") == std::string::npos, seesHim) << reader.notice;
    owner.wantsMore = true;
    playUntil([] { return false; }, 1);
    EXPECT_THAT(reader.tips, Contains(HasSubstr("在等您打下一局")).Times(1));
    EXPECT_THAT(owner.tips, Contains(HasSubstr("还在看上一局")).Times(1));
    playUntil([] { return false; }, 56);
    EXPECT_FALSE(isRunning(owner));
    reader.wantsMore = true;
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(reader.rounds(), 2);
    reader.wantsMore = false;
    playUntil([&] { return owner.rounds() == 3; });
    EXPECT_LT(playUntil([&] { return isRunning(owner); }), 70) << "nobody waits for ever";
}

// He reads there how the round has ended and who waits for him, and finds the way back in time.
TEST_P(EveryGame, CallsAFriendBackFromTheLobby) {
    for (const bool hasHousePlayers : {true, false}) {
        const auto [friends, number] = meet(hasHousePlayers);
        Visitor& owner = *friends[0];
        Visitor& gone = *friends[1];
        playUntil([&] { return isRunning(owner); });
        gone.cut();
        players.takeToLobby(gone.id);
        const auto goOn = [&friends](bool wantTo) {
            for (Visitor* visitor : friends)
                visitor->wantsMore = wantTo;
        };
        goOn(false);
        server.visit([&](hall::Hall& hall) {
            hall.accounts.byId(owner.id)->name = "小明";
            hall.chats.playersThere = [&gone] { return std::vector{gone.id}; };
        });
        playUntil([&] { return owner.rounds() == 1; });
        playUntil([] { return false; }, 40); // he reads how it has ended
        server.visit(hall::tables::deliverNews);
        EXPECT_THAT(letters(gone),
                    Contains(testing::AllOf(StartsWith("点这里回去接着打"), HasSubstr("牌局打完了"))).Times(1));
        EXPECT_THAT(letters(gone), Not(Contains(HasSubstr("在等您"))));
        goOn(true);
        playUntil([] { return false; }, 28);
        EXPECT_THAT(letters(gone), Contains(HasSubstr("小明")).Times(1));
        EXPECT_THAT(letters(gone).back(), HasSubstr("在等您打下一局"));
        server.visit([&, room = number](hall::Hall& hall) {
            const auto read = hall.chats.read(gone.id, hall::ChatName{"u", hall::customerService().id}.key(), 0, 100);
            for (const auto& line : {read.back(), read[read.size() - 2]})
                EXPECT_EQ(line.action, "joinRoom:" + std::to_string(room));
        });
        EXPECT_FALSE(isRunning(owner));
        gone.come(number);
        playUntil([&] { return owner.rounds() == 2; });
        EXPECT_EQ(gone.rounds(), 1) << "he has read of the first one in the lobby";
    }
}

// The house has played a round in his place, and whose table stands does not see him any more.
TEST_P(EveryGame, ShowsAFriendAgainWhoHasReadForLong) {
    const auto [friends, number] = meet();
    Visitor& owner = *friends[0];
    Visitor& reader = *friends[1];
    reader.wantsMore = false;
    playUntil([&] { return owner.rounds() == 1; });
    playUntil([&] { return isRunning(owner); });
    EXPECT_THAT(reader.notice, HasSubstr("从下一局接着打"));
    owner.wantsMore = false;
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(reader.rounds(), 1);
    owner.coins.clear();
    reader.coins.clear();
    playUntil([] { return false; }, 10);
    EXPECT_FALSE(owner.coins.contains(reader.id)) << "he would look ready";
    reader.wantsMore = true;
    playUntil([] { return false; }, 2);
    owner.wantsMore = true;
    EXPECT_THAT(reader.notice, Not(HasSubstr("从下一局接着打")));
    playUntil([&] { return isRunning(owner); });
    EXPECT_TRUE(isRunning(reader));
    EXPECT_TRUE(owner.coins.contains(reader.id));
    EXPECT_TRUE(reader.coins.contains(owner.id));
}

TEST_P(EveryGame, InvitesNobodyToPlayOnInARoomThatHasEnded) {
    const auto [friends, number] = meet();
    for (Visitor* visitor : friends)
        visitor->wantsMore = false;
    playUntil([&] { return isRunning(*friends[0]); });
    server.visit([room = number](hall::Hall& hall) { hall.rooms.end(room); });
    playUntil([&] { return friends[0]->rounds() == 1; });
    playUntil([] { return false; }, 10);
    for (const Visitor* visitor : friends)
        EXPECT_EQ(visitor->notice, "");
}

// The program of one runs the hall and is killed. He has to start it anew, to read where his round was, and to come.
TEST_P(EveryGame, WaitsForWhoseProgramHasDiedWithTheHall) {
    enum class Killed { ComesBack, StaysAway, HasLeftTheRoom, HadGotUp };
    for (const Killed killed : {Killed::ComesBack, Killed::StaysAway, Killed::HasLeftTheRoom, Killed::HadGotUp}) {
        Visitor& owner = invite(ofFriends);
        Visitor& other = invite(ofFriends);
        const int number = openRoom(owner);
        join(other, number);
        owner.come(number);
        other.come(number);
        playUntil([&] { return isRunning(owner); });
        if (killed == Killed::HadGotUp) {
            owner.wantsMore = other.wantsMore = false;
            playUntil([&] { return owner.rounds() == 1; });
            owner.cut();
        }
        server.visit([&](hall::Hall& hall) {
            hall.accounts.byId(owner.id)->name = "小明";
            hall::tables::callOffRounds(hall);
            hall.openedAt = hall.now();
            if (killed == Killed::HasLeftTheRoom) hall.rooms.leave(owner.id, number);
        });
        const std::array ids{owner.id, other.id};
        visitors.clear();
        openTables();
        Visitor& survivor = *visitors.emplace_back(&room->invite(ids[1], ofFriends.id));
        survivor.come(number);
        const double seconds = playUntil([&] { return isRunning(survivor); }, 70);
        if (killed == Killed::HasLeftTheRoom || killed == Killed::HadGotUp) {
            EXPECT_LT(seconds, 35);
            continue;
        }
        EXPECT_FALSE(isRunning(survivor));
        EXPECT_THAT(survivor.notice, HasSubstr("在等朋友小明入座"));
        if (killed == Killed::StaysAway) {
            EXPECT_LT(playUntil([&] { return isRunning(survivor); }), 30);
            continue;
        }
        Visitor& back = *visitors.emplace_back(&room->invite(ids[0], ofFriends.id));
        back.come(number);
        EXPECT_LT(playUntil([&] { return isRunning(survivor); }), 10) << "all are there";
        EXPECT_TRUE(back.hasCards());
        EXPECT_THAT(back.tips, Not(Contains(HasSubstr("在等朋友")))) << "the house comes at once";
        EXPECT_EQ(survivor.notice, "");
    }
}

// Where there are two, a bad line costs nobody his opponent at once.
TEST_P(EveryGame, LeavesTheOnlyOpponentHisChairForAMinute) {
    if (seats() != 2) return;
    const auto [friends, number] = meet();
    friends[1]->wantsMore = false;
    playUntil([&] { return friends[0]->rounds() == 1; });
    playUntil([] { return false; }, 2);
    friends[1]->cut();
    playUntil([] { return false; }, 50);
    EXPECT_FALSE(isRunning(*friends[0]));
    friends[1]->wantsMore = true;
    friends[1]->come(number);
    playUntil([&] { return friends[0]->rounds() == 2; });
    EXPECT_EQ(friends[1]->rounds(), 2);
}

TEST_P(EveryGame, TellsFriendsForWhomTheHousePlays) {
    const auto [friends, number] = meet();
    playUntil([&] { return isRunning(*friends[0]); });
    friends[1]->cut();
    playUntil([&] { return friends[0]->rounds() == 1; });
    EXPECT_THAT(friends[0]->tips, Contains(HasSubstr("不在，这几手由牌厅替打")).Times(1));
}

// Who has nothing to lose wins nothing from his friends either, and knows it.
TEST_P(EveryGame, LetsNobodyWinFromHisFriendsWhatHeCouldNotLose) {
    const auto [friends, number] = meet();
    constexpr std::int64_t few = 25;
    server.visit([&](hall::Hall& hall) {
        hall.accounts.byId(friends[1]->id)->score = 0;
        if (seats() > 2) hall.accounts.byId(friends[2]->id)->score = few;
    });
    playUntil([&] { return isRunning(*friends[0]); });
    EXPECT_THAT(friends[1]->tips, Contains(HasSubstr("不赢也不输")).Times(1));
    EXPECT_THAT(friends[0]->tips, Not(Contains(HasSubstr("不赢也不输"))));
    for (int round = 1; round <= 6; ++round) {
        playUntil([&] { return friends[0]->rounds() == round; });
        EXPECT_EQ(accountOf(*friends[1]).score, 0);
        EXPECT_LE(accountOf(*friends.back()).score, seats() == 2 ? 0 : seats() == 3 ? few << round : INT64_MAX);
    }
    visitors.clear(); // they find that the table shows more than it pays
}

TEST_P(EveryGame, GivesTheChairOfWhoHasLeftToAnotherFriend) {
    const auto [friends, number] = meet();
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
    EXPECT_THAT(late.tips, Contains(HasSubstr("下一局您就上桌")).Times(1));
    EXPECT_THAT(late.notice, HasSubstr("下一局您就上桌"));
    EXPECT_TRUE(late.isKeptWaiting);
    owner.wantsMore = false;
    playUntil([&] { return owner.rounds() == 1; });
    EXPECT_EQ(late.rounds(), 0);
    EXPECT_THAT(late.notice, HasSubstr("还在看上一局"));
    EXPECT_EQ(late.coins[owner.id], accountOf(owner).score);
    playUntil([] { return false; }, 10);
    EXPECT_TRUE(late.isKeptWaiting) << "the other one reads his result";
    EXPECT_THAT(late.notice, HasSubstr("还在看上一局"));
    EXPECT_EQ(late.coins[owner.id], accountOf(owner).score);
    EXPECT_THAT(owner.notice, HasSubstr("在等您打下一局"));
    owner.wantsMore = true;
    playUntil([&] { return isRunning(owner); });
    EXPECT_EQ(late.notice, "");
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(late.rounds(), 1);
    EXPECT_EQ(late.farewell, "");
}

// Else his friends read at his figure what the house has won or lost.
TEST_P(EveryGame, LeavesTheHouseInItsSeatWhileTheResultIsRead) {
    Visitor& owner = invite(ofFriends);
    Visitor& late = invite(ofFriends);
    const int number = openRoom(owner);
    join(late, number);
    owner.wantsMore = false;
    owner.come(number);
    playUntil([&] { return isRunning(owner); });
    late.come(number);
    const auto isAmongPlayers = [&] {
        return std::ranges::count(room->look(owner.id).players, late.id, &hall::tables::Player::id) == 1;
    };
    playUntil([&] { return owner.rounds() == 1; });
    playUntil([] { return false; }, 2);
    EXPECT_FALSE(isAmongPlayers());
    playUntil([] { return false; }, 4);
    EXPECT_TRUE(isAmongPlayers());
}

TEST_P(EveryGame, TakesTheFeeOfAFriendsRoomAndNoOtherCoin) {
    const auto [friends, number] = meet();
    EXPECT_LT(playUntil([&] { return friends[0]->rounds() == 1; }), 2000);
    playUntil([&] { return friends[0]->rounds() == 3; });
    std::int64_t sum = 0;
    for (const Visitor* visitor : friends) {
        EXPECT_EQ(visitor->rounds(), 3);
        sum += accountOf(*visitor).score;
    }
    EXPECT_EQ(sum, seats() * Coins - 300);
}

TEST_P(EveryGame, TellsOfTheFeeWhoHasLeftTheRound) {
    const auto [friends, number] = meet();
    playUntil([&] { return isRunning(*friends[0]); });
    friends[0]->cut();
    friends[0]->wantsMore = false;
    playUntil([&] { return friends[1]->rounds() == 1; });
    EXPECT_THAT(letters(*friends[0]), Contains(HasSubstr("已付房费 300")));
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
    gone.come(number);
    gone.act();
    EXPECT_THAT(gone.farewell, HasSubstr("座位已经空出来了")) << "the room has not ended";
}

// Nor does a friend who has never come, nor one who looks at his result for ever. Another one can come instead.
TEST_P(EveryGame, GivesUpFriendsWhoAreNeverReady) {
    const auto [friends, number] = meet(false, false);
    const auto isMember = [&](const Visitor& visitor) {
        bool isIn = false;
        server.visit([&](hall::Hall& hall) { isIn = hall.rooms.isIn(visitor.id, number); });
        return isIn;
    };
    playUntil([] { return false; }, 590);
    EXPECT_TRUE(isMember(*friends.back()));
    playUntil([] { return false; }, 20);
    EXPECT_FALSE(isMember(*friends.back()));

    Visitor& dreamer = invite(ofFriends);
    join(dreamer, number);
    dreamer.come(number);
    dreamer.wantsMore = false;
    playUntil([&] { return dreamer.rounds() == 1; });
    playUntil([] { return false; }, 590);
    EXPECT_TRUE(isMember(dreamer));
    EXPECT_EQ(dreamer.farewell, "");
    playUntil([] { return false; }, 20);
    EXPECT_FALSE(isMember(dreamer));
    EXPECT_NE(dreamer.farewell, "");

    Visitor& next = invite(ofFriends);
    join(next, number);
    next.come(number);
    playUntil([&] { return next.rounds() == 1; }, 300);
    EXPECT_EQ(next.rounds(), 1);
}

TEST_P(EveryGame, SeatsAFriendInTheMiddleOfARoundWhereOneHasLeft) {
    const auto [friends, number] = meet(false);
    playUntil([&] { return isRunning(*friends[0]); });
    Visitor& gone = *friends.back();
    gone.cut();
    server.visit([&](hall::Hall& hall) { hall.rooms.leave(gone.id, number); });
    Visitor& next = invite(ofFriends);
    join(next, number);
    next.come(number);
    next.act();
    EXPECT_EQ(next.farewell, "");
    playUntil([&] { return friends[0]->rounds() == 1; });
    EXPECT_EQ(next.rounds(), 0);
    EXPECT_EQ(accountOf(gone).played, 1);
    EXPECT_EQ(accountOf(next).played, 0);
    playUntil([&] { return next.rounds() == 1; }, 300);
    EXPECT_EQ(next.rounds(), 1);
    EXPECT_EQ(accountOf(gone).played, 1);
}

TEST_P(EveryGame, AsksNotAlwaysTheSameFriendFirst) {
    const auto [friends, number] = meet();
    std::set<std::int64_t> asked;
    playUntil(
        [&] {
            const Look table = room->look(friends[0]->id);
            if (table.round && !table.round->bids.empty())
                asked.insert(table.players[std::size_t(table.round->bids.front().seat)].id);
            return friends[0]->rounds() == 7;
        },
        20'000);
    EXPECT_GE(std::ssize(asked), game == 26 ? 0 : 2);
}

// Nobody loses his chair because the hall cannot look up what was agreed.
TEST_P(EveryGame, KeepsEverybodyWhileTheStoreIsOutOfReach) {
    Visitor& owner = invite(ofFriends);
    Visitor& other = invite(ofFriends);
    const int number = openRoom(owner);
    join(other, number);
    owner.come(number);
    other.come(number);
    players.isOutOfReach = true;
    playUntil([] { return false; }, 60);
    EXPECT_FALSE(isRunning(owner)) << "nothing can be held of his coins";
    EXPECT_THAT(owner.tips, Contains(HasSubstr("记不了账")).Times(1));
    players.isOutOfReach = false;
    playUntil([&] { return owner.rounds() == 1; });
    EXPECT_EQ(owner.rounds(), 1);
    EXPECT_EQ(other.rounds(), 1);
    EXPECT_EQ(owner.farewell, "");
    EXPECT_EQ(other.farewell, "");
}

TEST_P(EveryGame, PaysOnceWhenTheStoreIsBack) {
    std::vector<Visitor*> all;
    for (int i = 0; i < seats(); ++i)
        all.push_back(&invite(everyday));
    for (Visitor* visitor : all)
        visitor->come();
    const auto isOver = [&] {
        const hall::tables::Round* round = room->look(all[0]->id).round;
        if (!round || round->phase != hall::tables::Round::Phase::Over) return false;
        return round->landlord != hall::tables::NoSeat || round->bids.empty(); // else nobody wanted these cards
    };
    playUntil(isOver);
    ASSERT_TRUE(isOver());
    players.isOutOfReach = true;
    for (Visitor* visitor : all)
        visitor->wantsMore = false;
    playUntil([] { return false; }, 120);
    EXPECT_EQ(all[0]->rounds(), 0) << "he hears what he has won when he has it";
    EXPECT_GT(accountOf(*all[0]).atStake, 0);
    players.isOutOfReach = false;
    playUntil([&] { return all[0]->rounds() == 1; }, 10);
    std::int64_t sum = 0;
    std::int64_t moved = 0;
    for (const Visitor* visitor : all) {
        const hall::Account account = accountOf(*visitor);
        EXPECT_EQ(visitor->rounds(), 1);
        EXPECT_EQ(account.played, 1);
        EXPECT_EQ(account.atStake, 0);
        sum += account.score;
        moved += std::abs(account.score - Coins);
    }
    EXPECT_EQ(sum, seats() * Coins);
    EXPECT_GT(moved, 0);
}

// A round that can never be booked does not hold the table, nor anybody's coins.
TEST_P(EveryGame, CountsARoundThatCannotBeBookedAsNeverPlayed) {
    Visitor& visitor = invite(everyday);
    visitor.come();
    players.refusesRounds = true;
    playUntil([&] { return visitor.rounds() == 1; });
    EXPECT_EQ(visitor.rounds(), 1);
    const hall::Account account = accountOf(visitor);
    EXPECT_EQ(account.atStake, 0);
    EXPECT_EQ(account.score, Coins);
    EXPECT_EQ(account.played, 0);
    visitors.clear(); // he finds that the table shows more than it pays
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

// Neither the room nor the network says that the line is gone: he hears the end when he is back, and only once.
TEST_P(EveryGame, TellsTheEndToWhoseLineWasLostUnnoticed) {
    Visitor& visitor = invite(everyday);
    visitor.come();
    playUntil([&] { return isRunning(visitor); });
    visitor.wantsMore = false;
    visitor.lose();
    playUntil([&] { return !isRunning(visitor); });
    ASSERT_EQ(accountOf(visitor).played, 1);
    EXPECT_EQ(visitor.rounds(), 0);
    for (int i = 0; i < 2; ++i) {
        visitor.come();
        playUntil([] { return false; }, 3);
        EXPECT_EQ(visitor.rounds(), 1);
        visitor.cut();
    }
    passInTheHall(100);
    EXPECT_THAT(letters(visitor), IsEmpty());
}

TEST_P(EveryGame, TellsTheEndAgainWhereTheNextLineWasDeadToo) {
    Visitor& visitor = invite(everyday);
    missRound(visitor);
    visitor.come();
    visitor.lose(); // on the way to him
    playUntil([] { return false; }, 3);
    passInTheHall(100);
    for (int i = 0; i < 2; ++i) {
        visitor.come();
        playUntil([] { return false; }, 3);
        EXPECT_EQ(visitor.rounds(), 2) << "he may not have heard it the first time";
        visitor.cut();
    }
    passInTheHall(100);
    EXPECT_THAT(letters(visitor), IsEmpty());
}

// Else he hears only that he has too few coins, and not where they have gone.
TEST_P(EveryGame, ShowsHowARoundHasEndedBeforeItRefusesTheNextOne) {
    Visitor& visitor = invite(everyday);
    visitor.come();
    playUntil([&] { return isRunning(visitor); });
    visitor.cut();
    playUntil([&] { return !isRunning(visitor); });
    server.visit([&](hall::Hall& hall) { hall.accounts.byId(visitor.id)->score = everyday.minimum - 1; });
    visitor.come();
    EXPECT_EQ(visitor.rounds(), 1);
    EXPECT_EQ(visitor.farewell, "");
    for (int i = 0; i < 3; ++i)
        visitor.act(); // he wants another one
    EXPECT_NE(visitor.farewell, "");
    EXPECT_EQ(room->look(visitor.id).table, 0);
}

// Who does not come back reads in the lobby what the round has brought him, and no table tells it again.
TEST_P(EveryGame, TellsWhoSignsInAnewWhereHisRoundGoesOn) {
    Visitor& visitor = invite(everyday);
    std::size_t known = 1; // the welcome
    const auto signIn = [&] {
        server.visit([&](hall::Hall& hall) { hall::signIn(hall, *hall.accounts.byId(visitor.id)); });
        EXPECT_EQ(letters(visitor).size(), known) << "no lobby is there yet that could show it";
        passInTheHall(5);
        known = letters(visitor).size();
    };
    const auto told = Contains(HasSubstr("回去接着打"));
    visitor.come();
    playUntil([&] { return isRunning(visitor); });
    visitor.cut();
    visitor.come();
    signIn();
    EXPECT_THAT(letters(visitor), Not(told)) << "he is back";
    visitor.cut();
    signIn();
    signIn();
    EXPECT_THAT(letters(visitor), told.Times(1));
    visitor.come();
    signIn();
    visitor.cut();
    passInTheHall(1);
    EXPECT_THAT(letters(visitor), told.Times(2)) << "his line was dead before, and nobody had noticed";
    known = letters(visitor).size();
    visitor.come();
    visitor.wantsMore = false;
    visitor.cut();
    playUntil([&] { return !isRunning(visitor); });
    signIn();
    EXPECT_THAT(letters(visitor), told.Times(2)) << "it has ended";
}

// The rooms of the two families of games know nothing of each other's tables.
TEST_P(EveryGame, PlaysNoSecondRoundBesideOneThatWasLeftElsewhere) {
    Visitor& visitor = invite(everyday);
    players.keepLeftRound(visitor.id, ofFriends, {.friendRoom = 123456});
    visitor.come();
    playUntil([] { return false; }, 20);
    EXPECT_FALSE(isRunning(visitor));
    EXPECT_EQ(room->look(visitor.id).table, 0);
    players.forgetLeftRound(visitor.id);
    visitor.come();
    playUntil([&] { return isRunning(visitor); }, 20);
    EXPECT_TRUE(isRunning(visitor));
}

TEST_P(EveryGame, LeadsToTheSeatAsLongAsTheRoundRuns) {
    Visitor& visitor = invite(everyday);
    const auto wayTo = [&](const hall::tables::Zone& zone) {
        std::string way;
        server.visit(
            [&](hall::Hall& hall) { way = hall::tables::wayBack(hall, visitor.id, "zone" + std::to_string(zone.id)); });
        return way;
    };
    const std::string toTheZones = "showZones:" + std::to_string(game);
    const std::string toTheSeat = std::string("launcher:") + (game < 20 ? "game_ddz" : "game_poker") + "  " +
                                  std::to_string(everyday.id) + " -1 ";
    visitor.come();
    playUntil([&] { return isRunning(visitor); });
    visitor.cut();
    EXPECT_THAT(wayTo(everyday), StartsWith(toTheSeat));
    EXPECT_EQ(wayTo(ofFriends), toTheZones);
    passInTheHall(5);
    EXPECT_THAT(wayTo(everyday), StartsWith(toTheSeat)) << "also once he has read of it";
    playUntil([&] { return !isRunning(visitor); });
    EXPECT_EQ(wayTo(everyday), toTheZones + " over");
}

TEST_P(EveryGame, WritesTheEndToWhoStaysAway) {
    Visitor& visitor = invite(everyday);
    missRound(visitor);
    const std::int64_t change = accountOf(visitor).score - Coins;
    passInTheHall(30);
    EXPECT_THAT(letters(visitor), IsEmpty());
    passInTheHall(31);
    passInTheHall(100);
    const std::vector<std::string> read = letters(visitor);
    ASSERT_EQ(read.size(), 2u); // he was welcomed, too
    const std::string coins = std::to_string(std::abs(change)) + " 金币";
    EXPECT_THAT(read.back(), HasSubstr(change == 0 ? "没有输赢" : (change > 0 ? "赢了 " : "输了 ") + coins));
    visitor.come();
    playUntil([] { return false; }, 3);
    EXPECT_EQ(visitor.rounds(), 0);
}

// He has closed his program, or left the table. Of a table that he comes back to by himself he hears there.
TEST_P(EveryGame, TellsTheEndAtOnceInTheLobby) {
    std::vector<int> there;
    server.visit([&](hall::Hall& hall) { hall.chats.playersThere = [&there] { return there; }; });
    const auto told = Contains(HasSubstr("牌局打完了")).Times(1);
    const auto hasHeard = [&](bool signsInAnew, bool isThere) {
        Visitor& visitor = invite(everyday);
        visitor.come();
        playUntil([&] { return isRunning(visitor); });
        visitor.wantsMore = false;
        visitor.cut();
        if (signsInAnew)
            server.visit([&](hall::Hall& hall) { hall::signIn(hall, *hall.accounts.byId(visitor.id)); });
        else
            players.takeToLobby(visitor.id);
        there = isThere ? std::vector{visitor.id} : std::vector<int>();
        passInTheHall(5);
        EXPECT_THAT(letters(visitor), Contains(HasSubstr("点这里回去接着打")).Times(isThere ? 1 : 0));
        playUntil([&] { return !isRunning(visitor); });
        passInTheHall(5);
        const bool isTold = testing::Matches(told)(letters(visitor));
        passInTheHall(100);
        EXPECT_THAT(letters(visitor), told);
        visitor.come();
        playUntil([] { return false; }, 3);
        EXPECT_EQ(visitor.rounds(), 0) << "no table tells it again";
        visitor.cut();
        return isTold;
    };
    EXPECT_TRUE(hasHeard(true, true));
    EXPECT_TRUE(hasHeard(false, true));
    EXPECT_FALSE(hasHeard(false, false)) << "his program has ended";
}

// The hall has died in the middle of a round.
TEST_P(EveryGame, SaysThatALostRoundDoesNotCount) {
    Visitor& visitor = invite(everyday);
    visitor.come();
    playUntil([&] { return isRunning(visitor); });
    ASSERT_GT(accountOf(visitor).atStake, 0);
    server.visit([](hall::Hall& hall) { hall::tables::callOffRounds(hall); });
    EXPECT_EQ(accountOf(visitor).atStake, 0);
    passInTheHall(600);
    EXPECT_THAT(letters(visitor), IsEmpty()) << "he would only find a mark";
    for (int i = 0; i < 2; ++i) {
        server.visit([&](hall::Hall& hall) { hall::signIn(hall, *hall.accounts.byId(visitor.id)); });
        passInTheHall(5);
        ASSERT_EQ(letters(visitor).size(), 2u) << "he was welcomed, too";
        EXPECT_THAT(letters(visitor).back(),
                    testing::AllOf(StartsWith("点这里回去接着打"), HasSubstr("不算数，金币没有变")));
    }
    server.visit([&](hall::Hall& hall) {
        const auto read = hall.chats.read(visitor.id, hall::ChatName{"u", hall::customerService().id}.key(), 0, 100);
        EXPECT_EQ(read.back().action, "doAction:zone" + std::to_string(everyday.id));
    });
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
    room->finish(false);
    EXPECT_TRUE(room->isPlaying());
    playUntil([&] { return visitor.rounds() == 1; });
    EXPECT_TRUE(room->showsResult()) << "he has not read it yet";
    playUntil([] { return false; }, 60);
    EXPECT_FALSE(room->isPlaying());
    EXPECT_FALSE(room->showsResult());
    EXPECT_EQ(visitor.rounds(), 1);
    EXPECT_THAT(visitor.tips, Contains(HasSubstr("重新开门")).Times(1))
        << "he waits for cards, and reads why there are none";
    EXPECT_THAT(visitor.farewell, HasSubstr("歇一小会儿")) << "else he would read that his line is lost";
}

// Whoever has closed the program that runs the hall and opens another one plays on.
TEST_P(EveryGame, PlaysOnInAHallThatEndsAsLongAsAnotherWaitsForIt) {
    Visitor& visitor = invite(everyday);
    visitor.come();
    playUntil([&] { return isRunning(visitor); });
    room->finish(true);
    playUntil([&] { return visitor.rounds() == 3; });
    EXPECT_EQ(visitor.rounds(), 3);
    EXPECT_EQ(visitor.farewell, "");
    EXPECT_TRUE(room->showsResult());
    visitor.cut();
    playUntil([&] { return !room->isPlaying() && !room->showsResult(); });
    EXPECT_FALSE(room->isPlaying() || room->showsResult());
}

// Two who have just played together press start when they like.
TEST_P(EveryGame, KeepsASeatForWhoIsSlowerThanHisFriend) {
    Visitor& quick = invite(everyday);
    Visitor& slow = invite(everyday);
    playARound(quick, slow);
    playUntil([] { return false; }, 5);
    slow.wantsMore = true;
    playUntil([&] { return isRunning(quick); });
    EXPECT_TRUE(isRunning(slow));
    EXPECT_EQ(room->look(slow.id).table, room->look(quick.id).table);
}

TEST_P(EveryGame, WaitsNotForEverForWhoReadsHisResult) {
    Visitor& quick = invite(everyday);
    Visitor& dreamer = invite(everyday);
    playARound(quick, dreamer);
    EXPECT_LT(playUntil([&] { return isRunning(quick); }), 35);
    if (game < 20) return; // there everybody gets up after a round
    EXPECT_THAT(quick.tips, Contains(HasSubstr("还在看上一局")).Times(1));
    EXPECT_THAT(dreamer.tips, Contains(HasSubstr("在等您")).Times(1));
    EXPECT_THAT(dreamer.farewell, HasSubstr("很久没有准备"));
}

TEST_P(EveryGame, HurriesNobodyOnceWhoWaitedHasGone) {
    Visitor& quick = invite(everyday);
    Visitor& dreamer = invite(everyday);
    playARound(quick, dreamer);
    playUntil([] { return false; }, 5);
    quick.cut();
    quick.wantsMore = false;
    playUntil([] { return false; }, 50);
    EXPECT_EQ(dreamer.farewell, "");
}

// He may be getting some.
TEST_P(EveryGame, GivesTimeToWhoHasTooFewCoinsForTheNextRound) {
    Visitor& rich = invite(everyday);
    Visitor& poor = invite(everyday);
    rich.come();
    poor.come();
    playUntil([&] { return isRunning(poor); });
    rich.wantsMore = poor.wantsMore = false;
    playUntil([&] { return rich.rounds() == 1; });
    server.visit([&](hall::Hall& hall) { hall.accounts.byId(poor.id)->score = 0; });
    rich.wantsMore = true;
    const double seconds = playUntil([&] { return isRunning(rich); });
    if (game > 20) // elsewhere everybody gets up after a round
        EXPECT_GT(seconds, 80);
    else
        EXPECT_LT(seconds, 20);
}

// Who has left a round to the house and sits down elsewhere could win there more than he can lose.
TEST_P(EveryGame, LetsNobodyPlayForWhatIsAtStakeElsewhere) {
    Visitor& visitor = invite(everyday);
    const auto hold = [&](std::int64_t amount) {
        server.visit([&](hall::Hall& hall) { hall.accounts.byId(visitor.id)->atStake = amount; });
    };
    hold(Coins - everyday.minimum + 1);
    visitor.come();
    visitor.act();
    EXPECT_THAT(visitor.farewell, HasSubstr("押在"));
    hold(Coins / 2);
    visitor.come();
    playUntil([&] { return visitor.rounds() == 1; });
    EXPECT_EQ(visitor.farewell, "");
    EXPECT_EQ(visitor.rounds(), 1);
    EXPECT_EQ(accountOf(visitor).atStake, Coins / 2);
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

// --- What is said

class Talk : public EveryGame {
protected:
    // The first friend says it to the second, who is asked what he hears.
    void SetUp() override {
        meeting = meet();
        playUntil([this] { return isRunning(speaker()); });
    }
    Visitor& speaker() { return *meeting.friends[0]; }
    Visitor& other() { return *meeting.friends[1]; }
    std::vector<std::string> heardAfter(double seconds) {
        room->advance(seconds);
        other().act();
        return std::exchange(other().heard, {});
    }
    void sell(const std::string& thing) {
        server.visit([&](hall::Hall& hall) { hall.items.sellToShow(speaker().id, thing); });
    }
    std::string said(const std::string& words) { return std::to_string(speaker().id) + ' ' + words; }

    Meeting meeting;
};

TEST_P(Talk, ShowsOnceWhatTheHallHasSoldAndOneThingAfterTheOther) {
    const TableMessage flower{-203, "", other().id}, packet{-301, "doAction:17"};
    const std::string seenFlower = said("-203  > " + std::to_string(other().id));
    speaker().say(flower);
    speaker().say(packet);
    EXPECT_THAT(heardAfter(10), IsEmpty()) << "it was not paid";
    sell("-203");
    sell("-203");
    sell("doAction:17");
    for (const TableMessage& message : {flower, flower, flower, packet, packet})
        speaker().say(message);
    EXPECT_THAT(heardAfter(1), ElementsAre(seenFlower));
    EXPECT_THAT(heardAfter(0.9), IsEmpty());
    EXPECT_THAT(heardAfter(0.2), ElementsAre(seenFlower));
    EXPECT_THAT(heardAfter(20), ElementsAre(said("-301 doAction:17 > 0")));
}

// His client says it again when he is back.
TEST_P(Talk, KeepsWhatNobodyCouldSee) {
    const TableMessage tomato{-202, "", other().id};
    for (int i = 0; i < 2; ++i) {
        sell("-202");
        speaker().say(tomato);
    }
    speaker().cut();
    EXPECT_THAT(heardAfter(5), testing::SizeIs(1));
    speaker().come(meeting.number);
    speaker().say(tomato);
    EXPECT_THAT(heardAfter(0), testing::SizeIs(1));
}

TEST_P(Talk, ShowsWhatIsThrownAtSomebodyForWhomTheHousePlays) {
    other().cut();
    sell("-202");
    speaker().say({-202, "", other().id});
    room->advance(0);
    speaker().act();
    EXPECT_THAT(speaker().heard, testing::SizeIs(1));
}

// Some clients have cleared their table when they have shown how the round has ended.
TEST_P(Talk, KeepsWhatIsThrownAtSomebodyWhoDoesNotSeeIt) {
    other().wantsMore = false;
    playUntil([&] { return speaker().rounds() == 1; });
    playUntil([] { return false; }, 10);
    const TableMessage tomato{-202, "", other().id};
    sell("-202");
    speaker().heard.clear();
    other().heard.clear();
    speaker().say(tomato);
    EXPECT_EQ(heardAfter(5).size(), speaker().heard.size());
    if (!speaker().heard.empty()) return;
    other().wantsMore = true;
    playUntil([&] { return isRunning(speaker()); });
    speaker().say(tomato);
    EXPECT_THAT(heardAfter(0), testing::SizeIs(1));
}

TEST_P(Talk, PassesOnVoicesOfTheHallAndNothingWithoutAMeaning) {
    std::string voice;
    server.visit([&](hall::Hall& hall) { voice = hall.files.keep(wav(16000)); });
    const TableMessage senseless[] = {{-1000, "5 " + voice + "?1"},
                                      {-1000, "5 http://127.0.0.1" + voice},
                                      {-1000, "5 " + voice + " 1"},
                                      {-1000, "x " + voice},
                                      {-1000, "5"},
                                      {-1000, "5 /upload/" + std::string(32, '0') + ".wav"},
                                      {-1001, "60"},
                                      {-300, "doAction:17"},
                                      {0, "60"},
                                      {INT_MIN, ""}};
    for (const TableMessage& message : senseless) {
        speaker().say(message);
        EXPECT_THAT(heardAfter(3), IsEmpty()) << message.code << ' ' << message.text;
    }
    EXPECT_THAT(std::exchange(room->complaints, {}), testing::SizeIs(std::size(senseless)));
    speaker().say({-1000, "5 " + voice});
    EXPECT_THAT(heardAfter(3), ElementsAre(said("-1000 5 " + voice + " > 0")));
    speaker().say({3, "\xff\xfe"});
    EXPECT_THAT(heardAfter(3), ElementsAre(said("3  > 0"))) << "a phrase has no text of its own";
}

INSTANTIATE_TEST_SUITE_P(Hall, Talk, testing::ValuesIn(cardGames()),
                         [](const auto& info) { return "Game" + std::to_string(info.param); });

INSTANTIATE_TEST_SUITE_P(Hall, EveryGame, testing::ValuesIn(cardGames()),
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

INSTANTIATE_TEST_SUITE_P(Hall, LongPlay, testing::ValuesIn(cardGames()),
                         [](const auto& info) { return "Game" + std::to_string(info.param); });

} // namespace

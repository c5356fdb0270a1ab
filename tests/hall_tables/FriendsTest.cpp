// How friends wait for each other in a room of their own, at every game of the hall.
#include "EveryGame.h"

#include <array>
#include <climits>

using namespace hall_tables;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

class Friends : public EveryGame {
protected:
    double secondsToCards(const Visitor& visitor) {
        return playUntil([&] { return isRunning(visitor); });
    }
    double secondsToTheEnd(const Visitor& visitor) {
        return playUntil([&, played = visitor.rounds()] { return visitor.rounds() > played; });
    }
    // His program shows the lobby, where he can read.
    void goToTheLobby(Visitor& visitor) {
        visitor.cut();
        players.takeToLobby(visitor.id);
        server.visit(
            [&](hall::Hall& hall) { hall.chats.playersThere = [id = visitor.id] { return std::vector{id}; }; });
    }
    double forWhoIsAway() const { return seats() == 2 ? 60 : 45; }
};

// The house takes the free seats one after the other, and then cards are dealt.
testing::Matcher<double> isAbout(double seconds) {
    return testing::AllOf(testing::Ge(seconds), testing::Le(seconds + 6));
}
constexpr double AtOnce = 6; // after a round: its result is read, and the house sits down

// --- Who waits for whom, and for how long

TEST_P(Friends, WaitAWhileForWhoMayFollow) {
    Visitor& owner = invite(ofFriends);
    owner.come(openRoom(owner));
    EXPECT_THAT(secondsToCards(owner), isAbout(25));
}

TEST_P(Friends, WaitLongerForWhoWasInvited) {
    Visitor& owner = invite(ofFriends);
    const int number = openRoom(owner);
    owner.come(number);
    pass(10);
    const std::string guest = hall::ChatName{"u", signUp()}.key();
    server.visit([&](hall::Hall& hall) { hall.rooms.invite(owner.id, number, guest); });
    EXPECT_THAT(secondsToCards(owner), isAbout(45));
}

// Whose line is cut, or who reads his result for ever, is waited for once, and again when he has played.
TEST_P(Friends, WaitOnceForWhoDoesNotComeBack) {
    for (const bool reads : {false, true}) {
        const auto [friends, number] = meet();
        Visitor& owner = *friends[0];
        Visitor& missing = *friends[1];
        for (int times = 0; times < 2; ++times) {
            secondsToCards(owner);
            missing.wantsMore = false;
            if (!reads) missing.cut();
            secondsToTheEnd(owner);
            EXPECT_THAT(secondsToCards(owner), isAbout(reads ? 60 : forWhoIsAway())) << reads;
            for (int round = 0; round < 2; ++round) {
                secondsToTheEnd(owner);
                EXPECT_THAT(secondsToCards(owner), isAbout(AtOnce)) << reads;
            }
            missing.wantsMore = true;
            if (!reads) missing.come(number);
            secondsToTheEnd(owner);
        }
        for (Visitor* visitor : friends)
            visitor->cut();
        visitors.clear();
    }
}

TEST_P(Friends, CallWhoGoesToTheLobbyBackEachTime) {
    const auto [friends, number] = meet();
    Visitor& owner = *friends[0];
    Visitor& gone = *friends[1];
    const auto calls = Contains(HasSubstr("在等您打下一局"));
    for (int times = 1; times <= 2; ++times) {
        secondsToTheEnd(owner);
        goToTheLobby(gone);
        playUntil([&] { return std::ssize(letters(gone)) > 0 && testing::Matches(calls.Times(times))(letters(gone)); },
                  20);
        EXPECT_THAT(letters(gone), calls.Times(times));
        if (times == 2) break;
        gone.come(number);
        secondsToCards(owner);
    }
    EXPECT_THAT(secondsToCards(owner), isAbout(forWhoIsAway()));
    for (int round = 0; round < 2; ++round) {
        secondsToTheEnd(owner);
        EXPECT_THAT(secondsToCards(owner), isAbout(AtOnce));
    }
    EXPECT_THAT(letters(gone), calls.Times(2)) << "he knows it, and stays there";
}

// Whoever else enters, leaves or is invited meanwhile.
TEST_P(Friends, WaitTwoMinutesAtMostForAllTogether) {
    for (const bool invites : {false, true}) {
        Visitor& owner = invite(ofFriends);
        Visitor& restless = invite(ofFriends);
        const int number = openRoom(owner);
        join(restless, number);
        owner.come(number);
        int second = 0;
        const auto isDealt = [&] {
            if (isRunning(owner)) return true;
            if (invites && second % 40 == 0) {
                const std::string guest = hall::ChatName{"u", signUp()}.key();
                server.visit([&](hall::Hall& hall) { hall.rooms.invite(owner.id, number, guest); });
            }
            if (!invites && second % 10 == 8) restless.come(number);
            if (!invites && second % 10 == 9) restless.cut();
            ++second;
            return false;
        };
        EXPECT_THAT(playUntil(isDealt), isAbout(120)) << invites;
    }
}

// There are more friends than seats, and each of them has played.
TEST_P(Friends, TakeTurns) {
    for (const bool hasHousePlayers : {true, false}) {
        const auto [friends, number] = meet(hasHousePlayers);
        Visitor& owner = *friends[0];
        Visitor* gone = friends.back();
        Visitor* next = &invite(ofFriends);
        const auto getsAPlace = [&, room = number](const Visitor& visitor) {
            bool hasOne = false;
            server.visit([&](hall::Hall& hall) { hasOne = hall::takePlace(hall, visitor.id, room, seats()); });
            return hasOne;
        };
        EXPECT_FALSE(getsAPlace(*next)) << "all are there";
        for (int turn = 0; turn < 2; ++turn) {
            secondsToTheEnd(owner);
            gone->cut();
            pass(forWhoIsAway() - 5);
            EXPECT_FALSE(getsAPlace(*next)) << "the others wait for him";
            EXPECT_FALSE(isRunning(owner));
            pass(15);
            EXPECT_EQ(isRunning(owner), hasHousePlayers);
            EXPECT_TRUE(getsAPlace(*next));
            next->come(number);
            const int played = next->rounds();
            playUntil([&] { return next->rounds() > played; }, 300);
            EXPECT_EQ(next->rounds(), played + 1);
            EXPECT_EQ(next->farewell, "");
            std::swap(gone, next);
        }
        server.visit(
            [&, room = number](hall::Hall& hall) { EXPECT_EQ(std::ssize(hall.rooms.scoresOf(room)), seats() + 1); });
    }
}

TEST_P(Friends, ReadWhoOfAGroupIsMissing) {
    Visitor& owner = invite(ofFriends);
    Visitor& other = invite(ofFriends);
    const int number = openRoom(owner);
    for (const bool isLarge : {false, true}) {
        std::vector<int> members{other.id};
        for (int i = 0; isLarge && i < 5; ++i)
            members.push_back(signUp());
        server.visit([&](hall::Hall& hall) {
            hall.accounts.byId(other.id)->name = "小明";
            const int group = hall.groups.create(owner.id, "客人、小明", members);
            hall.rooms.invite(owner.id, number, hall::ChatName{"g", group}.key());
        });
        owner.come(number);
        pass(1);
        EXPECT_THAT(owner.notice, StartsWith(isLarge ? "在等朋友小明、群里的朋友入座" : "在等朋友小明入座"));
    }
}

// --- What friends see of it

// Who presses start much later than his friend still has his chair, and pays for no round that he has not played.
TEST_P(Friends, KeepsTheChairOfAFriend) {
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
    pass(10);
    ASSERT_TRUE(isRunning(owner));
    slow.wantsMore = true;
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(accountOf(slow).score, coins) << "the house has played for itself";
    playUntil([&] { return slow.rounds() == 2; });
    EXPECT_EQ(owner.rounds(), 3);
    EXPECT_EQ(slow.farewell, "");
    EXPECT_EQ(room->look(slow.id).table, room->look(owner.id).table);
}

TEST_P(Friends, SaysOnceWhyNothingHappensYet) {
    const Meeting meeting = meet(true, false);
    pass(10);
    EXPECT_FALSE(isRunning(*meeting.friends[0]));
    EXPECT_THAT(meeting.friends[0]->tips, Contains(HasSubstr("在等朋友入座")).Times(1));
}

// Between the notice and the table lie a question and a few taps.
TEST_P(Friends, WaitsForWhoWasInvited) {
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
    pass(15);
    ask(guest.id);
    pass(10);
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
    pass(22);
    ASSERT_FALSE(isRunning(owner));
    join(other, number);
    other.come(number);
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(other.rounds(), 1);
}

// One who has come may be followed by others, also after a round.
TEST_P(Friends, WaitsForFriendsOfWhoHasJustCome) {
    if (seats() == 2) return; // there nobody is missing any more
    Visitor& owner = invite(ofFriends);
    const int number = openRoom(owner);
    owner.come(number);
    pass(20);
    Visitor& second = invite(ofFriends);
    join(second, number);
    second.come(number);
    const double seconds = playUntil([&] { return isRunning(owner); });
    EXPECT_GE(seconds, 25);
    EXPECT_LT(seconds, 32);
    playUntil([&] { return second.rounds() == 1; });
    EXPECT_LT(playUntil([&] { return isRunning(owner); }), 12) << "each of them counts once";
}

TEST_P(Friends, TellsAFriendWhoReadsHisResultWhoWaits) {
    Visitor& owner = invite(ofFriends);
    Visitor& reader = invite(ofFriends);
    const int number = openRoom(owner);
    join(reader, number);
    owner.come(number);
    reader.come(number);
    owner.wantsMore = reader.wantsMore = false;
    playUntil([&] { return owner.rounds() == 1; });
    pass(10);
    EXPECT_THAT(reader.tips, Not(Contains(HasSubstr("在等您"))));
    const bool seesHim = hall::poker::findGame(game) != nullptr; // the other clients clear their table
    EXPECT_EQ(reader.notice.find("也还在这里") == std::string::npos, seesHim) << reader.notice;
    owner.wantsMore = true;
    pass(1);
    EXPECT_THAT(reader.tips, Contains(HasSubstr("在等您打下一局")).Times(1));
    EXPECT_THAT(owner.tips, Contains(HasSubstr("还在看上一局")).Times(1));
    pass(56);
    EXPECT_FALSE(isRunning(owner));
    reader.wantsMore = true;
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(reader.rounds(), 2);
    reader.wantsMore = false;
    playUntil([&] { return owner.rounds() == 3; });
    EXPECT_LT(playUntil([&] { return isRunning(owner); }), 70) << "nobody waits for ever";
}

// He reads there how the round has ended and who waits for him, and finds the way back in time.
TEST_P(Friends, CallsAFriendBackFromTheLobby) {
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
        pass(40); // he reads how it has ended
        server.visit(hall::tables::deliverNews);
        EXPECT_THAT(letters(gone),
                    Contains(testing::AllOf(StartsWith("点这里回去接着打"), HasSubstr("牌局打完了"))).Times(1));
        EXPECT_THAT(letters(gone), Not(Contains(HasSubstr("在等您"))));
        goOn(true);
        pass(28);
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
TEST_P(Friends, ShowsAFriendAgainWhoHasReadForLong) {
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
    pass(10);
    EXPECT_FALSE(owner.coins.contains(reader.id)) << "he would look ready";
    reader.wantsMore = true;
    pass(2);
    owner.wantsMore = true;
    EXPECT_THAT(reader.notice, Not(HasSubstr("从下一局接着打")));
    playUntil([&] { return isRunning(owner); });
    EXPECT_TRUE(isRunning(reader));
    EXPECT_TRUE(owner.coins.contains(reader.id));
    EXPECT_TRUE(reader.coins.contains(owner.id));
}

TEST_P(Friends, InvitesNobodyToPlayOnInARoomThatHasEnded) {
    const auto [friends, number] = meet();
    for (Visitor* visitor : friends)
        visitor->wantsMore = false;
    playUntil([&] { return isRunning(*friends[0]); });
    server.visit([room = number](hall::Hall& hall) { hall.rooms.end(room); });
    playUntil([&] { return friends[0]->rounds() == 1; });
    pass(10);
    for (const Visitor* visitor : friends)
        EXPECT_EQ(visitor->notice, "");
}

// The program of one runs the hall and is killed. He has to start it anew, to read where his round was, and to come.
TEST_P(Friends, WaitsForWhoseProgramHasDiedWithTheHall) {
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
TEST_P(Friends, LeavesTheOnlyOpponentHisChairForAMinute) {
    if (seats() != 2) return;
    const auto [friends, number] = meet();
    friends[1]->wantsMore = false;
    playUntil([&] { return friends[0]->rounds() == 1; });
    pass(2);
    friends[1]->cut();
    pass(50);
    EXPECT_FALSE(isRunning(*friends[0]));
    friends[1]->wantsMore = true;
    friends[1]->come(number);
    playUntil([&] { return friends[0]->rounds() == 2; });
    EXPECT_EQ(friends[1]->rounds(), 2);
}

TEST_P(Friends, TellsFriendsForWhomTheHousePlays) {
    const auto [friends, number] = meet();
    playUntil([&] { return isRunning(*friends[0]); });
    friends[1]->cut();
    playUntil([&] { return friends[0]->rounds() == 1; });
    EXPECT_THAT(friends[0]->tips, Contains(HasSubstr("不在，这几手由牌厅替打")).Times(1));
}

// Who has nothing to lose wins nothing from his friends either, and knows it.
TEST_P(Friends, LetsNobodyWinFromHisFriendsWhatHeCouldNotLose) {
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

TEST_P(Friends, GivesTheChairOfWhoHasLeftToAnotherFriend) {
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

TEST_P(Friends, LetsALateFriendTakeOverFromTheHouse) {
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
    pass(10);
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
TEST_P(Friends, LeavesTheHouseInItsSeatWhileTheResultIsRead) {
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
    pass(2);
    EXPECT_FALSE(isAmongPlayers());
    pass(4);
    EXPECT_TRUE(isAmongPlayers());
}

TEST_P(Friends, TakesTheFeeOfAFriendsRoomAndNoOtherCoin) {
    const auto [friends, number] = meet();
    EXPECT_LT(playUntil([&] { return friends[0]->rounds() == 1; }), 2000);
    playUntil([&] { return friends[0]->rounds() == 3; });
    std::int64_t sum = 0;
    for (const Visitor* visitor : friends) {
        EXPECT_EQ(visitor->rounds(), 3);
        sum += accountOf(*visitor).score;
    }
    EXPECT_EQ(sum, seats() * Fortune - 300);
}

TEST_P(Friends, TellsOfTheFeeWhoHasLeftTheRound) {
    const auto [friends, number] = meet();
    playUntil([&] { return isRunning(*friends[0]); });
    friends[0]->cut();
    friends[0]->wantsMore = false;
    playUntil([&] { return friends[1]->rounds() == 1; });
    EXPECT_THAT(letters(*friends[0]), Contains(HasSubstr("已付房费 300")));
}

TEST_P(Friends, DealsNothingInAClosedRoom) {
    Visitor& owner = invite(ofFriends);
    Visitor& waiting = invite(ofFriends);
    const int number = openRoom(owner);
    join(waiting, number);
    waiting.come(number);
    pass(10);
    server.visit([&](hall::Hall& hall) { hall.rooms.end(number); });
    pass(60);
    EXPECT_THAT(waiting.farewell, HasSubstr("已经结束"));
    EXPECT_FALSE(isRunning(waiting));
    EXPECT_EQ(accountOf(waiting).score, Fortune);
}

// Whoever has gone for good does not hold up the others for ever.
TEST_P(Friends, GivesUpWhoDoesNotComeBack) {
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
    pass(590);
    EXPECT_TRUE(isMember());
    pass(20);
    EXPECT_FALSE(isMember());
    gone.come(number);
    gone.act();
    EXPECT_THAT(gone.farewell, HasSubstr("座位已经空出来了")) << "the room has not ended";
}

// Nor does a friend who has never come, nor one who looks at his result for ever. Another one can come instead.
TEST_P(Friends, GivesUpFriendsWhoAreNeverReady) {
    const auto [friends, number] = meet(false, false);
    const auto isMember = [&](const Visitor& visitor) {
        bool isIn = false;
        server.visit([&](hall::Hall& hall) { isIn = hall.rooms.isIn(visitor.id, number); });
        return isIn;
    };
    pass(590);
    EXPECT_TRUE(isMember(*friends.back()));
    pass(20);
    EXPECT_FALSE(isMember(*friends.back()));

    Visitor& dreamer = invite(ofFriends);
    join(dreamer, number);
    dreamer.come(number);
    dreamer.wantsMore = false;
    playUntil([&] { return dreamer.rounds() == 1; });
    pass(590);
    EXPECT_TRUE(isMember(dreamer));
    EXPECT_EQ(dreamer.farewell, "");
    pass(20);
    EXPECT_FALSE(isMember(dreamer));
    EXPECT_NE(dreamer.farewell, "");

    Visitor& next = invite(ofFriends);
    join(next, number);
    next.come(number);
    playUntil([&] { return next.rounds() == 1; }, 300);
    EXPECT_EQ(next.rounds(), 1);
}

TEST_P(Friends, SeatsAFriendInTheMiddleOfARoundWhereOneHasLeft) {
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

TEST_P(Friends, AsksNotAlwaysTheSameFriendFirst) {
    const auto [friends, number] = meet();
    std::set<std::int64_t> first; // to bid, or to play where nobody does
    for (int round = 0; round < 7; ++round) {
        playUntil([&] { return isRunning(*friends[0]); });
        const Look table = room->look(friends[0]->id);
        const auto& bids = table.round->bids; // in some games they come at once
        first.insert(table.players.at(std::size_t(bids.empty() ? table.round->turn : bids.front().seat)).id);
        playUntil([&] { return !isRunning(*friends[0]); });
    }
    EXPECT_GE(first.size(), 2u);
}

// Nobody loses his chair because the hall cannot look up what was agreed.
TEST_P(Friends, KeepsEverybodyWhileTheStoreIsOutOfReach) {
    Visitor& owner = invite(ofFriends);
    Visitor& other = invite(ofFriends);
    const int number = openRoom(owner);
    join(other, number);
    owner.come(number);
    other.come(number);
    players.isOutOfReach = true;
    pass(60);
    EXPECT_FALSE(isRunning(owner)) << "nothing can be held of his coins";
    EXPECT_THAT(owner.tips, Contains(HasSubstr("记不了账")).Times(1));
    players.isOutOfReach = false;
    playUntil([&] { return owner.rounds() == 1; });
    EXPECT_EQ(owner.rounds(), 1);
    EXPECT_EQ(other.rounds(), 1);
    EXPECT_EQ(owner.farewell, "");
    EXPECT_EQ(other.farewell, "");
}

INSTANTIATE_TEST_SUITE_P(Hall, Friends, testing::ValuesIn(cardGames()),
                         [](const auto& info) { return "Game" + std::to_string(info.param); });

} // namespace

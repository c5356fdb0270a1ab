// How friends wait for each other in a room of their own, at every game of the hall.
#include "EveryGame.h"

#include <array>
#include <climits>
#include <optional>
#include <random>

using namespace hall_tables;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

// The helpers drive the hall from two sides. Some act as the player's program does, with come and
// cut. Others ask or change the hall itself inside server.visit. Waits are measured by playUntil,
// so a test reads as a chain: finish a round, make somebody go, then compare the seconds until the
// next cards with the time he is granted.
class Friends : public EveryGame {
protected:
    // Tells how long it takes from now, not from the end of the last round. A test that first
    // passes some time must take that off what it expects.
    double secondsToCards(const Visitor& visitor) {
        return playUntil([&] { return isRunning(visitor); });
    }
    // The number of rounds is copied when the call begins, so it waits for one more finished
    // round, however many he has played before.
    double secondsToTheEnd(const Visitor& visitor) {
        return playUntil([&, played = visitor.rounds()] { return visitor.rounds() > played; });
    }
    // His program shows the lobby, where he can read.
    void goToTheLobby(Visitor& visitor) {
        // His line to the table is cut before he shows up in the lobby, so that he is in one place
        // only.
        visitor.cut();
        players.takeToLobby(visitor.id);
        // This replaces the whole list of who is in the lobby, so a second call for another
        // visitor takes the first one out of it. The id is copied because the hall keeps the
        // function after this call.
        server.visit(
            [&](hall::Hall& hall) { hall.chats.playersThere = [id = visitor.id] { return std::vector{id}; }; });
    }
    // Seconds that the others wait for one whose line is cut. Where two play he is the only
    // opponent, and he gets a minute. One who is connected and still reads gets 60 at any table.
    double forWhoIsAway() const { return seats() == 2 ? 60 : 45; }
    // He asks for one in the lobby. Then his program loads the table.
    bool getsAPlace(const Visitor& visitor, int number) {
        // The answer leaves the lambda through this variable, so the visit has to be over before
        // the return.
        bool hasOne = false;
        server.visit([&](hall::Hall& hall) { hasOne = hall::takePlace(hall, visitor.id, number, seats()); });
        return hasOne;
    }
    // Only looks. getsAPlace changes the room when it succeeds, and may take the place from
    // somebody who is away, so it can't stand in for this check.
    bool hasAPlace(const Visitor& visitor, int number) {
        bool hasOne = false;
        server.visit([&](hall::Hall& hall) { hasOne = hall.rooms.isIn(visitor.id, number); });
        return hasOne;
    }
    // Unlike a mere cut, which leaves him his place for a while, this gives the place up at once.
    void leaveTheRoom(Visitor& visitor, int number) {
        visitor.cut();
        server.visit([&](hall::Hall& hall) { hall.rooms.leave(visitor.id, number); });
    }
    // The cards there are his. Else the house may keep his chair for him.
    bool hasASeat(const Visitor& visitor) const {
        // Looks at the table as he sees it and searches for his own id. A house player who sits in
        // for him has another id, and the count is 0.
        return std::ranges::count(room->look(visitor.id).players, visitor.id, &hall::tables::Player::id) == 1;
    }
};

// The house takes the free seats one after the other, and then cards are dealt.
testing::Matcher<double> isAbout(double seconds) {
    // Both ends belong to the range: isAbout(25) takes 25 to 31 seconds, and isAbout(AtOnce) takes
    // 6 to 12. The shortest waits of the other tests, 25 and 45, lie clearly outside the latter.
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
    // The ten seconds show from when the wait is counted. It is 45 from the invitation on, so
    // cards come 55 to 61 seconds after the owner has sat down.
    pass(10);
    // Only an account is made here and no visitor, so nobody can answer the invitation and the
    // whole wait runs out.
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
            // He stops in the middle of a round, so he still has a result to read when it ends.
            // With his line cut the others wait for forWhoIsAway, and while he only reads they
            // wait for 60.
            missing.wantsMore = false;
            if (!reads) missing.cut();
            secondsToTheEnd(owner);
            EXPECT_THAT(secondsToCards(owner), isAbout(reads ? 60 : forWhoIsAway())) << reads;
            // His one wait is used up. The next two rounds begin as soon as the result is read and
            // the house has sat down.
            for (int round = 0; round < 2; ++round) {
                secondsToTheEnd(owner);
                EXPECT_THAT(secondsToCards(owner), isAbout(AtOnce)) << reads;
            }
            // He comes back while a round runs and is there when it ends. The second pass of the
            // loop then lets him play one, which earns him a full wait again.
            missing.wantsMore = true;
            if (!reads) missing.come(number);
            secondsToTheEnd(owner);
        }
        for (Visitor* visitor : friends)
            visitor->cut();
        // The next pass opens a room of its own with new friends, so those of this one are cut and
        // dropped first.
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
        // Stops as soon as the right number of calls has arrived, or after 20 seconds, so that a
        // call that never comes fails at the check below and does not hang the test.
        playUntil([&] { return std::ssize(letters(gone)) > 0 && testing::Matches(calls.Times(times))(letters(gone)); },
                  20);
        EXPECT_THAT(letters(gone), calls.Times(times));
        // The second time he stays in the lobby. What follows is about one who was called and did
        // not come: one full wait, then rounds without a pause.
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

// Whoever else is invited meanwhile, or enters and leaves, be it once in five seconds or each second.
TEST_P(Friends, WaitTwoMinutesAtMostForAllTogether) {
    for (const int entersEvery : {0, 10, 2}) { // half seconds
        const bool invites = entersEvery == 0;
        Visitor& owner = invite(ofFriends);
        Visitor& restless = invite(ofFriends);
        const int number = openRoom(owner);
        join(restless, number);
        owner.come(number);
        // Counts the calls of isDealt, which come twice a second. An invitation at each 40th call
        // is one in 20 seconds, well before the 45 for the one before are over. Without a common
        // limit the wait would be renewed for ever.
        int second = 0;
        const auto isDealt = [&] {
            if (isRunning(owner)) return true;
            if (invites && second % 40 == 0) {
                const std::string guest = hall::ChatName{"u", signUp()}.key();
                server.visit([&](hall::Hall& hall) { hall.rooms.invite(owner.id, number, guest); });
            }
            // With 10 he comes at calls 8, 18, 28 and is cut at 9, 19, 29. With 2 he comes at each
            // even call and is cut at each odd one. The test of invites has to stand first, since
            // entersEvery is 0 then and must not be a divisor.
            if (!invites && second % entersEvery == entersEvery - 2) restless.come(number);
            if (!invites && second % entersEvery == entersEvery - 1) restless.cut();
            ++second;
            return false;
        };
        EXPECT_THAT(playUntil(isDealt), isAbout(120)) << entersEvery;
    }
}

// There are more friends than seats, and each of them has played.
TEST_P(Friends, TakeTurns) {
    for (const bool hasHousePlayers : {true, false}) {
        const auto [friends, number] = meet(hasHousePlayers);
        Visitor& owner = *friends[0];
        // These two are pointers and not references because they change roles after each turn.
        Visitor* gone = friends.back();
        Visitor* next = &invite(ofFriends);
        EXPECT_FALSE(getsAPlace(*next, number)) << "all are there";
        for (int turn = 0; turn < 2; ++turn) {
            secondsToTheEnd(owner);
            gone->cut();
            // Five seconds before his time is over his place can't be had. The 15 seconds below
            // lead to ten seconds past it.
            pass(forWhoIsAway() - 5);
            EXPECT_FALSE(getsAPlace(*next, number)) << "the others wait for him";
            EXPECT_FALSE(isRunning(owner));
            pass(15);
            // With house players the round has begun without him by now. Without them the table
            // stands still until the next friend sits down, but the place is free in both cases.
            EXPECT_EQ(isRunning(owner), hasHousePlayers);
            EXPECT_TRUE(getsAPlace(*next, number));
            next->come(number);
            // In the second turn the one who returns has rounds from before, so only the
            // difference counts.
            const int played = next->rounds();
            playUntil([&] { return next->rounds() > played; }, 300);
            EXPECT_EQ(next->rounds(), played + 1);
            EXPECT_EQ(next->farewell, "");
            // The one who has just played goes next, and the one who went comes back. Both
            // directions of the change are tried in the same room.
            std::swap(gone, next);
        }
        // Inside the lambda room is the number and hides the tables of the fixture. The scores
        // have one line more than there are seats, so who has lost his place keeps his score.
        server.visit(
            [&, room = number](hall::Hall& hall) { EXPECT_EQ(std::ssize(hall.rooms.scoresOf(room)), seats() + 1); });
    }
}

TEST_P(Friends, ReadWhoOfAGroupIsMissing) {
    Visitor& owner = invite(ofFriends);
    Visitor& other = invite(ofFriends);
    const int number = openRoom(owner);
    // Both passes use the same room, so the larger group is invited in addition to the small one.
    for (const bool isLarge : {false, true}) {
        std::vector<int> members{other.id};
        // The small group has one member besides the owner, and he is named. The large one has
        // six, and the notice sums up the rest as friends of the group.
        for (int i = 0; isLarge && i < 5; ++i)
            members.push_back(signUp());
        server.visit([&](hall::Hall& hall) {
            hall.accounts.byId(other.id)->name = "小明";
            // The name of the group contains his name, too. StartsWith makes sure that it is he
            // who is named: with the group's name the notice would go on with 客人.
            const int group = hall.groups.create(owner.id, "客人、小明", members);
            hall.rooms.invite(owner.id, number, hall::ChatName{"g", group}.key());
        });
        owner.come(number);
        pass(1);
        EXPECT_THAT(owner.notice, StartsWith(isLarge ? "在等朋友小明、群里的朋友入座" : "在等朋友小明入座"));
    }
}

// --- Who keeps his place in the room, and who gets it

// The others have waited for ten minutes, or another friend has had his place since. His program needs a moment to load
// the table.
TEST_P(Friends, GetBackThePlaceThatTheyHaveLost) {
    for (const bool wasReplaced : {false, true}) {
        // No house players here, so the table waits for a friend and does not play on without the
        // one who has gone.
        const auto [friends, number] = meet(false);
        Visitor& owner = *friends[0];
        Visitor& gone = *friends.back();
        secondsToTheEnd(owner);
        gone.cut();
        if (wasReplaced) {
            pass(forWhoIsAway() + 10);
            Visitor& next = invite(ofFriends);
            // Without a place the program of the next friend would be turned away, and the rest
            // would prove nothing. So this stops the test at once.
            ASSERT_TRUE(getsAPlace(next, number));
            next.come(number);
            secondsToTheEnd(owner);
            next.cut();
        }
        // Just over the ten minutes. Where he was replaced, this is also the time after which the
        // one who replaced him is away long enough to make room again.
        pass(615);
        EXPECT_FALSE(hasAPlace(gone, number)) << wasReplaced;
        EXPECT_TRUE(getsAPlace(gone, number)) << wasReplaced;
        pass(3);
        gone.come(number);
        secondsToCards(owner);
        EXPECT_TRUE(isRunning(gone)) << wasReplaced;
        EXPECT_EQ(gone.farewell, "");
    }
}

// Else his guests take all seats, and he pays for a room in which others play.
TEST_P(Friends, KeepThePlaceOfAnOwnerWhoHasNotComeYet) {
    Visitor& owner = invite(ofFriends);
    const int number = openRoom(owner);
    pass(30);
    // The owner's place counts although he has not come. With three seats guests 1 and 2 get in,
    // and guest 3 is refused.
    for (int guest = 1; guest <= seats(); ++guest) {
        Visitor& visitor = invite(ofFriends);
        EXPECT_EQ(getsAPlace(visitor, number), guest < seats());
        if (guest < seats()) visitor.come(number);
    }
    EXPECT_TRUE(hasAPlace(owner, number));
}

// However long he reads, the others know that he is there.
TEST_P(Friends, KeepThePlaceOfWhoReads) {
    for (const bool hasHousePlayers : {true, false}) {
        const auto [friends, number] = meet(hasHousePlayers);
        Visitor& reader = *friends.back();
        secondsToCards(reader);
        reader.wantsMore = false;
        secondsToTheEnd(reader);
        const Visitor& next = invite(ofFriends);
        // A hundred seconds in all, far beyond the 45 or 60 after which one who is away can lose
        // his place. The difference is that the reader is still connected.
        for (int times = 0; times < 10; ++times) {
            pass(10);
            EXPECT_FALSE(getsAPlace(next, number)) << hasHousePlayers;
        }
    }
}

// The house plays for him, and a turn after the other runs out.
TEST_P(Friends, KeepThePlaceOfWhoIsAwayAsLongAsTheRoundLasts) {
    const auto [friends, number] = meet();
    Visitor& owner = *friends[0];
    secondsToCards(owner);
    friends.back()->cut();
    owner.lose();
    const Visitor& next = invite(ofFriends);
    pass(forWhoIsAway() + 10);
    // If the round had ended by now, the refusal below would only show the usual wait after a
    // round, so the test must not go on.
    ASSERT_TRUE(isRunning(owner));
    EXPECT_FALSE(getsAPlace(next, number));
}

// He had left the room, another friend was promised his chair, and both have changed their minds.
TEST_P(Friends, KeepThePlaceOfWhoPlaysOnAPromisedChair) {
    const auto [friends, number] = meet();
    Visitor& back = *friends.back();
    Visitor& next = invite(ofFriends);
    secondsToCards(back);
    // He leaves in the middle of the round. The cards dealt to him stay in play, and only his
    // place in the room is given to the next friend.
    leaveTheRoom(back, number);
    ASSERT_TRUE(getsAPlace(next, number));
    next.come(number);
    leaveTheRoom(next, number);
    ASSERT_TRUE(getsAPlace(back, number));
    back.come(number);
    // He has to be back in the same round. After its end he would simply take a free chair, and
    // the earlier promise to the other friend would not matter.
    ASSERT_TRUE(isRunning(back));
    back.wantsMore = false;
    secondsToTheEnd(back);
    pass(6);
    EXPECT_NE(room->look(back.id).table, 0) << "he reads his result";
    // This makes 28 seconds since the end of the round. He has read all that time, and the broken
    // promise must not have cost him his place.
    pass(22);
    EXPECT_FALSE(getsAPlace(next, number));
    EXPECT_TRUE(hasAPlace(back, number));
}

TEST_P(Friends, GiveUpFirstWhoHasBeenAwayLongest) {
    if (seats() == 2) return; // there only one can be away
    const auto [friends, number] = meet();
    Visitor& owner = *friends[0];
    Visitor& late = *friends[1];
    Visitor& early = *friends[2];
    secondsToTheEnd(owner);
    early.cut();
    // Three rounds lie between the two departures, so it is clear who has been away longer when a
    // new friend asks for a place.
    for (int round = 0; round < 3; ++round)
        secondsToTheEnd(owner);
    late.cut();
    secondsToCards(owner);
    // Cards have been dealt, so the wait for the late one is over, too, and either of them could
    // be given up.
    pass(1);
    EXPECT_TRUE(getsAPlace(invite(ofFriends), number));
    EXPECT_FALSE(hasAPlace(early, number));
    EXPECT_TRUE(hasAPlace(late, number));
}

// All were at the table, and one has found the way back. The others have their time before a fourth friend gets in.
TEST_P(Friends, KeepTheirPlacesWhenTheHallHasBeenKilled) {
    const auto [friends, number] = meet();
    secondsToCards(*friends[0]);
    // Taken now because the visitors are dropped with the tables below, and he has to come back
    // under the same account.
    const int survivorId = friends[1]->id;
    server.visit([room = number](hall::Hall& hall) {
        hall::tables::callOffRounds(hall);
        hall.rooms.keepPlaces(room, {}); // it does not know any more who sat there
        // The waits of this test count from the opening of the hall, so the restart is imitated by
        // setting it to now.
        hall.openedAt = hall.now();
    });
    visitors.clear();
    openTables();
    pass(30);
    Visitor& next = invite(ofFriends);
    EXPECT_FALSE(getsAPlace(next, number));
    Visitor& survivor = *visitors.emplace_back(&room->invite(survivorId, ofFriends.id));
    ASSERT_TRUE(getsAPlace(survivor, number));
    survivor.come(number);
    // Now 85 seconds have passed since the opening and 55 since the survivor came, and the places
    // of the missing are still kept. Ten seconds later one of them can be had.
    pass(55);
    EXPECT_FALSE(getsAPlace(next, number));
    EXPECT_FALSE(isRunning(survivor));
    pass(10);
    EXPECT_TRUE(getsAPlace(next, number));
    next.come(number);
    secondsToTheEnd(next);
    EXPECT_EQ(next.rounds(), 1);
    EXPECT_EQ(next.farewell, "");
}

// He was promised a chair from the next round on. The others wait for him as for everybody, and then the house plays.
TEST_P(Friends, DealNothingToWhoComesAndGoesWithinARound) {
    Visitor& owner = invite(ofFriends);
    Visitor& late = invite(ofFriends);
    const int number = openRoom(owner);
    owner.come(number);
    secondsToCards(owner);
    // The place is his at once, but the house plays on for this round, so he gets no cards before
    // the next.
    ASSERT_TRUE(getsAPlace(late, number));
    late.come(number);
    pass(2);
    late.cut();
    secondsToTheEnd(owner);
    EXPECT_THAT(secondsToCards(owner), isAbout(forWhoIsAway()));
    // Cards have been dealt after the wait, and his chair has gone to the house. Thus the finished
    // round does not count as played by him.
    EXPECT_FALSE(hasASeat(late));
    secondsToTheEnd(owner);
    EXPECT_EQ(accountOf(late).played, 0);
}

// He was promised a chair, too, and has sat down in a public zone before he got it.
TEST_P(Friends, WaitForNobodyWhoPlaysElsewhere) {
    Visitor& owner = invite(ofFriends);
    Visitor& late = invite(ofFriends);
    const int number = openRoom(owner);
    owner.come(number);
    secondsToCards(owner);
    ASSERT_TRUE(getsAPlace(late, number));
    late.come(number);
    secondsToTheEnd(owner);
    late.cut();
    // The same account sits down in another zone through a second visitor. It is not enough to cut
    // the first one: then the others would wait for forWhoIsAway and not begin at once.
    visitors.emplace_back(&room->invite(late.id, everyday.id))->come();
    EXPECT_THAT(secondsToCards(owner), isAbout(AtOnce));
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
    // Read between two rounds, so that only the round that the house plays for itself lies between
    // this figure and the next look at it.
    const std::int64_t coins = accountOf(slow).score;
    playUntil([&] { return isRunning(owner); }); // the house has sat in for him
    pass(10);
    ASSERT_TRUE(isRunning(owner));
    slow.wantsMore = true;
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(accountOf(slow).score, coins) << "the house has played for itself";
    playUntil([&] { return slow.rounds() == 2; });
    // The owner has played one round more than his friend, the one in which the house sat there.
    EXPECT_EQ(owner.rounds(), 3);
    EXPECT_EQ(slow.farewell, "");
    EXPECT_EQ(room->look(slow.id).table, room->look(owner.id).table);
}

TEST_P(Friends, SaysOnceWhyNothingHappensYet) {
    // The second argument leaves a friend out: not all of them come to the table, so the others
    // have somebody to wait for.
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
    // The owner sits there for 15 seconds, the guest is asked, and at 25 he is asked again. His 45
    // seconds count from the first time and end at 60.
    pass(15);
    ask(guest.id);
    pass(10);
    ask(hall::housePlayers().front().id); // needs no time
    ask(guest.id);                        // has had his
    // Leads to 58 seconds. Cards must come within 8 more, before 66. A wait renewed by the second
    // invitation would last until 70, and without any invitation cards would have come at about
    // 25.
    playUntil([&] { return isRunning(owner); }, 33);
    EXPECT_FALSE(isRunning(owner));
    EXPECT_THAT(owner.tips, Contains(HasSubstr("在等朋友小明入座")).Times(1));
    EXPECT_LT(playUntil([&] { return isRunning(owner); }), 8);

    // The same after a round.
    Visitor& other = invite(ofFriends);
    // Keeps the owner at his result, so the next round can't begin before the other friend is
    // asked.
    owner.wantsMore = false;
    playUntil([&] { return owner.rounds() == 1; });
    ask(other.id);
    owner.wantsMore = true;
    // Longer than the 12 seconds within which cards come when nobody is expected, so it is the
    // invitation that holds them back.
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
    // Counted from the arrival of the second friend, who came at 20. Cards come 45 to 52 seconds
    // after the owner has sat down, though he alone would have waited only about 25.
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
    // Both read at first. Nobody is ready, so nobody may be told yet that he is being waited for.
    owner.wantsMore = reader.wantsMore = false;
    playUntil([&] { return owner.rounds() == 1; });
    pass(10);
    EXPECT_THAT(reader.tips, Not(Contains(HasSubstr("在等您"))));
    const bool seesHim = hall::poker::findGame(game) != nullptr; // the other clients clear their table
    // The two sides are equal when exactly one thing holds: either he sees his friend at the
    // table, or the notice says that the friend is still there.
    EXPECT_EQ(reader.notice.find("也还在这里") == std::string::npos, seesHim) << reader.notice;
    owner.wantsMore = true;
    pass(1);
    EXPECT_THAT(reader.tips, Contains(HasSubstr("在等您打下一局")).Times(1));
    EXPECT_THAT(owner.tips, Contains(HasSubstr("还在看上一局")).Times(1));
    // With the second before it this makes 57 since the owner was ready, just inside the minute
    // granted to a reader.
    pass(56);
    EXPECT_FALSE(isRunning(owner));
    reader.wantsMore = true;
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(reader.rounds(), 2);
    reader.wantsMore = false;
    playUntil([&] { return owner.rounds() == 3; });
    // The minute for a reader and the time until the house has sat down fit into 70 seconds.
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
        // Sets it for all friends together. While one of them is ready he waits for the others,
        // and the letter about that would come too early.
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
        // The result of the round and the call to come back are two letters. While nobody waits
        // only the first may be there.
        EXPECT_THAT(letters(gone),
                    Contains(testing::AllOf(StartsWith("点这里回去接着打"), HasSubstr("牌局打完了"))).Times(1));
        EXPECT_THAT(letters(gone), Not(Contains(HasSubstr("在等您"))));
        goOn(true);
        pass(28);
        // The owner's name stands in the second letter alone, since the first was written before
        // he waited for anybody.
        EXPECT_THAT(letters(gone), Contains(HasSubstr("小明")).Times(1));
        EXPECT_THAT(letters(gone).back(), HasSubstr("在等您打下一局"));
        server.visit([&, room = number](hall::Hall& hall) {
            const auto read = hall.chats.read(gone.id, hall::ChatName{"u", hall::customerService().id}.key(), 0, 100);
            // The last two lines are the result and the call. Both must lead back to this room
            // when they are pressed.
            for (const auto& line : {read.back(), read[read.size() - 2]})
                EXPECT_EQ(line.action, "joinRoom:" + std::to_string(room));
        });
        EXPECT_FALSE(isRunning(owner));
        gone.come(number);
        playUntil([&] { return owner.rounds() == 2; });
        // The first round ended while his line was cut, so his program has counted only the
        // second.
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
    // The house sits in for him now, and he still looks at the result of the first round.
    playUntil([&] { return isRunning(owner); });
    EXPECT_THAT(reader.notice, HasSubstr("从下一局接着打"));
    owner.wantsMore = false;
    playUntil([&] { return owner.rounds() == 2; });
    EXPECT_EQ(reader.rounds(), 1);
    // Emptied so that only figures shown from here on count. Those from the first round would hide
    // whether he is shown now.
    owner.coins.clear();
    reader.coins.clear();
    pass(10);
    EXPECT_FALSE(owner.coins.contains(reader.id)) << "he would look ready";
    reader.wantsMore = true;
    // He gets ready before the owner does, so that he is in his chair again when the owner's table
    // is drawn anew.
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
    // The round that runs is still played to its end. Only the notice to play on must not appear
    // after it.
    server.visit([room = number](hall::Hall& hall) { hall.rooms.end(room); });
    playUntil([&] { return friends[0]->rounds() == 1; });
    pass(10);
    for (const Visitor* visitor : friends)
        EXPECT_EQ(visitor->notice, "");
}

// The program of one runs the hall and is killed. He has to start it anew, to read where his round was, and to come.
TEST_P(Friends, WaitsForWhoseProgramHasDiedWithTheHall) {
    enum class Killed { ComesBack, StaysAway, HasLeftTheRoom, HadGotUp };
    // Who was at the table when the hall died is waited for longer than who has left or had gone
    // before. The two last cases therefore end within the usual 35 seconds, the two first do not.
    for (const Killed killed : {Killed::ComesBack, Killed::StaysAway, Killed::HasLeftTheRoom, Killed::HadGotUp}) {
        Visitor& owner = invite(ofFriends);
        Visitor& other = invite(ofFriends);
        const int number = openRoom(owner);
        join(other, number);
        owner.come(number);
        other.come(number);
        playUntil([&] { return isRunning(owner); });
        if (killed == Killed::HadGotUp) {
            // Both stay at their result so that no new round begins, and the owner goes between
            // two rounds. He has no cards to come back to when the hall closes.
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
        // The ids must outlive the visitors, who are dropped on the next line.
        const std::array ids{owner.id, other.id};
        visitors.clear();
        openTables();
        Visitor& survivor = *visitors.emplace_back(&room->invite(ids[1], ofFriends.id));
        survivor.come(number);
        // Stops after 70 seconds at the latest. One who was in the round and stays away holds the
        // others up longer than that, but no longer than 100 in all, as the check of 30 more
        // seconds shows.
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
    // He has begun to read and then his line breaks, so 52 seconds after the round his chair must
    // still be free. His minute is not over.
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
        // Only from three seats on is there a third friend. This one has little, so his wins are
        // limited but not nothing.
        if (seats() > 2) hall.accounts.byId(friends[2]->id)->score = few;
    });
    playUntil([&] { return isRunning(*friends[0]); });
    EXPECT_THAT(friends[1]->tips, Contains(HasSubstr("不赢也不输")).Times(1));
    EXPECT_THAT(friends[0]->tips, Not(Contains(HasSubstr("不赢也不输"))));
    for (int round = 1; round <= 6; ++round) {
        playUntil([&] { return friends[0]->rounds() == round; });
        EXPECT_EQ(accountOf(*friends[1]).score, 0);
        // He can win no more than he could lose, so his coins double at most: from 25 to 50, 100
        // and at last 1600 after six rounds. With two seats the last friend is the one with
        // nothing. With more than three it is one with a full purse, and there is no limit to
        // check.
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
    // The one who left was still reading, and the others need not wait for him any more. The new
    // friend is dealt to in the very next round.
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
    // He has a place and has not come, so the others give him the usual time first. Then the house
    // takes his chair, and he arrives in the middle of a round.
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
    // He had no cards in this round, and yet he has to see what the owner has after it. The figure
    // must also stay while the owner reads on.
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
    // This does not keep him from his first round. It only counts once a round is over, and then
    // he stays at the result.
    owner.wantsMore = false;
    owner.come(number);
    playUntil([&] { return isRunning(owner); });
    late.come(number);
    playUntil([&] { return owner.rounds() == 1; });
    pass(2);
    // Two seconds after the end the house is still in the chair, and its win or loss can be read.
    // Six seconds after it the friend has taken over.
    EXPECT_FALSE(hasASeat(late));
    pass(4);
    EXPECT_TRUE(hasASeat(late));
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
    // All seats are taken by friends, so what one wins another loses, and only the fee is missing
    // from the sum. It is 300 for the room, not for each of the three rounds.
    EXPECT_EQ(sum, seats() * Fortune - 300);
}

TEST_P(Friends, TellsOfTheFeeWhoHasLeftTheRound) {
    const auto [friends, number] = meet();
    playUntil([&] { return isRunning(*friends[0]); });
    friends[0]->cut();
    friends[0]->wantsMore = false;
    // The round is seen through by a friend, since the one who has gone does not learn of its end
    // at the table and gets a letter.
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
    // Longer than the 25 seconds after which the house would join a single friend, so it is the
    // closed room that keeps the cards back.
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
    // The two looks lie ten seconds before and ten seconds after the ten minutes for which a place
    // is kept.
    pass(590);
    EXPECT_TRUE(hasAPlace(gone, number));
    pass(20);
    EXPECT_FALSE(hasAPlace(gone, number));
    // He comes without asking for a new place first, so he is turned away, and the reason has to
    // be the lost seat.
    gone.come(number);
    gone.act();
    EXPECT_THAT(gone.farewell, HasSubstr("座位已经空出来了")) << "the room has not ended";
}

// Nor does a friend who has never come, nor one who looks at his result for ever. Another one can come instead.
TEST_P(Friends, GivesUpFriendsWhoAreNeverReady) {
    const auto [friends, number] = meet(false, false);
    pass(590);
    EXPECT_TRUE(hasAPlace(*friends.back(), number));
    pass(20);
    EXPECT_FALSE(hasAPlace(*friends.back(), number));

    Visitor& dreamer = invite(ofFriends);
    join(dreamer, number);
    dreamer.come(number);
    dreamer.wantsMore = false;
    playUntil([&] { return dreamer.rounds() == 1; });
    // Reading counts as being there for the first ten minutes only. Then his place is given up,
    // too, and since his program is still connected it is told so.
    pass(590);
    EXPECT_TRUE(hasAPlace(dreamer, number));
    EXPECT_EQ(dreamer.farewell, "");
    pass(20);
    EXPECT_FALSE(hasAPlace(dreamer, number));
    EXPECT_NE(dreamer.farewell, "");

    Visitor& next = invite(ofFriends);
    join(next, number);
    next.come(number);
    playUntil([&] { return next.rounds() == 1; }, 300);
    EXPECT_EQ(next.rounds(), 1);
}

TEST_P(Friends, SeatsAFriendInTheMiddleOfARoundWhereOneHasLeft) {
    // Without house players, so the empty chair has to go to the new friend or the next round
    // never begins.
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
    // The round belongs to the one to whom it was dealt, even though he has left and another
    // friend sits in his chair by the time it ends.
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
        // A copy of the table, taken while the round runs. The list of bids below refers into it.
        const Look table = room->look(friends[0]->id);
        const auto& bids = table.round->bids; // in some games they come at once
        // Who has bid first was asked first. Where there are no bids yet, or none at all, it is
        // the one whose turn it is.
        first.insert(table.players.at(std::size_t(bids.empty() ? table.round->turn : bids.front().seat)).id);
        // Waits for the end, or else the next pass would look at the same round again.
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
    // Long enough for each other reason to wait to be over, and yet nobody is dealt to, loses his
    // place or is sent away.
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

// There is one friend more than seats, and all of them come, read, play on and leave as chance will have it.
class Evening : public Friends {
protected:
    // While arrives is set he is not there yet, though he holds a place. isThere and arrives are
    // never set together.
    struct Friend {
        Visitor& visitor;
        bool isThere = false;
        std::optional<double> arrives{}; // he has a place, and his program loads the table
    };

    bool happens(unsigned every) { return random() % every == 0; } // once in so many times

    // Half a second of his evening.
    void goOn(Friend& who) {
        // The time has come and his program opens the table. He is ready to play, whatever he
        // wanted when he went.
        if (who.arrives && passed >= *who.arrives) {
            who.arrives.reset();
            who.isThere = who.visitor.wantsMore = true;
            who.visitor.come(number);
            who.visitor.act();
            EXPECT_EQ(who.visitor.farewell, "") << "refused, and he has just got a place";
        }
        // While his program loads nothing else happens to him. Otherwise something changes once in
        // 40 calls, on average every 20 seconds.
        if (who.arrives || !happens(40)) return;
        if (!who.isThere) {
            // If all places are taken he stays away and tries again another time. If he gets one,
            // his program needs 0 to 5 seconds.
            if (getsAPlace(who.visitor, number)) who.arrives = passed + random() % 6;
        } else if (happens(2)) {
            who.visitor.wantsMore = !who.visitor.wantsMore;
        } else {
            who.isThere = false;
            // Half of them lose their line and keep the place for a while, the other half give it
            // up. Coming back takes the same way for both: he asks for a place again.
            happens(2) ? who.visitor.cut() : leaveTheRoom(who.visitor, number);
        }
    }

    void expectOrder(const Friend& who, bool isDealt) { // a round has just begun
        if (who.isThere) {
            EXPECT_TRUE(hasAPlace(who.visitor, number)) << "at the table without a place";
            EXPECT_NE(room->look(who.visitor.id).table, 0) << "there without a seat";
        } else if (isDealt) {
            EXPECT_FALSE(hasASeat(who.visitor)) << "absent, and dealt cards";
        }
    }

    // The number of the game is the seed, so a failed evening can be played again exactly. Both
    // passes of the test draw from the same sequence, and the second goes on where the first has
    // stopped.
    std::mt19937 random{unsigned(game)}; // another evening for each
    int number = 0;
};

TEST_P(Evening, KeepsItsOrder) {
    for (const bool hasHousePlayers : {true, false}) {
        std::vector<Friend> friends;
        // Goes up to seats() inclusive, so there is always at least one friend without a place.
        for (int i = 0; i <= seats(); ++i)
            friends.push_back({invite(ofFriends)});
        number = openRoom(friends[0].visitor, hasHousePlayers, 100);
        bool wasRunning = false;
        double waitsSince = passed;
        // Ten minutes of the hall's time. It stops at the first failure, since the following steps
        // would only repeat it.
        for (const double end = passed + 600; passed < end && !HasFailure();) {
            for (Friend& who : friends)
                goOn(who);
            pass(0.5);
            const auto plays = [this](const Friend& who) { return isRunning(who.visitor); };
            const auto waits = [](const Friend& who) { return who.isThere && who.visitor.wantsMore; };
            // From here on this name hides the method, so plays, which calls the method, has to be
            // written above it.
            const bool isRunning = std::ranges::any_of(friends, plays);
            // A round has begun if there is one now and there was none half a second ago.
            for (const Friend& who : friends)
                expectOrder(who, isRunning && !wasRunning);
            wasRunning = isRunning;
            // The clock starts again while cards are played or when nobody is ready. It measures
            // only how long one who wants to play sits there without cards.
            if (isRunning || std::ranges::none_of(friends, waits)) waitsSince = passed;
            // The longest wait for all friends together is two minutes, and ten seconds are added
            // for the house to sit down. Without house players there is no limit, as the friends
            // may be too few.
            EXPECT_TRUE(!hasHousePlayers || passed - waitsSince < 130) << "they wait, and the house would play";
        }
        for (Friend& who : friends)
            who.visitor.cut();
    }
}

// Evening is a fixture of its own, so it needs its own list of games, and the tests of Friends are
// not run a second time under its name.
INSTANTIATE_TEST_SUITE_P(Hall, Evening, testing::ValuesIn(cardGames()),
                         [](const auto& info) { return "Game" + std::to_string(info.param); });

INSTANTIATE_TEST_SUITE_P(Hall, Friends, testing::ValuesIn(cardGames()),
                         [](const auto& info) { return "Game" + std::to_string(info.param); });

} // namespace

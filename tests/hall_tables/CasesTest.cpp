// What can happen around a table, tried at every game of the hall.
#include "EveryGame.h"

#include "support/Wav.h"

#include <climits>
#include <cstdlib>

using namespace hall_tables;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

namespace {

// The round is over at the table when the store begins to throw after each task. The result has to
// wait, untold and with the stake still held, and is booked exactly once when the store works
// again.
TEST_P(EveryGame, PaysOnceWhenTheStoreIsBack) {
    std::vector<Visitor*> all;
    for (int i = 0; i < seats(); ++i)
        all.push_back(&invite(everyday));
    for (Visitor* visitor : all)
        visitor->come();
    const auto isOver = [&] {
        const hall::tables::Round* round = room->look(all[0]->id).round;
        if (!round || round->phase != hall::tables::Round::Phase::Over) return false;
        // A round that has ended without a landlord but with bids does not count as over here, so
        // the wait goes on to a later one that moves coins.
        return round->landlord != hall::tables::NoSeat || round->bids.empty(); // else nobody wanted these cards
    };
    playUntil(isOver);
    ASSERT_TRUE(isOver());
    players.isOutOfReach = true;
    // Another round would raise played to 2, and then nobody could tell whether the first one had
    // been booked twice.
    for (Visitor* visitor : all)
        visitor->wantsMore = false;
    pass(120);
    EXPECT_EQ(all[0]->rounds(), 0) << "he hears what he has won when he has it";
    EXPECT_GT(accountOf(*all[0]).atStake, 0);
    players.isOutOfReach = false;
    // The result must come within ten seconds of the store's return. If it does not, the checks
    // below fail, as playUntil itself reports nothing.
    playUntil([&] { return all[0]->rounds() == 1; }, 10);
    std::int64_t sum = 0;
    std::int64_t moved = 0;
    for (const Visitor* visitor : all) {
        const hall::Account account = accountOf(*visitor);
        EXPECT_EQ(visitor->rounds(), 1);
        EXPECT_EQ(account.played, 1);
        EXPECT_EQ(account.atStake, 0);
        sum += account.score;
        moved += std::abs(account.score - Fortune);
    }
    // Coins change hands, but none appear or vanish. With three seats, +200, -100 and -100 leave
    // the sum at 3,000,000 and make moved 400. Without moved, the sum would also be right if
    // nobody had been paid at all.
    EXPECT_EQ(sum, seats() * Fortune);
    EXPECT_GT(moved, 0);
}

// A round that can never be booked does not hold the table, nor anybody's coins.
TEST_P(EveryGame, CountsARoundThatCannotBeBookedAsNeverPlayed) {
    Visitor& visitor = invite(everyday);
    visitor.come();
    // This store answers, but with a no: settle returns false instead of throwing. The table then
    // has to give the stake back and go on, where it would keep trying after an exception.
    players.refusesRounds = true;
    playUntil([&] { return visitor.rounds() == 1; });
    EXPECT_EQ(visitor.rounds(), 1);
    const hall::Account account = accountOf(visitor);
    EXPECT_EQ(account.atStake, 0);
    EXPECT_EQ(account.score, Fortune);
    EXPECT_EQ(account.played, 0);
    // Emptying the list also keeps the fixture's destructor from asking him for faults. It has to
    // come last, because playUntil lets only those act who are in the list.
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
        // At 0, 10, 20 ... seconds he stays away until the round is over, at 5, 15, 25 ... for one
        // second at most, so both ways of coming back are tried in turn.
        playUntil([&] { return !isRunning(visitor); }, second % 10 ? 1 : 2000);
        const hall::Account before = accountOf(visitor);
        // The sum on the right is 0 or 1. Cut at second 5 he must have a run of 0, as his round
        // still goes on. Cut at second 10 he may have 0 or 1, but a run of 2 would mean that the
        // round was booked twice.
        EXPECT_EQ(before.run, 0 + (second % 10 == 0 && before.run > 0)) << second;
        visitor.come();
        playUntil([&] { return visitor.rounds() > 0; });
        // Whether the house has finished the round or he has done it himself, he hears one end,
        // and one round is booked.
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
    // The round is booked although he has not heard of it: what the account shows does not depend
    // on his line.
    ASSERT_EQ(accountOf(visitor).played, 1);
    EXPECT_EQ(visitor.rounds(), 0);
    // The first time he comes he is told the end, the second time he must not be, so the count
    // stays at 1 in both turns.
    for (int i = 0; i < 2; ++i) {
        visitor.come();
        pass(3);
        EXPECT_EQ(visitor.rounds(), 1);
        visitor.cut();
    }
    // Time enough for a letter about the round to be written, if one were still due. As he has
    // heard the end at the table, there is none.
    passInTheHall(100);
    EXPECT_THAT(letters(visitor), IsEmpty());
}

// A result that was sent into a dead line does not count as heard. The visitor counts it when it
// is sent, so his first rounds() is 1, the repetition on a living line makes it 2, and coming once
// more leaves it there.
TEST_P(EveryGame, TellsTheEndAgainWhereTheNextLineWasDeadToo) {
    Visitor& visitor = invite(everyday);
    missRound(visitor);
    visitor.come();
    visitor.lose(); // on the way to him
    pass(3);
    // News is delivered between the two attempts. If the table took the lost one for heard, or
    // gave the matter over to the customer service, a letter or a count of 1 would show it.
    passInTheHall(100);
    for (int i = 0; i < 2; ++i) {
        visitor.come();
        pass(3);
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
    // One coin below what the zone asks for, set after the round was booked, so that the refusal
    // does not depend on whether he has won or lost.
    server.visit([&](hall::Hall& hall) { hall.accounts.byId(visitor.id)->score = everyday.minimum - 1; });
    visitor.come();
    // No time passes between come() and these two checks: the end of the old round is there at
    // once, and the refusal is not.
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
    // Signing in only notes that something may have to be said. The letter is written by the
    // delivery in passInTheHall, so the number of letters must be unchanged right after the
    // sign-in, and known is brought up to date after it.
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
    // Two sign-ins after one leaving, but one letter: the second delivery has nothing new to tell.
    signIn();
    signIn();
    EXPECT_THAT(letters(visitor), told.Times(1));
    visitor.come();
    // He signs in while the table still believes that he is there, so nothing is written yet. The
    // cut that follows shows that he had left, and the next delivery makes up for it.
    signIn();
    visitor.cut();
    passInTheHall(1);
    EXPECT_THAT(letters(visitor), told.Times(2)) << "his line was dead before, and nobody had noticed";
    // This letter came outside signIn, so known has to be set by hand before the lambda compares
    // again.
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
    // The note that a room of the other family would leave behind is written by hand. The room
    // under test can know of that round only from what the players keep.
    players.keepLeftRound(visitor.id, ofFriends, {.friendRoom = 123456});
    visitor.come();
    pass(20);
    EXPECT_FALSE(isRunning(visitor));
    EXPECT_EQ(room->look(visitor.id).table, 0);
    // Once the note is gone nothing else may hold him back: he has to come anew, and cards must be
    // dealt within 20 seconds.
    players.forgetLeftRound(visitor.id);
    visitor.come();
    playUntil([&] { return isRunning(visitor); }, 20);
    EXPECT_TRUE(isRunning(visitor));
}

// Who has left a round is refused at all other tables. Such a tap is no leaving.
TEST_P(EveryGame, TellsOnceForEachLeavingWhereTheRoundGoesOn) {
    Visitor& visitor = invite(everyday);
    const auto other =
        std::ranges::find_if(zones, [this](const auto& zone) { return zone.game == game && zone.kind == 2; });
    // The same account at a second table. invite() would sign up a new guest, so the window is
    // made by the room itself and entered in visitors by hand to take its turns with the others.
    Visitor& elsewhere = *visitors.emplace_back(&room->invite(visitor.id, other->id));
    server.visit([&](hall::Hall& hall) { hall.chats.playersThere = [&] { return std::vector{visitor.id}; }; });
    // Closes the window, brings him to the lobby and lets the news be delivered. The result counts
    // these letters from the beginning of the test, not only the new ones, so an unchanged number
    // means that nothing was added.
    const auto toldAfterLeaving = [&](Visitor& window) {
        window.cut();
        players.takeToLobby(visitor.id);
        passInTheHall(5);
        return std::ranges::count_if(letters(visitor),
                                     [](const auto& text) { return text.find("回去接着打") != std::string::npos; });
    };
    visitor.come();
    playUntil([&] { return isRunning(visitor); });
    EXPECT_EQ(toldAfterLeaving(visitor), 1);
    // Both taps end in a refusal. The number stays at 1, because he had left his round before them
    // and has not been back in between.
    for (int tap = 0; tap < 2; ++tap) {
        elsewhere.come();
        EXPECT_THAT(elsewhere.farewell, Not(IsEmpty()));
        EXPECT_EQ(toldAfterLeaving(elsewhere), 1);
    }
    visitor.come();
    EXPECT_EQ(toldAfterLeaving(visitor), 2) << "he was back";
    // He returns to his round, and the second window then takes him out of it. That is a new
    // leaving although he never closed the first window himself, so the third letter is due.
    visitor.come();
    elsewhere.come();
    EXPECT_EQ(toldAfterLeaving(elsewhere), 3) << "a second window has closed the one in which he played";
}

// A room that refuses him has nothing to say of where he plays: should the hall die now, his friends wait for him.
TEST_P(EveryGame, KnowsWhereARoundWasLeftAfterARefusalElsewhere) {
    Visitor& visitor = invite(everyday);
    Visitor& reader = invite(everyday);
    playARound(visitor, reader);
    pass(1); // he has heard how it has ended
    visitor.cut();
    // A round in a room of friends is made up without a table there: his stake is held for this
    // occasion, and a note says where he left it.
    const hall::tables::Occasion occasion{.friendRoom = openRoom(visitor)};
    std::vector<hall::tables::Result> round{{.player = visitor.id}};
    ASSERT_TRUE(players.hold(round, 0, ofFriends, occasion));
    players.keepLeftRound(visitor.id, ofFriends, occasion);
    visitor.come();
    EXPECT_THAT(visitor.farewell, Not(IsEmpty()));
    visitor.cut();
    // Neither the refusal nor the cut after it may touch the note about the friends' room. If this
    // room wrote or erased one for him, he would be missing among those who are expected back.
    EXPECT_EQ(players.returners(occasion).size(), 1u);
}

// The way back depends on the round and on the zone that is asked for: to his seat while the round
// runs in that zone, to the list of zones for another one, and to the list with the word "over"
// after the end.
TEST_P(EveryGame, LeadsToTheSeatAsLongAsTheRoundRuns) {
    Visitor& visitor = invite(everyday);
    const auto wayTo = [&](const hall::tables::Zone& zone) {
        std::string way;
        server.visit(
            [&](hall::Hall& hall) { way = hall::tables::wayBack(hall, visitor.id, "zone" + std::to_string(zone.id)); });
        return way;
    };
    const std::string toTheZones = "showZones:" + std::to_string(game);
    // For a game below 20 and a zone 5 this gives "launcher:game_ddz  5 -1 ", with two blanks
    // after the name. Only the beginning is compared, so whatever follows the last blank is left
    // open.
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

// Who does not return to the table gets the end as a letter, but not within the first 30 seconds,
// in which he may still come back and see it there. Later deliveries must not repeat it.
TEST_P(EveryGame, WritesTheEndToWhoStaysAway) {
    Visitor& visitor = invite(everyday);
    missRound(visitor);
    const std::int64_t change = accountOf(visitor).score - Fortune;
    passInTheHall(30);
    EXPECT_THAT(letters(visitor), IsEmpty());
    passInTheHall(31);
    passInTheHall(100);
    const std::vector<std::string> read = letters(visitor);
    ASSERT_EQ(read.size(), 2u); // he was welcomed, too
    const std::string coins = std::to_string(std::abs(change)) + " 金币";
    // The sign of the change chooses the words and the number is written without it: -300 gives
    // "输了 300 金币", +300 gives "赢了 300 金币", and 0 has a text without a number.
    EXPECT_THAT(read.back(), HasSubstr(change == 0 ? "没有输赢" : (change > 0 ? "赢了 " : "输了 ") + coins));
    visitor.come();
    pass(3);
    // The letter has told him, so the table keeps silent about the same round.
    EXPECT_EQ(visitor.rounds(), 0);
}

// He has closed his program, or left the table. Of a table that he comes back to by himself he hears there.
TEST_P(EveryGame, TellsTheEndAtOnceInTheLobby) {
    std::vector<int> there;
    // The lambda refers to the vector above, so a later assignment to there changes who is in the
    // lobby without a new function being set.
    server.visit([&](hall::Hall& hall) { hall.chats.playersThere = [&there] { return there; }; });
    const auto told = Contains(HasSubstr("牌局打完了")).Times(1);
    // Plays one case with a new visitor and returns whether the end was told within 5 seconds.
    // After 100 more it must have been told exactly once in each case; only the moment differs.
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
        // The invitation to go back, too, is written at this point only to somebody who is there
        // to read it.
        EXPECT_THAT(letters(visitor), Contains(HasSubstr("点这里回去接着打")).Times(isThere ? 1 : 0));
        playUntil([&] { return !isRunning(visitor); });
        passInTheHall(5);
        const bool isTold = testing::Matches(told)(letters(visitor));
        passInTheHall(100);
        EXPECT_THAT(letters(visitor), told);
        visitor.come();
        pass(3);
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
    // Done here by hand while the table knows nothing of it: the stakes are released, and each
    // score stays as it is.
    server.visit([](hall::Hall& hall) { hall::tables::callOffRounds(hall); });
    EXPECT_EQ(accountOf(visitor).atStake, 0);
    passInTheHall(600);
    EXPECT_THAT(letters(visitor), IsEmpty()) << "he would only find a mark";
    // The first sign-in brings the welcome and the news, the second one nothing: the number stays
    // at 2.
    for (int i = 0; i < 2; ++i) {
        server.visit([&](hall::Hall& hall) { hall::signIn(hall, *hall.accounts.byId(visitor.id)); });
        passInTheHall(5);
        ASSERT_EQ(letters(visitor).size(), 2u) << "he was welcomed, too";
        EXPECT_THAT(letters(visitor).back(),
                    testing::AllOf(StartsWith("点这里回去接着打"), HasSubstr("不算数，金币没有变")));
    }
    server.visit([&](hall::Hall& hall) {
        // The letter can be clicked, and its action leads to the zone in which the lost round was
        // played.
        const auto read = hall.chats.read(visitor.id, hall::ChatName{"u", hall::customerService().id}.key(), 0, 100);
        EXPECT_EQ(read.back().action, "doAction:zone" + std::to_string(everyday.id));
    });
}

// Two windows of one account cannot share a seat. The newer one takes over the running round and
// hears its end, while the older one is closed with a reason and hears nothing more.
TEST_P(EveryGame, GivesTheSeatToTheNewerWindow) {
    Visitor& older = invite(everyday);
    older.come();
    playUntil([&] { return isRunning(older); });
    Visitor& newer = *visitors.emplace_back(&room->invite(older.id, everyday.id));
    newer.come();
    // A visitor notices what was sent to him when it is his turn to act, so the older one needs a
    // turn before he can be asked.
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
    // A little more than one round can cost. With three seats and a cap of 1000 it is 2 * 1000 +
    // 500 = 2500.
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
            // The full risk is held, but at least a tenth stays free. With a cap of 1000 and three
            // seats, 2500 coins give min(2000, 2250) = 2000, and 1500 coins give min(2000, 1350) =
            // 1350. A gift of a twentieth therefore fits in either case, and one coin more than
            // what is free does not.
            EXPECT_EQ(account.atStake, std::min((seats - 1) * everyday.cap, account.score - account.score / 10));
            EXPECT_FALSE(account.pay(account.free() + 1, "送出金币"));
            EXPECT_TRUE(account.pay(account.score / 20, "送出金币"));
            // The amount of a payment is negative, so given is added to the sum below and not
            // subtracted: 3 * 2500 with a gift of 125 leaves 7375.
            given += account.changes.back().amount;
        });
        playUntil([&] { return all[0]->rounds() == round; });
        std::int64_t sum = 0;
        for (const Visitor* visitor : all) {
            EXPECT_EQ(accountOf(*visitor).atStake, 0);
            EXPECT_GE(accountOf(*visitor).score, 0);
            sum += accountOf(*visitor).score;
        }
        // Asked only after the first round. In some games everybody gets up then, and these
        // players may go on at different tables, where their coins go to others.
        EXPECT_TRUE(round > 1 || sum == seats * few + given) << sum;
    }
}

// A hall that is to end deals no new cards, but lets the running round finish and its result be
// read. The visitor still wants to play, so a count that stays at 1 shows that nothing was dealt
// to him.
TEST_P(EveryGame, EndsTheHallBetweenTwoRounds) {
    Visitor& visitor = invite(everyday);
    visitor.come();
    playUntil([&] { return isRunning(visitor); });
    room->finish(false);
    EXPECT_TRUE(room->isPlaying());
    playUntil([&] { return visitor.rounds() == 1; });
    EXPECT_TRUE(room->showsResult()) << "he has not read it yet";
    pass(60);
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
    // With true instead of false the rounds go on. The room becomes empty only after he has left
    // it.
    room->finish(true);
    playUntil([&] { return visitor.rounds() == 3; });
    EXPECT_EQ(visitor.rounds(), 3);
    EXPECT_EQ(visitor.farewell, "");
    EXPECT_TRUE(room->showsResult());
    visitor.cut();
    // The same question is asked again below, because playUntil also returns when its time is up.
    playUntil([&] { return !room->isPlaying() && !room->showsResult(); });
    EXPECT_FALSE(room->isPlaying() || room->showsResult());
}

// Two who have just played together press start when they like.
TEST_P(EveryGame, KeepsASeatForWhoIsSlowerThanHisFriend) {
    Visitor& quick = invite(everyday);
    Visitor& slow = invite(everyday);
    playARound(quick, slow);
    pass(5);
    // Five seconds later than his friend, who has been ready all the time. If the quick one had
    // been dealt cards with somebody else, the tables would differ.
    slow.wantsMore = true;
    playUntil([&] { return isRunning(quick); });
    EXPECT_TRUE(isRunning(slow));
    EXPECT_EQ(room->look(slow.id).table, room->look(quick.id).table);
}

// A reader may keep the others waiting for a while only. Each side is told once why nothing
// happens, then the reader loses his seat and the others get their cards, in less than 35 seconds.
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

// Several players who become ready shortly after one another must not give the reader a line each.
// Tried with strangers and with friends in their own room.
TEST_P(EveryGame, NamesAllWhoWaitForAReaderInOneLine) {
    for (const bool areFriends : {false, true}) {
        if (!areFriends && game < 20) continue; // there everybody gets up after a round
        std::vector<Visitor*> all;
        if (areFriends) all = meet().friends;
        while (std::ssize(all) < seats())
            all.emplace_back(&invite(everyday))->come();
        playUntil([&] { return isRunning(*all[0]); });
        for (Visitor* visitor : all)
            visitor->wantsMore = false;
        playUntil([&] { return all[0]->rounds() == 1; });
        pass(5);
        Visitor& reader = *all.back();
        all.pop_back();
        for (Visitor* visitor : all) {
            visitor->wantsMore = true;
            pass(0.5);
        }
        pass(4);
        // Keeps only the lines that say who is waiting, so that other tips do not count below.
        std::erase_if(reader.tips, [](const std::string& tip) { return tip.find("在等您") == std::string::npos; });
        std::string names = "客人";
        // All guests bear the same name, so with three waiting the line begins with "客人、客人、客人".
        for (std::size_t i = 1; i < all.size(); ++i)
            names += "、客人";
        EXPECT_LE(reader.tips.size(), 2) << "the first one is told at once, all others together";
        EXPECT_THAT(reader.tips, Contains(names + "在等您打下一局")) << areFriends;
    }
}

// The time for reading is limited only for the sake of those who wait. Here 50 seconds pass, more
// than the reader gets in the test above, and he is still not sent away.
TEST_P(EveryGame, HurriesNobodyOnceWhoWaitedHasGone) {
    Visitor& quick = invite(everyday);
    Visitor& dreamer = invite(everyday);
    playARound(quick, dreamer);
    pass(5);
    quick.cut();
    quick.wantsMore = false;
    pass(50);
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
    // Where the players stay at their table, the one without coins gets more time than a mere
    // reader. In the other games the rich one is soon dealt cards without him.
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
    // Leaves one coin less than the zone asks for: with a minimum of 1000, 999,001 are held and
    // 999 are free. His whole score would be enough, so the refusal comes from the stake alone.
    hold(Fortune - everyday.minimum + 1);
    visitor.come();
    visitor.act();
    EXPECT_THAT(visitor.farewell, HasSubstr("押在"));
    hold(Fortune / 2);
    visitor.come();
    playUntil([&] { return visitor.rounds() == 1; });
    EXPECT_EQ(visitor.farewell, "");
    EXPECT_EQ(visitor.rounds(), 1);
    // The table took its own stake and gave back exactly that. Setting atStake to 0 at the end
    // would also release what is held for the other round.
    EXPECT_EQ(accountOf(visitor).atStake, Fortune / 2);
}

// Too poor for the zone: nothing that he asks for then changes anything.
TEST_P(EveryGame, HearsNothingFromWhoWasRefused) {
    Visitor& poor = invite(everyday, everyday.minimum - 1);
    poor.come();
    poor.act();
    EXPECT_NE(poor.farewell, "");
    // None of his requests may seat him or cost him coins, though each is sent over a line that
    // was open a moment ago.
    poor.sayEverything();
    pass(30);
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
    // Moves the room in one step, without playUntil, so only the second friend acts. What he has
    // heard is taken out, and the next call returns only what is new.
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

// Each sale pays for one showing. Two flowers and one packet are sold, but three flowers and two
// packets are said, so the last of each kind must never appear.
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
    // The second flower waits its turn: nothing after 1.9 seconds in all, but there after 2.1. The
    // packet follows later, although it was said at the same time.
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
    // One tomato may have been shown by now, the other still waits and is dropped with his line.
    // Its sale must not be used up, or saying it again would bring nothing.
    speaker().cut();
    EXPECT_THAT(heardAfter(5), testing::SizeIs(1));
    speaker().come(meeting.number);
    speaker().say(tomato);
    EXPECT_THAT(heardAfter(0), testing::SizeIs(1));
}

// The target has no line, but the others at the table can see it, so it is shown all the same. The
// speaker is asked here, as he hears his own throw, too.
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
    pass(10);
    const TableMessage tomato{-202, "", other().id};
    sell("-202");
    speaker().heard.clear();
    other().heard.clear();
    speaker().say(tomato);
    // Either both see it or neither does. If it was shown, the sale is rightly spent and the test
    // ends; if not, the sale must still be good in the next round.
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
    // A voice is a number, a blank and the address of a file that the hall keeps. The first six
    // each break one part of this: something added to the address, a host before it, a third word,
    // no number, no address, and a file that was never kept.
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
    // One complaint for each message, none passed over in silence. Taking them out also leaves the
    // list empty for the fixture's destructor.
    EXPECT_THAT(std::exchange(room->complaints, {}), testing::SizeIs(std::size(senseless)));
    speaker().say({-1000, "5 " + voice});
    EXPECT_THAT(heardAfter(3), ElementsAre(said("-1000 5 " + voice + " > 0")));
    // These bytes are not valid UTF-8. The phrase itself is passed on by its code, and the text is
    // left out instead of reaching the others.
    speaker().say({3, "\xff\xfe"});
    EXPECT_THAT(heardAfter(3), ElementsAre(said("3  > 0"))) << "a phrase has no text of its own";
}

// Talk is a suite of its own and needs its own list of games. It inherits the fixture, but does
// not repeat the tests of EveryGame.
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
    // Without the variable 15 rounds are played. A value that is no number counts as 0, and then
    // no round is played at all.
    const int rounds = wanted ? std::atoi(wanted) : 15;
    const int seats = this->seats();
    std::vector<Visitor*> all;
    // So many coins that nobody becomes too poor for the zone on the way.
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
        // The room is moved directly, so nobody acts for the players, and the house has to bring
        // each round to its end. If a table stands still, seconds reaches 2000 and the next line
        // fails.
        for (; room->isPlaying() && seconds < 2000; seconds += 0.5) {
            room->advance(0.5);
            badHints += room->badHints(all[0]->id);
        }
        ASSERT_LT(seconds, 2000) << "after " << played << " rounds";
    }
    std::int64_t sum = 0;
    for (const Visitor* visitor : all)
        sum += accountOf(*visitor).score;
    // The wide type is needed: three seats already make 3,000,000,000, more than a 32-bit int can
    // hold.
    EXPECT_EQ(sum, seats * std::int64_t{1'000'000'000});
    EXPECT_EQ(badHints, 0);
}

INSTANTIATE_TEST_SUITE_P(Hall, LongPlay, testing::ValuesIn(cardGames()),
                         [](const auto& info) { return "Game" + std::to_string(info.param); });

} // namespace

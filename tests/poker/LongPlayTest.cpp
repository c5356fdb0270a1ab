// Evenings at the poker tables: players who touch whatever they may, lines that are cut, and a room that talks
// nonsense.
#include "support/LongPlay.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Scheduler.h"
#include "hall/Routes.h"
#include "poker/ScriptedTable.h"

using testing::IsEmpty;

// Keeps the poker client busy for a long time and checks that it neither gets stuck nor leaves
// anything behind. PokerLongPlay plays hands in each zone with random touches or cut lines, always
// finding its way back through goOn. PokerVisits enters and leaves tables and compares what is in
// use before and after. Nonsense sends random messages to a scripted table, which has to survive
// them. The random parts print their seed, which is what one needs to repeat a failure.
class PokerLongPlay : public PokerTest, public LongPlay, public testing::WithParamInterface<int> {
protected:
    void SetUp() override {
        // The house gets the test's seed before the table opens, so its choices belong to the same
        // run.
        server.poker().seed(seed_);
        drawnFrames_ = 20;
        openTable(GetParam());
    }

    static bool isInHand() { return table() && table()->table()->inHand; }

    // The next sensible touch, wherever he is.
    void goOn() {
        // Nothing is touched while one scene gives way to another. The checks after this go from
        // what covers the table, a question, to the table itself, and each ends the turn.
        if (engine::director().isInTransition()) return;
        if (isShown("ok")) return tap("ok");
        if (!table()) return returnToTable();
        for (const char* button : {"startBtn", "continueBtn"}) {
            if (!isShown(button)) continue;
            // Has to come before the touch: without enough coins the next hand would be refused
            // and the test would stand still.
            refill();
            return tap(button);
        }
        act();
    }
    void returnToTable() {
        // A popup that is still open is closed first; the next call then goes on to the table.
        if (engine::Node* popup = find("popup"); popup && popup->isVisibleInTree()) return pressBack();
        refill();
        PokerGameLauncher().invoke(std::to_string(GetParam()) + " -1");
    }
    void refill() {
        constexpr int Enough = 45000;
        // The score is kept twice, by the server and in the client's session, and both have to be
        // raised together.
        server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->score = Enough; });
        session()->user.score = Enough;
    }

    static std::vector<int> cardsOf(PokerSeat seat, PokerBatch batch = BATCH_INHAND) {
        return PokerCardManager::getInstance()->getCardBatchData(seat, batch)->cards;
    }
    // Somebody has played, and it shows.
    static bool isUnderWay() {
        // Cards in a discard pile are the sign that the hand has got beyond the deal.
        return isInHand() && std::ranges::any_of(PokerCardManager::getInstance()->getSeats(),
                                                 [](PokerSeat seat) { return !cardsOf(seat, BATCH_DISCARD).empty(); });
    }
    static bool isAsked() { return button("gameb_chupai") || button("gameb_buchu"); }
    // How the hand stands, as far as the player can see.
    static std::string standing(bool withPlays) {
        // Puts all that has to survive a cut line into one text, so that two moments can be
        // compared and a difference can be read in the failure.
        std::vector<int> hand = cardsOf(SEAT_ME);
        // After a return the cards may lie in another order, which makes no difference to the
        // hand.
        std::ranges::sort(hand);
        std::ostringstream text;
        for (int card : hand)
            text << card << ' ';
        text << "| " << textOf("betLabel") << " | banker " << PokerCardManager::getInstance()->getBankerSeat();
        for (PokerSeat seat : PokerCardManager::getInstance()->getSeats()) {
            // For the others only the number of cards is compared, as their faces aren't part of
            // what the player can see.
            text << " | " << cardsOf(seat).size() << " after";
            // Without plays the last tricks are left out, because they may be cleared away between
            // the two looks.
            if (!withPlays) continue;
            for (int card : cardsOf(seat, BATCH_DISCARD))
                text << ' ' << card;
        }
        for (const char* choice : {"gameb_chupai", "gameb_buchu"})
            if (button(choice)) text << ' ' << choice;
        return text.str();
    }
};

TEST_P(PokerLongPlay, HandsGoOnWhateverThePlayerTouches) {
    SCOPED_TRACE("SEED=" + std::to_string(seed_));
    const auto touch = [&] {
        // The sensible touches drive the game on; the rarer ones on any spot, and those on the
        // back key, disturb it.
        if (chance(3)) goOn();
        if (random(300) == 0) touchAnywhere([this] { tick(); });
        if (random(2000) == 0) pressBack();
    };
    for (int hand = 0; hand < longer(2); ++hand) {
        SCOPED_TRACE(hand);
        // The comma makes each question touch first and then tell whether the hand has begun. The
        // next line waits in the same way for its end.
        ASSERT_TRUE(playUntil([&] { return touch(), isInHand(); }, 1200));
        ASSERT_TRUE(playUntil([&] { return touch(), !isInHand(); }, 1200));
        ASSERT_THAT(server.complaints(), IsEmpty());
    }
}

TEST_P(PokerLongPlay, AHandOutlivesCutLines) {
    SCOPED_TRACE("SEED=" + std::to_string(seed_));
    for (int cut = 0; cut < longer(2); ++cut) {
        SCOPED_TRACE(cut);
        ASSERT_TRUE(playUntil(
            [&] {
                if (chance(3)) goOn();
                // Cuts at a random moment of the hand rather than as soon as somebody has played.
                return isUnderWay() && chance(1);
            },
            1200));
        // The condition never comes true, so this is simply a short wait in which lines under way
        // can arrive. Without it the hand might change between the look and the cut.
        passHere([] { return false; }, 0.1);
        if (!isUnderWay()) continue;    // it has just ended
        const bool isPlain = isAsked(); // between two turns the last trick may just be cleared away
        const std::string before = standing(isPlain);
        // Exactly one line may be open; a second would mean that an earlier one was never closed.
        EXPECT_EQ(server.poker().cutLines(), 1u);
        ASSERT_TRUE(passHere([] { return table()->table()->reconnecting; }));
        // It is not enough that the connection is back: the same hand has to be running again.
        ASSERT_TRUE(passHere([] { return !table()->table()->reconnecting && isInHand(); }, 60));
        passHere([] { return false; }, 0.1);
        EXPECT_EQ(standing(isPlain), before);
        EXPECT_FALSE(isShown("reconnectNode"));
        ASSERT_THAT(server.complaints(), IsEmpty());
    }
}

INSTANTIATE_TEST_SUITE_P(All, PokerLongPlay,
                         testing::Values(PokerTest::TwoPlayers, PokerTest::ThreePlayers, PokerTest::FourPlayers,
                                         PokerTest::FastGame));

// --- Coming and going

class PokerVisits : public PokerTest, public LongPlay {
protected:
    // What a visit could leave behind, as plain numbers that can be compared.
    struct Belongings {
        std::ptrdiff_t threads;
        int timers;
        int textures;
    };
    static Belongings count() {
        // On Linux this folder has one entry for each thread of the process, and a default
        // iterator marks its end.
        return {std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}),
                engine::scheduler().countTimers(), engine::Texture::count()};
    }
    // One stay at a table, with or without starting a hand. It returns only when the table and the
    // change of scenes are over, so that visits don't overlap.
    void visit(int zone, bool plays) {
        launch(zone);
        if (plays) {
            tap("startBtn");
            pass(8);
        }
        PokerTableController::sceneExit();
        ASSERT_TRUE(playUntil([] { return !table() && !engine::director().isInTransition(); }));
        server.poker().advance(900); // the house plays the hand to its end
        pass(1);
    }
};

TEST_F(PokerVisits, LeaveNothingBehind) {
    drawnFrames_ = 20;
    openWindow();
    signIn();
    loadGameData();
    // One visit to every zone first, so that whatever is loaded once and kept is there before the
    // first count.
    for (int zone : {ThreePlayers, TwoPlayers, FourPlayers, FastGame})
        visit(zone, true);
    engine::spriteFrames().addSheet("ui/ranks.plist"); // whoever plays so much reaches a new level, and hears of it
    const Belongings before = count();
    // Table sizes alternate, and every third visit plays: 0, 3, 6 and so on. Visits that are left
    // before and during a hand thus occur at both sizes.
    for (int i = 0; i < longer(20); ++i)
        visit(i % 2 ? ThreePlayers : TwoPlayers, i % 3 == 0);
    EXPECT_EQ(engine::director().sceneCount(), 1u);
    // cutLines tells how many lines it has cut, so 0 means that the client had closed all of its
    // own.
    EXPECT_TRUE(playUntil([this] { return server.poker().cutLines() == 0; }));
    const Belongings after = count();
    // Fewer is fine, since something from the first visits may have been let go meanwhile.
    EXPECT_LE(after.threads, before.threads);
    EXPECT_LE(after.timers, before.timers);
    EXPECT_LE(after.textures, before.textures);
}

// --- A room that talks nonsense

class Nonsense : public ScriptedTable, public LongPlay {
protected:
    // Makes one random value of a message. The depth grows with each object inside a list and ends
    // the nesting.
    std::string value(int depth) {
        static const char* const texts[] = {"\"\"",     "\"1,2,3\"",           "null",   "true", "-1.5", "1e300",
                                            "\"%s%n\"", "9223372036854775807", "\"赢\"", "{}",   "[[]]"};
        static constexpr int numbers[] = {-1, 0, 1, 2, 3, 4, 5, 17, 20, 54, 108, 109, 1000000};
        // Out of ten, five are plain numbers, one is an odd text, two are lists of numbers from 1
        // to 54 and two are lists of objects. From depth 2 on the last two become lists of numbers
        // as well, so there are at most three levels of objects.
        const int kind = random(10);
        if (kind < 5) return std::to_string(numbers[random(int(std::size(numbers)))]);
        if (kind < 6) return texts[random(int(std::size(texts)))];
        if (kind < 8 || depth > 1) return list([&] { return std::to_string(1 + random(54)); });
        return list([&] { return object(depth + 1); });
    }
    std::string list(const std::function<std::string()>& entry) {
        std::string text = "[";
        // Up to 20 entries, or none at all. Counting down makes i > 1 the test for a comma, so
        // there is none after the last.
        for (int i = random(21); i > 0; --i)
            text += entry() + (i > 1 ? "," : "");
        return text + "]";
    }
    std::string object(int depth) {
        // The letter c is left out, so no random key bears that name. Keys are drawn one by one
        // and may come twice in an object.
        static const std::string letters = "abdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
        std::string text = "{\"e\":" + std::to_string(random(5));
        for (int i = random(12); i > 0; --i)
            text += std::string(",\"") + letters[std::size_t(random(int(letters.size())))] + "\":" + value(depth);
        return text + "}";
    }
};

TEST_F(Nonsense, DoesNoHarmToTheTable) {
    SCOPED_TRACE("SEED=" + std::to_string(seed_));
    sitDown();
    constexpr int Exit = 22;
    for (int i = 0; i < longer(2000); ++i) {
        ASSERT_TRUE(table());
        const int code = random(30);
        // Every fiftieth message, beginning with the first, is the player's own proper join, so
        // that nonsense also meets a table that has just been set up.
        std::string message = i % 50 == 0 ? ownJoin() : object(0);
        // The opening brace is replaced by one with a code from 0 to 29 behind it. 22 is sent as 4
        // instead, because the table has to be there at every turn of the loop.
        if (i % 50 != 0) message.replace(0, 1, "{\"b\":" + std::to_string(code == Exit ? 4 : code) + ",");
        say(message);
        tick();
        if (i % 10 == 0) engine::waitForPosted(0.001);
    }
    // Gives whatever the last messages have set going time to run before the fixture goes.
    pass(5);
}

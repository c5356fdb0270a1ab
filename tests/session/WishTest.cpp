/*
 * Drives the client's purchases, throws, gifts and friend answers against a real hall whose
 * replies are cut, garbled, refused or held back, and checks that each wish takes effect once. A
 * test queues faults for a path, asks through the services, and lets time pass so that repeats
 * fall due. It then compares three views: the requests that reached the hall, the hall's own
 * accounts, and what the player has been told or shown. Faults have to be queued before the
 * request they are meant for, and repeats come only as the test moves the clock.
 */
#include "engine/device/Device.h"
#include "hall/Routes.h"
#include "session/services/ServiceCall.h"
#include "support/HallTest.h"

using testing::AllOf;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

constexpr const char* Buy = "/rest/game2/property/buy/1003"; // 20 for 2000 coins

// A player who wishes for things over a poor line.
class WishTest : public HallTest {
protected:
    // The scene has to run before the first wish, because popups() reads the children of the
    // running scene and finds nothing without one.
    WishTest() {
        addLayout("waiting_global", "<Node/>");
        for (const char* name : {"property_callback", "showMarket"})
            hear(name);
        runScene();
        signIn();
    }
    void buy() { services.buyPropertyTypes("1003"); }
    // The player leaves, and signs in again.
    static void comeBack() {
        // The user is copied first because emptyUser() clears the session. No new login is
        // requested and the cookies stay, so to the hall he is still the same player; the flag is
        // therefore set by hand.
        const User player = session()->user;
        session()->emptyUser();
        session()->user = player;
        session()->hallKnowsWishes = true;
    }
    // Until the hall has heard of it so many times, and the last answer is there.
    void waitForTries(std::size_t count) {
        // The count is of all requests since the test began, not of new ones, and more than asked
        // for also passes. Tests that need an exact number check it with SizeIs.
        ASSERT_TRUE(frameUntil([&] { return server.requests(Buy).size() >= count && !engine::http().isWaiting(); }));
        frame();
    }
    std::int64_t scoreInTheHall() {
        std::int64_t score = 0;
        // byId() is dereferenced unchecked, so somebody must be signed in when this is called.
        server.visit([&](hall::Hall& hall) { score = hall.accounts.byId(session()->user.id)->score; });
        return score;
    }
};

} // namespace

// The first answer is cut and the second is a foreign page, so only the third try gets through.
// The repeats fall due after about one and then two seconds, hence the passes of 1.1 and 2.1.
TEST_F(WishTest, IsGrantedOnceThoughItsAnswersAreLost) {
    const std::int64_t score = scoreInTheHall();
    server.misbehave(Buy, hall::Fault::cut());
    server.misbehave(Buy, hall::Fault::answer("<html>Welcome to the station's network!"));
    buy();
    waitForTries(1);
    EXPECT_THAT(popups(), ElementsAre("node_waiting_global"));
    buy(); // the second tap of an impatient player
    pass(1.1);
    waitForTries(2);
    pass(2.1);
    waitForTries(3);
    EXPECT_THAT(heard, ElementsAre("property_callback buySuccess"));
    EXPECT_THAT(popups(), ElementsAre("tip buy_property_success"));
    EXPECT_EQ(scoreInTheHall(), score - 2000);
    EXPECT_EQ(session()->user.score, score - 2000);
    // Three requests with one and the same wish are what lets the hall charge 2000 once and not
    // three times. The impatient tap has joined the open wish and added none of its own.
    EXPECT_THAT(server.requests(Buy),
                AllOf(SizeIs(3), Each(testing::Field(&hall::Request::wish, server.requests(Buy).front().wish))));

    // The earlier wish has been answered, so this tap gets a new one and costs another 2000.
    buy(); // now it is another one
    settle();
    EXPECT_EQ(scoreInTheHall(), score - 4000);
}

// Every fifth answer is lost, one way or the other.
TEST_F(WishTest, KeepsAnEveningOverAPoorLineInOrder) {
    const int me = session()->user.id;
    int other = 0;
    server.visit([&](hall::Hall& hall) {
        // A new guest has 20000, so this makes a round 1000000 to count down from.
        hall.accounts.byId(me)->earn(980000, "测试");
        hall.accounts.byId(me)->played = 1000; // nobody thinks anything of his gifts
        other = hall.accounts.create("guest-x", "阿明").id;
    });
    const std::string gift = "score 1000 1 " + std::to_string(other);
    const struct {
        const char* path;
        std::function<void()> ask;
    } wishes[] = {{Buy, [this] { buy(); }},
                  {"/rest/game2/property/consume/5", [] { services.consumeProperty("-205", "5"); }},
                  {"/rest/user2/action", [&] { services.giveAction(gift); }}};
    constexpr int Rounds = 10;
    int count = 0;
    for (int round = 0; round < Rounds; ++round)
        for (const auto& wish : wishes) {
            // Of 30 wishes, the 5th, 15th and 25th are cut and the 10th, 20th and 30th get a 502.
            // As three kinds take turns, each kind meets both faults once: the 5th and 20th are
            // throws, the 10th and 25th purchases, the 15th and 30th gifts.
            if (++count % 5 == 0)
                server.misbehave(wish.path, count % 2 ? hall::Fault::cut() : hall::Fault::refuse(502));
            wish.ask();
            // The first settle() ends with the first answer, lost or not, since a repeat that is
            // not yet due does not count as waiting. The pass makes it due, and the second
            // settle() brings its answer.
            settle();
            pass(1.1);
            settle();
        }
    server.visit([&](hall::Hall& hall) {
        // Ten rounds at 3500 each leave 965000. A wish done twice or dropped would show here, in
        // the other player's 30000 or in the 202 items.
        EXPECT_EQ(hall.accounts.byId(me)->score, 1000000 - Rounds * (2000 + 500 + 1000));
        EXPECT_EQ(hall.accounts.byId(other)->score, 20000 + Rounds * 1000);
        EXPECT_EQ(hall.items.count(me, 1), 2 + Rounds * 20);
    });
    EXPECT_EQ(session()->user.score, scoreInTheHall());
}

TEST_F(WishTest, KeepsNobodyWaitingWhenTheLineIsGone) {
    // The client's base address was set once, with this port, so the hall has to come back on the
    // same one.
    const unsigned short port = server.port();
    server.stop();
    buy();
    // The whole list is compared, so the waiting popup must have gone as well.
    const auto isTold = [] { return popups() == std::vector<std::string>{"tip wish_waits"}; };
    settle();
    for (int i = 0; i < 2; ++i) {
        pass(2.1);
        settle();
    }
    ASSERT_TRUE(isTold()) << "within seconds";
    // Clears the first tip, so that the next check can only be met by a new one. That one must
    // come at once, as no frame runs after the tap.
    engine::director().runningScene()->removeAllChildren();
    buy();
    EXPECT_TRUE(isTold()) << "the first one still waits";

    ASSERT_TRUE(server.start(port));
    pass(4.1);
    waitForTries(1);
    // Two taps without a line end as one request and one success.
    EXPECT_THAT(heard, ElementsAre("property_callback buySuccess"));
    EXPECT_THAT(server.requests(Buy), SizeIs(1));
}

// One second in, the player is still kept waiting; after eleven he is told that the wish waits,
// though the answer is held back much longer.
TEST_F(WishTest, KeepsNobodyWaitingWhenTheHallSaysNothing) {
    server.misbehave(Buy, hall::Fault::late(60));
    buy();
    pass(1);
    EXPECT_THAT(popups(), ElementsAre("node_waiting_global"));
    pass(10);
    EXPECT_THAT(popups(), ElementsAre("tip wish_waits"));

    engine::director().runningScene()->removeAllChildren();
    session()->hallKnowsWishes = false;
    // Another article has a path of its own, so the purchase still open from above cannot mix with
    // this one. Without wishes no repeat could follow, so the waiting popup stays.
    server.misbehave("/rest/game2/property/buy/1001", hall::Fault::late(60));
    services.buyPropertyTypes("1001");
    pass(11);
    EXPECT_THAT(popups(), ElementsAre("node_waiting_global")) << "nobody would do it later";
}

// The hall has sold the article although its answer was cut, so a blind repeat would buy twice.
// The client reports the failure, fetches the coins, and sends nothing more even after five
// seconds.
TEST_F(WishTest, IsThePlayersToRepeatWhereTheHallKnowsNoWishes) {
    session()->hallKnowsWishes = false;
    const std::int64_t score = scoreInTheHall();
    server.misbehave(Buy, hall::Fault::cut());
    buy();
    settle();
    EXPECT_THAT(heard, IsEmpty());
    EXPECT_THAT(popups(), ElementsAre("tip msg3"));
    EXPECT_EQ(session()->user.score, score - 2000) << "the coins are asked for";
    pass(5);
    EXPECT_THAT(server.requests(Buy), SizeIs(1));
}

TEST_F(WishTest, EndsWithTheSession) {
    server.misbehave(Buy, hall::Fault::cut());
    buy();
    waitForTries(1);
    session()->emptyUser();
    engine::director().runningScene()->removeAllChildren(); // the login screen comes
    // Long enough for the first two repeats, due after about one and three seconds, had the wish
    // outlived its session.
    pass(5);
    settle();
    EXPECT_THAT(server.requests(Buy), SizeIs(1));
    EXPECT_THAT(popups(), IsEmpty());
}

// He does not know whether it was done, and taps again.
TEST_F(WishTest, IsTheSameOneWhenThePlayerComesBackBeforeItsAnswer) {
    const std::int64_t score = scoreInTheHall();
    std::size_t tries = 0;
    for (const hall::Fault& fault : {hall::Fault::cut(), hall::Fault::refuse(403)}) {
        server.misbehave(Buy, fault);
        buy();
        waitForTries(++tries);
        comeBack();
        buy();
        waitForTries(++tries);
        // Each pair of requests is one purchase: tries is 2 and then 4, so 2000 and then 4000 are
        // gone.
        EXPECT_EQ(scoreInTheHall(), score - 2000 * std::int64_t(tries / 2));
    }
    EXPECT_THAT(heard, ElementsAre("property_callback buySuccess", "property_callback buySuccess"));
}

// Else the next tap of who has accepted a friend would ask whether to end the friendship.
TEST_F(WishTest, AFriendIsAcceptedThoughTheAnswerIsLost) {
    int other = 0;
    server.visit([&](hall::Hall& hall) {
        other = hall.accounts.create("guest-x", "阿明").id;
        // The request must come from the other player, or there would be nothing for this one to
        // accept.
        hall.friends.request(other, session()->user.id, "");
    });
    server.misbehave("/rest/friend2/acceptFriend", hall::Fault::cut());
    services.acceptFriend(std::to_string(other));
    settle();
    pass(1.1);
    settle();
    EXPECT_THAT(popups(), ElementsAre("tip accept_relation_ok"));
}

// The hall has sold it, but the program has ended before he heard so.
TEST_F(WishTest, IsMadeWhenThePlayerComesBackSoThatTheNextOneCounts) {
    const std::int64_t score = scoreInTheHall();
    server.misbehave(Buy, hall::Fault::cut());
    buy();
    waitForTries(1);
    comeBack();
    // Nobody taps here: the second request comes from the wish kept across the return.
    service::askForKept();
    waitForTries(2);
    settle();
    EXPECT_EQ(scoreInTheHall(), score - 2000) << "the same one";
    EXPECT_EQ(session()->user.score, score - 2000);
    EXPECT_THAT(popups(), testing::Contains("tip buy_property_success")) << "else he would buy again what he has";
    buy();
    settle();
    EXPECT_EQ(scoreInTheHall(), score - 4000);

    services.consumeProperty("-205", "5"); // nobody throws anything tomorrow
    comeBack();
    service::askForKept();
    settle();
    // The only request is the one from before the return; a throw, unlike a purchase, is not asked
    // for again.
    EXPECT_THAT(server.requests("/rest/game2/property/consume/5"), SizeIs(1));
}

TEST_F(WishTest, IsRepeatedThoughItWasAlsoBeforeTheReturn) {
    // Both the first try and the tap after the return lose their answers, so the third request has
    // to come from the timer.
    server.misbehave(Buy, hall::Fault::cut(), 2);
    buy();
    waitForTries(1);
    comeBack();
    buy();
    waitForTries(2);
    pass(1.1);
    waitForTries(3);
    EXPECT_THAT(heard, ElementsAre("property_callback buySuccess"));
}

// He has closed the screen that waits for it, and has opened it anew.
TEST_F(WishTest, KeepsNoOtherScreenWaiting) {
    server.misbehave(Buy, hall::Fault::cut());
    buy();
    bool isLocked = true;
    service::ask({.path = Buy, .onAnswered = [&] { isLocked = false; }, .wish = service::newWish()});
    // No frame has run since ask(), so the new screen is released at once and not when the hall
    // answers.
    EXPECT_FALSE(isLocked);
    waitForTries(1);
}

// Path and article are the same, but the last argument differs, so these are two wishes and not a
// second tap. Both are charged, though one answer is lost.
TEST_F(WishTest, IsAnotherOneForAnotherPlayer) {
    constexpr const char* Throw = "/rest/game2/property/consume/5";
    const std::int64_t score = scoreInTheHall();
    server.misbehave(Throw, hall::Fault::cut());
    services.consumeProperty("-205", "5", "1001");
    services.consumeProperty("-205", "5", "1002");
    settle();
    pass(1.1);
    settle();
    EXPECT_THAT(heard, ElementsAre("property_callback consumeSuccess -205", "property_callback consumeSuccess -205"));
    EXPECT_EQ(scoreInTheHall(), score - 2 * 500);
}

// A round has ended meanwhile, and the hall repeats its first answer.
TEST_F(WishTest, TellsTheCoinsOfNowAfterAnotherTry) {
    constexpr const char* Throw = "/rest/game2/property/consume/5";
    server.misbehave(Throw, hall::Fault::cut());
    services.consumeProperty("-205", "5");
    settle();
    // The first answer was made at 20000 - 500 = 19500. With these coins the hall is at 22500,
    // which the client must show in spite of the repeated answer.
    server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->earn(3000, "测试"); });
    pass(1.1);
    settle();
    EXPECT_THAT(server.requests(Throw), SizeIs(2));
    EXPECT_EQ(session()->user.score, scoreInTheHall());
}

// Whoever leaves a screen misses the answer, but not the coins.
TEST_F(WishTest, ShowsItsCoinsThoughItsScreenHasGone) {
    const std::int64_t score = scoreInTheHall();
    const qel::Owner screen = qel::Owner::makeNew();
    bool isAnswered = false;
    service::ask({.path = Buy,
                  .keys = service::Game,
                  .onSuccess = [&](const service::Reply&) { isAnswered = true; },
                  .owner = screen});
    // Leaves before any frame has run, so the answer can only come afterwards.
    screen.leave();
    settle();
    EXPECT_FALSE(isAnswered);
    EXPECT_EQ(session()->user.score, score - 2000);
}

TEST_F(WishTest, CoinsAreAskedForUntilTheHallTells) {
    // A wrong score on purpose: the last check can then hold only if the hall's answer has been
    // read.
    session()->user.score = 0;
    server.misbehave("/rest/user2/user/wealth", hall::Fault::refuse(500), 2);
    GameServices::refreshScore();
    // Two refusals, each followed by a repeat after about five seconds. needRefresh has to stay
    // set until the third request succeeds.
    for (int i = 0; i < 2; ++i) {
        settle();
        EXPECT_TRUE(session()->needRefresh);
        pass(5.1);
    }
    settle();
    EXPECT_FALSE(session()->needRefresh);
    EXPECT_EQ(session()->user.score, scoreInTheHall());
}

/*
 * Follows a user from signing in to leaving. onLoginSuccess() loads the data of the hall, and
 * about a second later the scene "main" replaces the first one and runs the tasks that
 * whenSignedIn() has kept. endSession(), doLogout() and an expired session lead to the scene
 * "login" and a user id of 0. The tests move time by hand: settle() finishes the traffic, pass()
 * lets seconds go by for timers, and frame() lets a change of scene take effect, so they can step
 * in between any two of these stages. Much of the file checks that nothing begun for one user
 * reaches the next.
 */
#include "session/SuppliedFunction.h"
#include "support/HallTest.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Supplied to the hall like the ad after a game.
struct Counter : fn::Function {
    // The count belongs to the instance, so the answer tells whether the same module is still
    // serving: a new one begins again at "1".
    std::string invoke(const std::string&) override { return std::to_string(++calls); }
    int calls = 0;
};
const SuppliedFunction counter("test_counter", SuppliedFunction::When::SignIn,
                               [] { return std::make_shared<Counter>(); });

class SignInTest : public HallTest {
protected:
    // The layouts hold little more than a name, which is enough for scene() to tell the screens
    // apart. The scene that the fixture starts with has an empty name, so "" in a test means that
    // neither lobby nor login has been shown yet.
    SignInTest() {
        addLayout("main", "<Scene name='main'/>");
        addLayout("login", "<Scene name='login'/>");
        addLayout("waiting_global", "<Node/>");
        hear("showNotification");
        hear("thirdlogin");
        runScene();
        signIn();
    }

    static std::string scene() { return engine::director().runningScene()->name(); }
    // For logouts, which take effect only when the server has answered or failed. The extra frame
    // brings the login scene up after the id has gone to 0. A failed ASSERT leaves just this
    // helper, so the caller goes on.
    void waitForLogin() {
        ASSERT_TRUE(frameUntil([] { return session()->user.id == 0; }));
        frame();
    }
    // The frame in between lets the end of the old session take effect before the new one begins.
    void signInAgain() {
        services.endSession();
        frame();
        signIn();
    }
};

} // namespace

TEST_F(SignInTest, LeadsToTheLobbyOnceTheHallIsKnown) {
    services.onLoginSuccess();
    settle();
    EXPECT_FALSE(session()->zones.empty());
    // The data is there but the lobby is not: it follows after a short delay, and that gap is what
    // several tests below make use of.
    EXPECT_EQ(scene(), "");
    pass(1.1);
    EXPECT_EQ(scene(), "main");
}

TEST_F(SignInTest, SaysSoWhenTheHallCannotBeLoaded) {
    server.misbehave("/rest/game2/data", hall::Fault::refuse(500));
    services.onLoginSuccess();
    settle();
    pass(1.1);
    EXPECT_EQ(scene(), "");
    EXPECT_THAT(popups(), ElementsAre("tip msg3"));
    EXPECT_EQ(session()->user.id, 0) << "who does not get in gets no messages either";
}

// Leaves at two moments: first while the data is still on its way, so that it must not be stored,
// then in the delay before the lobby, whose timer must not replace the login screen.
TEST_F(SignInTest, ShowsNoLobbyToSomebodyWhoHasLeft) {
    services.onLoginSuccess();
    session()->emptyUser(); // before the hall has answered
    settle();
    pass(1.1);
    EXPECT_EQ(scene(), "");
    EXPECT_TRUE(session()->zones.empty());

    signIn();
    services.onLoginSuccess();
    settle();
    services.endSession(); // just before the lobby
    pass(1.1);
    EXPECT_EQ(scene(), "login");
}

// What popups, timers and modules still owe to a user when he leaves.
TEST_F(SignInTest, OwesNothingToTheNextUser) {
    hear("showMarket");
    hear("match_callback");
    hear("doActivity_callback");
    answer("/rest/game2/activity/7", R"({"N":3})"); // refused, and the shop would open three seconds later
    answer("/rest/game2/match/6/member", R"({"K":"showMarket"})");
    const Zone zone{.id = 1, .minScore = 1000000, .gameType = 1};
    services.joinGame(&zone, -1, -1);
    services.applyMatch(6);
    services.executeActivity("7", {});
    settle();
    services.executeActivity("7", "", "", 2);
    // What was heard so far belongs to the first user; from here on only leftovers can show up.
    heard.clear();

    signInAgain();
    services.onActivityCallback(true);
    settle();
    // Longer than the three seconds after which the shop would have opened.
    pass(4);
    EXPECT_THAT(heard, ElementsAre("doActivity_callback doActivityFault"));
    // The one request is that of the first executeActivity(). The later call was still pending
    // when the user left, and onActivityCallback(true) must not send it for the next one.
    EXPECT_EQ(requests("/rest/game2/activity/7").size(), 1u);
}

// Builds a stack of main, zone and zone. If the end of the session replaced only the top, the back
// key would uncover a screen of the user who has left.
TEST_F(SignInTest, LeavesNoScreenOfTheUserBehind) {
    addLayout("zone", "<Scene name='zone'/>");
    director()->replaceScene("layout/main.qel");
    director()->pushScene("layout/zone.qel");
    frame();
    director()->pushScene("layout/zone.qel");
    frame();
    services.endSession();
    frame();
    engine::director().popScene(); // the back key
    frame();
    EXPECT_EQ(scene(), "login");
    EXPECT_EQ(engine::director().sceneCount(), 1u);
}

// The counter reaches 2 within one sign-in; after the next onLoginSuccess() a fresh instance
// answers "1".
TEST_F(SignInTest, BringsNewModulesForEachUser) {
    services.onLoginSuccess();
    bus()->invoke("test_counter", "");
    EXPECT_EQ(bus()->invoke("test_counter", ""), "2");
    services.onLoginSuccess();
    EXPECT_EQ(bus()->invoke("test_counter", ""), "1");
    settle();
    pass(1.1);
}

TEST_F(SignInTest, DoesWhatWasAskedBeforeAsSoonAsTheLobbyStands) {
    const auto task = [this](const std::string& name) {
        // Notes the scene at the time the task runs, not when it was handed over.
        return [this, name] { heard.push_back(name + " in '" + scene() + "'"); };
    };
    const User user = session()->user;
    // The first two tasks are handed over while nobody is signed in, the chat after signing in but
    // before the lobby stands. Both kinds have to wait. Under one name the last task counts, so
    // "room 2" replaces "room 1", while tasks with different names run in the order in which they
    // came.
    session()->emptyUser();
    services.whenSignedIn("joinRoom", task("room 1"));
    services.whenSignedIn("joinRoom", task("room 2"));
    session()->user = user;
    services.onLoginSuccess();
    services.whenSignedIn("showChat", task("chat"));
    settle();
    EXPECT_THAT(heard, IsEmpty());
    pass(1.1);
    EXPECT_THAT(heard, ElementsAre("room 2 in 'main'", "chat in 'main'"));
    // With the lobby standing there is nothing to wait for: the task runs within this call,
    // without another frame.
    services.whenSignedIn("joinRoom", task("room 3"));
    EXPECT_EQ(heard.back(), "room 3 in 'main'");
}

// A failed load ends the sign-in, but not the wish: the task stays until a later sign-in gets as
// far as the lobby.
TEST_F(SignInTest, KeepsWhatWasAskedUntilTheLobbyCanBeShown) {
    server.misbehave("/rest/game2/data", hall::Fault::refuse(500));
    services.onLoginSuccess();
    settle();
    services.whenSignedIn("joinRoom", [this] { heard.push_back("room in '" + scene() + "'"); });
    EXPECT_THAT(heard, IsEmpty());
    signIn(); // the player tries again
    services.onLoginSuccess();
    settle();
    pass(1.1);
    EXPECT_THAT(heard, ElementsAre("room in 'main'"));
}

TEST_F(SignInTest, EndsWhenTheServerAgreesOrCannotBeReached) {
    session()->setStringForKey("thirdlogin_type", "thirdlogin");
    // A refusal: D is not 0, so the command in A runs, the part after the colon as its argument,
    // and the user stays signed in.
    server.misbehave("/rest/user2/logout", hall::Fault::answer(R"({"D":1,"A":"showNotification:no"})"));
    services.doLogout();
    EXPECT_THAT(popups(), ElementsAre("node_waiting_global"));
    settle();
    EXPECT_THAT(popups(), IsEmpty());
    EXPECT_THAT(heard, ElementsAre("showNotification no"));
    EXPECT_NE(session()->user.id, 0);

    // With no answer at all the logout goes through on this side, and the module named by
    // thirdlogin_type is told.
    server.misbehave("/rest/user2/logout", hall::Fault::cut());
    services.doLogout();
    waitForLogin();
    EXPECT_EQ(heard.back(), "thirdlogin logouted");
    EXPECT_EQ(session()->user.id, 0);
    EXPECT_EQ(scene(), "login");
    // The server did not hear of it: the next start of the program must not bring the user back in.
    services.showDetail("1");
    settle();
    EXPECT_THAT(server.requests().back().cookies, IsEmpty());

    heard.clear();
    signIn();
    services.doLogout();
    waitForLogin();
    EXPECT_EQ(session()->user.id, 0);
    EXPECT_THAT(heard, IsEmpty()); // this user came without a module
}

// The account form greets the next person with the last name, and with no password.
TEST_F(SignInTest, TakesThePasswordAlong) {
    const User user = session()->user;
    // Settings are kept under a key that includes the user's id, so the name and password are
    // written for nobody (0) and for this user. The user comes last, which leaves his id in place
    // for the logout.
    for (const int id : {0, user.id}) {
        session()->user.id = id;
        session()->setStringForKey("login_account_username", "li");
        session()->setSecretForKey("login_account_password", "secret");
    }
    services.doLogout();
    waitForLogin();
    EXPECT_EQ(session()->getStringForKey("login_account_username"), "li");
    EXPECT_EQ(session()->getSecretForKey("login_account_password"), "");
    // Puts the id back so that the next read looks under the key of this user.
    session()->user = user;
    EXPECT_EQ(session()->getSecretForKey("login_account_password"), "") << "where earlier versions kept it";
}

// The hall answers by 403 once it has forgotten the session.
class ExpiryTest : public SignInTest {
protected:
    ExpiryTest() {
        director()->httpStatusHandlers[403] = [](int) { services.expireSession(); };
    }
    // The director outlives the test. A handler left behind would end the session in later tests
    // that answer with 403.
    ~ExpiryTest() override { director()->httpStatusHandlers.clear(); }

    // Only sends the request; the caller decides when the answer comes in. Its own callback does
    // nothing, so whatever follows is the work of the 403 handler.
    void beRefused() {
        server.misbehave("/rest/user2/user/wealth", hall::Fault::refuse(403));
        director()->httpGetJson("/rest/user2/user/wealth", [](int, auto&) {});
    }
    static void closePopups() { engine::director().runningScene()->removeAllChildren(); }
};

// The tip comes about three seconds after the first refusal. The third refusal arrives two seconds
// in and must neither restart that wait nor lead to a second tip. The user stays signed in while
// he reads, and closing the tip is what ends the session.
TEST_F(ExpiryTest, EndsTheSessionOnceItWasRead) {
    session()->setStringForKey("thirdlogin_type", "thirdlogin");
    beRefused();
    beRefused();
    settle();
    pass(2);
    beRefused();
    settle();
    EXPECT_THAT(popups(), IsEmpty());
    pass(1.1);
    EXPECT_THAT(popups(), ElementsAre("tip msg55"));
    EXPECT_NE(session()->user.id, 0);
    closePopups();
    frame();
    EXPECT_EQ(scene(), "login");
    EXPECT_EQ(session()->user.id, 0);
    EXPECT_THAT(heard, ElementsAre("thirdlogin logouted")) << "like any other end";
    pass(4);
    EXPECT_THAT(popups(), IsEmpty());
}

// The refusal belongs to a session that is over by the time it would take effect. Each case leaves
// at another stage and signs in again; after that no tip may appear and the new session must last.
TEST_F(ExpiryTest, IsNoNewsForWhoHasLeft) {
    const struct {
        const char* when;
        std::function<void()> leave;
    } cases[] = {
        {"before the answer", [&] { signInAgain(); }},
        {"before he is told",
         [&] {
             settle();
             signInAgain();
         }},
        {"while he reads it",
         [&] {
             settle();
             // Just past the three seconds, so the tip is on the screen when he leaves.
             pass(3.1);
             EXPECT_THAT(popups(), ElementsAre("tip msg55"));
             signInAgain();
         }},
        {"and leaves twice, as the hall was slow",
         [&] {
             services.doLogout();
             services.doLogout(); // refused: that session has ended
             waitForLogin();
             signIn();
         }},
    };
    for (const auto& [when, leave] : cases) {
        SCOPED_TRACE(when);
        director()->replaceScene("layout/main.qel");
        frame();
        beRefused();
        leave();
        settle();
        // Signing in by the fixture does not open the lobby, so it is put up by hand. A late
        // expiry within the next four seconds would replace it with "login".
        director()->replaceScene("layout/main.qel");
        pass(4);
        EXPECT_THAT(popups(), IsEmpty());
        EXPECT_EQ(scene(), "main");
        EXPECT_NE(session()->user.id, 0);
    }
}

TEST_F(SignInTest, ShowsEachNewMessageOnce) {
    const struct {
        const char* reply;
        std::vector<std::string> heard;
        int lastId;
    } cases[] = {
        {"{}", {}, 0},
        {R"({"b":5,"x":"Lucky day","y":"Come and play","g":"u:10"})",
         {"showNotification [Lucky\u00A0day]Come\u00A0and\u00A0play u:10"},
         5},
        {R"({"b":0,"y":"nothing"})", {}, 5},
        {R"({"b":3,"y":"older"})", {"showNotification older "}, 3},
    };
    session()->setIntegerForKey("push_msg_id", 0);
    int lastId = 0;
    for (const auto& test : cases) {
        heard.clear();
        answer("/rest/message2/new", test.reply);
        services.checkNewPushMsg(0);
        settle();
        EXPECT_EQ(requests("/rest/message2/new").back(), "GET b=" + std::to_string(lastId));
        EXPECT_EQ(heard, test.heard);
        // Also carries the id over to the next row, whose request has to name it.
        EXPECT_EQ(lastId = session()->getIntegerForKey("push_msg_id"), test.lastId);
    }
}

TEST_F(SignInTest, TellsAMessageOnceThoughTheHallIsSlow) {
    session()->setIntegerForKey("push_msg_id", 0);
    // Answers by the id in the request: whoever has seen 5 gets nothing new. Two overlapping
    // requests with b=0 would each bring the same message, so the second call has to wait for the
    // first reply.
    server.answer("/rest/message2/new", [](const hall::Request& request) {
        return hall::Reply{200, request.text("b") == "5" ? "{}" : R"({"b":5,"y":"hello"})"};
    });
    server.misbehave("/rest/message2/new", hall::Fault::late(0.2));
    services.checkNewPushMsg(0);
    services.checkNewPushMsg(0); // somebody has said more
    settle();
    pass(4);
    settle();
    EXPECT_THAT(heard, ElementsAre("showNotification hello "));
    EXPECT_THAT(requests("/rest/message2/new"), ElementsAre("GET b=0", "GET b=5")) << "and then what is newer";
}

TEST_F(SignInTest, AsksForMessagesEveryFiveMinutes) {
    answer("/rest/message2/new", "{}");
    services.startPushPoll();
    pass(200);
    // Must not touch the running timer. At 299 seconds nothing has been asked, at 301 once and at
    // 601 twice. A restarted timer would have asked once by then, a second one beside the first
    // three times.
    services.startPushPoll(); // the push service reports its failure again
    pass(99);
    settle();
    EXPECT_THAT(requests("/rest/message2/new"), IsEmpty());
    for (const int seconds : {2, 300}) {
        pass(seconds);
        settle();
    }
    EXPECT_EQ(requests("/rest/message2/new").size(), 2u);
    session()->emptyUser();
    pass(301);
    settle();
    EXPECT_EQ(requests("/rest/message2/new").size(), 2u);
}

// The user changes while the request is under way. The reply may neither be shown to user 8 nor
// have its id stored among his settings, or he would miss messages of his own.
TEST_F(SignInTest, KeepsLateRepliesFromTheNextUser) {
    answer("/rest/message2/new", R"({"b":5,"y":"for the one before"})");
    services.checkNewPushMsg(0);
    session()->emptyUser();
    session()->user.id = 8;
    settle();
    EXPECT_THAT(heard, IsEmpty());
    EXPECT_EQ(session()->getIntegerForKey("push_msg_id"), 0);
}

// The first screen: signing in by itself, and where it leads when that fails.
#include "lobby/login/LoadingController.h"
#include "lobby/login/LoginController.h"
#include "login/LoginTest.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// Both questions look for a controller in the scene that runs at that moment, so they follow a
// change of screen without keeping a pointer to the old one.
class LoadingTest : public LoginTest {
protected:
    static bool isLoading() {
        return qel::findController<LoadingController>(engine::director().runningScene()) != nullptr;
    }
    static bool isAtLogin() {
        return qel::findController<LoginController>(engine::director().runningScene()) != nullptr;
    }
    // Has to be called while the loading screen runs, because the controller is looked up once, at
    // the start. The wait ends when the director no longer counts it as a valid target; the
    // screen's delay before it moves on is still to come then.
    bool awaitReply() {
        const auto* controller = qel::findController<LoadingController>(engine::director().runningScene());
        return frameUntil([&] { return !director()->isValidTarget(controller); });
    }
};

TEST_F(LoadingTest, SignsInAgainByItself) {
    std::vector<std::string> module;
    bus()->addHandler("weixin", [&](const std::string& argument) {
        module.push_back(argument);
        return std::string();
    });
    show("login");
    qel::findController<LoginController>(engine::director().runningScene())->clickLogin("weixin");
    bus()->callNative("thirdlogin_callback", "loginSuccess openid token");
    ASSERT_TRUE(awaitSignIn());
    // Noted before the user is emptied, or there would be nothing to compare the second sign-in
    // with.
    const int user = session()->user.id;
    session()->emptyUser();
    // A "logined" left from the first sign-in would end the next awaitSignIn at once.
    userCommands.clear();

    show("loading");
    look("loading");
    EXPECT_EQ(textOf("msg"), text("about_info"));
    ASSERT_TRUE(awaitSignIn());
    EXPECT_EQ(session()->user.id, user);
    EXPECT_THAT(module, ElementsAre("login weixin", "logined")) << "the module hears that its user is back";
    EXPECT_THAT(server.complaints(), IsEmpty());
    // A silent hall loses the loading screen after 30 seconds, so 31 show that a sign-in lifts
    // this limit.
    passQuickly(31);
    EXPECT_TRUE(isLoading()) << "the hall is slow, but he is in: nobody else may sign in";
}

TEST_F(LoadingTest, LeadsToTheLoginScreen) {
    const std::string path = "/rest/user2/login/auto";
    // The seconds count from the reply, or from the opening of the screen when the hall stays
    // silent.
    const struct {
        const char* what;
        std::optional<hall::Fault> fault;
        double seconds;
    } cases[] = {
        {"nobody was signed in", {}, 5},
        {"the hall is broken", hall::Fault::refuse(500), 5},
        {"the session has expired", hall::Fault::refuse(403), 5},
        {"the reply is no JSON", hall::Fault::answer("<html>"), 5},
        {"the reply names no user", hall::Fault::answer(R"({"E":true})"), 5},
        {"the hall is silent", hall::Fault::late(60), 30},
    };
    for (const auto& [what, fault, seconds] : cases) {
        SCOPED_TRACE(what);
        if (fault) server.misbehave(path, *fault);
        show("loading");
        // The silent hall replies 60 seconds late, so waiting for that would miss the 30 seconds
        // that are measured here.
        if (seconds < 30) {
            ASSERT_TRUE(awaitReply());
        }
        // The change is caught between two looks: at 4.5 and 5.2 seconds after a reply, at 29.5
        // and 30.2 without one.
        passQuickly(seconds - 0.5);
        EXPECT_TRUE(isLoading());
        passQuickly(0.7);
        EXPECT_TRUE(isAtLogin());
        EXPECT_EQ(textOf("msg"), text("about_info")) << "no popup";
        // The list is not cleared between the cases, so this also covers the cases before.
        EXPECT_THAT(userCommands, Not(Contains("logined")));
    }
}

// Only the hall says how players sign in. Who could not reach it can try again.
TEST_F(LoadingTest, TriesAgainToReachTheHall) {
    // With no types configured, the guest button at the end has to come from the hall's reply to
    // the second try.
    config("LOGIN_TYPE", "");
    server.misbehave("/rest/user2/login/auto", hall::Fault::cut());
    show("loading");
    ASSERT_TRUE(awaitReply());
    passQuickly(5.2);
    look("login_offline");
    tap("retry");
    EXPECT_TRUE(isLoading());
    ASSERT_TRUE(awaitReply());
    passQuickly(5.2);
    EXPECT_TRUE(isShown("guest"));
    EXPECT_FALSE(isShown("retry"));
}

TEST_F(LoadingTest, OffersAnotherTryWhenTheHallCannotBeLoaded) {
    show("login");
    // Gives the hall somebody to recognise. This has to come before breakHall, whose user handler
    // writes nothing into userCommands for awaitSignIn to see.
    tap("guest");
    ASSERT_TRUE(awaitSignIn());
    session()->emptyUser();
    breakHall();
    show("loading");
    ASSERT_TRUE(frameUntil([] { return isShown("retry"); }));
    look("loading_offline");
    EXPECT_EQ(session()->user.id, 0);
    tap("retry");
    EXPECT_TRUE(isLoading());
    EXPECT_FALSE(isShown("retry"));
    // The hall's data still cannot be loaded, so the returning id is awaited and not the lobby.
    EXPECT_TRUE(frameUntil([] { return session()->user.id != 0; })) << "the hall still knows him";
}

TEST_F(LoadingTest, AsksNobodyWhenTheHallWantsNoAutomaticLogin) {
    config("LOGIN_AUTO", "false");
    show("loading");
    // Without a request the stay is shorter: the change falls between 2.5 and 3.2 seconds.
    passQuickly(2.5);
    EXPECT_TRUE(isLoading());
    passQuickly(0.7);
    EXPECT_TRUE(isAtLogin());
    EXPECT_THAT(server.requests(), IsEmpty());
}

TEST_F(LoadingTest, TakesNewServersFromTheReply) {
    server.misbehave(
        "/rest/user2/login/auto",
        hall::Fault::answer(R"({"E":false,"F":{"HOST":"http://127.0.0.1:1","HOST_DL":"http://127.0.0.1:2"}})"));
    show("loading");
    ASSERT_TRUE(awaitReply());
    EXPECT_EQ(director()->httpBaseUrl, "http://127.0.0.1:1");
    EXPECT_EQ(director()->downloadBaseUrl, "http://127.0.0.1:2");
}

TEST_F(LoadingTest, WatchesForTheEndOfTheSession) {
    server.misbehave("/rest/user2/login/auto", hall::Fault::refuse(403)); // there was none yet
    show("loading");
    ASSERT_TRUE(awaitReply());
    // A 403 to the automatic login is an ordinary no; the same status on a later request ends the
    // session.
    EXPECT_THAT(userCommands, IsEmpty());
    server.misbehave("/rest/user2/user/wealth", hall::Fault::refuse(403));
    // The callback does nothing, so "expired" cannot come from the request's own code.
    director()->httpGetJson("/rest/user2/user/wealth", [](int, auto&) {});
    EXPECT_TRUE(frameUntil([&] { return !userCommands.empty(); }));
    EXPECT_THAT(userCommands, ElementsAre("expired"));
}

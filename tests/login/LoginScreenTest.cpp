// The login screen: its buttons, guests, and outside accounts.
#include "engine/ui/Button.h"
#include "lobby/login/LoginController.h"
#include "login/LoginTest.h"

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(LoginTest, PlacesAButtonForEachType) {
    // Up to three buttons stand 350 apart around 667: two are at 667 - 175 = 492 and 667 + 175 =
    // 842. An empty name between two semicolons keeps its place free, so "guest;;account" leaves a
    // gap at 667. From the fourth on they stand 210 apart in pairs at the sides, and the eighth
    // type gets no button.
    const struct {
        const char* types;
        std::vector<std::pair<std::string, float>> buttons; // name and place from the left
    } cases[] = {
        {"guest", {{"guest", 667}}},
        {"guest;mobile", {{"guest", 492}, {"mobile", 842}}},
        {"guest;mobile;account", {{"guest", 317}, {"mobile", 667}, {"account", 1017}}},
        {"guest;;account", {{"guest", 317}, {"account", 1017}}},
        {"a;b;c;d;e;f;g;h", {{"a", 317}, {"b", 667}, {"c", 1017}, {"d", 112}, {"e", 322}, {"f", 1012}, {"g", 1222}}},
    };
    for (const auto& [types, expected] : cases) {
        config("LOGIN_TYPE", types);
        show("login");
        look("login_" + std::to_string(expected.size()));
        // Names and places are gathered in the order of the scene's direct children, so the
        // comparison checks the order of the buttons too.
        std::vector<std::pair<std::string, float>> buttons;
        for (const auto& child : engine::director().runningScene()->children())
            if (engine::as<engine::Button>(child)) buttons.emplace_back(child->name(), child->position().x);
        EXPECT_EQ(buttons, expected) << types;
    }
}

TEST_F(LoginTest, TakesHalfTheFramesWhereTheyAreDrawnWithoutAChip) {
    // Read before the screen opens, since the screen itself may change it.
    const float usual = engine::director().frameInterval();
    show("login");
    const float expected = engine::canvas().renderer().isSoftware() ? 2 * usual : usual;
    EXPECT_FLOAT_EQ(engine::director().frameInterval(), expected);
    // Another scene takes over here. The login screen has to give the usual interval back when it
    // leaves, or the rest of the program would go on at half the frames.
    runScene();
    EXPECT_FLOAT_EQ(engine::director().frameInterval(), usual);
}

TEST_F(LoginTest, KeepsTheLobbysPicturesHoweverLongHeTakes) {
    const auto isThere = [] { return engine::textures().find("bg/main.png") != nullptr; };
    // The loading screen is what brings the picture in. The login screen then has to keep it for
    // three seconds, although it is another scene.
    show("loading");
    ASSERT_TRUE(frameUntil(isThere));
    show("login");
    pass(3);
    EXPECT_TRUE(isThere());
}

TEST_F(LoginTest, LeavesOutWhatThePlayerWasDenied) {
    session()->setBoolForKey("login_mobile", false);
    show("login");
    EXPECT_FALSE(find("mobile"));
    // The two types that are left close up as if they were the whole list: guest moves from 317 to
    // 492. An empty name in LOGIN_TYPE would have kept the gap.
    EXPECT_FLOAT_EQ(find("guest")->position().x, 492);
}

TEST_F(LoginTest, HelpsNewPlayersAndRemindsOldOnes) {
    show("login");
    look("login_first");
    EXPECT_TRUE(isShown("guestTip"));
    EXPECT_FALSE(isShown("lastLoginLabel"));
    // The tap alone makes mobile the last login type; nobody signs in here.
    tap("mobile");
    show("login");
    look("login_again");
    EXPECT_FALSE(isShown("guestTip"));
    EXPECT_TRUE(isShown("lastLoginLabel"));
    EXPECT_THAT(textOf("lastLoginLabel"), testing::HasSubstr("手机登录"));
}

TEST_F(LoginTest, GuestsComeBackToTheirAccount) {
    std::string account;
    for (int visit = 0; visit < 2; ++visit) {
        show("login");
        tap("guest");
        ASSERT_TRUE(awaitSignIn());
        if (visit == 0) account = session()->user.account;
        EXPECT_EQ(session()->user.account, account);
        session()->emptyUser();
        // Otherwise awaitSignIn would take the first visit's command for the second one.
        userCommands.clear();
    }
    EXPECT_EQ(server.requests("/rest/user2/login/guest")[0].text("f"), "");
    // The platform handler from SetUp puts "my " before what it is asked, so this value shows that
    // the program asked it for "dm".
    EXPECT_EQ(server.requests("/rest/user2/login/guest")[0].text("i"), "my dm");
    EXPECT_THAT(server.complaints(), IsEmpty());
    EXPECT_THAT(filesWith(account), IsEmpty()) << "the name alone signs the guest in";
}

TEST_F(LoginTest, AGuestWhoIsNotLetInCanTryAgain) {
    std::string message;
    bus()->addHandler("message", [&](const std::string& argument) { return message = argument; });
    // The first three failures free the screen at once. The last reply carries an action instead,
    // which goes to the "message" handler, and the screen goes on waiting until its own limit.
    const struct {
        hall::Fault fault;
        const char* tip;
        bool isUsableAtOnce;
    } cases[] = {
        {hall::Fault::refuse(500), "msg3", true},
        {hall::Fault::cut(), "msg3", true},
        {hall::Fault::answer("{}"), "msg3", true}, // there is no user in it
        {hall::Fault::answer(R"({"D":1,"A":"message:closed today"})"), "about_info", false},
    };
    for (const auto& [fault, tip, isUsableAtOnce] : cases) {
        show("login");
        server.misbehave("/rest/user2/login/guest", fault);
        tap("guest");
        // The action's text is the sign to wait for in the last case, because the waiting picture
        // stays. It is still empty in the cases before.
        ASSERT_TRUE(frameUntil([&] { return isUsableAtOnce ? !isShown("waiting") : !message.empty(); }));
        look(std::string("login_") + tip);
        EXPECT_EQ(textOf("msg"), text(tip));
        EXPECT_EQ(session()->user.id, 0);
        EXPECT_THAT(userCommands, IsEmpty());
        // Just past the half minute that the screen waits, so the last case is free again as well.
        passQuickly(30.2);
        EXPECT_FALSE(isShown("waiting"));
    }
    EXPECT_EQ(message, "closed today");
}

TEST_F(LoginTest, IsFreeAtOnceWhenTheHallCannotBeLoaded) {
    breakHall();
    show("login");
    for (int attempt = 0; attempt < 2; ++attempt) {
        tap("guest");
        EXPECT_TRUE(isShown("waiting"));
        ASSERT_TRUE(awaitMessage("msg3"));
        EXPECT_FALSE(isShown("waiting"));
        // With the old tip still there, the second awaitMessage would be content before anything
        // had happened.
        passQuickly(4); // the tip goes
    }
}

TEST_F(LoginTest, WaitsHalfAMinuteForASilentHall) {
    // Twice as late as the limit, so that the limit and not the reply ends the wait.
    server.misbehave("/rest/user2/login/guest", hall::Fault::late(60));
    const auto requests = [&] { return server.requests("/rest/user2/login/guest").size(); };
    show("login");
    tap("guest");
    ASSERT_TRUE(frameUntil([&] { return requests() == 1; }));
    look("login_waiting");
    EXPECT_TRUE(isShown("waiting"));
    // Made while the first request is still open; the count at the end shows that it sent nothing.
    tap("guest");
    passQuickly(29);
    EXPECT_TRUE(isShown("waiting"));
    passQuickly(1.2);
    EXPECT_FALSE(isShown("waiting"));
    EXPECT_EQ(requests(), 1u);
}

TEST_F(LoginTest, HearsTheModulesOfOutsideAccounts) {
    config("LOGIN_TYPE", "guest;weixin");
    std::string asked;
    bus()->addHandler("weixin", [&](const std::string& argument) { return asked = argument; });
    show("login");
    tap("weixin");
    EXPECT_EQ(asked, "login weixin");
    // A fault, a success with one part missing and an empty answer must send nothing. The last
    // answer has both parts, with a percent sign and a plus because these change when they are not
    // encoded for the request.
    for (const char* answer : {"loginFault a b", "loginSuccess a", "", "loginSuccess open%id to+ken"})
        bus()->callNative("thirdlogin_callback", answer);
    ASSERT_TRUE(awaitSignIn());
    const auto requests = server.requests("/rest/user2/login/third");
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].text("H"), "open%id");
    EXPECT_EQ(requests[0].text("G"), "to+ken");
    EXPECT_EQ(session()->getStringForKey("thirdlogin_type"), "weixin") << "for the user who is now signed in";

    show("loading"); // the login screen has left
    // The same callback that signed him in before now finds no login screen, so the number of
    // requests has to stay at one.
    bus()->callNative("thirdlogin_callback", "loginSuccess a b");
    frame();
    EXPECT_EQ(server.requests("/rest/user2/login/third").size(), 1u);
}

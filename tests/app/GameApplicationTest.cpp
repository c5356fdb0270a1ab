/*
 * Checks the application object as a whole: the server addresses it publishes, how it fits the
 * design to the screen, when it asks for messages, how it halts in the background and how it
 * follows links given before the launch. The tests drive it with calls on the bus and by letting
 * simulated time pass, then read the config, the scene, the popups and the requests made.
 */
#include "AppTest.h"
#include "engine/sound/Audio.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

TEST_F(AppTest, TellsEverybodyWhereTheServersAre) {
    startUp();
    for (const auto& [key, value] : {std::pair{"APPID", "3"},
                                     {"HOST", "http://127.0.0.1:81"},
                                     {"HOST_DL", "http://127.0.0.1:81"},
                                     {"HOST_UPLOAD", "http://127.0.0.1:89"},
                                     {"HOST_DNLOAD", "http://127.0.0.1"}})
        EXPECT_EQ(config(key), value) << key;
    const GameApplication* first = application();
    // A second start with another game address changes HOST on the same application object; both
    // ways of reaching it still give the first one.
    startUp({.game = "http://hall"});
    EXPECT_EQ(config("HOST"), "http://hall");
    EXPECT_EQ(application(), first);
    EXPECT_EQ(engine::Application::instance(), first);
}

TEST_F(AppTest, FitsTheDesignToTheScreen) {
    using engine::ResolutionPolicy;
    // The design is 1334 by 750, about 1.78 to 1, yet 1800 by 1000 (1.8) still keeps the width.
    // The much wider 2340 by 1080 (2.17) keeps the height, so the switch lies between these two
    // ratios and not at that of the design.
    for (const auto& [frame, policy] : {std::pair{engine::Size{1800, 1000}, ResolutionPolicy::FixedWidth},
                                        {{2340, 1080}, ResolutionPolicy::FixedHeight},
                                        {{1080, 2340}, ResolutionPolicy::FixedWidth}}) {
        engine::screen().setFrameSize(frame);
        launch();
        EXPECT_EQ(engine::screen().policy(), policy) << frame.width;
        EXPECT_EQ(engine::screen().designSize(), engine::Size(1334, 750));
    }
    EXPECT_EQ(scene(), "loading");
    EXPECT_THAT(engine::files().searchPaths(), ElementsAre("app_resources", "main_resources"));
}

TEST_F(AppTest, AsksForMessagesItselfUnlessThePlatformBringsThem) {
    answer("/rest/message2/new", "{}");
    hear("push");
    launch();
    signIn();
    bus()->invoke("push_callback", "registerSuccess");
    pass(301);
    settle();
    EXPECT_THAT(requests("/rest/message2/new"), IsEmpty());
    bus()->invoke("push_callback", "registerFault");
    pass(301);
    settle();
    EXPECT_EQ(requests("/rest/message2/new").size(), 1u);

    bus()->removeFunction("push_callback");
    // Drops the timers left from the first launch, so that the second launch alone accounts for
    // the next request.
    engine::scheduler().unscheduleAll(static_cast<GameServices*>(application()));
    stopHearing();
    launch();
    EXPECT_FALSE(bus()->containsFunction("push_callback"));
    pass(301);
    settle();
    // The count runs on from before: one request after the fault and one after this launch without
    // push.
    EXPECT_EQ(requests("/rest/message2/new").size(), 2u);
}

TEST_F(AppTest, StandsStillInTheBackground) {
    launch();
    int frames = 0;
    engine::director().runningScene()->schedule("count", [&](float) { ++frames; });
    engine::Application::instance()->onBackground();
    pass(1);
    EXPECT_EQ(frames, 0);
    engine::Application::instance()->onForeground();
    pass(1);
    EXPECT_EQ(frames, 60);
    const double away = engine::director().clock() - engine::director().time();
    // The gap between clock and time must stay as it is when this call comes with no background
    // call before it.
    engine::Application::instance()->onForeground(); // some phones say so at the launch too
    EXPECT_EQ(engine::director().clock() - engine::director().time(), away);
}

// The app is opened by a link to a room: the Java side says so before the library has even launched.
TEST_F(AppTest, FollowsALinkOnceThePlayerIsInTheLobby) {
    hear("launcher");
    bus()->callDelayNative("joinRoom", "111111");
    // The later joinRoom replaces the earlier one, so only 222222 is asked for, and not before
    // "logined" is called: signing in sends nothing yet.
    bus()->callDelayNative("joinRoom", "222222");
    bus()->callDelayNative("showChat", "u:10");
    bus()->callDelayNative("show", "charge"); // leads nowhere that early
    launch();
    signIn();
    EXPECT_THAT(server.requests("/rest/game2/room/222222"), IsEmpty());
    bus()->invoke("user", "logined");
    settle();
    pass(1.1);
    settle();
    EXPECT_EQ(scene(), "main");
    EXPECT_THAT(popups(), ElementsAre("social u:10", StartsWith("tip "))) << "and the hall has no such room";
    EXPECT_THAT(server.requests("/rest/game2/room/111111"), IsEmpty());
    EXPECT_EQ(requests("/rest/game2/room/222222"), std::vector<std::string>{"POST"});
}

#include "lobby/LobbyTest.h"

#include "engine/scene/Scene.h"
#include "lobby/DashboardController.h"

#include <thread>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

// What the lobby opens on a day, from the game data and what the user has seen before.
TEST_F(LobbyTest, ShowsWhatTheDayHasToSay) {
    // The second list is what a second visit opens with the same user and data. Version 0 means
    // that none has been noted.
    struct Day {
        const char* name;
        const char* data;
        std::vector<std::string> opens;
        int announcedVersion;
        std::vector<std::string> opensNextTime = {};
    };
    // A visit opens one dialog at most, and what had to stand back comes on the next. In the gift
    // row the version also waits, so none is noted; in the row with a notice and a gift, the
    // notice comes first and the gift on the second visit.
    const Day days[] = {
        {"nothing new", R"({"M": 0})", {}, 0},
        {"a gift", R"({"M": 2, "G": {"Z": 12, "40": 1}})", {"dailygift"}, 0, {"dailygift"}},
        {"a version, without a dialog", R"({"G": {"Z": 12, "40": 0}})", {}, 12},
        {"a version to ask about", R"({"G": {"Z": 12, "40": 1, "E": "user:upgrade"}})", {"confirm"}, 12},
        {"a version to mention", R"({"G": {"Z": 12, "40": 2}})", {"tip"}, 12},
        {"a version that must be", R"({"G": {"Z": 12, "40": 3}})", {"message"}, 12},
        {"a notice before all else", R"({"M": 2, "C": [{"24": 7, "40": 2, "p": "x"}]})", {"notice"}, 0, {"dailygift"}},
        {"a plain notice", R"({"C": [{"24": 7, "40": 3, "p": "x"}, {"24": 8, "40": 2}]})", {"message"}, 0, {"notice"}},
        {"a notice of each session", R"({"C": [{"24": 8, "40": 2}, {"24": 7, "40": 5}]})", {"notice"}, 0, {"notice"}},
    };
    const std::vector<std::string> screens = {"confirm", "dailygift", "message", "notice", "tip", "userlevel"};
    for (const std::string& screen : screens)
        standIn(screen);
    // Names come out in the order of the list above, so a row that expects several would have to
    // follow it.
    const auto opened = [&] {
        std::vector<std::string> names;
        std::ranges::copy_if(screens, std::back_inserter(names), isOpen);
        return names;
    };
    for (const Day& day : days) {
        SCOPED_TRACE(day.name);
        // What a user has seen decides what opens, so each row begins with a user of a new id.
        session()->emptyUser();
        signIn();
        offer(day.data);
        // offer() has already loaded the data; this makes it count as out of date again, so that
        // the lobby does the loading itself.
        session()->dataDay = -1; // the lobby asks for it
        director()->replaceScene("layout/main.qel");
        EXPECT_TRUE(frameUntil([] { return !session()->isNextDay(); }));
        pass(0.8);
        EXPECT_THAT(opened(), IsEmpty()); // the lobby is seen first
        // Together 1.2 seconds: the dialog has to come after 0.8 and before 1.2.
        pass(0.4);
        EXPECT_EQ(opened(), day.opens);
        EXPECT_EQ(session()->getIntegerForKey("new_version"), day.announcedVersion);
        director()->replaceScene("layout/main.qel");
        pass(1.2);
        EXPECT_EQ(opened(), day.opensNextTime);
    }
}

TEST_F(LobbyTest, OffersTheGiftOfADayThatBeginsMeanwhile) {
    standIn("dailygift");
    std::ofstream(folder() / "layout/above.qel")
        << R"(<Node name="above" sizeType="VisiblePercent" width="1" height="1"><EventHandler event="onTouch"/></Node>)";
    signIn();
    offer(R"({"M": 0})");
    showLobby();
    pass(12);
    EXPECT_FALSE(isOpen("dailygift"));
    answer("/rest/game2/dailydata", R"({"M": 1})");
    // Any day but the loaded one will do. Stepping down from a positive day and up from 0, as 5 to
    // 4 or 0 to 1, avoids -1, which stands for data not loaded at all.
    session()->dataDay += session()->dataDay > 0 ? -1 : 1; // midnight
    director()->addNode("layout/above.qel");
    pass(12);
    EXPECT_FALSE(isOpen("dailygift")) << "he is elsewhere";
    find("above")->removeFromParent();
    // The lobby looks for a new day at intervals, so it gets time to ask again, then for the
    // answer to arrive, then for the usual delay before a dialog.
    pass(12);
    settle();
    pass(1.2);
    EXPECT_TRUE(isOpen("dailygift"));
}

TEST_F(LobbyTest, SaysNothingToWhoHasChosenAGame) {
    standIn("notice");
    signIn();
    offer(R"({"C": [{"24": 8, "40": 2}]})");
    director()->replaceScene("layout/main.qel");
    // Long enough for the strip to be there, but before the notice is due; the flag has to be off
    // by then.
    pass(0.9);
    auto* games = qel::findController<DashboardController>(find("dashboard"));
    ASSERT_TRUE(games);
    games->clickEnabled = false; // as after a tap
    pass(1);
    EXPECT_FALSE(isOpen("notice"));
    games->clickEnabled = true; // he has come back
    pass(1.2);
    EXPECT_TRUE(isOpen("notice"));
}

TEST_F(LobbyTest, CelebratesALevelOnce) {
    standIn("userlevel");
    signIn(R"("P": 14)"); // above the last level that has a picture
    offer("{}");
    // Replacing the scene also removes the dialog of the visit before, so the result speaks for
    // this visit alone.
    const auto isCelebrated = [&] {
        director()->replaceScene("layout/main.qel");
        pass(1.2);
        return isOpen("userlevel");
    };
    EXPECT_FALSE(isCelebrated()); // the first visit takes note of the level
    EXPECT_FALSE(isCelebrated());
    session()->getUser()->level = 15;
    EXPECT_TRUE(isCelebrated());
    session()->setIntegerForKey("original_level_value", 15); // as its dialog does
    EXPECT_FALSE(isCelebrated());
    session()->getUser()->level = 16;
    // The level has risen again, so only this switch, kept under the user's id, holds the dialog
    // back.
    session()->setBoolForKey(("enable_showlevel_" + std::to_string(session()->getUser()->id)).c_str(), false);
    EXPECT_FALSE(isCelebrated());
}

TEST_F(LobbyTest, AsksBeforeItSignsOut) {
    signIn();
    showLobby();
    std::string answer = "true";
    // Answers by reference, so that changing the variable changes the module: "true" means it
    // takes over the question, an empty answer leaves it to the lobby's own dialog.
    bus()->addHandler("weixin", [&](const std::string&) { return answer; });
    session()->setStringForKey("thirdlogin_type", "weixin");
    tap("exitButton");
    EXPECT_FALSE(find("ok")); // the module asks by itself

    answer = "";
    tap("exitButton");
    pass(0.5);
    tap("ok");
    EXPECT_THAT(calls, ElementsAre("user:logout"));
    EXPECT_TRUE(session()->noticePending);
}

// The module of an outside account answers on a thread of its own.
TEST_F(LobbyTest, SignsOutWhenTheModuleSaysSo) {
    signIn();
    showLobby();
    // After join() the call is complete, yet nothing has been recorded: the sign-out waits for the
    // next frame of the main thread.
    std::thread([] { bus()->callNative("main", "logout"); }).join();
    EXPECT_THAT(calls, IsEmpty());
    frame();
    EXPECT_THAT(calls, ElementsAre("user:logout"));
    // Once its scene is gone the lobby must not answer any more, so the count stays at one.
    engine::director().replaceScene(engine::Scene::create());
    frame();
    bus()->invoke("main", "logout");
    frame();
    EXPECT_EQ(calls.size(), 1u);
}

TEST_F(LobbyTest, LeavesTheDownloadsOfOthersAlone) {
    signIn();
    showLobby();
    answer("/picture.png", "picture");
    std::string path;
    // Started while the lobby is up, but not by it, so leaving the lobby must not cancel it.
    director()->downloadFile(server.url() + "/picture.png", [&](const std::string& file) { path = file; });
    engine::director().replaceScene(engine::Scene::create());
    frame();
    EXPECT_TRUE(frameUntil([&] { return !path.empty(); }));
}

TEST_F(LobbyTest, HasOneStripOfGamesHoweverItIsEntered) {
    std::ofstream(folder() / "layout/dashboard1.qel").flush(); // broken
    signIn(R"("T": {"home": 1})");
    offer(R"({"U": [{"24": 1}]})");
    showLobby();
    EXPECT_EQ(find("dashboard")->zOrder(), 5);
    const std::size_t count = engine::director().runningScene()->childCount();
    // Coming back from a pushed scene enters the lobby a second time, which must not add another
    // strip.
    engine::director().pushScene(engine::Scene::create());
    frame();
    engine::director().popScene();
    frame();
    EXPECT_EQ(engine::director().runningScene()->childCount(), count);
}

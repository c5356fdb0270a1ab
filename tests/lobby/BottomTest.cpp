/*
 * Checks the lobby's buttons, score and marks against what the server and the session say. A test
 * signs in with chosen user data, lays out session values and the screens that are to open, and
 * shows the lobby. Then it posts notifications or taps buttons and looks at nodes by name. Signing
 * in comes before showing, because the lobby is built from the user's data.
 */
#include "lobby/LobbyTest.h"

#include "engine/scene/Notifications.h"

using testing::ElementsAre;

TEST_F(LobbyTest, LinesUpTheButtonsThatTheUserHas) {
    struct Row {
        const char* preferences;
        std::vector<std::string> fromRight;
    };
    const Row rows[] = {
        {R"({})", {"settingBtn", "inboxBtn", "addFriBtn"}},
        {R"({"g": 1, "f": 0})", {"settingBtn", "inboxBtn", "addFriBtn", "rankBtn"}},
        {R"({"f": 1, "g": 1})", {"settingBtn", "inboxBtn", "addFriBtn", "recommendBtn", "rankBtn"}},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(row.preferences);
        signIn(R"("U": 5000, "T": )" + std::string(row.preferences));
        showLobby();
        const engine::Vec2 first = find("settingBtn")->position();
        for (const char* name : {"settingBtn", "inboxBtn", "addFriBtn", "recommendBtn", "rankBtn"}) {
            const auto place = std::ranges::find(row.fromRight, name);
            EXPECT_EQ(isShown(name), place != row.fromRight.end()) << name;
            if (place == row.fromRight.end()) continue;
            // Each place is 90 further left than the one before. In the second row recommendBtn is
            // missing and rankBtn moves up, 3 * 90 = 270 from the first button; in the third it is
            // 360 away.
            EXPECT_EQ(find(name)->position(), first - engine::Vec2(90.f * float(place - row.fromRight.begin()), 0));
        }
    }
}

TEST_F(LobbyTest, ShowsWhetherTheScoreIsLowOrHasRisen) {
    constexpr engine::Color3 Low{255, 0, 0};
    constexpr engine::Color3 Good{246, 255, 224};
    struct Row {
        const char* score;
        double lastScore;
        const char* text;
        engine::Color3 color;
        bool labelBlinks;
        bool coinBlinks;
    };
    // 999 is low and 1000 isn't. A score above the last one makes the label blink; an equal or
    // smaller one doesn't, unless it is low, and then the icon blinks as well. A negative score is
    // shown as 0.
    const Row rows[] = {
        {"1234567", 1234567, "1,234,567", Good, false, false},
        {"1000", 5000, "1,000", Good, false, false},
        {"5000", 1000, "5,000", Good, true, false},
        {"999", 999, "999", Low, true, true},
        {"-20", 0, "0", Low, true, true},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(row.score);
        signIn(R"("U": )" + std::string(row.score));
        session()->setDoubleForKey("lastScore", row.lastScore);
        show("main");
        const auto* label = find<engine::Label>("scoreLabel");
        EXPECT_EQ(label->text(), row.text);
        EXPECT_EQ(label->color(), row.color);
        EXPECT_EQ(label->hasRunningActions(), row.labelBlinks);
        EXPECT_EQ(find("scoreIcon")->hasRunningActions(), row.coinBlinks);
        pass(4);
        EXPECT_TRUE(isShown("scoreLabel"));
    }
}

TEST_F(LobbyTest, LoadsTheScoreAgainUntilItHasIt) {
    signIn();
    showLobby();
    settle();
    // The new answer lies ready, but the request is first refused with 500. The label therefore
    // keeps its 5,000 until the lobby asks again, for which the 5.1 seconds below leave time.
    answer("/rest/user2/user/wealth", R"({"U": 8000, "S": [1, 2]})");
    server.misbehave("/rest/user2/user/wealth", hall::Fault::refuse(500));
    engine::notifications().post("newPushMsg"); // of a match's prize, for instance
    settle();
    EXPECT_EQ(textOf("scoreLabel"), "5,000");
    pass(5.1);
    EXPECT_TRUE(frameUntil([&] { return textOf("scoreLabel") == "8,000"; }));
    engine::notifications().post("refreshData");
    EXPECT_EQ(find("medals")->childCount(), 2u); // one row, however often it is shown
}

TEST_F(LobbyTest, PassesTheWaitingMessageOnToTheChat) {
    signIn();
    standIn("social");
    showLobby();
    EXPECT_FALSE(isShown("inboxDot"));
    // It comes while the lobby is open.
    session()->setStringForKey("push_msg_session", "u:42");
    engine::notifications().post("newPushMsg");
    EXPECT_TRUE(isShown("inboxDot"));

    tap("inboxBtn");
    EXPECT_TRUE(isOpen("social"));
    EXPECT_FALSE(isShown("inboxDot"));
    // Opening the chat moves the value from the first key to the second, so that the same message
    // isn't passed on twice.
    EXPECT_EQ(session()->getStringForKey("push_msg_session"), "");
    EXPECT_EQ(session()->getStringForKey("new_msg_session"), "u:42");

    // It has been read, and is no news when the chat is opened again.
    session()->setStringForKey("new_msg_session", "");
    close("social");
    tap("inboxBtn");
    EXPECT_EQ(session()->getStringForKey("new_msg_session"), "");
}

TEST_F(LobbyTest, KeepsTheMarksOfWhatDidNotOpen) {
    signIn();
    session()->setStringForKey("push_msg_session", "u:42");
    showLobby();
    for (const auto& [button, mark, screen] :
         {std::tuple{"hdBtn", "dot", "activity"}, {"inboxBtn", "inboxDot", "social"}}) {
        // An empty file gives no layout, so the tap opens nothing and the mark has to stay. Once
        // standIn has supplied the screen, the same tap opens it and the mark goes.
        std::ofstream(folder() / "layout" / (std::string(screen) + ".qel")) << ""; // nothing that opens
        tap(button);
        EXPECT_TRUE(isShown(mark)) << button;
        standIn(screen);
        tap(button);
        EXPECT_FALSE(isShown(mark)) << button;
        close(screen);
    }
}

TEST_F(LobbyTest, ShowsEveryDigitOfAFortune) {
    signIn(R"("U": 1234567890)");
    showLobby();
    const engine::Node* label = find("scoreLabel");
    const engine::Node* plus = find("scoreBtn")->children().front();
    // The number takes 13 characters with its commas. The far corner of the label must lie left of
    // the plus, and both points are turned into world coordinates so that they can be compared.
    EXPECT_LT(label->toWorldSpace(engine::Vec2(label->contentSize())).x, plus->toWorldSpace({}).x);
}

TEST_F(LobbyTest, OpensTheProfileThatTheServerPrefers) {
    // An empty preference counts like a missing one, and both lead to userinfo.
    for (const auto& [preference, screen] : {std::pair{R"({"e": "score"})", "userscore"},
                                             {R"({"e": "props"})", "userproperty"},
                                             {R"({"e": ""})", "userinfo"},
                                             {R"({})", "userinfo"}}) {
        SCOPED_TRACE(preference);
        signIn(R"("U": 5000, "T": )" + std::string(preference));
        standIn(screen);
        showLobby();
        tap("userBtn");
        EXPECT_TRUE(isOpen(screen));
    }
}

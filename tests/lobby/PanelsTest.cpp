/*
 * Works through the panels over the lobby: settings, new messages, notices and the question before
 * signing out. They are opened by a button or put straight into the scene, then used by touches,
 * and the tests look at what was stored, which calls were recorded and whether the panel has gone.
 * Several tests turn on timing, since a touch can land while a panel is coming or going.
 */
#include "lobby/LobbyTest.h"

#include "engine/store/Settings.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Slider.h"

using testing::ElementsAre;

TEST_F(LobbyTest, KeepsWhatIsSet) {
    signIn();
    showLobby();
    // Stored settings could outlast another test; without them the slider begins at its default of
    // 50.
    engine::settings().remove("MusicVolume");
    engine::settings().remove("EffectsVolume");
    tap("settingBtn");
    pass(0.5);
    auto* music = find<engine::Slider>("music_value");
    EXPECT_EQ(music->percent(), 50);
    // The drag goes past the end of the slider, which stops at 100, and the other one at 0.
    drag(middleOf(music), {300, 0});
    drag(middleOf(find("effect_value")), {-300, 0});
    EXPECT_EQ(director()->getMusicVolume(), 100);
    EXPECT_EQ(director()->getEffectsVolume(), 0);

    EXPECT_TRUE(find<engine::CheckBox>("enable_vibrate")->isSelected());
    tap("enable_vibrate");
    // The fallback is true, so false can only come from a stored value.
    EXPECT_FALSE(session()->getBoolForKey("enable_vibrate", true));
    engine::input().touchBegan(0, {5, 5}); // beside the panel
    engine::input().touchEnded(0, {5, 5});
    pass(0.5);
    EXPECT_FALSE(find("popup"));

    tap("settingBtn");
    EXPECT_FALSE(find<engine::CheckBox>("enable_vibrate")->isSelected());
    EXPECT_EQ(find<engine::Slider>("music_value")->percent(), 100);
}

TEST_F(LobbyTest, LeadsOnFromTheSettings) {
    struct Row {
        int user;
        const char* opener;
        int backgrounds; // the hall's own switch
        bool showsDeveloper;
        bool showsBackgrounds;
    };
    // Ids 1 to 99 are developers, with 0 and 100 just outside. The backgrounds need both the
    // hall's switch and the lobby as opener: one row lacks the switch, another comes from a table.
    const Row rows[] = {{0, "main", 1, false, true},
                        {1, "main", 0, true, false},
                        {99, "table", 1, true, false},
                        {100, "main", 1, false, true}};
    signIn();
    standIn("about");
    standIn("debug");
    for (const Row& row : rows) {
        SCOPED_TRACE(row.user);
        // A new lobby for each row, or the "about" opened by the row before would still be found.
        showLobby();
        session()->getUser()->id = row.user;
        engine::settings().setInt("y", row.backgrounds);
        director()->addNode("layout/option.qel", row.opener);
        EXPECT_EQ(isShown("debugBtn"), row.showsDeveloper);
        EXPECT_EQ(isShown("bgBtn"), row.showsBackgrounds);
        pass(0.5);
        tap("aboutBtn");
        EXPECT_TRUE(isOpen("about"));
        EXPECT_FALSE(find("popup"));
    }
    // The last row left the id at 100, which has no debug button.
    session()->getUser()->id = 1;
    director()->addNode("layout/option.qel");
    pass(0.5);
    tap("debugBtn");
    EXPECT_TRUE(isOpen("debug"));
    director()->addNode("layout/option.qel");
    pass(0.5);
    tap("feedbackBtn");
    EXPECT_THAT(calls, ElementsAre("showChat:u:10"));
    EXPECT_FALSE(find("popup"));
}

TEST_F(LobbyTest, OffersToReadANewMessage) {
    signIn();
    showLobby();
    director()->addNode("layout/notification.qel", "first");
    director()->addNode("layout/notification.qel",
                        "第二条消息，比一行长得多，也比两行长得多，所以最后只能看到它的开头，剩下的要点开来看");
    pass(0.5);
    EXPECT_THAT(textOf("detail"), testing::AllOf(testing::StartsWith("第二条消息"), testing::EndsWith("…")));
    // The newest message lies on top; sending it away brings back the one before.
    tap("delete");
    EXPECT_EQ(textOf("detail"), "first");
    pass(0.5);
    tap("visit");
    EXPECT_THAT(calls, ElementsAre("show:social"));
    EXPECT_FALSE(find("detail"));

    director()->addNode("layout/notification.qel", "third");
    pass(8);
    EXPECT_TRUE(find("detail")) << "there is time to read it";
    // Eleven seconds in all: the message must last beyond eight and be gone by then.
    pass(3);
    EXPECT_FALSE(find("detail")) << "nobody has to send it away";
}

TEST_F(LobbyTest, WhoTapsAMessageThatHasJustGoneOpensNothingBehindIt) {
    standIn("rank");
    signIn();
    offer(R"({"D": "短讯"})");
    session()->setIntegerForKey("g", 1);
    showLobby();
    director()->addNode("layout/notification.qel", "first");
    pass(1);
    const engine::Node* button = find("visit");
    // Worked out while the button exists, because the later taps go to this place when the message
    // is no longer there.
    const engine::Vec2 place = button->toWorldSpace(engine::Vec2(button->contentSize()) / 2);
    const auto tapThere = [this, place] {
        engine::input().touchBegan(0, place);
        frame();
        engine::input().touchEnded(0, place);
        frame();
    };
    // With the second above, 9.5 seconds since the message came. A tap here is still swallowed;
    // one second later the same place reaches the line of text behind, which opens the ranking
    // because "g" is set.
    pass(8.5);
    tapThere();
    EXPECT_FALSE(isOpen("rank"));
    pass(1);
    tapThere();
    EXPECT_TRUE(isOpen("rank"));
    EXPECT_THAT(calls, testing::IsEmpty());
}

TEST_F(LobbyTest, LeadsFromANoticeToWhatItTellsOf) {
    signIn();
    offer(
        R"({"C": [{"24": 1, "40": 2, "p": "没有去处"}, {"24": 2, "40": 5, "p": "擂台赛", "K": "show", "q": "zonematch"}]})");
    runScene();
    // "2" and "5" choose the notice by its "40". The first names no destination, so it has no
    // button to go there.
    director()->addNode("layout/notice.qel", "2");
    pass(0.5);
    EXPECT_EQ(textOf("msg"), "没有去处");
    EXPECT_FALSE(isShown("visit"));
    tap("close");
    pass(0.5);
    EXPECT_FALSE(find("popup"));
    director()->addNode("layout/notice.qel", "5");
    pass(0.5);
    tap("visit");
    EXPECT_THAT(calls, ElementsAre("show:zonematch"));
    EXPECT_FALSE(find("popup"));
}

TEST_F(LobbyTest, ADoubleTapHitsNothingThatItsPlayerDidNotSee) {
    signIn();
    offer(R"({"U": [{"24": 1}, {"24": 2}, {"24": 26}, {"24": 23}]})");
    showLobby();
    const auto tapTwice = [this](const std::string& name) {
        // Taken before the first tap, since that tap may remove the widget; the second begins 0.17
        // seconds after the first, at the same place.
        const engine::Vec2 place = middleOf(find(name));
        for (int i = 0; i < 2; ++i) {
            engine::input().touchBegan(0, place);
            pass(0.05);
            engine::input().touchEnded(0, place);
            pass(0.12);
        }
        pass(0.5);
    };
    tapTwice("settingBtn"); // beside the settings, where a tap closes them
    ASSERT_TRUE(isShown("music_value"));
    pressBack();
    pass(0.5);
    ASSERT_FALSE(find("music_value"));

    tap("exitButton");
    pass(0.5);
    // Forgets what was recorded so far, so that a game opened by the second tap would stand out.
    calls.clear();
    tapTwice("cancel"); // over a game
    EXPECT_FALSE(find("cancel"));
    EXPECT_THAT(calls, testing::IsEmpty());
}

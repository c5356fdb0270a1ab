// What a player has open over a table, when the table needs him.
#include "app/Commands.h"
#include "app/GameApplication.h"
#include "engine/ui/TextInput.h"
#include "poker/ScriptedTable.h"
#include "session/services/GameServices.h"
#include "tables/ClockSprite.h"
#include "ui/MessageController.h"
#include "ui/WaitingController.h"

// Opens windows over a table and checks which of them give way when cards are dealt or the
// player's time runs, and which stay. comeIn() has to run first, as it brings the player from the
// lobby to a scripted table. open() then compares what stands over the table before and after an
// action and hands back the newcomer as a weak reference, which does not keep the window alive.
// isOpen() asks that reference again after a message or a direct call has had its effect.
class OpenWindows : public ScriptedTable {
protected:
    using Window = engine::Weak<engine::Node>;

    void comeIn() {
        startUp({.game = server.url()});
        registerCommands(*GameApplication::getInstance(), true);
        openWindow();
        signIn();
        show("main");
        sitDown();
        say(R"({"b": 2, "O": 23, "P": 1, "Q": 10, "4": 15, "17": 1})");
        say(ownJoin());
        ASSERT_TRUE(playUntil([] { return isShown("helpBtn"); }, 10));
    }
    // What stands over the table then, and did not before.
    Window open(const std::function<void()>& open) {
        pass(0.9); // the last ones have just gone
        const std::vector<Window> before = popups();
        open();
        const auto newest = [&]() -> engine::Node* {
            for (const Window& popup : popups())
                if (std::ranges::none_of(before, [&](const Window& old) { return old.get() == popup.get(); }))
                    return popup.get();
            return nullptr;
        };
        // A failed wait does not end the test: null is handed back, which isOpen() takes for a
        // closed window.
        EXPECT_TRUE(playUntil(newest, 5));
        return newest();
    }
    // A window that has been taken out of the scene counts as closed even while something still
    // holds it.
    static bool isOpen(const Window& window) { return window && window->isRunning(); }

private:
    // Looks one level below the scene, the table's owner and the top layer, and only at what is
    // visible, so a node that was there hidden counts as new once it is shown. The table and its
    // top layer must exist.
    static std::vector<Window> popups() {
        std::vector<Window> found;
        const engine::Node* scene = engine::director().runningScene();
        for (const engine::Node* parent : {scene, static_cast<const engine::Node*>(table()->owner()),
                                           static_cast<const engine::Node*>(find("topLayer"))})
            for (const auto& child : parent->children())
                if (child->isVisible()) found.emplace_back(child);
        return found;
    }
};

TEST_F(OpenWindows, GoWhenCardsAreDealt) {
    comeIn();
    const auto command = [](const char* name, const char* argument) { return [=] { bus()->invoke(name, argument); }; };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"settings", [this] { tap("optionBtn"); }},
        {"rules", [this] { tap("helpBtn"); }},
        {"own profile", command("show", "userinfo")},
        {"shop", [this] { tap("scoreBtn"); }},
        {"items", command("show", "userproperty")},
        {"chat", command("showChat", "u:7")},
        {"article", command("showShare", "1 3")},
        {"invitation", command("share", "room 1 0 0")},
        {"friends to invite", command("show", "invitefri room_1_0_0")},
        {"ranking", command("showResult", "1 friend")},
        {"greeting", command("requestFriend", "7 0")},
        {"report", command("show", "report 7")},
        {"page", command("innerbrowser", "x.html")},
        {"question to join", command("offerPage", "http://example.com")},
        {"multiples", [] { table()->viewShowBetDetail(); }},
        {"phrases", [this] { tap("chatTextBtn"); }},
        {"emotes", [this] { tap("chatAnimBtn"); }},
        {"leave", [this] { tap("quitBtn"); }},
        {"player's card",
         [this] { tap(findBelow(PokerPlayerManager::getInstance()->getPlayerByPos(2)->view, "btn")); }},
    };
    for (const auto& [name, opens] : cases) {
        const Window window = open(opens);
        look(std::string("open-") + name);
        ASSERT_TRUE(isOpen(window)) << name;
        say(R"({"b": 8})");
        EXPECT_TRUE(playUntil([&] { return !isOpen(window); }, 2)) << name;
        // The window has to go alone. This matters most for "leave", where the table itself must
        // still be there.
        ASSERT_TRUE(table()) << name;
    }
}

TEST_F(OpenWindows, StayWhenTheyAreNotThePlayersOwn) {
    comeIn();
    say(R"({"b": 8})");
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }, 10));
    const Window settings = open([this] { tap("optionBtn"); });
    // The list is filled from top to bottom, each window opened after the one before it. The tip
    // stands last, as it might otherwise be gone before the check.
    const Window others[] = {
        open([this] { say(R"({"b": 3, "n": 3, "q": "您的对手在等您"})"); }),
        open([this] { say(R"({"b": 3, "n": 6, "q": "再来一局吗？"})"); }),
        open([] { bus()->invoke("weixinqrcodepay", "http://example.com"); }),
        open([] { WaitingController::showGlobalWaitting(""); }),
        open([] { table()->gameReconnect(poker::Line::Lost); }),
        open([] { MessageController::tip("好"); }), // which goes by itself
    };
    // No time passes between this call and the checks, so the settings must be closed by the call
    // itself.
    windows::callPlayer();
    EXPECT_FALSE(isOpen(settings));
    for (const Window& other : others)
        EXPECT_TRUE(isOpen(other)) << &other - others;
}

// A third of 15 is 5: after 4 the window is still open, and by 6 it must be gone. Another's 15 and
// his own 9 must do nothing, though 8 pass in each, which is more than a third.
TEST_F(OpenWindows, GoWhenAThirdOfTheOwnTimeHasRun) {
    comeIn();
    say(R"({"b": 8})");
    say(R"({"b": 13, "e": 2, "Z": 1, "A": 15})");
    ASSERT_TRUE(playUntil([] { return actions()->childByName("clock_1"); }, 5));
    const Window settings = open([this] { tap("optionBtn"); });
    pass(8);
    EXPECT_TRUE(isOpen(settings)) << "another's time";

    say(R"({"b": 13, "e": 1, "Z": 1, "A": 9, "w": [[3]]})");
    ASSERT_TRUE(playUntil([] { return actions()->childByName("clock"); }, 5));
    pass(8);
    EXPECT_TRUE(isOpen(settings)) << "too short a time";

    say(R"({"b": 13, "e": 1, "Z": 1, "A": 15, "w": [[3]]})");
    pass(4);
    EXPECT_TRUE(isOpen(settings));
    // Taken while the settings still lie over the table, so that the finger later comes down where
    // it was aimed before they went.
    const engine::Vec2 place = middleOf(button("gameb_chupai"));
    ASSERT_TRUE(playUntil([&] { return !isOpen(settings); }, 2));
    const auto touch = [&] {
        engine::input().touchBegan(0, place);
        tick();
        engine::input().touchEnded(0, place);
        tick();
    };
    // At 0.4 after the window has gone a touch is still ignored; after a further 0.4 the same
    // touch counts.
    pass(0.4);
    touch();
    EXPECT_FALSE(actions()->childByName("notice")) << "the finger meant the window that has gone";
    pass(0.4);
    touch();
    EXPECT_TRUE(actions()->childByName("notice")) << "no card is raised";
}

// Who looks at his cards is not held up.
TEST_F(OpenWindows, AloneKeepFingersFromTheTable) {
    comeIn();
    say(R"({"b": 8})");
    // From 12 down to 8 a third of the time has run, the point at which an open window would be
    // closed. With none open the button must answer at once.
    say(R"({"b": 13, "e": 1, "Z": 1, "A": 12, "w": [[3]]})");
    ASSERT_TRUE(playUntil([] { return button("gameb_chupai"); }, 5));
    ASSERT_TRUE(
        playUntil([] { return engine::as<ClockSprite>(actions()->childByName("clock"))->secondsLeft() <= 8; }, 5));
    tap(button("gameb_chupai"));
    EXPECT_TRUE(actions()->childByName("notice"));
}

TEST_F(OpenWindows, GiveBackWhatWasHalfWritten) {
    comeIn();
    const auto greet = [] { bus()->invoke("requestFriend", "7 0"); };
    const auto report = [](const char* player) {
        return [=] { bus()->invoke("show", std::string("report ") + player); };
    };
    const auto field = [](const Window& window, const char* name) {
        return engine::as<engine::TextInputWidget>(findBelow(window.get(), name));
    };
    const Window greeting = open(greet);
    field(greeting, "userNameEdit")->setText("一起打牌吗");
    const Window complaint = open(report("7"));
    field(complaint, "contentEdit")->setText("他一直不出");
    say(R"({"b": 8})");
    ASSERT_TRUE(playUntil([&] { return !isOpen(greeting) && !isOpen(complaint); }, 2));
    EXPECT_EQ(field(open(greet), "userNameEdit")->text(), "一起打牌吗");
    // Another player's report is opened in between, to show that half-written words belong to the
    // one they are about and do not turn up at somebody else's.
    EXPECT_EQ(field(open(report("8")), "contentEdit")->text(), "");
    EXPECT_EQ(field(open(report("7")), "contentEdit")->text(), "他一直不出");
}

TEST_F(OpenWindows, KeepHalfAMessageForItsChat) {
    comeIn();
    const auto chat = [this] {
        const Window window = open([] { bus()->invoke("showChat", "new"); });
        settle();
        return engine::as<engine::TextInputWidget>(findBelow(window.get(), "editBox"));
    };
    chat()->setText("我这把牌");
    windows::callPlayer();
    // The field must be gone first, or reading the words again would only prove that the window
    // had stayed.
    EXPECT_FALSE(isShown("editBox"));
    EXPECT_EQ(chat()->text(), "我这把牌");
}

// With the hall's own room at the other end.
TEST_F(PokerTest, CardsCallWhoHasOpenedSomething) {
    openTable(ThreePlayers);
    tap("startBtn");
    tap("optionBtn");
    const engine::Weak<engine::Node> settings = find("popup");
    ASSERT_TRUE(settings);
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }));
    EXPECT_FALSE(settings && settings->isRunning());
    // The hall decides who begins, so the clock of either one will do.
    ASSERT_TRUE(playUntil([] { return actions()->childByName("clock_0") || actions()->childByName("clock"); }));
    table()->viewShowBetDetail();
    EXPECT_TRUE(isShown("bets"));
    pass(20);
    EXPECT_FALSE(isShown("bets"));
}

TEST_F(OpenWindows, LieBelowTheWayOutOfALostLine) {
    comeIn();
    say(R"({"b": 8})");
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }, 10));
    const Window settings = open([this] { tap("optionBtn"); });
    // Opened before the line is lost, so the order of opening does not decide what lies on top:
    // the sign has to slip in between, above the settings and below this box.
    const Window box = open([] { MessageController::show(nullptr, "牌厅要歇一小会儿", {}); });
    table()->gameReconnect(poker::Line::Lost);
    pass(0.5);
    const engine::Node* lost = find("reconnectNode");
    ASSERT_TRUE(lost);
    EXPECT_TRUE(lost->isAbove(settings.get()));
    EXPECT_TRUE(box->isAbove(lost));
    // Taken away so that it does not lie over the button that is tapped next.
    box->removeFromParent();
    pass(0.5);
    look("lost-over-settings");
    tap(findBelow(find("reconnectNode"), "close"));
    EXPECT_TRUE(playUntil([] { return !table(); }, 10));
}

// The hall takes its time, and his turn may come meanwhile.
TEST_F(OpenWindows, AreNotJoinedByAWaitingSignWhenHeAsksForAFriend) {
    comeIn();
    // The request is made and the sign looked for inside the visit, one frame apart. settle()
    // comes only afterwards, so the check does not wait until the answer has been dealt with.
    server.visit([&](hall::Hall&) {
        GameServices services;
        services.requestFriend("7", "0", "");
        frame();
        EXPECT_FALSE(find("node_waiting_global"));
    });
    settle();
}

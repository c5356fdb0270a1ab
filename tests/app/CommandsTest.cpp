/*
 * Runs the application's commands by name over the bus, as scripts and the platform do, and checks
 * what comes of them. The fixture launches the application and signs a user in; a test then
 * invokes commands, lets the work settle and looks at the requests the server received, the popups
 * on the running scene, the calls that hear() recorded in heard, or the session. Many tests are
 * tables whose cases share one application, so what a case leaves behind has to be cleared or
 * allowed for before the next.
 */
#include "AppTest.h"
#include "engine/draw/Label.h"
#include "engine/scene/Notifications.h"
#include "engine/ui/Widget.h"
#include "social/contacts/SocialHelloController.h"

#include <thread>

using testing::ElementsAre;
using testing::IsEmpty;
using Lines = std::vector<std::string>;

namespace {

// Asked for beside many commands; run() leaves it out, so a test that cares for it looks at the
// server's own list.
constexpr const char* Wealth = "/rest/user2/user/wealth";

class CommandsTest : public AppTest {
protected:
    CommandsTest() {
        launch();
        signIn();
        answer("/rest/message2/new", "{}");
    }

    // Runs the line and returns what the server was asked: "POST /rest/friend2/acceptFriend p=5". That the coins are
    // read afterwards goes without saying.
    Lines run(const std::string& name, const std::string& argument) {
        // The server keeps its requests from the launch on. Those from this index are the ones
        // that came after the command was given.
        const std::size_t before = server.requests().size();
        EXPECT_EQ(bus()->invoke(name, argument), "");
        // Requests are under way when invoke() returns, so the list is read only after they have
        // settled.
        settle();
        Lines lines;
        const std::vector<hall::Request> all = server.requests();
        for (std::size_t i = before; i < all.size(); ++i) {
            if (all[i].path == Wealth) continue;
            lines.push_back(all[i].method + " " + all[i].path);
            for (const auto& [key, value] : all[i].values)
                lines.back() += " " + key + "=" + value;
        }
        return lines;
    }
};

} // namespace

TEST_F(CommandsTest, HandTheirWordsToTheServices) {
    // Bodies for the two matches in the table. With its answer joinMatch goes on to ask for the
    // zones, while "match join" stops after the match itself.
    answer("/rest/game2/match/7", R"({"17": 108, "19": 1})");
    answer("/rest/game2/match/8", R"({"17": 108, "19": 1})");
    const struct {
        const char* name;
        const char* argument;
        Lines requests;
    } cases[] = {
        {"buy", "12", {}}, // asks how to pay
        {"buy", "12 weixin x", {"POST /rest/game2/pay 44=weixin 45=product 46=12"}},
        {"doActivity", "7", {"GET /rest/game2/activity/7 40=0"}},
        {"doActivity", "7 1", {"GET /rest/game2/activity/7 40=1"}},
        {"showZones", "99", {"GET /rest/game2/zones 40=99"}},
        {"showZones", "x", {"GET /rest/game2/zones 40=0"}},
        {"joinRoom", "12 3", {"POST /rest/game2/room/12%203"}},
        {"joinMatch", "7 x", {"GET /rest/game2/match/7", "GET /rest/game2/zones 40=1"}},
        {"joinMatch", "0", {}},
        {"joinMatch", "x", {}},
        {"match", "apply 8 9", {"POST /rest/game2/match/8/member"}},
        {"match", "join 8", {"GET /rest/game2/match/8"}},
        {"match", "join", {}},
        {"match", "join  8", {}},
        {"match", "leave 8", {}},
        {"acceptRelation", "5 6", {"POST /rest/friend2/acceptRelation o=5"}},
        {"acceptFriend", "5 6", {"POST /rest/friend2/acceptFriend p=5"}},
        {"deleteRelation", "5 6", {"POST /rest/friend2/deleteFriend p=5 6"}},
        {"refuseFriend", "5", {"POST /rest/friend2/refuseFriend p=5"}},
        {"block", "add 9", {"POST /rest/message2/chat/session/9/block"}},
        {"block", "delete 9", {"DELETE /rest/message2/chat/session/9/block"}},
        {"block", "add", {}},
        {"block", "other 9", {}},
        {"doAction", "3 4", {"POST /rest/user2/action/3"}},
        {"property", "exchange 12", {"POST /rest/game2/property/exchange/12"}},
        {"property", "exchange 12 mobileNum=1", {"POST /rest/game2/property/exchange/12 36=mobileNum=1"}},
        {"property", "exchange 12 a b", {}},
        {"property", "exchange", {}},
        {"property", "buy 7 8", {"POST /rest/game2/property/buy/7"}},
        {"property", "consume 3 18", {"POST /rest/game2/property/consume/18"}},
        {"property", "consume 3", {}},
        {"propertyGive", "consume 3 18", {"POST /rest/game2/property/consume/18"}},
        {"propertyGive", "buy 7 8", {}},
        {"reportAd", "15 x", {"POST /rest/ad2/click b=15 c= d="}},
        {"reportAd", "0", {}},
        {"adItemAction", "9 8", {"GET /rest/ad2/item/9/action"}},
        {"showDetail", "1 2", {"GET /rest/game2/product/1%202/detail"}},
        {"give", "score 5 1 7", {"POST /rest/user2/action a=give_score v=7 w=1 x=score=5"}},
        {"user", "leave", {}},
        {"user", "logout", {"POST /rest/user2/logout"}},
    };
    // The cases run in order on the same session, which is why logging out comes last: a case
    // behind it would start from whatever state that leaves.
    for (const auto& test : cases)
        EXPECT_EQ(run(test.name, test.argument), test.requests) << test.name << " " << test.argument;
}

TEST_F(CommandsTest, DoNothingWithoutTheirWords) {
    // An empty outcome differs from an unknown one: "pay_callback other" is passed on as buyFault,
    // but without a word nothing may be heard at all.
    hear("buy_callback");
    hear("launcher");
    for (const char* name : {"invite",
                             "show",
                             "replaceScene",
                             "pushScene",
                             "push_callback",
                             "buy",
                             "doActivity",
                             "showZones",
                             "weixinqrcodepay",
                             "iap_callback",
                             "share_callback",
                             "pay_callback",
                             "browser",
                             "videoad_callback",
                             "auth5",
                             "joinRoom",
                             "showChat",
                             "joinMatch",
                             "match",
                             "property",
                             "propertyGive",
                             "acceptRelation",
                             "acceptFriend",
                             "deleteRelation",
                             "refuseFriend",
                             "block",
                             "doAction",
                             "user",
                             "reportAd",
                             "showDetail",
                             "give",
                             "adItemAction"}) {
        // Commands that do something useful without words, such as showFriend and alert, are not
        // in this list; they are among the cases of OpenScreensWithTheirData.
        EXPECT_THAT(run(name, ""), IsEmpty()) << name;
        EXPECT_THAT(popups(), IsEmpty()) << name;
    }
    // Nothing clears heard between the names, so this one check covers them all.
    EXPECT_THAT(heard, IsEmpty());
}

TEST_F(CommandsTest, OpenScreensWithTheirData) {
    const struct {
        const char* name;
        const char* argument;
        Lines popups;
    } cases[] = {
        {"show", "charge", {"charge"}},
        {"show", "charge x y", {"charge x"}},
        {"show", "../layout/charge", {}},
        {"showMarket", "charge", {"activity"}}, // there is no way to pay
        {"showChat", "u:10", {"social u:10"}},
        {"showShare", "1 2", {"socialsharelist 1 2"}},
        {"showFriend", "", {"socialfriendlist"}},
        {"createShare", "a.png b.png", {"socialsharecreate a.png b.png"}},
        {"showResult", "5 match", {"zonematchresult 5 match"}},
        {"share", "game a b c", {"invitetype game a b c"}},
        {"weixinqrcodepay", "weixin://a b", {"charge_qrcode weixin://a b"}},
        {"innerbrowser", "http://a/b c", {"browser http://a/b c"}},
        {"alert", "a b", {"message a b"}},
        {"alert", "", {"message"}},
        {"tip", "a b", {"tip a b"}},
        {"showNotification", "hello u:42", {"notification hello"}},
        {"showNotification", "", {}},
        {"user", "refresh noad", {"tip msg58"}},
        {"user", "refresh else", {}},
    };
    for (const auto& test : cases) {
        // Popups stay on the scene until they are removed. Without this, each case would also find
        // those of the cases before it.
        engine::director().runningScene()->removeAllChildren();
        run(test.name, test.argument);
        EXPECT_EQ(popups(), test.popups) << test.name << " " << test.argument;
    }
    // Left by the case "hello u:42": the first word is shown, the second is kept as the session of
    // the chat. The later notification without words has not overwritten it.
    EXPECT_EQ(session()->getStringForKey("push_msg_session"), "u:42");
    EXPECT_FALSE(server.requests(Wealth).empty());

    // The last case leaves no popup behind, so the scene is empty here and anything found below
    // would come from this notification.
    session()->setBoolForKey("enable_chat_notice", false);
    run("showNotification", "hello u:43");
    EXPECT_THAT(popups(), IsEmpty()) << "who does not want to hear of chats still finds them marked";
    EXPECT_EQ(session()->getStringForKey("push_msg_session"), "u:43");
}

// A red packet was opened, for instance.
TEST_F(CommandsTest, TellEveryScreenThatThereAreOtherCoins) {
    int told = 0;
    // Adds 1 only when needRefresh is already set as the notice arrives. Setting the flag after
    // the notice would leave told at 0, and telling twice would make it 2.
    engine::notifications().observe(
        "refreshData", [&](const std::any&) { told += session()->needRefresh; }, this);
    bus()->invoke("user", std::string("refresh score"));
    // The observer refers to the local variable told, so it must be gone before the test returns.
    engine::notifications().removeAll(this);
    EXPECT_EQ(told, 1);
}

TEST_F(CommandsTest, ChangeScenes) {
    // The second word names the transition. The scene changes with the next frame, hence a frame()
    // before each look at it.
    bus()->invoke("pushScene", "main TransitionMoveInL");
    frame();
    EXPECT_EQ(scene(), "main");
    EXPECT_TRUE(engine::director().isInTransition());
    bus()->invoke("popScene", "main");
    frame();
    EXPECT_EQ(scene(), "loading");
    bus()->invoke("popScene", ""); // the last one stays
    // There is no layout called "missing". The line after it does lead to an existing layout, but
    // by a path instead of a plain name, and is ignored as well.
    bus()->invoke("replaceScene", "missing");
    bus()->invoke("replaceScene", "../layout/zone");
    frame();
    EXPECT_EQ(scene(), "loading");
    bus()->invoke("replaceScene", "zone");
    frame();
    EXPECT_EQ(scene(), "zone");
}

TEST_F(CommandsTest, StartTablesByTheNameOfTheirLauncher) {
    // launch() took game_ddz off the bus so that no table opens; here a recorder takes its place.
    hear("game_ddz");
    // Two spaces part the launcher's name from its argument. Only the first line is passed on; the
    // others have a single space, nothing after the name, or a second pair of spaces further on.
    for (const char* argument : {"game_ddz  1 -1 ws://a", "game_ddz 1 -1", "game_ddz  ", "game_ddz  1 -1  5"})
        bus()->invoke("launcher", argument);
    EXPECT_THAT(heard, ElementsAre("game_ddz 1 -1 ws://a"));
}

// The outcome's exact spelling counts: iap_callback takes "paysuccess" with two more words as a
// purchase, "paySuccess" as a failure, and "paysuccess" with one word too few as nothing. A
// waiting activity hears of the outcome too.
TEST_F(CommandsTest, HearThePlatformOut) {
    const struct {
        const char* name;
        const char* argument;
        const char* pending; // the activity that waits
        Lines heard;
        bool adsStay = true;
    } cases[] = {
        {"pay_callback", "paySuccess", "", {"buy_callback buySuccess"}, false},
        {"pay_callback",
         "paySuccess",
         "7",
         {"buy_callback buySuccess", "doActivity_callback doActivitySuccess"},
         false},
        {"pay_callback", "other", "7", {"buy_callback buyFault", "doActivity_callback doActivityFault"}},
        {"iap_callback", "paySuccess a b", "", {"buy_callback buyFault"}},
        {"iap_callback", "paysuccess a", "", {}},
        {"iap_callback", "paysuccess a b", "", {"iap paySuccess a", "buy_callback buySuccess"}, false},
        {"share_callback", "shareSuccess weixin", "", {"sharegame_callback shareSuccess weixin"}},
        {"share_callback", "shareFault", "7", {"doActivity_callback doActivityFault", "sharegame_callback shareFault"}},
        {"share_callback", "other", "7", {}},
        {"appstore", "x", "", {"platform appstore"}},
        {"appstore_callback", "", "", {"doActivity_callback doActivityFault"}},
        {"videoad_callback", "videoPlaySuccess", "7", {"doActivity_callback doActivitySuccess"}},
        {"videoad_callback", "videoPlayEnd", "7", {"doActivity_callback doActivityFault"}},
    };
    for (const char* name : {"buy_callback", "doActivity_callback", "sharegame_callback", "iap", "platform"})
        hear(name);
    // The id in this path is the "7" that waits in the cases above.
    answer("/rest/game2/activity/7", "{}");
    answer("/rest/game2/pay_result", "{}");
    for (const auto& test : cases) {
        // All three are set anew for each case: a successful payment turns adEnabled off, and it
        // would stay off for the cases that expect the ads to remain.
        heard.clear();
        session()->adEnabled = true;
        application()->pendingActivityId = test.pending;
        run(test.name, test.argument);
        EXPECT_EQ(heard, test.heard) << test.name << " " << test.argument;
        EXPECT_EQ(session()->adEnabled, test.adsStay) << test.name << " " << test.argument;
    }
}

// A payment module may answer when the buyer has left, and after the next player has come.
TEST_F(CommandsTest, KeepAPurchaseFromTheNextUser) {
    hear("buy_callback");
    hear("iap");
    answer("/rest/game2/pay", "{}");
    // Four rounds: each outcome comes once when nobody is signed in and once when the next player
    // already is. The same words bring buySuccess in HearThePlatformOut, where the user has not
    // changed.
    for (const char* outcome : {"pay_callback paySuccess", "iap_callback paysuccess a b"})
        for (const bool isSomebodyIn : {false, true}) {
            SCOPED_TRACE(outcome);
            run("buy", "1 weixin");
            session()->emptyUser();
            if (isSomebodyIn) signIn();
            const std::string line = outcome;
            // Cut at the first space only: "iap_callback paysuccess a b" becomes the command
            // "iap_callback" and the argument "paysuccess a b".
            run(line.substr(0, line.find(' ')).c_str(), line.substr(line.find(' ') + 1).c_str());
            // Neither the lack of ads nor the news of the purchase may reach whoever is there now.
            EXPECT_TRUE(session()->adEnabled);
            EXPECT_THAT(heard, IsEmpty());
            // The next round needs a buyer again, also after the round that left nobody signed in.
            signIn();
        }
}

TEST_F(CommandsTest, LetThePlayerChooseHowToPay) {
    const auto offer = [](std::initializer_list<const char*> methods) {
        session()->payments.clear();
        for (const char* method : methods)
            session()->payments.push_back(session()->keep(Payment{method, std::string(method) + "'s name"}));
    };
    // Looks the picker up afresh on each call, since it goes away with the choice and a kept
    // pointer would dangle. Null means that no picker is open.
    const auto board = [] {
        engine::Node* picker = engine::director().runningScene()->childByName("picker");
        return picker ? picker->childByName("board") : nullptr;
    };
    offer({"weixin", "new"});
    const struct {
        int board, row;
        // The two rows touch at the middle of the board, so each position is half a row away from
        // it: 300 - 100 = 200 and 300 + 100 = 400. Rows wider than the board are placed the same
        // way. Fractions are cut off: 150 - 50.5 gives 99, and half the height of 101 gives 50.
        float first, second;
    } cases[] = {{600, 200, 200, 400}, {300, 200, 50, 250}, {300, 101, 99, 200}};
    for (const auto& test : cases) {
        addLayout("chargetype", "<Node name='picker'><Node name='board' height='101' width='" +
                                    std::to_string(test.board) + "'/></Node>");
        // The property weixin_text replaces the name of that method. There is none for "new", so
        // its row falls back on the name that came with the payment.
        addLayout("chargetype_item", "<Node width='" + std::to_string(test.row) +
                                         "' height='50'><Property key='weixin_text' value='WeChat'/>"
                                         "<Label name='label'/><Button name='btn' width='20' height='20'/></Node>");
        bus()->invoke("buy", "5");
        // Stops the test here if a row is missing, because both are taken by index below.
        ASSERT_EQ(board()->childCount(), 2u);
        const engine::Node* first = board()->children()[0];
        const engine::Node* second = board()->children()[1];
        EXPECT_EQ(first->position(), engine::Vec2(test.first, 50));
        EXPECT_EQ(second->position(), engine::Vec2(test.second, 50));
        EXPECT_EQ(engine::as<engine::Label>(first->childByName("label"))->text(), "WeChat");
        EXPECT_EQ(engine::as<engine::Label>(second->childByName("label"))->text(), "new's name");
        engine::as<engine::Widget>(second->childByName("btn"))->click();
        EXPECT_FALSE(board());
    }
    settle();
    EXPECT_EQ(requests("/rest/game2/pay").back(), "POST 44=new 45=product 46=5");

    // The layouts of the picker are still there, so it could open; with a single method the order
    // goes straight to the server.
    offer({"weixin"}); // no choice
    bus()->invoke("buy", "6");
    EXPECT_FALSE(board());
    settle();
    EXPECT_EQ(requests("/rest/game2/pay").back(), "POST 44=weixin 45=product 46=6");
}

TEST_F(CommandsTest, ShowAndShareWhatWasInTheTreasureBox) {
    openCanvas({64, 64});
    addLayout("treasurebox", "<Node name='box'><Label name='tip'/><Button name='snapShare'/></Node>");
    // The tip gets the word after the layout's name, and the "x" behind it is not shown.
    bus()->invoke("show", "treasurebox 100coins x");
    engine::Node* box = engine::director().runningScene()->childByName("box");
    EXPECT_EQ(engine::as<engine::Label>(box->childByName("tip"))->text(), "100coins");
    engine::as<engine::Widget>(box->childByName("snapShare"))->click();
    // The picture is not there at once: the share popup, which carries its path, is looked for two
    // frames after the click.
    frames(2);
    const std::string picture = engine::files().writablePath() + "screenShot.png";
    EXPECT_EQ(popups().back(), "share game share_treasurebox_result 127.0.0.1 " + picture);
}

TEST_F(CommandsTest, AskForAGreetingToANewFriend) {
    addLayout("socialhello", "<Node name='hello'/>");
    const auto submit = [&](const std::string& argument, const std::string& greeting) {
        bus()->invoke("requestFriend", argument);
        engine::Node* dialog = engine::director().runningScene()->childByName("hello");
        // The layout has no field or button, so the greeting goes directly to the callback that
        // the dialog's node carries.
        dialog->userData<SocialHelloController::Greeting>()->onSubmit(greeting);
        // Both dialogs would have the same name, and the next search could find the old one.
        dialog->removeFromParent();
        settle();
    };
    submit("42", "hi");
    submit("42 0", "");
    submit("", "hi");
    // The second word goes out as m and is 1 when left out. An empty greeting sends no n. Without
    // an id the dialog still opens, but submitting it asks nothing of the server.
    EXPECT_THAT(requests("/rest/friend2/requestFriend"), ElementsAre("POST m=1 n=hi p=42", "POST m=0 p=42"));
}

TEST_F(CommandsTest, OpenPagesInTheBrowserOfTheSystem) {
    // What the system's browser would be told.
    const std::string opened = (folder() / "opened").string();
    // A script under the name of the system's opener, in a folder put first in PATH, is found
    // before the real one and writes down the address it was given.
    const std::string browser = (folder() / "xdg-open").string();
    // The temporary stream closes at the end of this statement, so the script is complete before
    // it can be run.
    std::ofstream(browser) << "#!/bin/sh\necho \"$1\" >> " << opened << "\n";
    std::filesystem::permissions(browser, std::filesystem::perms::owner_all);
    // A copy, because setenv() may invalidate the pointer that getenv() returned, and the value is
    // needed to restore PATH at the end.
    const std::string path = std::getenv("PATH");
    ::setenv("PATH", (folder().string() + ":" + path).c_str(), 1);
    // Gives an empty text as long as the script has not yet created the file.
    const auto read = [&] {
        std::stringstream text;
        text << std::ifstream(opened).rdbuf();
        return text.str();
    };
    addLayout("confirm", "<Node name='confirm'><Component name='ConfirmController'/><Button name='ok'/></Node>");

    bus()->invoke("browser", "file:///etc/passwd");
    // auth5 adds the user's session id to the address, so it is strict about where that goes.
    // Turned down without a question are: no https, a user name before the host, a backslash, an
    // empty host and no scheme.
    for (const char* page : {"http://a/b", "https://a@b/", "https://a\\@b/", "https://", "//a/b"})
        bus()->invoke("auth5", page);
    EXPECT_THAT(popups(), IsEmpty());
    bus()->invoke("auth5", "https://a.b:1/c");
    // The question names the host with its port, not the whole address. ASSERT, as the popup is
    // used right below.
    ASSERT_THAT(popups(), ElementsAre("confirm a.b:1\nmsg60"));
    engine::Node* popup = engine::director().runningScene()->childByName("confirm");
    engine::as<engine::Widget>(popup->childByName("ok"))->click();
    const std::string expected = "https://a.b:1/c?accessToken=" + session()->user.sessionId + "\n";
    // The script runs in a process of its own, so frames go on until its line is there. It
    // appends, so an exact match also shows that the page was opened once and none of the earlier
    // ones was.
    EXPECT_TRUE(frameUntil([&] { return read() == expected; })) << read();
    ::setenv("PATH", path.c_str(), 1);

    // Without a user there is no session id to hand over, and the question is not even asked. The
    // empty list also shows that "ok" closed the first popup.
    session()->emptyUser();
    bus()->invoke("auth5", "https://a/b");
    EXPECT_THAT(popups(), IsEmpty());
}

// The Java side calls on threads of its own, while the player goes on.
TEST_F(CommandsTest, MayComeFromAnyThread) {
    // Atomic, as one thread writes it while the other reads it in its loop.
    std::atomic<bool> isDone = false;
    std::thread java([&] {
        for (int i = 0; i < 20; ++i)
            for (const char* name : {"tip", "showNotification", "notice", "ad_click", "user", "pay_callback",
                                     "joinRoom", "showChat", "block", "launcher"})
                EXPECT_EQ(bus()->callNative(name, "refresh score"), "");
        isDone = true;
    });
    // Frames go on beside the calls; joining first would leave the two threads nothing to collide
    // over.
    while (!isDone)
        frame();
    java.join();
    // Calls handed over near the end may still wait when the thread is done, so their work is
    // settled before the checks.
    settle();
    EXPECT_FALSE(server.requests(Wealth).empty());
    // Twenty clicks on the same ad leave a single entry.
    EXPECT_EQ(session()->adClickTimes.count("refresh score1"), 1u);
}

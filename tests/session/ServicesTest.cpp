/*
 * Drives the calls of GameServices against a scripted server and checks both ends: the request
 * that arrives there, and what the reply sets off, namely commands collected in heard, popups on
 * the running scene and changes to the session. Most tests are tables; a loop scripts the answer
 * for the row's path, makes the call, lets settle() finish the traffic and then compares. The rows
 * of a test share one scene and one session, so a loop resets what it compares before the next
 * call. The other tests look at paths built from ids, at the form of the requests and at scores
 * that arrive too late.
 */
#include "support/HallTest.h"

#include "engine/scene/Notifications.h"

using testing::ElementsAre;
using testing::IsEmpty;
using Lines = std::vector<std::string>;

namespace {

class ServicesTest : public HallTest {
protected:
    // hear() makes a command leave a line in heard, its name followed by its argument, such as
    // "give_callback 3 score 500 1 10086". A row can only expect commands registered here or in
    // its own test, so a service that runs a new command needs the name in this list.
    ServicesTest() {
        for (const char* name :
             {"acceptFriend_callback", "acceptRelation_callback", "adItemAction_callback", "addBlock_callback",
              "deleteBlock_callback", "deleteRelation_callback", "give_callback", "property_callback",
              "property_refreshscore_callback", "refuseFriend_callback", "reportad_callback", "requestFriend_callback",
              "showMarket", "launcher", "match_callback"})
            hear(name);
        runScene();
        signIn();
    }
};

// A service, what it sends, and what comes of a reply.
struct Exchange {
    std::function<void(GameServices&)> call;
    const char* path;
    // The method, then the fields as name=value in decoded form. The text is compared as a whole,
    // so a bare "POST" also asserts that no field was sent.
    const char* request;
    const char* reply;
    // Compared as a whole and in order: a command too many or two in the wrong order fails the
    // row.
    Lines heard;
    // A row that leaves this out still asserts something, namely that no popup appeared.
    Lines popups = {};
};

} // namespace

// In the friend rows a zero or missing "k" means success: the service runs its callback and mostly
// shows a tip. Otherwise the command named in "q" runs instead, without callback or tip, so
// acceptFriend with k=3 leaves just "showMarket", while with k=0 the same "q" is ignored.
// deleteRelation also takes a "l" other than zero for a refusal.
TEST_F(ServicesTest, SendWhatTheyAreToldAndTellHowItEnded) {
    // reportAd asks "platform" for ip and then for mac. Both get this one answer, which is why its
    // row expects the same value in c and d.
    hear("platform", "1.2.3.4");
    // Holds the characters that mean something in a form body, and some outside ASCII. Unescaped,
    // the "&" would end the field early and the "+" would arrive as a blank.
    const std::string typed = "50% & a+b=你好";
    // giveAction takes its argument apart: "score 500 1 10086" becomes a=give_score, x=score=500,
    // w=1 and v=10086. A last number of 1 or -1 sends no v, and the trailing "x" adds random=true.
    // With "bean" no field is sent at all, yet the callback still repeats the whole argument. For
    // joinRoom the reply's N decides: 1 shows the tip about a full room and leaves the command in
    // "K" alone, 2 runs that command and shows no tip.
    const Exchange exchanges[] = {
        {[](auto& all) { all.acceptRelation("7"); },
         "/rest/friend2/acceptRelation",
         "POST o=7",
         "{}",
         {"acceptRelation_callback"},
         {"tip accept_relation_ok"}},
        {[](auto& all) { all.acceptFriend("7"); },
         "/rest/friend2/acceptFriend",
         "POST p=7",
         "{\"k\":0,\"q\":\"showMarket\"}",
         {"acceptFriend_callback"},
         {"tip accept_relation_ok"}},
        {[](auto& all) { all.acceptFriend("7"); },
         "/rest/friend2/acceptFriend",
         "POST p=7",
         "{\"k\":3,\"q\":\"showMarket\"}",
         {"showMarket"}},
        {[&](auto& all) { all.requestFriend("7", "0", typed); },
         "/rest/friend2/requestFriend",
         "POST m=0 n=50% & a+b=你好 p=7",
         "{}",
         {"requestFriend_callback"},
         {"tip request_friend_ok"}},
        {[](auto& all) { all.requestFriend("7", "1", ""); },
         "/rest/friend2/requestFriend",
         "POST m=1 p=7",
         "{}",
         {"requestFriend_callback"}},
        {[](auto& all) { all.deleteRelation("7"); },
         "/rest/friend2/deleteFriend",
         "POST p=7",
         "{\"l\":0,\"k\":0}",
         {"deleteRelation_callback"},
         {"tip delete_friend_ok"}},
        {[](auto& all) { all.deleteRelation("7"); },
         "/rest/friend2/deleteFriend",
         "POST p=7",
         "{\"k\":5,\"q\":\"showMarket\"}",
         {"showMarket"}},
        {[](auto& all) { all.deleteRelation("7"); },
         "/rest/friend2/deleteFriend",
         "POST p=7",
         "{\"l\":2,\"q\":\"showMarket\"}",
         {"showMarket"}},
        {[](auto& all) { all.refuseFriend("7"); },
         "/rest/friend2/refuseFriend",
         "POST p=7",
         "{}",
         {"refuseFriend_callback"},
         {"tip refuse_friend_ok"}},
        {[](auto& all) { all.addBlock("12"); },
         "/rest/message2/chat/session/12/block",
         "POST",
         "{}",
         {"addBlock_callback"},
         {"tip block_session_ok"}},
        {[](auto& all) { all.deleteBlock("12"); },
         "/rest/message2/chat/session/12/block",
         "DELETE",
         "{}",
         {"deleteBlock_callback"},
         {"tip delete_block_session_ok"}},

        {[](auto& all) { all.doAction("5"); },
         "/rest/user2/action/5",
         "POST",
         "{\"D\":4,\"A\":\"showMarket\"}",
         {"showMarket"}},
        {[](auto& all) { all.doAction("5"); }, "/rest/user2/action/5", "POST", "{\"D\":4}", {}},
        {[](auto& all) { all.giveAction("score 500 1 10086"); },
         "/rest/user2/action",
         "POST a=give_score v=10086 w=1 x=score=500",
         "{\"b\":3}",
         {"give_callback 3 score 500 1 10086"}},
        {[](auto& all) { all.giveAction("score 500 1 -1 x"); },
         "/rest/user2/action",
         "POST a=give_score w=1 x=score=500&random=true",
         "{\"b\":3}",
         {"give_callback 3 score 500 1 -1 x"}},
        {[](auto& all) { all.giveAction("score 500 1 1"); },
         "/rest/user2/action",
         "POST a=give_score w=1 x=score=500",
         "{\"D\":1,\"A\":\"showMarket\",\"b\":3}",
         {"showMarket"}},
        {[](auto& all) { all.giveAction("bean 500 1 7"); },
         "/rest/user2/action",
         "POST",
         "{}",
         {"give_callback 0 bean 500 1 7"}},

        {[](auto& all) { all.exchangeProperty("12", "mobileNum=138"); },
         "/rest/game2/property/exchange/12",
         "POST 36=mobileNum=138",
         "{\"K\":\"showMarket\"}",
         {"showMarket", "property_callback exchangeSuccess"}},
        {[](auto& all) { all.exchangeProperty("12", ""); },
         "/rest/game2/property/exchange/12",
         "POST",
         "{\"N\":1}",
         {}},
        {[](auto& all) { all.buyPropertyTypes("7"); },
         "/rest/game2/property/buy/7",
         "POST",
         "{\"25\":500}",
         {"property_callback buySuccess"},
         {"tip buy_property_success"}},
        {[](auto& all) { all.consumeProperty("3", "18"); },
         "/rest/game2/property/consume/18",
         "POST",
         "{\"K\":\"showMarket\"}",
         {"property_callback consumeSuccess 3", "property_refreshscore_callback consumeSuccess"}},

        {[](auto& all) { all.reportAd(42); },
         "/rest/ad2/click",
         "POST b=42 c=1.2.3.4 d=1.2.3.4",
         "{\"g\":\"showMarket\"}",
         {"platform ip", "platform mac", "reportad_callback ok"}},
        {[](auto& all) { all.adItemAction("9"); },
         "/rest/ad2/item/9/action",
         "GET",
         "{\"f\":1,\"g\":\"showMarket\"}",
         {"showMarket", "adItemAction_callback ok"}},
        {[](auto& all) { all.adItemAction("9"); }, "/rest/ad2/item/9/action", "GET", "{}", {}},
        {[](auto& all) { all.showDetail("4"); },
         "/rest/game2/product/4/detail",
         "GET",
         "{\"R\":\"A box\"}",
         {},
         {"detail A box"}},

        {[](auto& all) { all.applyMatch(6); },
         "/rest/game2/match/6/member",
         "POST",
         "{\"N\":4,\"K\":\"showMarket\"}",
         {"match_callback apply refused", "showMarket"}},
        {[](auto& all) { all.joinRoom("12"); },
         "/rest/game2/room/12",
         "POST",
         "{\"N\":1,\"K\":\"showMarket\"}",
         {},
         {"tip room_status_full"}},
        {[](auto& all) { all.joinRoom("12"); },
         "/rest/game2/room/12",
         "POST",
         "{\"N\":2,\"K\":\"showMarket\"}",
         {"showMarket"}},
    };
    for (const Exchange& exchange : exchanges) {
        // Several rows share a path, so the reply is needed to tell which one failed.
        SCOPED_TRACE(std::string(exchange.path) + " " + exchange.reply);
        heard.clear();
        // Tips are children of the scene; one left from the row before would be counted by
        // popups() below.
        engine::director().runningScene()->removeAllChildren();
        answer(exchange.path, exchange.reply);
        exchange.call(services);
        settle();
        // The server remembers the requests of earlier rows too, for instance two for
        // acceptFriend, so only the last one belongs to this row.
        EXPECT_EQ(requests(exchange.path).back(), exchange.request);
        EXPECT_EQ(heard, exchange.heard);
        EXPECT_EQ(popups(), exchange.popups);
    }
}

// Runs each case against four kinds of failure. Services that the player waits for show a single
// tip; showDetail, showZones and checkNewPushMsg stay silent, and doActivity reports through its
// callback alone. applyMatch does both, a tip and a refusal to whoever listens for match_callback.
TEST_F(ServicesTest, ShowOneTipWhenTheyFail) {
    const struct {
        std::function<void(GameServices&)> call;
        const char* path;
        Lines popups;
        Lines heard = {};
    } cases[] = {
        {[](auto& all) { all.acceptFriend("7"); }, "/rest/friend2/acceptFriend", {"tip msg3"}},
        {[](auto& all) { all.deleteBlock("7"); }, "/rest/message2/chat/session/7/block", {"tip msg3"}},
        {[](auto& all) { all.doAction("7"); }, "/rest/user2/action/7", {"tip msg3"}},
        {[](auto& all) { all.giveAction("score 500 1 7"); }, "/rest/user2/action", {"tip msg3"}},
        {[](auto& all) { all.buyPropertyTypes("7"); }, "/rest/game2/property/buy/7", {"tip msg3"}},
        {[](auto& all) { all.reportAd(7); }, "/rest/ad2/click", {"tip network_error"}},
        {[](auto& all) { all.adItemAction("7"); }, "/rest/ad2/item/7/action", {"tip network_error"}},
        {[](auto& all) { all.showDetail("7"); }, "/rest/game2/product/7/detail", {}},
        {[](auto& all) { all.joinRoom("7"); }, "/rest/game2/room/7", {"tip msg3"}},
        {[](auto& all) { all.joinMatch(7); }, "/rest/game2/match/7", {"tip msg83"}},
        {[](auto& all) { all.applyMatch(7); },
         "/rest/game2/match/7/member",
         {"tip msg3"},
         {"match_callback apply refused"}},
        {[](auto& all) { all.showZones(99); }, "/rest/game2/zones", {}},
        {[](auto& all) { all.checkNewPushMsg(0); }, "/rest/message2/new", {}},
        {[](auto& all) { all.doActivity("7", "0"); },
         "/rest/game2/activity/7",
         {},
         {"doActivity_callback doActivityFault"}},
        {[](auto& all) { all.executeActivity("7", {}); }, "/rest/game2/activity/7", {"tip msg3"}},
    };
    // Not among the commands of the fixture, but doActivity tells of its failure by this one
    // alone.
    hear("doActivity_callback");
    session()->hallKnowsWishes = false; // they would be repeated
    // giveAction, buyPropertyTypes and others can change the score, so it is kept here and
    // compared once all failures are through.
    const std::int64_t score = session()->user.score;
    // A body that names a command must not be run when the request has failed.
    for (const hall::Fault& fault : {hall::Fault::refuse(500), hall::Fault::cut(),
                                     hall::Fault::answer("<html>showMarket"), hall::Fault::answer("\"showMarket\"")})
        for (const auto& test : cases) {
            SCOPED_TRACE(std::string(test.path) + " " + fault.body);
            heard.clear();
            engine::director().runningScene()->removeAllChildren();
            // The fault is set again for each run, just before the call that is to meet it.
            server.misbehave(test.path, fault);
            test.call(services);
            settle();
            EXPECT_EQ(popups(), test.popups);
            EXPECT_EQ(heard, test.heard);
        }
    EXPECT_EQ(session()->user.score, score);

    // The network is not to blame for a session that has expired.
    engine::director().runningScene()->removeAllChildren();
    server.misbehave("/rest/user2/action/7", hall::Fault::refuse(403));
    services.doAction("7");
    settle();
    EXPECT_THAT(popups(), IsEmpty());
}

// An id is one segment of the path, whatever it contains. Sent as it stands, the one below would
// turn /rest/game2/room/../../user2/logout into /rest/user2/logout and sign the player out.
// Escaped, "/" becomes %2F, "?" %3F, "=" %3D, the blank %20 and "+" %2B, and the request still
// reaches the room service.
TEST_F(ServicesTest, KeepIdsInTheirPlaceInThePath) {
    answer("/rest/game2/room/..%2F..%2Fuser2%2Flogout%3Fa%3D1%20%2B", "{\"N\":2,\"K\":\"showMarket\"}");
    // Only the difference counts, so requests made before this point do not matter.
    const std::size_t before = server.requests().size();
    services.joinRoom("../../user2/logout?a=1 +");
    // Escaping cannot help with these: dots stay as they are in a URL and are resolved as steps in
    // the path, and an empty id leaves a different path. No request may go out for them.
    for (const char* none : {"", ".", ".."})
        services.deleteBlock(none);
    settle();
    EXPECT_THAT(heard, ElementsAre("showMarket"));
    // The one request is that of joinRoom; the three calls of deleteBlock add none.
    EXPECT_EQ(server.requests().size(), before + 1);
}

// No reply is scripted here. The server checks the form of each request by itself and collects
// what it dislikes, so a service with a new or changed request should be called here as well.
TEST_F(ServicesTest, SpeakAsTheHallExpects) {
    services.acceptRelation("7");
    services.acceptFriend("7");
    services.requestFriend("7", "0", "");
    // Called with and without a text because the requests differ: an empty one leaves the field
    // out. The same holds for exchangeProperty below.
    services.requestFriend("7", "0", "hello");
    services.deleteRelation("7");
    services.refuseFriend("7");
    services.addBlock("u:7");
    services.deleteBlock("u:7");
    services.doAction("7");
    services.giveAction("score 500 1 7");
    services.exchangeProperty("1", "");
    services.exchangeProperty("1", "mobileNum=138");
    services.buyPropertyTypes("1");
    services.consumeProperty("1", "1");
    services.reportAd(1);
    services.adItemAction("1");
    services.showDetail("1");
    services.showZones(2);
    services.joinRoom("123456");
    services.joinMatch(1);
    services.applyMatch(1);
    services.doActivity("1", "0");
    services.doBuy("1", "weixin");
    services.onPaySuccess("receipt", "signature");
    services.checkNewPushMsg(0);
    services.onLoginSuccess();
    settle();
    EXPECT_THAT(server.complaints(), IsEmpty());
}

// Which replies may set the score, starting from 100 each time. A purchase takes over "25" when it
// is there and asks for a refresh either way. consumeProperty and executeActivity take it too, but
// treat 0 as nothing told, so the score stays at 100. exchangeProperty ignores the 7 it gets and
// only asks for a refresh.
TEST_F(ServicesTest, KeepTheScoreThatTheServerTells) {
    server.misbehave("/rest/user2/user/wealth", hall::Fault::refuse(403), 100); // it would tell another one
    const struct {
        std::function<void(GameServices&)> call;
        const char* path;
        const char* reply;
        // 64 bits wide, since the first row expects 5000000000, which does not fit into 32.
        std::int64_t score;
        bool needsRefresh;
    } cases[] = {
        {[](auto& all) { all.buyPropertyTypes("1"); }, "/rest/game2/property/buy/1", "{\"25\":5000000000}", 5000000000,
         true},
        {[](auto& all) { all.buyPropertyTypes("1"); }, "/rest/game2/property/buy/1", "{}", 100, true},
        {[](auto& all) { all.consumeProperty("1", "1"); }, "/rest/game2/property/consume/1", "{\"N\":2,\"25\":80}", 80,
         false},
        {[](auto& all) { all.consumeProperty("1", "1"); }, "/rest/game2/property/consume/1", "{\"25\":0}", 100, false},
        {[](auto& all) { all.exchangeProperty("1", ""); }, "/rest/game2/property/exchange/1", "{\"25\":7}", 100, true},
        {[](auto& all) { all.executeActivity("1", {}); }, "/rest/game2/activity/1", "{\"25\":7}", 7, false},
        {[](auto& all) { all.executeActivity("1", {}); }, "/rest/game2/activity/1", "{\"25\":0}", 100, false},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(std::string(test.path) + " " + test.reply);
        // Both values survive from row to row. Without this the second row would start from
        // 5000000000 and could not show that a reply without "25" leaves the score alone.
        session()->user.score = 100;
        session()->needRefresh = false;
        answer(test.path, test.reply);
        test.call(services);
        settle();
        EXPECT_EQ(session()->user.score, test.score);
        EXPECT_EQ(session()->needRefresh, test.needsRefresh);
    }
}

// A round ends between the question and the answer.
TEST_F(ServicesTest, TakeNoCoinsThatNewsHaveOvertaken) {
    // In both cases the session has 300, asks, and is told 700 before the reply arrives, which
    // still says 100. In the first case that old value comes in the reply of consumeProperty, in
    // the second in the first reading of the wealth itself. Whoever shows coins must be told 700
    // and at no time 100.
    constexpr const char* Wealth = "/rest/user2/user/wealth";
    answer("/rest/game2/property/consume/1", R"({"25":100})");
    answer(Wealth, R"({"U":700})");
    const struct {
        std::function<void()> ask;
        // How often the wealth path still answers with the outdated 100 before it goes over to
        // 700.
        int lateReadings;
    } cases[] = {{[] { services.consumeProperty("1", "1"); }, 0}, {GameServices::refreshScore, 1}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.lateReadings);
        session()->takeScore(300);
        server.misbehave(Wealth, hall::Fault::answer(R"({"U":100})"), test.lateReadings);
        test.ask();
        session()->takeScore(700);
        // The observer starts after takeScore(700), so what it collects was caused by the replies
        // and not by that call.
        std::vector<std::int64_t> shown;
        engine::notifications().observe(
            "refreshData", [&shown](const std::any&) { shown.push_back(session()->user.score); }, this);
        settle();
        // A second round for a reading that is only asked for once the first reply has come in.
        settle();
        // The observer holds a reference to shown, which ends with this pass of the loop, so it
        // has to go first.
        engine::notifications().removeAll(this);
        // Each() also accepts an empty list, hence the separate demand that something was shown.
        EXPECT_THAT(shown, testing::AllOf(testing::Not(IsEmpty()), testing::Each(700)));
    }
}

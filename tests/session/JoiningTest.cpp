#include "support/HallTest.h"
#include "ui/MainUtil.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class JoiningTest : public HallTest {
protected:
    JoiningTest() {
        for (const char* name : {"launcher", "showMarket", "match_callback"})
            hear(name);
        addLayout("zone", "<Scene name='zone'/>");
        runScene();
        signIn();
    }

    Zone* addZone(Zone zone) {
        session()->zones.push_back(session()->keep(std::move(zone)));
        return session()->zones.back();
    }
    static void closePopups() { engine::director().runningScene()->removeAllChildren(); }
};

} // namespace

TEST_F(JoiningTest, LeadsToTheZonesTable) {
    session()->games.push_back(session()->keep(Game{21, "", 0, 0, "ws://poker"}));
    session()->user.score = 100;
    const struct {
        Zone zone;
        std::vector<std::string> heard;
    } cases[] = {
        {{.id = 12, .minScore = 100, .gameType = 1, .address = "ws://a"}, {"launcher game_ddz  12 3 ws://a 4"}},
        {{.id = 12, .gameType = 21}, {"launcher game_poker  12 3 ws://poker/12 4"}},
        {{.id = 12, .gameType = 2}, {"launcher game_ddz  12 3  4"}}, // whose address nobody knows
        {{.id = 12, .gameType = 11, .address = "ws://a"}, {}},
        {{.id = 12, .minScore = 101, .gameType = 1, .address = "ws://a"}, {}},
        {{.id = 12, .minScore = 101, .gameType = 1, .address = "ws://a"}, {}}, // tapped twice
    };
    for (const auto& test : cases) {
        heard.clear();
        services.joinGame(&test.zone, 3, 4);
        EXPECT_EQ(heard, test.heard);
    }
    settle();
    EXPECT_EQ(requests("/rest/game2/freecoins").size(), 1u) << "who has too few coins hears where there are some";
}

TEST_F(JoiningTest, OffersTheShopWhereTheHallKnowsOfNoFreeCoins) {
    session()->hallKnowsWishes = false;
    const Zone zone{.id = 12, .minScore = int(session()->user.score) + 1, .gameType = 1, .address = "ws://a"};
    services.joinGame(&zone, 3, 4);
    answer("/rest/game2/match/6/member", R"({"N":1})");
    services.applyMatch(6);
    settle();
    closePopups();
    EXPECT_THAT(heard, ElementsAre("match_callback apply refused", "showMarket", "showMarket"));
    EXPECT_THAT(requests("/rest/game2/freecoins"), IsEmpty());
}

TEST_F(JoiningTest, RemembersTheRoomThatWasJoined) {
    answer("/rest/game2/room/0012", R"({"24":13,"7":1,"8":2,"10":3,"51":{"24":5,"40":1,"42":"ws://a"}})");
    services.joinRoom("0012");
    settle();
    EXPECT_THAT(heard, ElementsAre("launcher game_ddz  5 12 ws://a -1"));
    ASSERT_EQ(session()->rooms.count(13), 1u);
    EXPECT_EQ(session()->rooms[13]->zone->id, 5);
    EXPECT_EQ(session()->rooms[13]->value10, 3);
    EXPECT_THAT(session()->zones, IsEmpty());
}

TEST_F(JoiningTest, LooksForTheZoneOfAMatch) {
    answer("/rest/game2/match/1", R"({"17":5,"19":1,"12":7})");
    answer("/rest/game2/match/2", R"({"17":6,"19":1,"12":"7"})");
    answer("/rest/game2/match/3", R"({"17":99,"19":1})");
    answer("/rest/game2/zones", R"([{"24":6,"40":1,"42":"ws://b"}])");
    addZone({.id = 5, .gameType = 1, .address = "ws://a"});

    services.joinMatch(1);
    settle();
    EXPECT_THAT(requests("/rest/game2/zones"), IsEmpty());
    services.joinMatch(2);
    settle();
    services.joinMatch(3); // of a zone that the server does not tell either
    settle();
    EXPECT_THAT(requests("/rest/game2/zones"), ElementsAre("GET 40=1", "GET 40=1"));
    EXPECT_THAT(heard, ElementsAre("launcher game_ddz  5 7 ws://a 1", "launcher game_ddz  6 -1 ws://b 2"));
}

TEST_F(JoiningTest, OpensTheZoneListOnceItsZonesAreKnown) {
    session()->setIntegerForKey("zone_type", 1);
    services.showZones(99); // the hall has no such game
    settle();
    EXPECT_EQ(session()->getIntegerForKey("zone_type"), 1);
    EXPECT_EQ(engine::director().runningScene()->name(), "");

    services.showZones(2);
    settle();
    EXPECT_EQ(engine::director().runningScene()->name(), "zone");
    services.showZones(2, "round_over");
    frame(0.3f);
    frame(0.3f);
    EXPECT_THAT(popups(), ElementsAre("tip round_over"));
    settle();
    EXPECT_THAT(requests("/rest/game2/zones"), ElementsAre("GET 40=99", "GET 40=2"));
    EXPECT_EQ(session()->getIntegerForKey("zone_type"), 2);

    // The answer to a choice that the player has changed comes last.
    server.answer("/rest/game2/zones", [](const hall::Request& request) {
        return hall::Reply{200, R"([{"24":9)" + request.text("40") + R"(,"40":)" + request.text("40") + "}]"};
    });
    server.misbehave("/rest/game2/zones", hall::Fault::late(0.1));
    services.showZones(3);
    ASSERT_TRUE(frameUntil([&] { return requests("/rest/game2/zones").size() == 3; }));
    services.showZones(4);
    settle();
    EXPECT_TRUE(MainUtil::checkZoneExist(3));
    EXPECT_EQ(session()->getIntegerForKey("zone_type"), 4);
}

// Who has begun to play elsewhere is not taken away from there.
TEST_F(JoiningTest, FollowsTheLastChoiceAlone) {
    answer("/rest/game2/room/12", R"({"24":12,"51":{"24":5,"40":1,"42":"ws://a"}})");
    answer("/rest/game2/match/1", R"({"17":5,"19":1,"12":7})");
    const Zone* zone = addZone({.id = 5, .gameType = 1, .address = "ws://b"});
    const std::function<void()> choices[] = {[&] { services.joinRoom("12"); }, [&] { services.joinMatch(1); }};
    for (const auto& choose : choices) {
        choose();
        services.arrive(); // at a table
        settle();
        EXPECT_THAT(heard, IsEmpty());
    }
    services.joinMatch(1);
    services.joinRoom("12");
    settle();
    EXPECT_THAT(heard, ElementsAre("launcher game_ddz  5 12 ws://a -1"));
    EXPECT_TRUE(zone);
}

TEST_F(JoiningTest, KeepsNobodyWaitingWhenTheHallSaysNothing) {
    addLayout("waiting_global", "<Node/>");
    answer("/rest/game2/room/12", R"({"24":12,"51":{"24":5,"40":1,"42":"ws://a"}})");
    const struct {
        const char* path;
        const char* tip;
        std::function<void()> choose;
    } ways[] = {{"/rest/game2/room/12", "tip msg3", [] { services.joinRoom("12"); }},
                {"/rest/game2/match/1", "tip msg83", [] { services.joinMatch(1); }},
                {"/rest/game2/zones", "tip msg3", [] { services.showZones(1); }}};
    for (const auto& way : ways) {
        server.misbehave(way.path, hall::Fault::late(1));
        way.choose();
        frame(1);
        EXPECT_THAT(popups(), ElementsAre("node_waiting_global"));
        for (int second = 0; second < 10; ++second)
            frame(1);
        EXPECT_THAT(popups(), ElementsAre(way.tip));
        closePopups();
        settle();
        EXPECT_THAT(popups(), IsEmpty()) << "the answer comes too late";
        EXPECT_THAT(heard, IsEmpty());
    }
}

TEST_F(JoiningTest, TellsHowASignUpForAMatchEnded) {
    addLayout("confirm_poor", "<Node name='confirm_poor'/>");
    answer("/rest/game2/freecoins", "{}");
    const struct {
        const char* reply;
        const char* popup;
        std::vector<std::string> heard;
        std::vector<std::string> atOnce = {};
    } cases[] = {
        {R"({"K":"showMarket"})", "tip apply_ok", {"match_callback apply ok", "showMarket"}},
        {"{}", "tip apply_ok", {"match_callback apply ok"}},
        {R"({"N":1})", "confirm_poor match_text_score_low", {}, {"match_callback apply refused"}},
        {R"({"N":2})", "tip match_text_props_low", {"showMarket"}, {"match_callback apply refused"}},
    };
    for (const auto& test : cases) {
        heard.clear();
        answer("/rest/game2/match/6/member", test.reply);
        services.applyMatch(6);
        settle();
        EXPECT_THAT(popups(), ElementsAre(test.popup));
        EXPECT_EQ(heard, test.atOnce);
        heard.clear();
        closePopups();
        EXPECT_EQ(heard, test.heard);
    }
}

TEST_F(JoiningTest, OffersTheShopOverTheNextScreenToo) {
    addLayout("charge", "<Node name='charge'/>");
    bus()->addHandler("showMarket", [](const std::string&) {
        director()->addNode("layout/charge.qel");
        return "";
    });
    answer("/rest/game2/match/6/member", R"({"N":2})"); // the player lacks items
    services.applyMatch(6);
    settle();
    engine::director().replaceScene(engine::Scene::create()); // while the tip is open
    frames(2);
    EXPECT_THAT(popups(), ElementsAre("charge"));
    bus()->removeFunction("showMarket");
}

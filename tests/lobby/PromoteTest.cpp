/*
 * Drives the lobby's column of activity icons against a test hall. The fixture signs in, sets the
 * activity list and registers bus handlers; a test then shows the lobby and runs frames until the
 * expected number of icons is there. This setup has to come before showLobby, because the icons
 * depend on the list and on the offer. From there the tests follow the list through filtering,
 * layout and scrolling to a tap, whose doActivity call they answer by hand through the bus.
 */
#include "lobby/LobbyTest.h"

#include "engine/scene/Scene.h"

using testing::ElementsAre;

namespace {

// Of these six entries two appear by default: 1 has an empty K, 2 names a K without a handler
// here, and 3 and 4 stay hidden until an offer names "ads" and "buy".
constexpr const char* Activities = R"([{"24": 1, "K": "", "W": "没有去处"}, {"24": 2, "K": "nobody"},
    {"24": 3, "K": "videoad", "W": "看视频"}, {"24": 4, "K": "buy", "W": "首充"}, {"24": 17, "K": "show", "W": "红包", "P": 2},
    {"24": 5, "K": "show", "W": "转盘"}])";

} // namespace

class PromoteTest : public LobbyTest {
protected:
    PromoteTest() {
        signIn();
        offerActivities(Activities);
        for (const char* name : {"buy", "videoad", "ads"})
            bus()->addHandler(name,
                              [](const std::string& question) { return question == "ready video" ? "true" : ""; });
    }
    std::vector<std::string> names() const {
        std::vector<std::string> names;
        for (const auto& icon : find("iconList")->children())
            names.push_back(engine::as<engine::Label>(findBelow(icon, "name"))->text());
        return names;
    }
    bool awaitIcons(std::size_t count) {
        return frameUntil([&] { return find("iconList")->childCount() == count; });
    }
    std::size_t reloads() const { return server.requests("/rest/game2/activities").size(); }
};

TEST_F(PromoteTest, ShowsTheActivitiesThatThisDeviceCanRun) {
    showLobby();
    ASSERT_TRUE(awaitIcons(2));
    EXPECT_THAT(names(), ElementsAre("红包", "转盘"));
    const auto& icons = find("iconList")->children();
    EXPECT_EQ(icons[0]->position(), engine::Vec2(0, 60)); // a column of steps of 120 around its middle
    EXPECT_EQ(icons[1]->position(), engine::Vec2(0, -60));
    // Entry 17 carries "P": 2 and shows its tag; entry 5 has no P.
    EXPECT_TRUE(findBelow(icons[0], "tag")->isVisible());
    EXPECT_FALSE(findBelow(icons[1], "tag")->isVisible());

    offer(R"({"w": [{"13": "buy"}], "A": [{"13": "ads", "40": 3}]})");
    showLobby();
    ASSERT_TRUE(awaitIcons(4));
    EXPECT_THAT(names(), ElementsAre("看视频", "首充", "红包", "转盘"));
}

TEST_F(PromoteTest, AsksAgainWhenTheHallWasSilent) {
    server.misbehave("/rest/game2/activities", hall::Fault::cut());
    showLobby();
    // The request must have been made and have failed before the clock moves, or the six seconds
    // would not count towards the next attempt.
    ASSERT_TRUE(frameUntil([&] { return reloads() == 1 && !engine::http().isWaiting(); }));
    pass(6);
    EXPECT_TRUE(awaitIcons(2));
}

TEST_F(PromoteTest, ScrollsALongColumn) {
    std::string many;
    for (int id = 1; id <= 12; ++id)
        many += (id > 1 ? "," : "") + (R"({"K": "show", "W": "红包", "24": )" + std::to_string(id) + "}");
    offerActivities("[" + many + "]");
    showLobby();
    ASSERT_TRUE(awaitIcons(12));
    pass(1);
    const auto& icons = find("iconList")->children();
    const engine::Node* panel = find("activities");
    const auto isInside = [&](const engine::Ref<engine::Node>& icon) { return panel->covers(middleOf(icon)); };
    EXPECT_EQ(find("iconList")->scaleX(), 1);
    EXPECT_TRUE(isInside(icons.front()));
    EXPECT_FALSE(isInside(icons.back()));
    // The drag is longer than the whole column (12 steps of 120 are 1440), so the list has to stop
    // at its end with the last icon in view.
    drag(middleOf(panel), {0, 3000});
    pass(1);
    EXPECT_TRUE(isInside(icons.back()));
}

TEST_F(PromoteTest, LoadsTheListAgainWhenAnActivityIsDone) {
    showLobby();
    ASSERT_TRUE(awaitIcons(2));
    const engine::Node* visit = findBelow(find("iconList")->children()[0], "visit");
    tap(visit);
    tap(visit); // too soon
    EXPECT_THAT(calls, ElementsAre("doActivity:17 1"));
    // A fault removes the callback but asks for no new list.
    bus()->invoke("doActivity_callback", "doActivityFault");
    frame();
    EXPECT_FALSE(bus()->containsFunction("doActivity_callback"));
    EXPECT_EQ(reloads(), 1u);

    // After this pause the same button takes a tap again, which registers the callback anew.
    pass(2.1);
    tap(visit);
    bus()->invoke("doActivity_callback", "doActivitySuccess reload");
    EXPECT_TRUE(frameUntil([&] { return reloads() == 2; }));
    EXPECT_FALSE(bus()->containsFunction("buy_callback"));
}

TEST_F(PromoteTest, HearsNothingOfAnActivityOnceItHasGone) {
    showLobby();
    ASSERT_TRUE(awaitIcons(2));
    tap(findBelow(find("iconList")->children()[0], "visit"));
    EXPECT_TRUE(bus()->containsFunction("doActivity_callback"));
    engine::director().replaceScene(engine::Scene::create());
    frame();
    EXPECT_FALSE(bus()->containsFunction("doActivity_callback"));
    EXPECT_FALSE(bus()->containsFunction("buy_callback"));
}

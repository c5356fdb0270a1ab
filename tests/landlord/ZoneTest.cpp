// From the lobby to a table: the cards of a game's zones.
#include "engine/ui/ListView.h"
#include "landlord/TableTest.h"

TEST_F(TableTest, ATapOnAZoneOpensItsTableOnceAndALockedOneSaysWhatIsMissing) {
    openWindow();
    signIn();
    loadGameData();
    session()->setIntegerForKey("zone_type", 1);
    // A count that is out of date shows the label first. It has to disappear when the fresh count
    // arrives, without the list being opened again.
    session()->getZone(101)->onlineCount = 2; // as it was when he signed in
    show("zone");
    engine::Node* list = find("listView");
    ASSERT_TRUE(list);
    const engine::Node* online = findBelow(engine::as<engine::ListView>(list)->item(0), "onlineLabel");
    ASSERT_TRUE(online && online->isVisible());
    EXPECT_TRUE(frameUntil([=] { return !online->isVisible(); })) << "nobody is there any more";
    look("zones");

    // Both handlers write into one list, so the last check covers the order of the calls as well
    // as their number.
    std::vector<std::string> called;
    const qel::Owner listener = qel::Owner::makeNew();
    bus()->addHandler(
        "showMarket",
        [&](const std::string&) {
            called.push_back("shop");
            return "";
        },
        listener);
    bus()->addHandler(
        "launcher",
        [&](const std::string& line) {
            called.push_back(line);
            return "";
        },
        listener);
    std::vector<engine::Node*> cards;
    for (engine::Node* card : engine::as<engine::ListView>(list)->items())
        cards.push_back(findBelow(card, "cellBtn"));
    ASSERT_EQ(cards.size(), 5u);
    EXPECT_FALSE(findBelow(cards[0], "lockSprite")->isVisible());
    EXPECT_TRUE(findBelow(cards[2], "lockSprite")->isVisible());
    // A locked zone opens a popup with the missing amount instead of a table, and nothing reaches
    // the launcher. Only the tap on its button calls the shop.
    tap(cards[2]);
    ASSERT_TRUE(frameUntil([] { return isShown("shop"); }));
    pass(0.5);
    look("zone_locked");
    EXPECT_THAT(textOf("msg"), testing::HasSubstr("180,000"));
    EXPECT_THAT(textOf("msg"), testing::HasSubstr("每日红包")) << "the free ways that are open";
    tap("shop");
    EXPECT_FALSE(isShown("shop"));
    tap(cards[0]);
    // The second tap follows at once and must add no second line to called.
    tap(cards[0]);
    // The first four letters of the address, http, are cut off and replaced by ws.
    EXPECT_EQ(called,
              (std::vector<std::string>{"shop", "game_ddz  101 -1 ws" + server.url().substr(4) + "/room/landlord"}));
    // The handlers refer to called, a local of this test, so they must leave before it ends.
    listener.leave();
}

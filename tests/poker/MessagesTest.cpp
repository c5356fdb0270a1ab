// What single messages of the room change at a table.
#include "app/Commands.h"
#include "app/GameApplication.h"
#include "engine/scene/Notifications.h"
#include "poker/ScriptedTable.h"

using testing::ElementsAre;

namespace {

std::vector<int> playedBy(PokerSeat seat) {
    return PokerCardManager::getInstance()->getCardBatchData(seat, BATCH_DISCARD)->cards;
}

} // namespace

// The list of what was shown is one for all: a nine is wild, and lies there as a five.
TEST_F(ScriptedTable, WhatTheOthersHeldIsLaidOpenAsItWas) {
    sitDown();
    say(R"({"b": 8})");
    say(R"({"b": 9, "e": 2, "S": [1, 2, 3], "Y": [9]})");
    say(R"({"b": 26, "x": [3, 4, 5], "9": [{"e": 2, "11": -10, "m": [3, 4, 9]}, {"e": 3, "11": 10, "m": [6, 4, 5]}]})");
    ASSERT_TRUE(playUntil([] { return !playedBy(SEAT_LEFT).empty(); }, 10));
    EXPECT_THAT(playedBy(SEAT_RIGHT), ElementsAre(3, 4, 5));
    EXPECT_THAT(playedBy(SEAT_LEFT), ElementsAre(6, 4, 5));
}

TEST_F(ScriptedTable, OnlyWhatCountsForThePlayerChangesHisMultiple) {
    sitDown();
    say(R"({"b": 8})");
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }, 10));
    const struct {
        const char* message;
        const char* multiple;
    } cases[] = {
        {R"({"b": 9, "e": 1, "S": [1, 2, 3], "4": 2, "k": [1, 2, 3, 4]})", "60b"}, // he plays against two
        {R"({"b": 12, "e": 2, "z": 5, "3": 4, "4": 2})", "60b"},
        {R"({"b": 12, "e": 2, "z": 5, "3": 3, "4": 3})", "90b"},
        {R"({"b": 12, "e": 1, "z": 5, "3": 4, "4": 2})", "180b"},
        {R"({"b": 14, "e": 2, "w": [1, 14, 27, 40], "u": 17, "3": 8, "4": 2})", "360b"},
        {R"({"b": 14, "e": 3, "w": [2, 15, 28, 41], "u": 17, "3": 8, "4": 4})", "720b"},
        {R"({"b": 14, "e": 9, "w": [2], "3": 8, "4": 64})", "720b"}, // nobody sits there
    };
    for (const auto& test : cases) {
        say(test.message);
        playUntil([&] { return textOf("betLabel").ends_with(test.multiple); }, 3);
        pass(0.2);
        EXPECT_EQ(textOf("betLabel"), std::string("10f  x  ") + test.multiple) << test.message;
    }
}

TEST_F(ScriptedTable, WhoCannotGoOnBuysCoinsOrLeaves) {
    startUp({.game = server.url()});
    registerCommands(*GameApplication::getInstance(), true);
    sitDown();
    say(R"({"b": 2, "O": 23, "P": 1, "Q": 10, "M": 30000})");
    say(ownJoin());
    say(R"({"b": 26, "9": [{"e": 1, "11": -100, "C": 29999}]})");
    ASSERT_TRUE(playUntil([] { return isShown("continueBtn"); }, 10));
    pass(1);
    tap("continueBtn");
    ASSERT_TRUE(isShown("minScoreNode"));
    pass(1);
    look("low-score");
    tap(findBelow(find("minScoreNode"), "ok"));
    pass(2);
    look("low-score-shop");
    tap("close");
    pass(1);
    ASSERT_TRUE(isShown("minScoreNode")) << "he has bought nothing";

    answer("/rest/user2/user/wealth", R"({"U": 30000})");
    session()->needRefresh = true; // as after a purchase
    engine::notifications().post("refreshData");
    EXPECT_TRUE(playUntil([] { return !isShown("minScoreNode"); }, 10));
    EXPECT_EQ(textOf("scoreLabel"), "30,000");

    session()->user.score = 29999;
    tap("continueBtn");
    pass(1);
    tap(findBelow(find("minScoreNode"), "cancel"));
    EXPECT_TRUE(playUntil([] { return !table(); }, 10));
}

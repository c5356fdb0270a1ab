/*
 * Offers lists of games as the day's data, opens the lobby and checks the strip built from them:
 * which tile stands in which column and row, what a tap on it starts, and when the arrow shows.
 * Taps end in the recording handlers of the fixture, so the lobby stays up and can be tapped
 * again. The data has to be offered before the lobby is shown.
 */
#include "lobby/LobbyTest.h"

#include "engine/ui/ListView.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Null if the column has no such row; the column itself must exist.
const engine::Node* tile(const engine::ListView* strip, std::size_t column, std::size_t row) {
    const engine::Node* node = strip->item(column)->children()[0]->children()[0];
    return row < node->childCount() ? node->children()[row].get() : nullptr;
}

} // namespace

TEST_F(LobbyTest, LeadsFromEachTileToItsGame) {
    signIn();
    standIn("activity");
    // Columns fill from top to bottom: 1 and 2 in the first, 26 and -2 in the second. 99, 999 and
    // -5 get no tile, and -2 leads to the activity screen.
    offer(R"({"U": [{"24": 1}, {"24": 99}, {"24": 999}, {"24": 2}, {"24": -5}, {"24": 26}, {"24": -2}]})");
    showLobby();
    const auto* strip = find<engine::ListView>("gameslistview");
    ASSERT_EQ(strip->itemCount(), 2u);
    EXPECT_EQ(tile(strip, 0, 0)->position(), engine::Vec2(195, 385));
    EXPECT_EQ(tile(strip, 0, 1)->position(), engine::Vec2(195, 125));
    EXPECT_FALSE(isShown("arrow")); // four games fit

    for (const auto& [column, row] : {std::pair{0, 0}, {0, 1}, {1, 0}}) {
        tap(tile(strip, std::size_t(column), std::size_t(row)));
        // A tap too soon after one that opened a game is ignored, so the next has to wait.
        pass(1.6);
    }
    EXPECT_THAT(calls, ElementsAre("showZones:1", "showZones:2", "showZones:26"));
    EXPECT_FALSE(isOpen("activity"));
    tap(tile(strip, 1, 1));
    EXPECT_TRUE(isOpen("activity"));
}

TEST_F(LobbyTest, OpensOneGameForTwoQuickTaps) {
    signIn();
    offer(R"({"U": [{"24": 1}, {"24": 2}]})");
    showLobby();
    const auto* strip = find<engine::ListView>("gameslistview");
    tap(tile(strip, 0, 0));
    // 1.3 seconds after the first tap the second is still ignored; 0.3 seconds later the same tile
    // answers.
    pass(1.3);
    tap(tile(strip, 0, 1));
    pass(0.3);
    EXPECT_THAT(calls, ElementsAre("showZones:1"));
    tap(tile(strip, 0, 1));
    pass(0.3);
    EXPECT_THAT(calls, ElementsAre("showZones:1", "showZones:2"));
}

TEST_F(LobbyTest, TellsByAnArrowThatMoreGamesStandToTheRight) {
    signIn();
    offer(R"({"U": [{"24": 1}, {"24": 2}, {"24": 26}, {"24": 24}, {"24": 25}, {"24": 23}, {"24": -1}]})");
    showLobby();
    const auto* strip = find<engine::ListView>("gameslistview");
    const float shown = strip->contentSize().width / strip->item(0)->contentSize().width;
    EXPECT_FLOAT_EQ(shown, 3) << "none is cut";
    const engine::Node* arrow = find("arrow");
    EXPECT_TRUE(arrow->hasRunningActions()); // it blinks for who has not seen it yet
    pass(6);
    EXPECT_TRUE(isShown("arrow"));

    const engine::Vec2 middle = middleOf(find("gameslistview"));
    drag(middle, {-600, 0}); // a drag that begins on a tile scrolls all the same
    EXPECT_FALSE(isShown("arrow"));
    pass(1);
    // Seven games in two rows make four columns and three fit, so the strip can move by one column
    // at most, however long the drag.
    EXPECT_FLOAT_EQ(strip->innerPosition().x, -strip->item(1)->position().x);
    drag(middle, {600, 0});
    EXPECT_TRUE(isShown("arrow"));
    EXPECT_THAT(calls, IsEmpty());

    showLobby();
    EXPECT_FALSE(find("arrow")->hasRunningActions());
}

TEST_F(LobbyTest, NeedsNoArrowWhereAllGamesAreInView) {
    openWindow({2340, 1080});
    signIn();
    offer(R"({"U": [{"24": 1}, {"24": 2}, {"24": 26}, {"24": 24}, {"24": 25}]})");
    showLobby();
    EXPECT_FALSE(find("arrow")->hasRunningActions()); // it does not blink either
    EXPECT_FALSE(isShown("arrow"));
}

TEST_F(LobbyTest, HasThreeRowsOfGamesOnATablet) {
    openWindow({2048, 1536});
    signIn();
    offer(R"({"U": [{"24": 1}, {"24": 2}, {"24": 26}, {"24": 24}, {"24": 25}]})");
    showLobby();
    const auto* strip = find<engine::ListView>("gameslistview");
    ASSERT_EQ(strip->itemCount(), 2u);
    EXPECT_TRUE(tile(strip, 0, 2));
    EXPECT_FALSE(isShown("arrow"));
    // With three rows, the third game offered ends the first column instead of beginning the
    // second.
    tap(tile(strip, 0, 2));
    pass(0.3);
    EXPECT_THAT(calls, ElementsAre("showZones:26"));
}

// The moment between the tap on a table and the table: its pictures are on their way, and the player may do other
// things.
#include "tables/Opening.h"
#include "poker/PokerTest.h"

class OpeningTest : public PokerTest {
protected:
    void choose(int zone) {
        PokerGameLauncher().invoke(std::to_string(zone) + " -1 " + session()->getZone(zone)->address);
    }
    // Until everything has come that any table shows.
    void waitForAll() {
        bool isReady = false;
        director()->prepare("layout/poker_table.qel", [&](const std::string&) { isReady = true; });
        ASSERT_TRUE(passHere([&] { return isReady; }));
        pass(0.1);
    }
};

TEST_F(OpeningTest, OnlyTheLastChoiceOpens) {
    openLobby();
    choose(ThreePlayers);
    choose(TwoPlayers);
    ASSERT_TRUE(passHere([] { return table(); }));
    waitForAll();
    EXPECT_EQ(table()->table()->zone->id, TwoPlayers);
    EXPECT_EQ(engine::director().sceneCount(), 2u) << "the lobby waits beneath one table";
}

TEST_F(OpeningTest, WhoHasGoneElsewhereStaysThere) {
    openLobby();
    choose(ThreePlayers);
    show("zone");
    waitForAll();
    EXPECT_FALSE(table());
    EXPECT_EQ(engine::director().sceneCount(), 1u);

    choose(ThreePlayers);
    session()->emptyUser(); // as a session that ends from afar
    show("login");
    waitForAll();
    EXPECT_FALSE(table());
}

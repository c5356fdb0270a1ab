/*
 * Plays whole hands against the hall's real room, once for each of the four games, and takes
 * pictures on the way. One test plays from the first tap to the start of a second hand; the other
 * leaves in the middle, lets the room finish without the player, and comes back to the result.
 * Both read the state of the hand from the table's controller and reach into the hall's accounts
 * through server.visit(). Both end by checking that the server has nothing to complain about.
 */
#include "hall/Routes.h"
#include "poker/PokerTest.h"

#include <set>

using testing::IsEmpty;

namespace {

struct Place {
    int zone;
    const char* name;
};

} // namespace

class PokerGames : public PokerTest, public testing::WithParamInterface<Place> {
protected:
    // It hides neither the coins of the others nor what the table says.
    void openCounter() {
        // Leaves the counter open for the picture that follows; the caller closes it with another
        // tap on the same button.
        tap("countBtn");
        ASSERT_TRUE(isShown("countSprite"));
        // The nodes have different parents, so their rectangles can be compared only in the
        // coordinates of the world.
        const auto place = [](const engine::Node* node) {
            return node->nodeToWorld().apply({{}, node->contentSize()});
        };
        const engine::Rect counter = place(find("countSprite"));
        for (const PokerPlayer* player : PokerPlayerManager::getInstance()->getPlayers())
            EXPECT_FALSE(counter.intersects(place(findBelow(player->view, "score"))));
        const engine::Node* conceded = find("checkLabel");
        // The label may not exist in this game or at this moment, and then there is nothing to
        // hide.
        EXPECT_FALSE(conceded && counter.intersects(place(conceded)));
    }
};

TEST_P(PokerGames, AWholeHandIsPlayedAndTheNextOneCanBegin) {
    openTable(GetParam().zone);
    server.visit([](hall::Hall& hall) { // enough for another hand, however this one goes
        hall.accounts.byId(session()->user.id)->score = 50000;
    });
    const std::string game = std::string(GetParam().name) + "-";
    look(game + "0-table");
    tap("startBtn");
    std::set<std::string> seen;
    // The loop below asks again and again, but insert() succeeds only once for a name, so each
    // moment gives one picture.
    const auto lookOnce = [&](const char* what, bool isThere) {
        if (isThere && seen.insert(what).second) look(game + what);
    };
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }));
    int frames = 0;
    // The condition does the playing as well: it counts its own calls in frames and acts at each
    // 60th. The turn is looked at before act(), which may play the cards and take the buttons
    // away.
    ASSERT_TRUE(playUntil([&] {
        lookOnce("1-dealing", frames == 120);
        lookOnce("2-action", frames > 330 && !button("gameb_chupai") && actions()->childByName("clock_0"));
        if (button("gameb_chupai") && !seen.contains("3-turn")) {
            lookOnce("3-turn", true);
            openCounter();
            lookOnce("3-counter", true);
            tap("countBtn");
        }
        if (++frames % 60 == 0) {
            act();
            lookOnce("4-later", frames > 2000);
        }
        return !table()->table()->inHand;
    }));
    pass(2);
    look(game + "5-result");
    pass(3);
    look(game + "6-cards");
    tap("continueBtn");
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }));
    EXPECT_THAT(server.complaints(), IsEmpty());
}

// He was away when the hand ended, and has been given coins since.
TEST_P(PokerGames, AMissedResultIsToldWithTheCoinsOfToday) {
    openTable(GetParam().zone);
    tap("startBtn");
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }));
    pass(3);
    // Leaving takes a transition, so the test waits for the table to be gone and the change of
    // scenes to be over before it moves the room on.
    PokerTableController::sceneExit();
    ASSERT_TRUE(playUntil([] { return !table() && !engine::director().isInTransition(); }));
    server.poker().advance(900);
    std::int64_t coins = 0;
    server.visit([&](hall::Hall& hall) {
        hall::Account& account = *hall.accounts.byId(session()->user.id);
        // The hand must have been counted while he was away, or there would be no missed result to
        // tell.
        EXPECT_EQ(account.played, 1);
        account.earn(50'000, "礼物");
        // Read after the gift, so this is the result of the hand and the 50000 together. A session
        // that took its coins from the old result would never reach this sum, and the wait below
        // would fail.
        coins = account.score;
    });
    PokerGameLauncher().invoke(std::to_string(GetParam().zone) + " -1 " + session()->getZone(GetParam().zone)->address);
    EXPECT_TRUE(playUntil([&] { return isShown("continueBtn") && session()->user.score == coins; }, 20));
    pass(5);
    look(std::string(GetParam().name) + "-missed");
    tap("continueBtn");
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }));
    EXPECT_THAT(server.complaints(), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(All, PokerGames,
                         testing::Values(Place{PokerTest::ThreePlayers, "3p"}, Place{PokerTest::TwoPlayers, "2p"},
                                         Place{PokerTest::FourPlayers, "4p"}, Place{PokerTest::FastGame, "pdk"}),
                         [](const auto& info) { return "Table" + std::string(info.param.name); });

// Nothing that one wants to read or touch lies under something else, from the first turn of a hand to its last amount.
#include "support/Overlaps.h"
#include "hall/Routes.h"
#include "poker/PokerTest.h"

namespace {

class PokerOverlaps : public Overlaps<PokerTest>, public testing::WithParamInterface<TableOnScreen> {
protected:
    // Gathers what must stay clear for expectNothingCovered(): for each player the cards in hand
    // and on the table with three labels, then the labels and buttons of the two panels. Each
    // thing carries its seat in its name, such as "hand of seat 2", so that a failure tells whose
    // card or label it was.
    std::vector<Thing> things() override {
        std::vector<Thing> things;
        for (const PokerPlayer* player : PokerPlayerManager::getInstance()->getPlayers()) {
            const std::string seat = " of seat " + std::to_string(player->seat);
            for (const PokerBatch batch : {BATCH_INHAND, BATCH_DISCARD})
                for (const auto& card : PokerCardManager::getInstance()->getCardBatchData(player->seat, batch)->sprites)
                    add(things, (batch == BATCH_INHAND ? "hand" : "play") + seat, card);
            for (const char* text : {"nickname", "levelName", "score"})
                add(things, text + seat, findBelow(player->view, text));
        }
        for (const char* panel : {"nodeActionTab", "nodeResult"})
            for (const auto& child : find(panel)->children()) {
                // The verdict and the notices have more air around them than they are high.
                if (!engine::as<engine::Label>(child.get()) && !engine::as<engine::Button>(child.get())) continue;
                // Children of a panel can share a name, so the number of things gathered so far is
                // added to keep each one apart.
                add(things, panel + ("/" + child->name()) + std::to_string(things.size()), child.get());
            }
        return things;
    }
};

} // namespace

TEST_P(PokerOverlaps, NothingLiesOnAnythingElse) {
    drawnFrames_ = 1000;
    openTable(GetParam().zone, GetParam().pixels);
    for (int hand = 1; hand <= 4; ++hand) {
        // The account in the hall and the session's own copy are both set back to 50000 before
        // each hand, so that the losses of one hand cannot keep the player out of the next.
        server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->score = 50000; });
        session()->user.score = 50000;
        tap(hand == 1 ? "startBtn" : "continueBtn");
        ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }));
        for (int turn = 1; table()->table()->inHand; ++turn) {
            playUntil([] { return !table()->table()->inHand || !actions()->children().empty(); });
            rest();
            // The hand can end while playUntil() waits or during the rest, and then there is no
            // turn left to look at or to act in.
            if (!table()->table()->inHand) break;
            const std::string when = "hand " + std::to_string(hand) + ", turn " + std::to_string(turn);
            expectNothingCovered(when);
            look("overlap-" + std::to_string(hand) + "-" + std::to_string(turn));
            act();
        }
        // The end of a hand is measured only once the button for the next one is there, and four
        // seconds later, when the amounts have had time to appear.
        ASSERT_TRUE(playUntil([] { return isShown("continueBtn"); }));
        pass(4);
        look("end-" + GetParam().title() + "-" + std::to_string(hand));
        expectNothingCovered("the end of hand " + std::to_string(hand));
    }
}

// Each of the four games runs on each screen that onAllScreens() gives. The title of a pair names
// both the test and its pictures of a hand's end.
INSTANTIATE_TEST_SUITE_P(All, PokerOverlaps,
                         testing::ValuesIn(onAllScreens({{"two", PokerTest::TwoPlayers},
                                                         {"three", PokerTest::ThreePlayers},
                                                         {"four", PokerTest::FourPlayers},
                                                         {"fast", PokerTest::FastGame}})),
                         [](const auto& info) { return info.param.title(); });

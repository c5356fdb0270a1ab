// What single messages of the room change at a table.
#include "app/Commands.h"
#include "app/GameApplication.h"
#include "engine/scene/Notifications.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"
#include "poker/ScriptedTable.h"
#include "poker/kit/PokerTableTopController.h"

using testing::ElementsAre;

namespace {

// Gives a copy of the card ids that lie played before a seat. Seats count from the player's own
// chair: with three at the table, position 2 is SEAT_RIGHT and position 3 is SEAT_LEFT.
std::vector<int> playedBy(PokerSeat seat) {
    return PokerCardManager::getInstance()->getCardBatchData(seat, BATCH_DISCARD)->cards;
}

} // namespace

// The list of what was shown is one for all: a nine is wild, and lies there as a five.
TEST_F(ScriptedTable, WhatTheOthersHeldIsLaidOpenAsItWas) {
    sitDown();
    say(R"({"b": 8})");
    say(R"({"b": 9, "e": 2, "S": [1, 2, 3], "Y": [9]})");
    // Position 2 held 3, 4, 9 and "x" lists 3, 4, 5, so the wild nine has to lie as a five.
    // Position 3 held 6, 4, 5, of which the six is not in "x", and its cards must come out
    // unchanged.
    say(R"({"b": 26, "x": [3, 4, 5], "9": [{"e": 2, "11": -10, "m": [3, 4, 9]}, {"e": 3, "11": 10, "m": [6, 4, 5]}]})");
    ASSERT_TRUE(playUntil([] { return !playedBy(SEAT_LEFT).empty(); }, 10));
    EXPECT_THAT(playedBy(SEAT_RIGHT), ElementsAre(3, 4, 5));
    EXPECT_THAT(playedBy(SEAT_LEFT), ElementsAre(6, 4, 5));
}

TEST_F(ScriptedTable, NobodyOwesCoinsAsHeHasWonMoreThanCanBeCounted) {
    sitDown();
    // An empty seat counts as not having the coins, so a wait goes on until somebody sits there or
    // the limit is reached.
    const auto hasCoins = [](PokerSeat seat, std::int64_t coins) {
        const PokerPlayer* player = PokerPlayerManager::getInstance()->getPlayerBySeat(seat);
        return player && player->score == coins;
    };
    say(R"({"b": 8})");
    say(R"({"b": 26, "9": [{"e": 2, "11": 5, "C": 5}, {"e": 3, "11": 5, "C": 5}]})");
    ASSERT_TRUE(playUntil([&] { return hasCoins(SEAT_RIGHT, 5) && hasCoins(SEAT_LEFT, 5); }, 10));
    // Here "C" is left out, so the coins have to be counted from the old ones. The number is the
    // largest that a signed 64-bit integer holds: 5 more does not fit, and position 2 stays at 5,
    // while position 3 goes to 5 + 6 = 11.
    say(R"({"b": 26, "9": [{"e": 2, "11": 9223372036854775807}, {"e": 3, "11": 6}]})");
    // Position 3 reaching 11 shows that the message has been worked through. Without this wait the
    // 5 of position 2 would prove nothing, as it stood there before.
    ASSERT_TRUE(playUntil([&] { return hasCoins(SEAT_LEFT, 11); }, 10));
    EXPECT_TRUE(hasCoins(SEAT_RIGHT, 5));
}

TEST_F(PokerTest, AHallThatEndsSaysSo) {
    openTable(ThreePlayers);
    endHall();
    EXPECT_TRUE(playUntil([] { return !table(); }, 20));
}

// Lets the three others speak in turn and measures from the words to every face. The words must
// keep 30 units off all faces, the speaker's too, and be nearest to his.
TEST_F(ScriptedTable, WordsStandAtTheirSpeakerAndCoverNobodysFace) {
    sitDown();
    say(R"({"b": 0, "e": 1, "F": 4, "J": 108, "l": 25, "f": [{"e": 2, "g": 7}, {"e": 3, "g": 8}, {"e": 4, "g": 9}], "g": )" +
        std::to_string(session()->user.id) + "}");
    // A player at SEAT_TOP means that the table has changed over to four and the others from the
    // message are seated.
    ASSERT_TRUE(playUntil([] { return PokerPlayerManager::getInstance()->getPlayerBySeat(SEAT_TOP); }, 10));
    for (const int speaker : {7, 8, 9}) {
        const std::string name = "words of " + std::to_string(speaker);
        say(R"({"b": 3, "n": 0, "r": 1, "p": )" + std::to_string(speaker) + "}");
        ASSERT_TRUE(playUntil([&] { return find(name); }, 10));
        look("words-" + std::to_string(speaker));
        const engine::Rect words = find(name)->boundingBox();
        int nearest = 0;
        float least = 1e9f;
        for (const PokerPlayer* player : PokerPlayerManager::getInstance()->getPlayers()) {
            const engine::Vec2 face = player->view->position();
            // Clamping the face to the box gives the point of the box closest to it. A face at x
            // 100 beside words from 150 to 250 is clamped to 150, which makes 50 across; a face
            // inside the box gives a gap of 0 and fails.
            const float gap = std::hypot(face.x - std::clamp(face.x, words.x, words.x + words.width),
                                         face.y - std::clamp(face.y, words.y, words.y + words.height));
            EXPECT_GE(gap, 30) << speaker << " covers " << player->id;
            // Has to come before the next line: once the least gap is lowered to this one, the
            // comparison could never be true.
            if (gap < least) nearest = player->id;
            least = std::min(least, gap);
        }
        EXPECT_EQ(nearest, speaker);
    }
}

TEST_F(ScriptedTable, AMatchShowsTheRankInPlaceOfTheFeesUntilTheNextHand) {
    constexpr int Rank = 463;
    // Looks for the rank by its tag beside the fee label. The label is only hidden while the rank
    // stands, so it can still be found and asked for its parent.
    const auto rank = [] { return find("ticketLabel")->parent()->childByTag(Rank); };
    sitDown();
    answer("/rest/game2/match/7/userank", R"({"34": 12})");
    // Ties the table to the answer laid ready above, whose path holds the same 7. It is set before
    // the hand ends, because the rank comes with the result.
    table()->table()->matchId = 7;
    say(R"({"b": 8})");
    say(R"({"b": 26, "9": [{"e": 1, "11": 10}, {"e": 2, "11": -10}]})");
    ASSERT_TRUE(playUntil([&] { return rank(); }, 10));
    look("poker-rank");
    EXPECT_FALSE(isShown("ticketLabel"));
    say(R"({"b": 8})");
    EXPECT_TRUE(playUntil([&] { return !rank(); }, 10));
    EXPECT_TRUE(isShown("ticketLabel"));
}

// Plays seven messages at one table and reads the multiple after each. The rows build on each
// other: "3": 4 with "4": 2 leaves 60b when it comes from position 2, but as the player's own it
// makes 180b out of the 90b before it. So no row can be moved or taken out alone.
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
        // The outcome is not checked here, so that a failure shows the text that stood there
        // instead. The ending is enough for waiting but not for the check: "360b" also ends with
        // "60b".
        playUntil([&] { return textOf("betLabel").ends_with(test.multiple); }, 3);
        // Where the multiple must stay as it is, the wait above ends at once. This pause gives the
        // message time to change it wrongly.
        pass(0.2);
        EXPECT_EQ(textOf("betLabel"), std::string("10f  x  ") + test.multiple) << test.message;
    }
}

// The nine is wild: 9 and 3 are laid down as 16 and 3. As 16 is 3 + 13, both are of one rank, and
// the log has to name dui3.
TEST_F(ScriptedTable, APlayIsNamedByWhatItsCardsStandFor) {
    std::string said;
    // The sink writes the string and the wait reads it; the lock keeps them apart if a line is
    // logged from another thread.
    std::mutex mutex;
    engine::setLogSink([&](const std::string& line) {
        const std::lock_guard lock(mutex);
        if (line.starts_with("effectname==")) said = line;
    });
    sitDown();
    say(R"({"b": 8})");
    say(R"({"b": 9, "e": 2, "S": [1, 2, 4], "Y": [9]})");
    say(R"({"b": 14, "e": 2, "Z": 1, "w": [9, 3], "x": [16, 3], "u": 2})");
    // Not an ASSERT, which would leave the test before the sink is taken off, while the sink still
    // refers to two locals.
    EXPECT_TRUE(playUntil(
        [&] {
            const std::lock_guard lock(mutex);
            return !said.empty();
        },
        10));
    engine::setLogSink(nullptr);
    EXPECT_EQ(said, "effectname==dui3.mp3");
}

TEST_F(ScriptedTable, WhoCanBeatNothingPassesByHimself) {
    sitDown();
    say(R"({"b": 8})");
    // An empty "w" leaves him nothing to play. The limit of 7 below is shorter than the 20 in "A",
    // so a pass that came only when his time ran out would be too late.
    say(R"({"b": 13, "e": 1, "Z": 0, "8": 1, "A": 20, "w": []})");
    EXPECT_TRUE(playUntil([this] { return heard(PokerMessageCode::Pass) > 0; }, 7));
    // Leaves time for a second pass, which the count of 1 would then betray.
    pass(3);
    EXPECT_EQ(heard(PokerMessageCode::Pass), 1);
    EXPECT_EQ(heard(PokerMessageCode::Auto), 0) << "and keeps his cards in hand";
}

// By the time that passes at the table, and not by a clock that somebody may set.
TEST_F(ScriptedTable, ARoomThatSaysNothingForSecondsIsCalledAgain) {
    sitDown();
    say(R"({"b": 8})");
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }, 10));
    // Eleven seconds of silence must bring a ping but nothing on the screen yet; the sign may
    // appear only in the three that follow.
    pass(11);
    EXPECT_FALSE(isShown("reconnectNode"));
    // Waits at most 1000 times 0.01 seconds, about ten in all, so a ping that does not come ends
    // in a failure and not in a hang.
    for (int i = 0; i < 1000 && heard(PokerMessageCode::Ping) == 0; ++i)
        engine::waitForPosted(0.01); // the room hears it in its own time, and none passes at the table
    EXPECT_GT(heard(PokerMessageCode::Ping), 0);
    pass(3);
    EXPECT_TRUE(isShown("reconnectNode"));
}

// What a hand has brought that ended while the line was cut.
TEST_F(ScriptedTable, WhoComesBackTooLateSeesTheCoinsThatHeHasNow) {
    sitDown();
    say(R"({"b": 8})");
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }, 10));
    // Has to lie ready before the next message, which makes the table ask for it: the room is told
    // anew while the table still believes itself in a hand.
    answer("/rest/user2/user/wealth", R"({"U": 12345})");
    say(R"({"b": 2, "O": 23, "P": 1, "Q": 10, "4": 15})");
    EXPECT_TRUE(playUntil([] { return textOf("scoreLabel") == "12,345"; }, 10)) << textOf("scoreLabel");
}

// A round that the hall has called off leaves no "pass" to whoever plays the next one.
TEST_F(ScriptedTable, NobodyHasPassedBeforeTheRoundBegins) {
    // The node carries the seat in its name, so this asks only about the right seat, where
    // position 2 sits.
    const auto hasPassed = [] { return find("words_" + std::to_string(int(SEAT_RIGHT))); };
    sitDown();
    say(R"({"b": 8})");
    say(R"({"b": 17, "e": 2})");
    ASSERT_TRUE(playUntil(hasPassed, 10));
    say(ownJoin());
    EXPECT_TRUE(playUntil([&] { return !hasPassed(); }, 10));
}

// The friend for whom the house has played gets his chair back: he has neither won nor lost.
TEST_F(ScriptedTable, AResultGoesWithWhomItIsAbout) {
    sitDown();
    say(R"({"b": 8})");
    say(R"({"b": 26, "9": [{"e": 2, "11": -50}, {"e": 3, "11": 50}]})");
    // Looks only at the direct children of the result panel. Without a panel it answers false, so
    // the wait for "-50" to go would also end if the whole panel had been closed; the check for
    // "+50" after it rules that out.
    const auto isSaid = [](const std::string& change) {
        const engine::Node* panel = find("nodeResult");
        return panel && std::ranges::any_of(panel->children(), [&](const auto& child) {
                   const auto* label = engine::as<engine::Label>(child.get());
                   return label && label->text() == change;
               });
    };
    ASSERT_TRUE(playUntil([&] { return isSaid("-50"); }, 10));
    say(R"({"b": 0, "e": 2, "g": 9, "j": "Bo"})");
    EXPECT_TRUE(playUntil([&] { return !isSaid("-50"); }, 10));
    EXPECT_TRUE(isSaid("+50"));
}

// First the cards, then the names of those who pay and are paid, then all amounts with what everybody has now.
class EndOfHand : public ScriptedTable {
protected:
    // Plays one hand that the player wins by 100 and stops as soon as the button to go on is
    // there; the tests count their steps from that moment. With 2 wins kept from before, this one
    // is the third and brings the medal. An ASSERT in here leaves only this method, and the test
    // itself runs on.
    void endHand(int winsBefore = 0) {
        sitDown();
        session()->setIntegerForKey("continueWinCount", winsBefore);
        say(R"({"b": 0, "e": 2, "g": 7, "j": "Bo", "C": 500})");
        say(R"({"b": 8})");
        ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }, 10));
        pass(2);
        ASSERT_FALSE(isNamed());
        say(R"({"b": 26, "9": [{"e": 1, "11": 100, "C": 20100}, {"e": 2, "11": -100, "C": 400}]})");
        ASSERT_TRUE(playUntil([] { return isShown("continueBtn"); }, 10));
    }
    // Somebody must sit at position 2, or there is no view to look in; endHand() seats Bo there.
    static engine::Label* ofOther(const char* label) {
        return engine::as<engine::Label>(findBelow(PokerPlayerManager::getInstance()->getPlayerByPos(2)->view, label));
    }
    // Counts the node itself and the whole tree below it. A label whose parent is hidden is not
    // counted, though it may be visible by itself.
    static int countTexts(const engine::Node* node, const std::string& text) {
        const auto* label = engine::as<const engine::Label>(node);
        int count = label && label->text() == text && label->isVisibleInTree();
        for (const auto& child : node->children())
            count += countTexts(child.get(), text);
        return count;
    }
    static bool isNamed() { return ofOther("nickname")->isVisible(); }
    static std::string coins() { return textOf("scoreLabel") + " " + ofOther("score")->text(); }
};

// Counted from the moment the button appears: at 0 neither names nor new coins, at 1.5 the names,
// at 2.5 the coins, 20,000 + 100 and 500 - 100.
TEST_F(EndOfHand, IsToldInSteps) {
    endHand();
    EXPECT_FALSE(isNamed());
    EXPECT_EQ(coins(), "20,000 500");
    pass(1.5);
    EXPECT_TRUE(isNamed());
    EXPECT_EQ(coins(), "20,000 500");
    pass(1);
    EXPECT_EQ(coins(), "20,100 400");
}

// With a medal the button comes later: the amounts, which without one are still the old ones at
// this point, have to be told by then.
TEST_F(EndOfHand, NobodyCanGoOnBeforeHeHasSeenHisMedal) {
    endHand(2);
    EXPECT_TRUE(isShown("liansheng"));
    EXPECT_EQ(coins(), "20,100 400") << "the amounts come first";
    pass(1);
    look("poker-medal");
}

TEST_F(EndOfHand, NamesFourPlayersOnceEach) {
    sitDown();
    say(R"({"b": 0, "e": 1, "F": 4, "J": 108, "l": 25, "f": [{"e": 2, "g": 7, "j": "Al"}, {"e": 3, "g": 8, "j": "Bo"},
                                                             {"e": 4, "g": 9, "j": "Cy"}], "g": )" +
        std::to_string(session()->user.id) + "}");
    say(R"({"b": 8})");
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }, 10));
    pass(2);
    say(R"({"b": 26, "9": [{"e": 1, "11": 30}, {"e": 2, "11": -10, "m": [1]}, {"e": 3, "11": -10, "m": [2]},
                           {"e": 4, "11": -10, "m": [3]}]})");
    ASSERT_TRUE(playUntil([] { return isShown("continueBtn"); }, 10));
    pass(4);
    look("poker-four-names");
    // The whole scene is searched, so a name that stood both at the seat and with the result would
    // count 2 and fail.
    for (const char* name : {"Al", "Bo", "Cy"})
        EXPECT_EQ(countTexts(engine::director().runningScene(), name), 1) << name;
}

// Both in the strip and in a tip, which is how friends are told.
class WaitingOthers : public EndOfHand, public testing::WithParamInterface<engine::Size> {
protected:
    // Nodes with different parents can only be compared in world coordinates. The area is that of
    // the node's own content size, without its children.
    static engine::Rect areaOf(const engine::Node* node) {
        return node->nodeToWorld().apply({{}, node->contentSize()});
    }
};

TEST_P(WaitingOthers, AreNamedWhereNothingIsCovered) {
    sitDown(GetParam());
    session()->setIntegerForKey("continueWinCount", 2);
    say(R"({"b": 0, "e": 1, "F": 4, "J": 108, "l": 25, "f": [{"e": 2, "g": 7, "j": "爱喝茶的小明"},
            {"e": 3, "g": 8, "j": "西湖边的老李"}, {"e": 4, "g": 9, "j": "东北一枝花"}], "g": )" +
        std::to_string(session()->user.id) + "}");
    say(R"({"b": 8})");
    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }, 10));
    pass(2);
    say(R"({"b": 26, "9": [{"e": 1, "11": 30000}, {"e": 2, "11": -10000, "m": [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12]},
            {"e": 3, "11": -10000, "m": [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16]},
            {"e": 4, "11": -10000, "m": [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15]}]})");
    ASSERT_TRUE(playUntil([] { return isShown("liansheng") && isShown("continueBtn"); }, 10));
    pass(2);
    for (const char* kind : {"4", "2"})
        say(std::string(R"({"b": 3, "n": )") + kind +
            R"(, "q": "爱喝茶的小明、西湖边的老李、东北一枝花在等您打下一局"})");
    ASSERT_TRUE(playUntil([] { return isShown("tip"); }, 5));
    pass(1.2);
    look("poker-four-wait-" + std::to_string(int(GetParam().width)));
    EXPECT_FALSE(isShown("nodeNotice")) << "the medal stands there";
    const engine::Rect tip = areaOf(findBelow(find("tip"), "panel"));
    // A node that is absent, hidden or of no width covers nothing and passes.
    const auto expectFree = [&tip](const engine::Node* node, const std::string& name) {
        EXPECT_FALSE(node && node->contentSize().width > 0 && node->isVisibleInTree() && tip.intersects(areaOf(node)))
            << name;
    };
    for (const auto& child : find("nodeResult")->children())
        expectFree(child.get(), child->name());
    for (const PokerPlayer* player : PokerPlayerManager::getInstance()->getPlayers())
        for (const char* text : {"nickname", "levelName", "score"})
            expectFree(findBelow(player->view, text), text);

    // Going on takes the medal away, and the notice that was held back must now appear instead of
    // being lost.
    tap("continueBtn");
    pass(1.2);
    EXPECT_TRUE(isShown("nodeNotice"));
}

// One screen is about 1.78 times as wide as high, the other 2.17. The width is part of the
// picture's name, so the two runs do not share one.
INSTANTIATE_TEST_SUITE_P(Phones, WaitingOthers, testing::Values(engine::Size{1334, 750}, engine::Size{2340, 1080}));

// No pause stands between the tap and the checks, so the names and coins must not depend on the
// steps still waiting.
TEST_F(EndOfHand, WhoGoesOnEarlyWaitsForNothing) {
    endHand();
    tap("continueBtn");
    EXPECT_TRUE(isNamed());
    EXPECT_EQ(coins(), "20,100 400");
}

// The new hand cuts the telling short: the coins must be set all the same, and the names stay
// hidden. The pause of 3 is longer than the 2.5 that the steps take, so a step left running would
// show up.
TEST_F(EndOfHand, IsOverWhenTheNextHandBegins) {
    endHand();
    say(R"({"b": 8})");
    ASSERT_TRUE(playUntil([] { return !isShown("continueBtn"); }, 10));
    EXPECT_EQ(coins(), "20,100 400");
    pass(3);
    EXPECT_FALSE(isNamed());
}

// The hall has been started anew in the middle of it.
TEST_F(ScriptedTable, TheHouseDoesNotPlayOnWhenTheHandIsGone) {
    sitDown();
    say(R"({"b": 8})");
    say(R"({"b": 19})");
    ASSERT_TRUE(playUntil([] { return isShown("cancelAutoBtn"); }, 10));
    // No result has ended the hand, so the state of the room alone has to take the button away.
    say(R"({"b": 2, "O": 23, "P": 1, "Q": 10, "4": 15})");
    EXPECT_TRUE(playUntil([] { return !isShown("cancelAutoBtn"); }, 10));
}

// The clock proves that the turn has arrived; only then does the absence of the two buttons mean
// something. They must come with the tap on cancel, without the room telling the turn again.
TEST_F(ScriptedTable, NothingElseIsOfferedWhileTheHousePlays) {
    sitDown();
    say(R"({"b": 8})");
    say(R"({"b": 19})");
    say(R"({"b": 13, "e": 1, "Z": 1, "w": [[3]]})");
    ASSERT_TRUE(playUntil([] { return actions()->childByName("clock"); }, 10));
    EXPECT_FALSE(button("gameb_chupai") || button("gameb_tishi"));
    tap("cancelAutoBtn");
    EXPECT_TRUE(button("gameb_chupai") && button("gameb_tishi"));
}

// Follows a player who is one coin short: "M" asks for 30,000 and the hand leaves him 29,999. He
// looks into the shop and buys nothing, then has enough, then is short again and leaves.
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
    settle();
    look("low-score");
    const std::string reason = director()->getResource("poker", "score_low");
    EXPECT_THAT(textOf("msg"), testing::StartsWith(reason + "\n还差 1 金币。")) << "before what can be done";
    EXPECT_EQ(engine::as<engine::Button>(findBelow(find("minScoreNode"), "cancel"))->title(), "离开牌桌");
    tap(findBelow(find("minScoreNode"), "ok"));
    pass(2);
    look("low-score-shop");
    tap("close");
    pass(1);
    ASSERT_TRUE(isShown("minScoreNode")) << "he has bought nothing";

    // Exactly the least sum, which has to be enough. The answer is laid ready before
    // refreshScore() asks for it.
    answer("/rest/user2/user/wealth", R"({"U": 30000})");
    GameServices::refreshScore(); // as after a purchase
    EXPECT_TRUE(playUntil([] { return !isShown("minScoreNode"); }, 10));
    EXPECT_EQ(textOf("scoreLabel"), "30,000");

    session()->user.score = 29999;
    engine::notifications().post("refreshData"); // as when an answer has told his coins
    EXPECT_EQ(textOf("scoreLabel"), "29,999");
    tap("continueBtn");
    pass(1);
    tap(findBelow(find("minScoreNode"), "cancel"));
    EXPECT_TRUE(playUntil([] { return !table(); }, 10));
}

// --- What lies over a table, and the back key

class TableWindows : public ScriptedTable {
protected:
    static int countBelow(const engine::Node* node, const std::string& name) {
        int count = node->name() == name;
        for (const auto& child : node->children())
            count += countBelow(child.get(), name);
        return count;
    }
    static int count(const std::string& name) { return countBelow(engine::director().runningScene(), name); }
    // Deals four cards and waits until the dealing is over. Tests whose messages name a number of
    // cards build on these four.
    void beginHand() {
        say(R"({"b": 8})");
        say(R"({"b": 4, "e": 1, "k": [1, 2, 3, 4]})");
        ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }, 10));
        pass(6);
    }
};

TEST_F(TableWindows, TwoQuickTapsShareOnePicture) {
    sitDown();
    say(R"({"b": 26, "9": [{"e": 1, "11": 100, "C": 20100}]})");
    ASSERT_TRUE(playUntil([] { return isShown("shareBtn"); }, 10));
    pass(1);
    tapTwice("shareBtn");
    ASSERT_TRUE(playUntil([] { return count("share") > 0; }, 10));
    // A second picture might come a little later than the first, so it is given time before they
    // are counted.
    pass(1);
    look("share");
    EXPECT_EQ(count("share"), 1);
}

// In "1" a turn says how many cards he should hold. He has four and is told nine, so the table
// waits for his cards, and two such turns must open one window. Message 27 gives him nine, and a
// turn that says four makes the table wait again.
TEST_F(TableWindows, WhoWaitsForHisCardsCanGoBackToTheHall) {
    sitDown();
    beginHand();
    for (int turn = 0; turn < 2; ++turn)
        say(R"({"b": 13, "e": 1, "Z": 1, "1": 9, "w": [[1]]})");
    ASSERT_TRUE(playUntil([] { return isShown("syncNode"); }, 10));
    pass(1);
    look("sync");
    EXPECT_EQ(count("syncNode"), 1);
    say(R"({"b": 27, "e": 1, "m": [1, 2, 3, 4, 5, 6, 7, 8, 9]})");
    EXPECT_TRUE(playUntil([] { return !isShown("syncNode"); }, 10));
    say(R"({"b": 13, "e": 1, "Z": 1, "1": 4, "w": [[1]]})");
    ASSERT_TRUE(playUntil([] { return isShown("syncNode"); }, 10));
    pressBack();
    EXPECT_TRUE(playUntil([] { return !table(); }, 10));
    EXPECT_FALSE(isShown("popup")) << "he is not asked again";
}

TEST_F(TableWindows, WhoWaitsForTheLineCanGoBackToTheHall) {
    sitDown();
    beginHand();
    table()->gameReconnect(poker::Line::Lost);
    pass(0.5);
    look("reconnect");
    ASSERT_TRUE(isShown("reconnectNode"));
    table()->gameReconnect(poker::Line::GivenUp);
    pass(0.5);
    look("reconnect-failed");
    pressBack();
    EXPECT_TRUE(playUntil([] { return !table(); }, 10));
}

// Each press takes away the window and no more: "popup", the question whether to leave, must not
// come up with it.
TEST_F(TableWindows, TheBackKeyClosesWhatLiesOverTheTable) {
    sitDown();
    beginHand();
    table()->viewShowBetDetail();
    pass(0.5);
    look("bets");
    ASSERT_TRUE(isShown("bets"));
    pressBack();
    pass(0.5);
    EXPECT_FALSE(isShown("bets"));
    EXPECT_FALSE(isShown("popup"));
    tap("chatTextBtn");
    ASSERT_TRUE(isShown("textListView"));
    pressBack();
    pass(0.5);
    EXPECT_FALSE(isShown("textListView"));
    EXPECT_FALSE(isShown("popup"));
}

TEST_F(TableWindows, TheRulesLeadNobodyAwayFromHisHand) {
    startUp({.game = server.url()});
    registerCommands(*GameApplication::getInstance(), true);
    const auto readArticle = [this] {
        ASSERT_TRUE(playUntil([] { return isShown("infoname"); }, 10));
        pass(0.5);
    };
    openWindow();
    signIn();
    show("main");
    // Opened from the lobby first, where the actions must be there. Without this half the check at
    // the table would also pass if nothing carried that name.
    bus()->invoke("showShare", "1 3");
    readArticle();
    EXPECT_TRUE(isShown("shareActions"));
    look("article-lobby");

    sitDown();
    say(R"({"b": 2, "O": 23, "P": 1, "Q": 10, "4": 15, "17": 1})");
    say(ownJoin());
    beginHand();
    tap("helpBtn");
    tap("detailBtn");
    readArticle();
    EXPECT_FALSE(isShown("shareActions"));
    look("article-table");
}

TEST_F(TableWindows, TheLastResultCanBeSeenAgain) {
    sitDown();
    table()->viewResultHistory();
    pass(0.5);
    EXPECT_FALSE(isShown("listView"));
    beginHand();
    EXPECT_FALSE(isShown("resultBtn"));
    say(R"({"b": 26, "9": [{"e": 1, "11": -1200, "C": 18800}, {"e": 2, "11": 600, "C": 1234567, "j": "湖心亭看雪"},
                           {"e": 3, "11": 600, "C": 60600, "j": "炸弹留到过年再出的人"}]})");
    ASSERT_TRUE(playUntil([] { return isShown("continueBtn"); }, 10));
    qel::findController<PokerTableTopController>(find("topLayer"))->setResultBtnShow(true);
    pass(5);
    tap("resultBtn");
    pass(1);
    look("history");
    auto* rows = find<engine::ListView>("listView");
    ASSERT_TRUE(rows);
    // Has to stop the test when it fails, since textIn() reads the rows by index without looking
    // at their number.
    ASSERT_EQ(rows->itemCount(), 3u);
    const auto textIn = [&](std::size_t row, const char* name) {
        return engine::as<engine::Label>(findBelow(rows->items()[row], name))->text();
    };
    EXPECT_EQ(textIn(0, "name"), session()->user.realName);
    EXPECT_EQ(textIn(0, "lost"), "-1,200");
    EXPECT_EQ(textIn(1, "won"), "+600");
    EXPECT_EQ(textIn(1, "score"), "1,234,567");
}

TEST_F(TableWindows, ATableThatWasCoveredIsBuiltOnce) {
    sitDown();
    beginHand();
    // Counts the card nodes and all children beside the top layer; a part that is built a second
    // time raises one of the two.
    const auto parts = [] { return std::tuple(count("nodeCard"), find("topLayer")->parent()->children().size()); };
    director()->pushScene("layout/zone.qel");
    pass(1);
    ASSERT_FALSE(table());
    engine::director().popScene();
    ASSERT_TRUE(playUntil([] { return table() && isShown("startBtn"); }, 10));
    // Taken after the first return, so that one return is compared with another. What was doubled
    // already the first time is caught by the count of 1 further down.
    const auto before = parts();
    director()->pushScene("layout/zone.qel");
    pass(1);
    engine::director().popScene();
    ASSERT_TRUE(playUntil([] { return table() && isShown("startBtn"); }, 10));
    EXPECT_EQ(parts(), before);
    EXPECT_EQ(count("nodeCard"), 1);
    look("uncovered");
    say(ownJoin());
    beginHand();
    EXPECT_TRUE(table()->table()->inHand);
}

TEST_F(ScriptedTable, WhoComesInTheMiddleOfAHandSeesThatOthersPlay) {
    sitDown();
    table()->table()->level = PokerTable::FriendRoom;
    // Playing comes first, so the second message, which leaves "18" out, has to clear the flag and
    // not merely find it unset.
    for (const bool isPlaying : {true, false}) {
        say(R"({"b": 0, "e": 1, "F": 3, "J": 54, "l": 17, "f": [{"e": 2, "g": 7, "j": "小明", "C": 12345}], "g": )" +
            std::to_string(session()->user.id) + (isPlaying ? R"(, "18": 1})" : "}"));
        ASSERT_TRUE(playUntil([&] { return table()->table()->othersPlay == isPlaying; }, 10));
        pass(1);
        look(isPlaying ? "poker-others-play" : "poker-others-wait");
        const PokerPlayer* mine = PokerPlayerManager::getInstance()->getMine();
        ASSERT_TRUE(mine);
        EXPECT_EQ(findBelow(mine->view, "ok")->isVisible(), !isPlaying);
        EXPECT_EQ(isShown("nodeInvite"), !isPlaying);
    }
}

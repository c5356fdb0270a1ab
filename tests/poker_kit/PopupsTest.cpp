// What opens over a poker table: the rules of each game, and the board with an advertisement.
#include "engine/ui/Widget.h"
#include "poker/kit/PokerGameUtil.h"
#include "poker_kit/KitTest.h"
#include "ui/WaitingController.h"

using testing::ElementsAre;

// A block is a run of cards closed off by -1, and a card must reach the wanted number inside a
// single block. In {5, 5, -1, 5} there are three fives, but no more than two stand together, so 2
// is found and 3 is not. A count of 0 is met even by an empty list.
TEST(PokerNumbers, CountCardsInBlocks) {
    struct {
        std::vector<int> cards;
        int card;
        int count;
        bool isThere;
    } const cases[] = {
        {{5, 5, -1, 5}, 5, 1, true}, {{5, 5, -1, 5}, 5, 2, true}, {{5, 5, -1, 5}, 5, 3, false}, {{}, 5, 0, true},
        {{}, 5, 1, false},           {{5, -1}, 5, 0, true},
    };
    for (const auto& test : cases)
        EXPECT_EQ(PokerGameUtil::blockContains(test.cards, test.card, test.count), test.isThere)
            << testing::PrintToString(test.cards) << test.count;
    // The sevens at the end have no -1 after them, and the expected numbers leave them out: three
    // closed blocks, one of three cards and one of four. The pair of sixes adds to the count but
    // has no key of its own.
    const std::map<std::string, int> info =
        PokerGameUtil::blockMapInfo({3, 3, 3, -1, 4, 4, 4, 4, -1, 6, 6, -1, 7, 7, 7});
    EXPECT_EQ(info, (std::map<std::string, int>{{"count", 3}, {"four", 1}, {"three", 1}}));
}

class PopupsTest : public KitTest, public testing::WithParamInterface<engine::Size> {
protected:
    // The score goes into the session before the board is made, so the new board finds it there.
    // The board of the case before is taken away first, or the lookups by name could meet its
    // nodes.
    void showBoard(int score, const std::string& offers) {
        session()->setIntegerForKey("game_win_score", score);
        if (engine::Node* last = find("popup")) last->removeFromParent();
        director()->addNode(room, "layout/poker_native_ad.qel", offers);
        frame(1);
    }
};

TEST_P(PopupsTest, EveryGameHasItsRules) {
    openTable(3, 17, GetParam());
    // The same call opens the rules and closes them, and its result tells which of the two
    // happened. The frame at the end lets the closed sheet go before the next game opens its own.
    for (int game = 21; game <= 26; ++game) {
        EXPECT_TRUE(PokerGameUtil::showHelp(room, game, 0)) << game;
        look("rules-" + std::to_string(game) + "-" + std::to_string(int(GetParam().width)));
        EXPECT_FALSE(PokerGameUtil::showHelp(room, game, 0)) << "a second touch closes them";
        frame();
    }
}

// Whoever brings his own layouts need not know ours.
TEST_F(KitTest, RulesAndSignsNeedOnlyTheirOwnNodes) {
    std::filesystem::create_directories(folder() / "layout");
    std::ofstream(folder() / "layout/poker_rule_3.qel")
        << R"(<Node width="600" height="400"><Node name="image" width="600" height="400"/><Label name="desc" text=""/>
              <Node name="close"/></Node>)";
    std::ofstream(folder() / "layout/waiting_global.qel")
        << R"(<Node><Label name="heading" text="请稍候"/><Label name="msg" text=""/></Node>)";
    openTable(3, 17);
    // Game 26 takes its rules from poker_rule_3, which is why that layout is the one written
    // above.
    ASSERT_TRUE(PokerGameUtil::showHelp(room, 26, 0));
    EXPECT_NE(textOf("desc"), "");
    EXPECT_FALSE(isShown("close"));
    WaitingController::showGlobalWaitting("正在支付…");
    EXPECT_EQ(textOf("msg"), "正在支付…");
    EXPECT_EQ(textOf("heading"), "请稍候");
}

TEST_P(PopupsTest, TheBoardTellsTheScoreAndReportsTouchesOnTheAdvertisement) {
    openTable(3, 17, GetParam());
    std::vector<std::string> heard;
    const qel::Owner phone = qel::Owner::makeNew();
    bus()->addHandler(
        "gdtnad",
        [&](const std::string& order) {
            heard.push_back(order);
            return std::string();
        },
        phone);
    struct {
        int score;
        const char* text;
        bool hasWon;
        const char* offers;
        bool isOffered;
    } constexpr cases[] = {
        {40, "+40", true, R"([{"i":"茶","m":""}])", true},
        {0, "0", true, "[]", false},
        {-250, "-250", false, "no list", false},
        {7, "+7", true, "{}", false},
        {1, "+1", true, R"(["odd", 3])", true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.offers);
        heard.clear();
        showBoard(test.score, test.offers);
        EXPECT_EQ(textOf("score"), test.text);
        EXPECT_EQ(isShown("winNode"), test.hasWon);
        EXPECT_EQ(isShown("lostNode"), !test.hasWon);
        look("board-" + std::to_string(test.score) + "-" + std::to_string(int(GetParam().width)));
        tap("img");
        EXPECT_EQ(heard.size(), test.isOffered ? 1u : 0u);
    }
    // The handler writes into a list that lives in this test, so its owner leaves before the list
    // is gone.
    phone.leave();
}

INSTANTIATE_TEST_SUITE_P(Phones, PopupsTest, testing::Values(engine::Size{1334, 750}, engine::Size{2340, 1080}));

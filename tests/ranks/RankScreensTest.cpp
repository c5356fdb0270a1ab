// The rankings, and what the lobby tells of a new level.
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"
#include "framework/JsonUtil.h"
#include "hall/Routes.h"
#include "landlord/TableTest.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

// Drives the rankings popup and the lobby's news of a new level through taps, with a hall server
// behind them. Each test opens the lobby, prepares what the hall will tell, then lets time pass
// and settles so that replies are in before it checks. Rounds booked in the hall test its own
// ranking; canned answers supply lists it would not give by itself.
class RankScreensTest : public TableTest {};

} // namespace

TEST_F(RankScreensTest, TheLobbyLeadsToWhoHasWonTheMost) {
    openLobby();
    const int me = session()->user.id;
    server.visit([&](hall::Hall& hall) { bookRound(hall, me, 1'234'567, true, false); });
    tap("rankBtn");
    // Half a second is too early for the request; with the next 0.6 it is 1.1 seconds, the wait
    // the other tests use in one go.
    pass(0.5);
    look("rank-waiting");
    EXPECT_THAT(server.requests("/rest/game2/score_rank"), IsEmpty()) << "the popup comes to rest first";
    pass(0.6);
    settle();
    look("rank-day");
    EXPECT_THAT(server.requests("/rest/game2/score_rank").at(0).values, ElementsAre(Pair("40", "day"), Pair("G", "2")));
    EXPECT_EQ(said(0, "nameLabel"), session()->user.realName);
    EXPECT_EQ(said(0, "scoreLabel"), "1,234,567");
    EXPECT_EQ(find<engine::Label>("ownPlace")->text(), "我的名次 1");
    EXPECT_FALSE(findBelow(entry(0), "addFriBtn")->isVisible()) << "nobody befriends himself";
    // Entries count from 0, so the mark belongs to the first three places and ends before entry 3.
    EXPECT_TRUE(findBelow(entry(2), "rankTop")->isVisible());
    EXPECT_FALSE(findBelow(entry(3), "rankTop")->isVisible());

    std::vector<std::string> asked;
    // Records the request instead of sending it, so that "cancel" can be told from "ok": only the
    // second may leave an argument here.
    bus()->addHandler("requestFriend", [&](const std::string& argument) {
        asked.push_back(argument);
        return std::string();
    });
    tap(findBelow(entry(1), "addFriBtn"));
    tap("cancel");
    pass(0.5);
    EXPECT_THAT(asked, IsEmpty());
    tap(findBelow(entry(1), "addFriBtn"));
    tap("ok");
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_TRUE(asked[0].starts_with("19000000") && asked[0].ends_with(" 0")) << asked[0];

    tap("rank3");
    settle();
    EXPECT_EQ(server.requests("/rest/game2/score_rank").at(1).values.at("40"), "total");
    EXPECT_FALSE(find<engine::Button>("rank3")->isEnabled());
    EXPECT_TRUE(find<engine::Button>("rank1")->isEnabled());
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(RankScreensTest, ATabletShowsMoreRowsBetweenTheSameEdges) {
    openLobby({2048, 1536});
    // What the screen has beyond a height of 750 must all go to the list: a spare of 250 would
    // make it 694 high.
    const float spare = engine::screen().visibleSize().height - 750;
    ASSERT_GT(spare, 200);
    tap("rankBtn");
    pass(1.1);
    settle();
    const auto* list = find<engine::ListView>("listView");
    EXPECT_EQ(list->contentSize().height, 444 + spare);
    EXPECT_GT(find("rank1")->boundingBox().y, list->boundingBox().maxY()) << "the tabs stay above it";
}

TEST_F(RankScreensTest, AnEmptyRankingSendsThePlayerToTheGames) {
    openLobby();
    answer("/rest/game2/score_rank", "[]");
    tap("rankBtn");
    pass(1.1);
    settle();
    // The empty reply comes in only with settle, so what follows from it needs a wait of its own.
    pass(1.1);
    look("rank-0");
    tap("way");
    frame();
    EXPECT_FALSE(find("rank1"));
}

TEST_F(RankScreensTest, ARankingShowsWhateverTheHallSays) {
    openLobby();
    // Scores start at 5,000,000,000, more than 32 bits hold. The last comma becomes the closing
    // bracket; the opening one is added when the answer is set.
    std::string many;
    for (int i = 0; i < 200; ++i)
        many +=
            "[\"牌友" + std::to_string(i) + "\", " + std::to_string(5'000'000'000 - i) + ", \"\", 7, 1, 3, \"佃户\"],";
    many.back() = ']';
    // Three rows: overlong texts, an object where an array belongs, and an array of wrong types.
    // The object is dropped, which leaves two items, the second still numbered 3.
    answer(
        "/rest/game2/score_rank",
        R"([["钓鱼的老周一个很长很长很长很长的名字", 9876543210, "", 5, 0, 99, "一个很长的级别"], {"a": 1}, ["", null, 3, "x", null, 2.5, 4]])");
    tap("rankBtn");
    pass(1.1);
    settle();
    look("rank-3");
    ASSERT_EQ(find<engine::ListView>("listView")->itemCount(), 2u);
    EXPECT_EQ(said(1, "rankNum"), "3") << "a row that cannot be read keeps its place";
    EXPECT_EQ(said(1, "nameLabel"), "unknow");

    // A refusal must not clear the list: the two old rows stay while the waiting sign shows. An
    // empty reply, further down, does clear it.
    server.misbehave("/rest/game2/score_rank", hall::Fault::refuse(500));
    tap("rank2");
    settle();
    EXPECT_EQ(find<engine::ListView>("listView")->itemCount(), 2u);
    EXPECT_TRUE(find("node_waiting_data")) << "it is asked again";

    answer("/rest/game2/score_rank", "[" + many);
    tap("rank3");
    settle();
    look("rank-200");
    EXPECT_EQ(find<engine::ListView>("listView")->itemCount(), 200u);
    answer("/rest/game2/score_rank", "[]");
    tap("rank1");
    settle();
    look("rank-none");
    EXPECT_EQ(find<engine::ListView>("listView")->itemCount(), 0u);
    EXPECT_TRUE(isShown("node_waiting_datanone"));
}

TEST_F(RankScreensTest, ANewLevelIsToldOnce) {
    openLobby();
    // An empty reply keeps the hall from replacing the levels that are set by hand below.
    answer("/rest/user2/user/wealth", "{}");
    const auto visitLobby = [this] {
        show("main");
        pass(2);
        return isShown("levelProgress");
    };
    EXPECT_FALSE(visitLobby());
    // The pictures stop at 11: levels 14 and 15 end with the same one as level 11.
    const struct {
        int level;
        const char* last; // picture of the line
    } rises[] = {
        {4, "level_line_4.png"}, {11, "level_line_11.png"}, {14, "level_line_11.png"}, {15, "level_line_11.png"}};
    for (const auto& [level, last] : rises) {
        session()->user.level = level;
        session()->user.levelName = "渔夫";
        ASSERT_TRUE(visitLobby()) << level;
        look("level-" + std::to_string(level) + "-rises");
        // The line is still moving when the lobby has just shown it; its last picture and plain
        // colour are compared after five more seconds.
        pass(5);
        auto* line = find<engine::Sprite>("levelProgress");
        EXPECT_EQ(line->spriteFrame(), engine::spriteFrames().find(last)) << level;
        EXPECT_EQ(line->color(), engine::Color3(255, 255, 255));
        look("level-" + std::to_string(level));
        EXPECT_FALSE(visitLobby()) << level;
    }
    session()->user.level = 16;
    ASSERT_TRUE(visitLobby());
    // This tap switches the news off for good: 17 is a rise like the others, yet nothing shows.
    tap("showLevelBtn");
    session()->user.level = 17;
    EXPECT_FALSE(visitLobby()) << "he did not want to be told again";
}

// The hall raises him while he plays; the lobby hears of it when he comes back.
TEST_F(RankScreensTest, ALevelComesFromTheTable) {
    openLobby();
    enterTable(NormalZone);
    server.visit([&](hall::Hall& hall) {
        // Two rounds are what level 2 takes, and two wins of 100 on the 20000 he starts with make
        // 20200. The session learns of both only through the lobby.
        for (int i = 0; i < 2; ++i)
            bookRound(hall, session()->user.id, 100, true, false);
    });
    show("main");
    settle();
    pass(1);
    EXPECT_EQ(session()->user.level, 2);
    EXPECT_EQ(session()->user.score, 20200);
    EXPECT_TRUE(isShown("levelProgress"));
    look("level-from-table");
}

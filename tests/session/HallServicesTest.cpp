#include "support/HallTest.h"

using testing::ElementsAre;
using testing::MatchesRegex;
using testing::StartsWith;

namespace {

// The hall's own answers, as a player sees what comes of them.
class HallServicesTest : public HallTest {
protected:
    HallServicesTest() {
        for (const char* name : {"give_callback", "tip", "user"})
            hear(name);
        runScene();
        signIn();
    }
    std::int64_t scoreInTheHall() {
        std::int64_t score = -1;
        director()->httpGetJson("/rest/user2/user/wealth",
                                [&](int, rapidjson::Document& wealth) { score = JsonUtil::getLong(wealth, "U", 0); });
        EXPECT_TRUE(frameUntil([&] { return score >= 0; }));
        return score;
    }
};

} // namespace

TEST_F(HallServicesTest, KeepAGiftForWhoeverTakesItFirst) {
    const std::int64_t score = scoreInTheHall();
    services.giveAction("score 300 1 -1");
    services.giveAction("score 500 1 0");
    settle();
    const auto heardOf = [](const char* gift) { return MatchesRegex("give_callback [0-9]+ " + std::string(gift)); };
    ASSERT_THAT(heard, ElementsAre(heardOf("score 300 1 -1"), heardOf("score 500 1 0")));
    const std::string gift = fn::Function::splitString(heard[1], " ")[1];
    EXPECT_EQ(scoreInTheHall(), score - 800);

    signIn(); // somebody else at the table
    heard.clear();
    for (int i = 0; i < 2; ++i) {
        services.doAction(gift);
        settle();
    }
    EXPECT_THAT(heard, ElementsAre(StartsWith("tip 领到"), StartsWith("tip ")));
    EXPECT_EQ(scoreInTheHall(), score + 500);
}

TEST_F(HallServicesTest, GiveNothingToNobody) {
    const std::int64_t score = scoreInTheHall();
    services.giveAction("score 500 1 7");
    settle();
    EXPECT_THAT(heard, ElementsAre(StartsWith("tip ")));
    EXPECT_EQ(scoreInTheHall(), score);
}

TEST_F(HallServicesTest, RewardEachActivityOnceADay) {
    hear("doActivity_callback");
    const std::int64_t score = scoreInTheHall();
    for (const char* activity : {"1", "3", "1", "99"}) {
        services.executeActivity(activity, {});
        settle();
    }
    const auto word = StartsWith("tip ");
    EXPECT_THAT(heard,
                ElementsAre("doActivity_callback doActivitySuccess", word, "doActivity_callback doActivitySuccess",
                            word, "doActivity_callback doActivityFault", word, // it is for tomorrow
                            "doActivity_callback doActivityFault", word));
    EXPECT_EQ(scoreInTheHall(), score + 4000);
}

TEST_F(HallServicesTest, ReadTheIdsInTheirPaths) {
    services.showDetail("6");
    settle();
    const std::vector<std::string> detail = popups();
    std::string text;
    director()->httpGetJson("/rest/game2/product/%36/detail",
                            [&](int, rapidjson::Document& reply) { text = JsonUtil::getString(reply, "R"); });
    settle();
    EXPECT_THAT(detail, ElementsAre("detail " + text));
}

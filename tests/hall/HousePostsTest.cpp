#include "hall/people/HousePosts.h"

#include "support/EngineTest.h"

#include "hall/Server.h"

#include <set>

TEST_F(EngineTest, TheHouseRepeatsNothingInAMonthAndSpeaksInTime) {
    constexpr std::time_t Hour = 3600;
    constexpr int Square = 1; // where players write
    hall::Server server;
    std::time_t time = 1'800'000'000;
    server.visit([&](hall::Hall& hall) {
        hall.now = [&] { return time; };
        std::set<std::string> texts;
        std::size_t comments = 0;
        for (int hour = 0; hour < 30 * 24; ++hour, time += Hour) {
            hall::letHouseWrite(hall);
            const hall::Post newest = hall.posts.page(Square, 0, 1).front();
            ASSERT_LE(newest.time, time);
            for (const hall::Post& comment : hall.posts.comments(newest.id))
                ASSERT_LE(comment.time, time);
        }
        for (const hall::Post& post : hall.posts.page(Square, 0, 100)) {
            EXPECT_TRUE(texts.insert(post.text).second) << post.text;
            comments += hall.posts.comments(post.id).size();
        }
        EXPECT_GE(texts.size(), 30u);
        EXPECT_GE(comments, texts.size());
    });
}

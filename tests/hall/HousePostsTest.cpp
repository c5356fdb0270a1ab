/*
 * Runs letHouseWrite() under a clock that the test moves by hand, since hall.now reads a local
 * variable. The first test goes through 70 days hour by hour and looks at the times and the
 * repetition of posts. The second jumps to chosen ages of a player's post and counts its likes and
 * comments.
 */
#include "hall/people/HousePosts.h"

#include "support/EngineTest.h"

#include "hall/Hall.h"
#include "hall/Server.h"

#include <map>

TEST_F(EngineTest, TheHouseRepeatsNoPostInAMonthAndAnswersInTime) {
    constexpr std::time_t Hour = 3600;
    constexpr int Square = 1; // where players write
    hall::Server server;
    std::time_t time = 1'800'000'000;
    server.visit([&](hall::Hall& hall) {
        hall.now = [&] { return time; };
        for (int hour = 0; hour < 70 * 24; ++hour, time += Hour) {
            hall::letHouseWrite(hall);
            // front() relies on the very first call having written a post already.
            const hall::Post newest = hall.posts.page(Square, 0, 1).front();
            ASSERT_LE(newest.time, time);
            for (const hall::Post& comment : hall.posts.comments(newest.id))
                ASSERT_LE(comment.time, time);
        }
        std::map<std::string, std::time_t> written;
        std::size_t comments = 0;
        const std::vector<hall::Post> posts = hall.posts.page(Square, 0, 100); // the newest first
        for (const hall::Post& post : posts) {
            // The newest come first, so the entry found is the next later use of the same text,
            // and this post must be more than 30 days older. The entry then moves back to this
            // post for the next comparison.
            const auto [last, isNew] = written.try_emplace(post.text, post.time);
            EXPECT_TRUE(isNew || last->second - post.time > 30 * 24 * Hour) << post.text;
            last->second = post.time;
            comments += hall.posts.comments(post.id).size();
        }
        EXPECT_GE(posts.size(), 70u);
        EXPECT_GE(comments, posts.size());
    });
}

TEST_F(EngineTest, TheHouseTakesNoteOfAPostBitByBitAndOnce) {
    constexpr std::time_t Written = 1'800'000'000;
    hall::Server server;
    server.visit([&](hall::Hall& hall) {
        std::time_t time = Written;
        hall.now = [&] { return time; };
        const int author = hall.accounts.create("an", "an").id;
        const int watched = hall.posts.write({.group = 1, .author = author, .time = Written, .text = "今天手气不错"});
        // The age is in seconds after Written. Likes and comments stay from one call to the next,
        // so the ages must not go backwards.
        const auto expectAt = [&](int post, std::time_t age, std::size_t likes, std::size_t comments) {
            time = Written + age;
            hall::letHouseWrite(hall);
            EXPECT_EQ(hall.posts.likers(post).size(), likes) << age;
            EXPECT_EQ(hall.posts.comments(post).size(), comments) << age;
        };
        // 9 and 10, like 39 and 40, stand on either side of a step: the first like is due at 10
        // seconds, the first comment at 40.
        expectAt(watched, 9, 0, 0);
        expectAt(watched, 10, 1, 0);
        expectAt(watched, 39, 1, 0);
        expectAt(watched, 40, 1, 1);
        expectAt(watched, 180, 2, 1);
        const int late = hall.posts.write({.group = 1, .author = author, .time = Written, .text = "有人吗"});
        expectAt(watched, 1200, 3, 1);
        // This post skipped the steps between and still ends with the same counts, so what is due
        // follows from its age and not from the number of calls.
        expectAt(late, 1200, 3, 1); // nobody has looked before
        expectAt(watched, 5000, 3, 1);
    });
}

#include "hall/people/HousePosts.h"

#include "hall/Hall.h"
#include "hall/HousePlayers.h"

#include <algorithm>

namespace hall {

namespace json = boost::json;

namespace {

constexpr int Group = 1;
constexpr std::time_t Minute = 60;
constexpr std::time_t BetweenPosts = 4 * 60 * Minute;
constexpr std::time_t Remembered = 8; // posts of the time before the hall was opened
constexpr std::time_t Attention = 24 * 60 * Minute;

// What happens to a post of somebody else, and how long after it was written.
struct Reaction {
    std::time_t after;
    bool isComment;
};
constexpr Reaction reactions[] = {{10, false}, {40, true}, {3 * Minute, false}, {20 * Minute, false}};

int somebody(std::time_t number) { return housePlayers()[std::size_t(number) % housePlayers().size()].id; }

std::string comment(const Hall& hall, std::time_t number) {
    const json::array& comments = hall.world.records("comments");
    return std::string(comments[std::size_t(number) % comments.size()].as_string());
}

// Steps that share no factor with the numbers of players and texts: neighbours are never alike.
void writePosts(Hall& hall) {
    const std::time_t now = hall.now();
    const json::array& posts = hall.world.records("posts");
    const std::time_t last =
        hall.store.run("SELECT MAX(time) FROM posts WHERE parent = 0 AND author >= ?", housePlayers().front().id)
            .front()
            .number(0);
    for (std::time_t turn = std::max(last / BetweenPosts + 1, now / BetweenPosts - Remembered + 1);; ++turn) {
        const std::time_t time = turn * BetweenPosts + turn * 37 * Minute % BetweenPosts;
        if (time > now) break;
        const json::object& words = posts[std::size_t(turn * 4) % posts.size()].as_object();
        const json::value* pictures = words.if_contains("pictures");
        const int post = hall.posts.write({.group = Group,
                                           .author = somebody(turn * 5),
                                           .time = time,
                                           .text = std::string(words.at("text").as_string()),
                                           .pictures = pictures ? std::string(pictures->as_string()) : ""});
        for (std::time_t i = 1; i <= turn % 4; ++i)
            hall.posts.like(somebody(turn * 5 + i * 2), post);
        if (turn % 2 == 0)
            hall.posts.write({.group = Group,
                              .parent = post,
                              .author = somebody(turn * 5 + 1),
                              .time = time + 5 * Minute,
                              .text = comment(hall, turn)});
    }
}

void reactTo(Hall& hall, int post, std::time_t written) {
    for (std::size_t i = 0; i < std::size(reactions); ++i) {
        if (hall.now() < written + reactions[i].after) continue;
        const int player = somebody(post + std::time_t(i) * 5);
        if (!reactions[i].isComment) {
            hall.posts.like(player, post);
        } else if (std::ranges::count(hall.posts.comments(post), player, &Post::author) == 0) {
            hall.posts.write({.group = Group,
                              .parent = post,
                              .author = player,
                              .time = written + reactions[i].after,
                              .text = comment(hall, post)});
        }
    }
}

} // namespace

void letHouseWrite(Hall& hall) {
    writePosts(hall);
    const int first = housePlayers().front().id;
    const auto likes = std::ranges::count(reactions, false, &Reaction::isComment); // the last reaction is one
    for (const Row& post : hall.store.run("SELECT id, time FROM posts WHERE parent = 0 AND author < ? AND time > ? AND "
                                          "(SELECT COUNT(*) FROM post_likes WHERE post = posts.id AND player >= ?) < ?",
                                          first, hall.now() - Attention, first, likes))
        reactTo(hall, int(post.number(0)), post.number(1));
}

} // namespace hall

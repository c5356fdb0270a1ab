/*
 * Writes posts, likes and comments in the name of house players, as far as they are due. No
 * progress is kept in memory: letHouseWrite() reads from the store what exists already and adds
 * the rest. It goes from the evening posts to the answers of the house and then to the reactions
 * to posts of players. Who speaks and what is said follow from the day or the id of the post, so a
 * repeated call arrives at the same choice.
 */
#include "hall/people/HousePosts.h"

#include "hall/Calendar.h"
#include "hall/Hall.h"
#include "hall/HousePlayers.h"

#include <algorithm>

namespace hall {

namespace json = boost::json;

namespace {

constexpr int Group = 1;
constexpr std::time_t Minute = 60;
constexpr int Remembered = 8; // posts of the days before the hall was opened
constexpr std::time_t Attention = 24 * 60 * Minute;

// What happens to a post of somebody else, and how long after it was written.
struct Reaction {
    std::time_t after;
    bool isComment;
};
// The position counts as well: reactTo() picks the player by it, so a new order would bring in
// other players for posts that already have some reactions.
constexpr Reaction reactions[] = {{10, false}, {40, true}, {3 * Minute, false}, {20 * Minute, false}};

int somebody(std::time_t number) { return housePlayers()[std::size_t(number) % housePlayers().size()].id; }

// Fits whatever a player may have written.
std::string comment(const Hall& hall, std::time_t number) {
    const json::array& comments = hall.world.records("comments");
    return std::string(comments[std::size_t(number) % comments.size()].as_string());
}

// There is one each evening, in the order of the file: none comes twice before all have been there.
const json::object& postOfDay(const Hall& hall, int day) {
    const json::array& posts = hall.world.records("posts");
    return posts[std::size_t(day) % posts.size()].as_object();
}

// Between 18:00 and 20:59. For day 100, 3700 % 180 gives 100 minutes after six, which is 19:40.
std::time_t timeOfPost(int day) { return midnight(day) + 18 * 60 * Minute + day * 37 % 180 * Minute; }

void writePosts(Hall& hall) {
    const std::time_t now = hall.now();
    const std::time_t last =
        hall.store.run("SELECT MAX(time) FROM posts WHERE parent = 0 AND author >= ?", housePlayers().front().id)
            .front()
            .number(0);
    const int today = dayNumber(now);
    // At most one post a day. After a long pause only the last eight days are made up for: if
    // today is 100, the loop starts no earlier than 93.
    for (int day = std::max(dayNumber(last) + 1, today - Remembered + 1); day <= today; ++day) {
        const std::time_t time = timeOfPost(day);
        if (time > now) break;
        const json::object& words = postOfDay(hall, day);
        const json::value* pictures = words.if_contains("pictures");
        const int post = hall.posts.write({.group = Group,
                                           .author = somebody(day * 5),
                                           .time = time,
                                           .text = std::string(words.at("text").as_string()),
                                           .pictures = pictures ? std::string(pictures->as_string()) : ""});
        // None to three likes: day 103 gets three, from somebody(517), somebody(519) and
        // somebody(521), while somebody(515) is the author.
        for (int i = 1; i <= day % 4; ++i)
            hall.posts.like(somebody(day * 5 + i * 2), post);
    }
}

// What the others of the house say to such a post stands beside it, and comes a while later.
void answerPosts(Hall& hall) {
    constexpr std::time_t First = 7 * Minute, BetweenAnswers = 26 * Minute;
    const int house = housePlayers().front().id;
    for (const Row& post : hall.store.run("SELECT id, time, text, (SELECT COUNT(*) FROM posts AS answers WHERE "
                                          "answers.parent = posts.id AND answers.author >= ?) FROM posts WHERE "
                                          "parent = 0 AND author >= ? AND time > ?",
                                          house, house, midnight(dayNumber(hall.now()) - Remembered))) {
        const int day = dayNumber(post.number(1));
        const json::object& words = postOfDay(hall, day);
        const json::value* answers = words.if_contains("comments");
        // The day leads back to the entry in the file. If the entries have moved or the text has
        // changed, these answers no longer belong to the post.
        if (!answers || words.at("text").as_string() != post.text(2)) continue;
        // The number of answers from the house tells where to go on. They are due 7, 33, 59
        // minutes after the post and so on, so the first one still to come ends the loop.
        for (std::size_t i = std::size_t(post.number(3)); i < answers->as_array().size(); ++i) {
            const std::time_t time = post.number(1) + First + std::time_t(i) * BetweenAnswers;
            if (time > hall.now()) break;
            hall.posts.write({.group = Group,
                              .parent = int(post.number(0)),
                              .author = somebody(day * 5 + 1 + std::time_t(i)),
                              .time = time,
                              .text = std::string(answers->as_array()[i].as_string())});
        }
    }
}

// Goes through all reactions that are due, also those given before. Likes are simply repeated; the
// comment is first looked for by its author, whom somebody() finds again from the same post, or it
// would be written twice.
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
    // Posts come before answers, so that one made up for just now gets its due answers in the same
    // call.
    writePosts(hall);
    answerPosts(hall);
    const int first = housePlayers().front().id;
    const auto likes = std::ranges::count(reactions, false, &Reaction::isComment); // the last reaction is one
    // Three likes from the house leave a post out. The third is due after the comment, so nothing
    // remains to be added by then.
    for (const Row& post : hall.store.run(
             "SELECT id, time, (SELECT COUNT(*) FROM post_likes WHERE post = posts.id AND player >= ?1) AS likes, "
             "(SELECT COUNT(*) FROM posts AS answers WHERE answers.parent = posts.id AND answers.author >= ?1) "
             "FROM posts WHERE parent = 0 AND author < ?1 AND time > ?2 AND likes < ?3",
             first, hall.now() - Attention, likes)) {
        // Most have all that is due by now, and need no closer look.
        const std::time_t age = hall.now() - post.number(1);
        // At an age of 100 seconds two are due, a like and the comment; with both in the store the
        // post is skipped.
        const auto due = std::ranges::count_if(reactions, [age](const Reaction& each) { return each.after <= age; });
        if (post.number(2) + post.number(3) < due) reactTo(hall, int(post.number(0)), post.number(1));
    }
}

} // namespace hall

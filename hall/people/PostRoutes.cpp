// Posts: their groups, a page of them, one with its comments, and what players do with them.
#include "hall/Routes.h"
#include "hall/people/HousePosts.h"

#include "wire/sns2.h"

#include <algorithm>

namespace hall {

namespace json = boost::json;

namespace {

// A request for a group that does not exist is answered with this one.
constexpr int FirstGroup = 1;
constexpr int LongestPage = 50;
// In UTF-8 most Chinese characters take three bytes, so 200 of them fill it.
constexpr std::size_t LongestText = 600; // bytes
constexpr std::size_t MostPictures = 5;  // that stand in one row
constexpr std::size_t NamedLikers = 3;

Reply done() { return reply({{sns2::Code, 0}, {sns2::Message, ""}}); }
// The command travels in Message beside Code 1, where done() has 0 and an empty text. What is no
// post to read is answered with refuse(404) instead.
Reply refused(const char* command) { return reply({{sns2::Code, 1}, {sns2::Message, command}}); }

// --- What there is to read

// The part of it that a page and a single post share.
json::object record(const Call& call, const Post& post, const char* timeKey) {
    // Where no account is found, the signature stands in for the name. An article has one and gets
    // the service picture; a post from the table has none, so its name and avatar stay empty.
    const Account* author = call.hall.findPlayer(post.author);
    // Articles are read without a time, so it is 0 for them and they are shown as pinned.
    const std::string time = post.time == 0 ? "置顶" : shortTime(post.time, call.hall.now());
    return {{sns2::Id, post.id},
            {sns2::AuthorName, author ? author->name : post.signature},
            {sns2::AuthorAvatar, author                   ? author->avatar
                                 : post.signature.empty() ? ""
                                                          : "service.png"},
            {sns2::AuthorGender, author ? author->gender : 0},
            {sns2::AuthorLevel, author ? author->level : 0},
            {sns2::Author, post.author},
            {sns2::Text, post.text},
            {timeKey, time}};
}

Reply page(Call& call) {
    letHouseWrite(call.hall);
    const Request& request = call.request;
    // The optional only tells whether there is such a group. One that may merely be read has the
    // permission Read, which is 0, and still counts.
    const int wanted =
        call.hall.posts.permission(request.number(sns2::Group)) ? request.number(sns2::Group) : FirstGroup;
    json::array groups;
    // Stays an empty object if no record has the wanted id.
    json::object group;
    for (const json::value& each : call.hall.world.records("post_groups")) {
        groups.push_back({{sns2::GroupId, each.at("id")},
                          {sns2::GroupName, each.at("name")},
                          {sns2::Permission, each.at("permission")}});
        if (each.at("id") == wanted) group = groups.back().as_object();
    }
    json::array posts;
    // A negative offset becomes 0, and the count stays within 1 and 50: 0 gives one post, 200
    // gives fifty. SQLite takes a negative LIMIT for none at all, so an unclamped -1 would fetch
    // the whole group.
    for (const Post& post : call.hall.posts.page(wanted, std::max(0, request.number(sns2::First)),
                                                 std::clamp(request.number(sns2::Count), 1, LongestPage)))
        posts.push_back(record(call, post, sns2::TimeOnPage));
    return reply({{sns2::Group, group}, {sns2::Groups, groups}, {sns2::Posts, posts}});
}

// With five likers the result is "A、B、C 等 5 人". One whose account is not found goes unnamed, and
// the fourth does not take his place, but he still counts in the total.
std::string describeLikers(const Call& call, const std::vector<int>& likers) {
    std::string names;
    for (std::size_t i = 0; i < std::min(likers.size(), NamedLikers); ++i)
        if (const Account* player = call.hall.findPlayer(likers[i]))
            names += (names.empty() ? "" : "、") + player->name;
    return likers.size() > NamedLikers ? names + " 等 " + std::to_string(likers.size()) + " 人" : names;
}

Reply post(Call& call) {
    letHouseWrite(call.hall);
    const std::optional<Post> post = call.hall.posts.find(call.number());
    // A comment has no page of its own; its id gets the same 404 as an unknown one.
    if (!post || post->parent != 0) return refuse(404);
    const std::vector<int> likers = call.hall.posts.likers(post->id);
    const std::vector<Post> comments = call.hall.posts.comments(post->id);
    json::object first = record(call, *post, sns2::Time);
    first[sns2::Pictures] = post->pictures;
    // Sent as a word, not as a JSON boolean.
    first[sns2::IsLiked] = std::ranges::count(likers, call.account->id) > 0 ? "true" : "false";
    first[sns2::Likers] = describeLikers(call, likers);
    first[sns2::Actions] = post->actions;
    // Counts the comments that are sent along, which Posts::comments() limits.
    first[sns2::Comments] = comments.size();
    // The post is always the first entry and its comments follow, the oldest first. Only the first
    // carries pictures, likers, actions and the number of comments.
    json::array entries = {first};
    for (const Post& comment : comments)
        entries.push_back(record(call, comment, sns2::Time));
    return reply({{sns2::Posts, entries}});
}

// --- What players do

// Whether each of them was uploaded here.
bool arePictures(const Call& call, const std::string& pictures) {
    const std::vector<std::string> paths = splitAt(pictures, ';');
    // The number is checked first, so a list that is too long costs no look at the files.
    return paths.size() <= MostPictures &&
           std::ranges::all_of(paths, [&call](const auto& path) { return call.hall.files.hasPicture(path); });
}

// Permissions are ordered Read, Comment, Write, and each includes those before it: a group with
// Write passes for Comment too. An unknown group permits nothing.
bool isPermitted(const Call& call, int group, Posts::Permission what) {
    const auto permission = call.hall.posts.permission(group);
    return permission && *permission >= what;
}

Reply write(Call& call) {
    const Request& request = call.request;
    Post post{.group = request.number(sns2::Group),
              .parent = request.number(sns2::Commented),
              .author = call.account->id,
              .time = call.hall.now(),
              .text = request.text(sns2::Text),
              .pictures = request.text(sns2::Pictures)};
    // A comment belongs to the group of its post, whatever group the request names; otherwise a
    // player could name an open group to comment in a closed one. Comments are one level deep, so
    // one on a comment is refused, and they carry no pictures.
    if (request.has(sns2::Commented)) {
        const std::optional<Post> commented = call.hall.posts.find(post.parent);
        if (!commented || commented->parent != 0) return refused("tip:这条动态已经不在了");
        post.group = commented->group;
        post.pictures.clear();
    }
    // Has to follow the block above, which settles the group. Commenting needs less than writing a
    // post.
    if (!isPermitted(call, post.group, request.has(sns2::Commented) ? Posts::Comment : Posts::Write))
        return refused("tip:这里只能看，不能发言");
    // Blank text will do beside a picture. A comment has lost its pictures by now, so it needs
    // words.
    if (post.text.find_first_not_of(" \t\r\n") == std::string::npos && post.pictures.empty())
        return refused("tip:说点什么吧");
    if (post.text.size() > LongestText) return refused("tip:内容太长了，请短一些");
    if (!arePictures(call, post.pictures)) return refused("tip:图片已经不在了，请重新添加");
    call.hall.posts.write(post);
    return done();
}

// Whether anybody still shows the picture: in a post, in a chat, or as his own.
bool isShown(Store& store, const std::string& path) {
    // The three tables share the one bound path, and LIMIT 1 ends the search at the first find.
    // instr also matches a path within a longer one, which at worst keeps a file that nobody
    // shows.
    return !store
                .run("SELECT 1 FROM posts WHERE instr(pictures, ?1) UNION ALL "
                     "SELECT 1 FROM chat_messages WHERE instr(attachment, ?1) UNION ALL "
                     "SELECT 1 FROM accounts WHERE instr(avatar, ?1) LIMIT 1",
                     path)
                .empty();
}

// Its pictures go with it.
Reply remove(Call& call) {
    // Finds comments as well, so players delete those by the same route.
    const std::optional<Post> post = call.hall.posts.find(call.number());
    if (!post) return done(); // who has not heard the answer asks again
    if (post->author != call.account->id) return refused("tip:只能删除自己写的内容");
    // Must come before isShown() is asked: while the row stands, the post itself still shows its
    // pictures, and none would be removed.
    call.hall.posts.remove(post->id);
    std::vector<std::string> pictures = splitAt(post->pictures, ';');
    // What another post, a chat or an avatar still uses is kept.
    std::erase_if(pictures, [&call](const std::string& path) { return isShown(call.hall.store, path); });
    Reply answer = done();
    // The store has been asked by now, so the work only touches files. It holds its own copy of
    // the paths, because the local list ends with this function.
    answer.work = [&files = call.hall.files, pictures] {
        for (const std::string& path : pictures)
            files.removePicture(path);
        return done();
    };
    return answer;
}

Reply like(Call& call) {
    const std::optional<Post> post = call.hall.posts.find(call.number());
    if (!post || post->parent != 0) return refused("tip:这条动态已经不在了");
    // A like needs the same permission as a comment.
    if (!isPermitted(call, post->group, Posts::Comment)) return refused("tip:这里只能看，不能点赞");
    call.hall.posts.like(call.account->id, post->id);
    return done();
}

Reply unlike(Call& call) {
    // Nothing is checked: where there is no like, no row is deleted and the answer is the same. A
    // like can thus be taken back even in a group that has since been closed.
    call.hall.posts.unlike(call.account->id, call.number());
    return done();
}

constexpr RequestKeys NewPost{sns2::Text, maybe(sns2::Pictures), maybe(sns2::Group), maybe(sns2::Commented)};

// Whoever writes without end buries what others have written.
constexpr Limit Writing{"posts and comments", 50, 600};

// Posts and comments come in by the same route, so one limit covers both.
constexpr Route routes[] = {
    {"GET", "/rest/sns2/shares", {maybe(sns2::Group), sns2::First, sns2::Count}, true, page},
    {"GET", "/rest/sns2/share/{id}", {}, true, post},
    limited({"POST", "/rest/sns2/share", NewPost, true, write}, Writing, refused, "tip:您写得太快了，歇一会儿再来吧"),
    {"DELETE", "/rest/sns2/share/{id}", {}, true, remove},
    {"POST", "/rest/sns2/share/{id}/praise", {}, true, like},
    {"DELETE", "/rest/sns2/share/{id}/praise", {}, true, unlike},
};

} // namespace

std::span<const Route> postRoutes() { return routes; }

} // namespace hall

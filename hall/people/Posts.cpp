/*
 * Keeps players' posts, comments and likes in the store and joins them with the hall's articles,
 * which are only read from the world. The id tells the two apart: find() looks up those to
 * Post::LastOfTheHall among the articles and higher ones in the table. Comments and likes refer to
 * a post by id alone, so they work the same for both. Permissions are reported here but not
 * enforced; callers ask before they write.
 */
#include "hall/people/Posts.h"

#include "hall/World.h"

namespace hall {

namespace json = boost::json;

namespace {

constexpr int MostComments = 500; // that are shown, the last ones

// readPost() reads these by position, so the order here and there must change together. As a
// literal it joins the SQL around it.
#define POST_COLUMNS "id, group_id, parent, author, time, text, pictures"

// Fills Post in the order of its fields; signature and actions stay empty.
Post readPost(const Row& row) {
    return {int(row.number(0)), int(row.number(1)), int(row.number(2)), int(row.number(3)),
            row.number(4),      row.text(5),        row.text(6)};
}

std::vector<Post> readPosts(const std::vector<Row>& rows) {
    std::vector<Post> posts;
    for (const Row& row : rows)
        posts.push_back(readPost(row));
    return posts;
}

// The author of an article is a text and becomes the signature, while author, parent and time stay
// 0. Only actions may be missing; at() throws for the others.
Post readArticle(const json::object& article) {
    const json::value* actions = article.if_contains("actions");
    Post post{.id = article.at("id").to_number<int>(),
              .group = article.at("group").to_number<int>(),
              .text = std::string(article.at("text").as_string())};
    post.signature = article.at("author").as_string();
    if (actions) post.actions = actions->as_string();
    return post;
}

} // namespace

std::optional<Posts::Permission> Posts::permission(int group) const {
    const json::object* record = world_.find("post_groups", group);
    return record ? std::optional(Permission(record->at("permission").to_number<int>())) : std::nullopt;
}

std::vector<Post> Posts::articles(int group) const {
    std::vector<Post> articles;
    for (const json::value& article : world_.records("articles"))
        if (article.at("group") == group) articles.push_back(readArticle(article.as_object()));
    return articles;
}

std::vector<Post> Posts::page(int group, int offset, int count) const {
    std::vector<Post> page = readPosts(
        store_.run("SELECT " POST_COLUMNS
                   " FROM posts WHERE group_id = ? AND parent = 0 ORDER BY time DESC, id DESC LIMIT ? OFFSET ?",
                   group, count, offset));
    // Tells how far the offset reaches into the articles. With 45 posts, offset 40 and count 10,
    // five rows come from the table and the first five articles follow. With offset 50 there are
    // no rows, and the articles start at index 5.
    const int written =
        int(store_.run("SELECT COUNT(*) FROM posts WHERE group_id = ? AND parent = 0", group).front().number(0));
    const std::vector<Post> below = articles(group);
    for (int i = std::max(0, offset - written); i < int(below.size()) && int(page.size()) < count; ++i)
        page.push_back(below[std::size_t(i)]);
    return page;
}

std::optional<Post> Posts::find(int id) const {
    if (id <= Post::LastOfTheHall) {
        const json::object* article = world_.find("articles", id);
        return article ? std::optional(readArticle(*article)) : std::nullopt;
    }
    const std::vector<Row> rows = store_.run("SELECT " POST_COLUMNS " FROM posts WHERE id = ?", id);
    return rows.empty() ? std::nullopt : std::optional(readPost(rows.front()));
}

std::vector<Post> Posts::comments(int post) const {
    // The inner query picks the newest ones, the outer one puts them back in the order of writing.
    return readPosts(store_.run("SELECT * FROM (SELECT " POST_COLUMNS " FROM posts WHERE parent = ? "
                                "ORDER BY time DESC, id DESC LIMIT ?) ORDER BY time, id",
                                post, MostComments));
}

int Posts::write(const Post& post) {
    // The id, signature and actions of the given post are not stored; the table gives the id,
    // which is returned.
    store_.run("INSERT INTO posts(group_id, parent, author, time, text, pictures) VALUES(?, ?, ?, ?, ?, ?)", post.group,
               post.parent, post.author, post.time, post.text, post.pictures);
    return int(store_.lastId());
}

void Posts::remove(int id) {
    // Only likes of the post itself are deleted, since the routes let nobody like a comment.
    store_.run("DELETE FROM post_likes WHERE post = ?", id);
    store_.run("DELETE FROM posts WHERE id = ? OR parent = ?", id, id);
}

void Posts::like(int player, int post) {
    store_.run("INSERT OR IGNORE INTO post_likes(post, player) VALUES(?, ?)", post, player);
}

void Posts::unlike(int player, int post) {
    store_.run("DELETE FROM post_likes WHERE post = ? AND player = ?", post, player);
}

std::vector<int> Posts::likers(int post) const {
    std::vector<int> likers;
    // The order matters to describeLikers(), which names those at the front.
    for (const Row& row : store_.run("SELECT player FROM post_likes WHERE post = ? ORDER BY rowid", post))
        likers.push_back(int(row.number(0)));
    return likers;
}

} // namespace hall

// What players write for everybody: posts in groups, with pictures, and below them comments and likes.
//
// The hall has articles of its own, which stand in hall/world/articles.json and below the players' posts of their
// group. Players can like them and comment on them, as the group permits.
#pragma once

#include "hall/Store.h"

#include <ctime>
#include <optional>
#include <string>
#include <vector>

namespace hall {

class World;

struct Post {
    int id = 0;
    int group = 0;
    int parent = 0; // the post that it comments on; 0 for a post
    int author = 0; // 0 for the hall
    std::time_t time = 0;
    std::string text;
    std::string pictures;    // paths of the file server, with ";" between them
    std::string signature{}; // of an article, in the place of its author's name
    std::string actions{};   // "<label>|<command>;...", which only the hall writes

    static constexpr int LastOfTheHall = 1000;
};

class Posts {
public:
    enum Permission { Read, Comment, Write }; // and all that comes before

    Posts(Store& store, const World& world)
        : store_(store)
        , world_(world) {}

    // Nothing where there is no such group.
    std::optional<Permission> permission(int group) const;
    std::vector<Post> page(int group, int offset, int count) const; // the newest first
    std::optional<Post> find(int id) const;                         // a comment too
    std::vector<Post> comments(int post) const;                     // the oldest first

    int write(const Post& post);
    void remove(int id); // with all that belongs to it

    void like(int player, int post);
    void unlike(int player, int post);
    std::vector<int> likers(int post) const; // the first one first

private:
    std::vector<Post> articles(int group) const;

    Store& store_;
    const World& world_;
};

} // namespace hall

// Groups of players who chat together. The hall has some of its own, which everybody is in and nobody can change.
#pragma once

#include "hall/Store.h"

#include <optional>
#include <string>
#include <vector>

namespace hall {

struct Group {
    int id = 0;
    std::string name;
    int owner = 0; // 0 for the hall's own

    static constexpr int LastOfTheHall = 10; // the ids up to it
};

class Groups {
public:
    static constexpr std::size_t MostMembers = 50;

    explicit Groups(Store& store)
        : store_(store) {}

    // Opens a group with its owner and the others in it, and returns its id.
    int create(int owner, const std::string& name, const std::vector<int>& others);
    std::optional<Group> find(int id) const;
    std::vector<Group> of(int player) const; // the newest first, without the hall's own
    std::vector<int> members(int id) const;  // the owner first
    bool isIn(int player, int id) const;

    // What a player may change is for the caller to check.
    void add(int id, int player);
    void remove(int id, int player);
    void rename(int id, const std::string& name);
    void dissolve(int id);

private:
    Store& store_;
};

} // namespace hall

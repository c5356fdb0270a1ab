// Groups of players who chat together. The hall has some of its own, which everybody is in and nobody can change; they
// stand in hall/world/groups.json.
#pragma once

#include "hall/Store.h"
#include "hall/World.h"

#include <optional>
#include <string>
#include <vector>

namespace hall {

struct Group {
    int id = 0;
    std::string name;
    int owner = 0;      // 0 for the hall's own
    std::string detail; // what the hall says of its own

    static constexpr int LastOfTheHall = 10;                    // the ids up to it
    static constexpr const char* Picture = "contact_group.png"; // in every list
};

class Groups {
public:
    static constexpr std::size_t MostMembers = 50;

    Groups(Store& store, const World& world)
        : store_(store)
        , world_(world) {}

    // Opens a group with its owner and the others in it, and returns its id.
    int create(int owner, const std::string& name, const std::vector<int>& others);
    std::optional<Group> find(int id) const;
    std::vector<Group> of(int player) const; // the newest first, without the hall's own
    std::vector<Group> ofTheHall() const;
    std::vector<int> members(int id) const; // the owner first
    bool isIn(int player, int id) const;

    // What a player may change is for the caller to check.
    void add(int id, int player);
    void remove(int id, int player);
    void rename(int id, const std::string& name);
    void dissolve(int id);

private:
    Store& store_;
    const World& world_;
};

} // namespace hall

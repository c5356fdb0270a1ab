/*
 * Keeps the groups that players open in two tables of the store and reads the hall's own from the
 * world's records. The id decides where find() and isIn() look: up to Group::LastOfTheHall in the
 * records, above it in the tables. Everybody is in a group of the hall that exists, while the
 * others need a row in group_members. The methods that change something write straight to the
 * tables and leave the question of rights to the caller.
 */
#include "hall/people/Groups.h"

#include <algorithm>

namespace hall {

namespace {

// The queries in find() and of() must select id, name and owner in this order.
Group readGroup(const Row& row) { return {int(row.number(0)), row.text(1), int(row.number(2)), ""}; }

Group readGroup(const boost::json::value& record) {
    return {record.at("id").to_number<int>(), std::string(record.at("name").as_string()), 0,
            std::string(record.at("detail").as_string())};
}

} // namespace

int Groups::create(int owner, const std::string& name, const std::vector<int>& others) {
    store_.run("INSERT INTO groups(name, owner) VALUES(?, ?)", name, owner);
    const int id = int(store_.lastId());
    // The owner goes in first, and members() relies on that, since it sorts by rowid.
    add(id, owner);
    for (const int player : others)
        add(id, player);
    return id;
}

std::optional<Group> Groups::find(int id) const {
    if (id <= Group::LastOfTheHall) {
        const boost::json::object* record = world_.find("groups", id);
        return record ? std::optional(readGroup(*record)) : std::nullopt;
    }
    const std::vector<Row> rows = store_.run("SELECT id, name, owner FROM groups WHERE id = ?", id);
    return rows.empty() ? std::nullopt : std::optional(readGroup(rows.front()));
}

std::vector<Group> Groups::of(int player) const {
    std::vector<Group> groups;
    for (const Row& row : store_.run("SELECT id, name, owner FROM groups JOIN group_members ON groups.id = group_id "
                                     "WHERE player = ? ORDER BY id DESC",
                                     player))
        groups.push_back(readGroup(row));
    return groups;
}

std::vector<Group> Groups::ofTheHall() const {
    std::vector<Group> groups;
    for (const boost::json::value& record : world_.records("groups"))
        groups.push_back(readGroup(record));
    return groups;
}

std::vector<int> Groups::members(int id) const {
    std::vector<int> members;
    for (const Row& row : store_.run("SELECT player FROM group_members WHERE group_id = ? ORDER BY rowid", id))
        members.push_back(int(row.number(0)));
    return members;
}

// Everybody is in group 10 if the records have it; for 11 the list of members is searched.
bool Groups::isIn(int player, int id) const {
    return id <= Group::LastOfTheHall ? find(id).has_value() : std::ranges::count(members(id), player) > 0;
}

void Groups::add(int id, int player) {
    store_.run("INSERT OR IGNORE INTO group_members(group_id, player) VALUES(?, ?)", id, player);
}

void Groups::remove(int id, int player) {
    store_.run("DELETE FROM group_members WHERE group_id = ? AND player = ?", id, player);
}

void Groups::rename(int id, const std::string& name) {
    store_.run("UPDATE groups SET name = ? WHERE id = ?", name, id);
}

void Groups::dissolve(int id) {
    // Members go first, so that a failure in between leaves no memberships of a group that is
    // gone.
    store_.run("DELETE FROM group_members WHERE group_id = ?", id);
    store_.run("DELETE FROM groups WHERE id = ?", id);
}

} // namespace hall

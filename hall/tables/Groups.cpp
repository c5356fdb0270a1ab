/*
 * Breaks a hand into groups that can be played together and estimates how many plays it takes.
 * split works greedily on its own copy of the counts: a full set of jokers first, then rows, then
 * what is left of each point. splitIntoGroups runs it in two orders and keeps the result that
 * playsOf rates lower; playsLeft then takes the wildcards off that number.
 */
#include "hall/tables/Groups.h"

#include <algorithm>

namespace hall::tables {

namespace {

constexpr int LOWEST = 3;
constexpr int ACE = 14; // the highest point of a row
constexpr int SMALL_JOKER = 16;
constexpr int POINTS = 18;

// Takes every row of neighbouring points that is held often enough and long enough.
void takeRows(Held& held, int each, int shortest, std::vector<Group>& groups) {
    for (int lowest = LOWEST; lowest <= ACE; ++lowest) {
        int length = 0;
        // A point held four times or more ends the row, so bombs stay whole.
        while (lowest + length <= ACE && held.count[lowest + length] >= each && held.count[lowest + length] < 4) {
            ++length;
        }
        if (length < shortest) continue;
        for (int point = lowest; point < lowest + length; ++point) {
            held.count[point] -= each;
        }
        groups.push_back({each, length, lowest});
    }
}

std::vector<Group> split(Held held, bool straightsFirst) {
    std::vector<Group> groups;
    if (held.count[SMALL_JOKER] == held.decks && held.count[SMALL_JOKER + 1] == held.decks) {
        groups.push_back({held.decks, 2, SMALL_JOKER});
        held.count[SMALL_JOKER] = held.count[SMALL_JOKER + 1] = 0;
    }
    if (straightsFirst) takeRows(held, 1, 5, groups);
    takeRows(held, 3, 2, groups);
    takeRows(held, 2, 3, groups);
    if (!straightsFirst) takeRows(held, 1, 5, groups);
    for (int point = LOWEST; point < POINTS; ++point) {
        if (held.count[point] > 0) groups.push_back({held.count[point], 1, point});
    }
    return groups;
}

// In how many plays the groups go, when triples take the odd cards along.
int playsOf(const std::vector<Group>& groups) {
    int plays = 0;
    int carriers = 0;
    int carried = 0;
    for (const Group& group : groups) {
        ++plays;
        if (group.each == 3) carriers += group.length;
        if (group.each < 3 && group.length == 1) ++carried;
    }
    // Each point of a triple can take one single or pair along: 333444 with 5 and 6 is three
    // groups, two carriers and two carried, so one play.
    return plays - std::min(carriers, carried);
}

} // namespace

std::vector<Group> splitIntoGroups(const Held& held) {
    std::vector<Group> rows = split(held, true);
    std::vector<Group> sets = split(held, false);
    // For 3456778899, straights first gives 3 to 9 and three singles, four plays; pairs first
    // gives 778899 and four singles, five. A tie goes to the sets.
    return playsOf(rows) < playsOf(sets) ? rows : sets;
}

int playsLeft(const Held& held) {
    const std::vector<Group> groups = splitIntoGroups(held);
    if (groups.empty()) return held.wildcards > 0 ? 1 : 0;
    return std::max(1, playsOf(groups) - held.wildcards);
}

} // namespace hall::tables

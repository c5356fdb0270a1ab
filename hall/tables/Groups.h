// How a hand falls apart into plays: what opponents of the house look at before they act.
//
// Points are 3 to 13 for three to king, 14 for an ace, 15 for a two, 16 and 17 for the jokers.
#pragma once

#include <array>
#include <vector>

namespace hall::tables {

// How many cards of each point a hand holds, wildcards apart.
struct Held {
    std::array<int, 18> count{};
    int wildcards = 0;
    int decks = 1;
};

// Cards that go together: so many of each of so many neighbouring points.
struct Group {
    int each = 1;
    int length = 1;
    int lowest = 0;

    int size() const { return each * length; }
    int highest() const { return lowest + length - 1; }
    bool isRocket() const { return lowest == 16 && length == 2; }
    bool isBomb() const { return each >= 4 || isRocket(); }
};

// The way that takes the fewest plays.
std::vector<Group> splitIntoGroups(const Held& held);
// How many plays the cards still take. A wildcard saves about one.
int playsLeft(const Held& held);

} // namespace hall::tables

// The games of the poker family, and all in which they differ.
#pragma once

#include <algorithm>
#include <vector>

namespace hall::poker {

struct Game {
    int type; // as the hall's files and the tables' messages number it
    int seats = 3;
    int decks = 1;
    int hand = 17; // cards that everybody is dealt
    int bottom = 3;
    int wildcards = 0;          // ranks that are wild
    bool hasLandlord = true;    // else everybody plays for himself
    bool mustPlay = false;      // who can beat the last play does so
    int shortestPairRow = 3;    // neighbouring pairs that make a play
    bool carriesSingles = true; // triples may take single cards along
    bool concedes = false;      // the landlord gives the other some cards that he need not get rid of
    // --- What the deck holds
    int lowest = 3;
    int aces = 4;
    int twos = 4;
    bool hasJokers = true;

    constexpr int deck() const {
        constexpr int King = 13;
        return decks * (4 * (King - lowest + 1) + aces + twos + (hasJokers ? 2 : 0));
    }
};

inline constexpr Game games[] = {
    {.type = 21},
    {.type = 22, .wildcards = 1},
    {.type = 23, .wildcards = 2},
    {.type = 24, .seats = 2, .concedes = true, .lowest = 5},
    {.type = 25, .seats = 4, .decks = 2, .hand = 25, .bottom = 8, .carriesSingles = false},
    {.type = 26,
     .hand = 16,
     .bottom = 0,
     .hasLandlord = false,
     .mustPlay = true,
     .shortestPairRow = 2,
     .aces = 3,
     .twos = 1,
     .hasJokers = false},
};
static_assert(std::ranges::all_of(games,
                                  [](const Game& game) { return game.seats * game.hand + game.bottom <= game.deck(); }),
              "A game deals more cards than its deck holds: see its hand, bottom and lowest");

constexpr const Game* findGame(int type) {
    for (const Game& game : games)
        if (game.type == type) return &game;
    return nullptr;
}

inline std::vector<int> gameTypes() {
    std::vector<int> types;
    for (const Game& game : games)
        types.push_back(game.type);
    return types;
}

} // namespace hall::poker

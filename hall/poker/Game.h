// The games of the poker family, and all in which they differ.
#pragma once

namespace hall::poker {

struct Game {
    int type; // as the hall's files and the tables' messages number it
    int seats;
    int decks;
    int hand; // cards that everybody is dealt
    int bottom;
    int wildcards;       // ranks that are wild
    bool hasLandlord;    // else everybody plays for himself
    bool mustPlay;       // who can beat the last play does so
    int shortestPairRow; // neighbouring pairs that make a play
    bool carriesSingles; // triples may take single cards along
    bool concedes;       // the landlord gives the other some cards that he need not get rid of
    bool hasJokers;
};

inline constexpr Game games[] = {
    {21, 3, 1, 17, 3, 0, true, false, 3, true, false, true},
    {22, 3, 1, 17, 3, 1, true, false, 3, true, false, true},
    {23, 3, 1, 17, 3, 2, true, false, 3, true, false, true},
    {24, 2, 1, 17, 3, 0, true, false, 3, true, true, true}, // from the fives on
    {25, 4, 2, 25, 8, 0, true, false, 3, false, false, true},
    {26, 3, 1, 16, 0, 0, false, true, 2, true, false, false}, // three aces and one two
};

constexpr const Game* findGame(int type) {
    for (const Game& game : games) {
        if (game.type == type) return &game;
    }
    return nullptr;
}

} // namespace hall::poker

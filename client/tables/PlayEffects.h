// How a play is named, shown beside its seat and celebrated.
//
// Every server numbers the combinations in its own way. A game says which of these its numbers mean, and no more.
#pragma once

#include "engine/draw/Sprite.h"

#include <string>
#include <vector>

namespace engine {
class Layer;
}

namespace tables {

constexpr float PlaySeconds = 0.15f; // on the way from the hand to the table

enum class Combination {
    None,
    Single,
    Pair,
    Triple,
    TripleWithOne,
    TripleWithPair,
    FourWithTwo,
    FourWithTwoPairs,
    Straight,
    PairStraight,
    Plane,
    Bomb,
    Rocket,
};

struct Play {
    Combination what = Combination::None;
    std::vector<int> ranks; // of its cards, as the voices name them: 1 is an ace, 14 and 15 are the jokers
    bool isLead = false;    // what follows may be announced by a taunt
    int wildRank = 0;       // cards of this rank may stand for others
};

// What its player says: a file without the speaker, such as "dui5.mp3". "" for nothing.
std::string wordsOf(const Play& play);
// The picture that names it on the table; "" for most plays.
std::string signOf(Combination what);
// That picture, for a moment: on the lower edge of the cards, given by its middle, where it hides no suit.
engine::Sprite* sign(const std::string& frame, engine::Vec2 lowerEdge);
// What flies across the table; null for most plays.
engine::Layer* effectOf(Combination what);

} // namespace tables

// What can be played in the poker family, what beats what, and all that a hand holds against a play.
//
// Cards are numbers as the tables' messages carry them: 0 to 51 are four suits of king, ace, two .. queen, 52 and 53
// the jokers. With two decks a number comes twice. A card's point is what it is worth: 3 to 13 for three to king, 14
// for an ace, 15 for a two, 16 and 17 for the jokers.
#pragma once

#include "hall/poker/Game.h"
#include "hall/tables/Sight.h"

#include <vector>

namespace hall::poker {

using Cards = std::vector<int>;

Cards deckOf(const Game& game);

constexpr int SmallJoker = 52;
constexpr int BigJoker = 53;
constexpr int Faces = 13;
constexpr int Ace = 14; // the highest point of a row
constexpr int Two = 15;
constexpr int Joker = 16; // and the point above it

constexpr int pointOf(int card) {
    if (card >= SmallJoker) return card - SmallJoker + Joker;
    const int face = card % Faces;
    return face == 0 ? 13 : face <= 2 ? face + 13 : face;
}

enum class Kind {
    None,
    Single,
    Pair,
    Triple,
    TripleAndOne,
    TripleAndPair,
    FourAndTwo,
    FourAndPairs,
    Straight,
    PairRow,
    Plane,
    PlaneAndOnes,
    PlaneAndPairs,
    Bomb,
    Rocket, // all jokers
};

// A play as everybody reads it.
struct Combination {
    Kind kind = Kind::None;
    int point = 0;    // the lowest of its row
    int length = 1;   // points of a row; cards of a bomb
    int hardness = 0; // of a bomb: 0 with wildcards, 1 without, 2 of nothing else

    bool isBomb() const { return kind >= Kind::Bomb; }
    tables::Body body() const; // without what goes along
    bool beats(const Combination& last) const;
    bool isStronger(const Combination& other) const; // of two readings of the same cards
    // The number by which the tables' messages tell what was played.
    int type() const;
};

class Rules {
public:
    // `wildcards` are the faces that are wild, 0 for the king to 12 for the queen.
    explicit Rules(const Game& game, Cards wildcards = {})
        : game_(game)
        , wildcards_(std::move(wildcards)) {}

    struct Reading {
        Combination play;
        Cards shown; // the same cards, each wildcard as what it stands for
    };
    // What the cards are; None when they are nothing. With wildcards they may be several things: against a last play
    // one that beats it, else the strongest.
    Reading read(const Cards& cards, const Combination* last) const;

    // All that the hand holds against a play, the mildest first and bombs last; then the same with cards of other
    // suits. Without a play all that may be led, in no good order.
    std::vector<Cards> hints(const Cards& hand, const Combination* last) const;
    // The same with what each of them is, and without those of other suits.
    struct Offer {
        Cards cards;
        Combination play;
    };
    std::vector<Offer> offers(const Cards& hand, const Combination* last) const;

    bool isWild(int card) const;

private:
    const Game& game_;
    const Cards wildcards_;
};

} // namespace hall::poker

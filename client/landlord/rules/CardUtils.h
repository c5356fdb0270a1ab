#pragma once

#include <compare>
#include <vector>

// The words of the landlord game that every part of the table shares.
//
// A card travels as its card code: 1..52 are four suits of ace, two, 3 .. queen, king; 53 is the small joker, 54 the
// big one, and 0 stands for no card. What a card is worth is its card point: 3..13 for the cards 3 to king, 14 for an
// ace, 15 for a two, 16 and 17 for the jokers.

// The combinations of the client's own rules, weakest first. When wildcards allow several readings of a play, the
// highest value wins. These numbers never travel to the server.
enum EPaiType {
    PAI_NONE = 0,
    PAI_SINGLE = 1,
    PAI_PAIR = 2,
    PAI_STRAIGHT = 3,
    PAI_PAIR_STRAIGHT = 4,
    PAI_THREE = 5,
    PAI_THREE_AND_ONE = 6,
    PAI_THREE_AND_PAIR = 7,
    PAI_PLANE = 8,
    PAI_PLANE_AND_WINGS = 9,
    PAI_FOUR_AND_ONE = 10,
    PAI_FOUR_AND_PAIR = 11,
    PAI_SOFT_BOMB = 12,
    PAI_BOMB = 13,
    PAI_LAIZI_BOMB = 14,
    PAI_ROCKET = 15,
};

// The server's numbers for a play, as its card results carry them. The table picks sounds and effects by them.
enum EDDZCardType {
    CT_PASS = 0,
    CT_PLANE = 1,
    CT_FOUR_TWO_PAIRS = 2,
    CT_FOUR_TWO = 3,
    CT_PLANE_ALT = 4, // with wings
    CT_STRAIGHT = 5,
    CT_BOMB = 6,
    CT_ROCKET = 7,
    CT_THREE_PAIR = 8,
    CT_THREE_ONE = 9,
    CT_THREE = 10,
    CT_PAIR_STRAIGHT = 11,
    CT_PAIR = 12,
    CT_SINGLE = 13,
};

// A combination as the rules read it. Cards that form none leave all four fields 0.
struct SPaiType {
    int type = PAI_NONE;
    int point = 0;  // the card point that decides a comparison
    int length = 0; // cards of a straight, pairs of a pair straight, triples of a plane; 1 for every other type
    int with = 0;   // what is carried along: 0 nothing, 1 single cards, 2 pairs

    auto operator<=>(const SPaiType&) const = default;
};

// One card of a hand or of a played fan, ready to be sorted.
struct SCard {
    int point = 0;
    int index = 0; // its slot in the hand, or its place in the fan
    int card = 0;
};

// Sort orders by point alone: lowest first, and highest first.
inline bool comparisonxiaoyu(const SCard& a, const SCard& b) { return a.point < b.point; }
inline bool comparison(const SCard& a, const SCard& b) { return a.point > b.point; }

// A hand is an array of this many slots of card codes: 17 cards dealt and the landlord's three, 0 for an empty slot.
constexpr int HandSlots = 20;

class CardUtils {
public:
    // The card point of a code, and 0 for a number that is no card.
    static int getCardCaclPoint(int code);

    // The number that voice files of singles, pairs and triples carry: 1 ace, 2 two, 3..13, 14 and 15 the jokers.
    static int getCardEffectPoint(int code);

    static bool contain(const std::vector<int>& values, int value);
};

/*
 * Lets tests state hands and plays as plain card points: points become codes, codes fill a hand,
 * and chosen slots turn back into sorted points.
 */
#pragma once

#include "landlord/rules/CardUtils.h"

#include <algorithm>
#include <array>
#include <map>
#include <vector>

// Card codes for these card points; equal points get different suits, from the given suit on.
inline std::vector<int> codesOf(const std::vector<int>& points, int firstSuit = 0) {
    std::vector<int> codes;
    std::map<int, int> suits;
    for (const int point : points) {
        const int suit = (firstSuit + suits[point]++) % 4;
        // With suit 1, a 9 gives 9 + 13 = 22 and an ace, 14, gives 1 + 13 = 14. Jokers ignore the
        // suit: 16 gives 53.
        codes.push_back(point > 15 ? point + 37 : point - (point > 13 ? 13 : 0) + 13 * suit);
    }
    return codes;
}

inline std::array<int, HandSlots> handOf(const std::vector<int>& codes) {
    std::array<int, HandSlots> hand{};
    std::copy(codes.begin(), codes.end(), hand.begin());
    return hand;
}

inline std::vector<int> pointsOf(const std::array<int, HandSlots>& hand, const std::vector<int>& slots) {
    std::vector<int> points;
    for (const int slot : slots) {
        points.push_back(CardUtils::getCardCaclPoint(hand[slot]));
    }
    std::sort(points.begin(), points.end());
    return points;
}

/*
 * Card codes become card points by plain arithmetic, and points become voice numbers.
 */
#include "landlord/rules/CardUtils.h"

#include <algorithm>

int CardUtils::getCardCaclPoint(int code) {
    if (code < 1 || code > 54) return 0;
    if (code > 52) return code - 37;
    const int rank = code % 13;
    // A king leaves 0, an ace 1 and a two 2; adding 13 makes them 13, 14 and 15.
    return rank < 3 ? rank + 13 : rank;
}

int CardUtils::getCardEffectPoint(int code) {
    static constexpr int aboveKing[] = {1, 2, 14, 15};
    const int point = getCardCaclPoint(code);
    return point < 14 ? point : aboveKing[point - 14];
}

bool CardUtils::contain(const std::vector<int>& values, int value) {
    return std::find(values.begin(), values.end(), value) != values.end();
}

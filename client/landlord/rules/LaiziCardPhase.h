#pragma once

#include "landlord/rules/CardPhase.h"

#include <vector>

// Finds hints in a hand that may hold wildcards. Every wildcard is given every rank in turn, and the normal search runs
// on each hand that results. A hint still names slots of the real hand, and the same cards come up once for every way
// in which they can be played.
//
// With four wildcards there are 28,561 such hands. The two questions that the table asks are answered without writing
// all their hints down.
class LaiziCardPhase {
public:
    // These follow their namesakes in CardPhase; the wildcard is any card code of the wild rank. Wildcards on their own
    // count as what they are, so the hint button passes over them when they are too low for that.
    static void getOverCards(const int* hand, const std::vector<int>& last, std::vector<int>& out, int wildcardCode);
    static bool getTipOverCards(const int* hand, const std::vector<int>& last, const std::vector<int>& selected,
                                std::vector<int>& out, bool& canFollow, int wildcardCode);

    // Writes every hint down: with four wildcards they can be half a million.
    static void getAllOverCards(const int* hand, const std::vector<int>& last, std::vector<std::vector<int>>& out,
                                int wildcardCode);

    static bool getFirstTipCards(const int* hand, const std::vector<int>& selected, std::vector<int>& out,
                                 int wildcardCode) {
        return CardPhase::getFirstTipCards(hand, selected, out);
    }

    static HintCycle cycle;
};

#pragma once

#include "landlord/rules/CardPhase.h"

#include <vector>

// Finds hints in a hand that may hold wildcards. Every wildcard is given every rank in turn, and the normal search runs
// on each hand that results. A hint still names slots of the real hand.
//
// Whatever is offered can be played, and every press of the hint button raises other cards. Bombs and the rocket follow
// after everything milder, as a wildcard makes them common.
class LaiziCardPhase {
public:
    // These follow their namesakes in CardPhase; the wildcard is any card code of the wild rank, and the kind is what
    // LaiziCardRules::kindOf says of the last play.
    static void getOverCards(const int* hand, const std::vector<int>& last, std::vector<int>& out, int wildcardCode,
                             int kind = -1);
    static bool getTipOverCards(const int* hand, const std::vector<int>& last, const std::vector<int>& selected,
                                std::vector<int>& out, bool& canFollow, int wildcardCode, int kind = -1);
    static void getAllOverCards(const int* hand, const std::vector<int>& last, std::vector<std::vector<int>>& out,
                                int wildcardCode);

    // The same against a play as the rules read it, without moving the cycle on.
    static void getAllOverCards(const int* hand, const SPaiType& last, std::vector<std::vector<int>>& out,
                                int wildcardCode);

    static bool getFirstTipCards(const int* hand, const std::vector<int>& selected, std::vector<int>& out,
                                 int wildcardCode) {
        return CardPhase::getFirstTipCards(hand, selected, out);
    }

    static HintCycle cycle;
};

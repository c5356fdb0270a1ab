#pragma once

#include "landlord/rules/CardUtils.h"

#include <vector>

class PointCounts;

// The normal rules of the landlord game: which cards form a combination, and which of two combinations wins.
// The server judges every play; the client asks these rules before it sends one, and to find hints. Nothing is kept
// between two calls.
class CardRules {
public:
    // Appends the card points of the codes to an empty list and sorts it, lowest first.
    static void sortValueCards(const std::vector<int>& codes, std::vector<int>& points);

    // Reads 1..20 card points, lowest first. Anything that is no combination reads as PAI_NONE.
    static SPaiType checkCards(const std::vector<int>& points);
    static SPaiType checkCards(const PointCounts& cards);

    // Reads a list of card codes in any order.
    static SPaiType getType(const std::vector<int>& codes);

    // May these cards be led?
    static bool canChu(const std::vector<int>& codes);

    // Do my cards beat the last play? With nothing to beat the answer is yes, whatever my cards are: ask canChu() too.
    static bool canDayu(const std::vector<int>& last, const std::vector<int>& mine);

    // Does my combination beat the last one? Covers the bombs of the wildcard game as well.
    static bool isBigType(const SPaiType& last, const SPaiType& mine);

    // True when the sorted points go up in steps of one and stop at the ace. Any length will do.
    static bool isShunzi(const std::vector<int>& points);
};

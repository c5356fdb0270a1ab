// How many cards of each face are still out: nobody has played them yet. The order is that of the counter in the top
// bar: ace, two .. king, small joker, big joker.
#pragma once

#include "poker/kit/PokerCard.h"

#include <array>

namespace poker {

class UnseenCards {
public:
    using Counts = std::array<int, 15>;

    void begin(const Counts& deck) { cardCounts = deck; }
    void see(int card) {
        if (PokerCard::isValid(card))
            if (int& left = cardCounts[placeOf(card)]; left >= 1) --left;
    }
    const Counts& counts() const { return cardCounts; }

private:
    static std::size_t placeOf(int card) {
        if (card >= PokerCard::SmallJoker) return card == PokerCard::SmallJoker ? 13 : 14;
        return std::size_t((card + PokerCard::SuitSize - 1) % PokerCard::SuitSize);
    }

    Counts cardCounts{};
};

} // namespace poker

// A card of the poker family, and the groups in which a seat has its cards.
//
// Numbers go from 0 to 53: 13 of each suit, of which the first is the king and the second the ace, then the small and
// the big joker. Any other number is a card that the player may not see.
#pragma once

#include "poker/kit/PokerSeat.h"

enum PokerBatch {
    BATCH_INHAND = 0,
    BATCH_OPEN = 1,    // a row beside the seat, face up
    BATCH_DISCARD = 2, // what was played last
    BATCH_STACK = 3,   // two rows, face down
    BATCH_SPARE = 4,   // has no place on the table
};

// Every card sprite has one as its user data: sprite->userData<PokerCard>().
struct PokerCard {
    static constexpr int SuitSize = 13;
    static constexpr int SmallJoker = 52;
    static constexpr int BigJoker = 53;
    static constexpr int Hidden = -1;
    static constexpr bool isValid(int number) { return number >= 0 && number <= BigJoker; }

    // The landlord game, its rules and the pictures of cards count from 1 and have the king as the last of its suit. 0
    // is their code for no card.
    static constexpr int toCode(int number) {
        if (!isValid(number)) return 0;
        if (number >= SmallJoker) return number + 1;
        return number % SuitSize == 0 ? number + SuitSize : number;
    }
    static constexpr int fromCode(int code) {
        if (!isValid(code - 1)) return Hidden;
        if (code > SmallJoker) return code - 1;
        return code % SuitSize == 0 ? code - SuitSize : code;
    }

    int number = 0;
    int suit = 0; // diamonds, clubs, hearts, spades
    int face = 0; // 1 is the ace, 0 the king
    PokerBatch batch = BATCH_INHAND;
    PokerSeat seat = SEAT_ME;
    int x = 0; // where its group's grid has placed it
    int y = 0;
};

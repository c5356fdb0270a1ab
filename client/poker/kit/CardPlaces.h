// Where the cards lie that have left the hands of a poker table, how large they are, and in how many rows: the plays
// while a hand runs, and what each seat still holds when it has ended.
//
// These are numbers alone, counted from what is known of the table. PokerCardGroup moves the cards there.
#pragma once

#include "engine/core/Geometry.h"
#include "poker/kit/PokerSeat.h"

#include <array>
#include <vector>

namespace poker {

// Cards in one row or several, each card over the one before. Of all rows but the lowest one sees ranks and suits.
struct Fan {
    static constexpr engine::Size Card{151, 195};

    std::vector<int> rows; // how many cards each of them has
    engine::Vec2 first;    // the middle of the first card
    float scale = 0;
    float step = 0;    // from a card to the next
    float rowStep = 0; // and from a row to the next

    float width() const; // between the middles of the first and the last card
    float height() const;
    engine::Vec2 place(int index) const;
    engine::Rect area() const;
};

class CardPlaces {
public:
    // What the places depend on. The size of the screen comes on top of it.
    struct Table {
        int players = 3;                       // 2, 3 or 4
        std::array<std::vector<int>, 4> cards; // what lies before each seat now
        float ownHandTop = 0;                  // the upper edge of the player's own hand
        float topFigure = 0;                   // from the left, the middle of who sits at the top
        float halfVerdict = 0;                 // how far the verdict reaches from the middle of the screen
    };
    explicit CardPlaces(Table table);

    // --- While a hand runs
    // A play that has been beaten, or one of which nobody knows whether it has: then it `isHighest` too.
    Fan ofPlay(PokerSeat seat, const std::vector<int>& shown, bool isHighest = false) const;
    // The play that all others have to beat. Of four players its own has all the room that the others' leave him.
    Fan ofHighest(PokerSeat seat, const std::vector<int>& shown) const;
    float scaleOfPlay(PokerSeat seat, bool isHighest) const; // the largest one

    // --- When it has ended: what lies before the seat, each time where the others' leave it alone
    Fan ofRest(PokerSeat seat) const;

private:
    bool isOfFour() const { return table_.players == 4; }
    int countBefore(PokerSeat seat) const;
    float heightOfPlay(PokerSeat seat, float cardHeight) const;
    Fan playWithin(float room, PokerSeat seat, const std::vector<int>& shown, bool isHighest) const;
    // `inner` is how far from the middle of the screen the room of a side seat begins, and that of the top seat ends.
    Fan playBeside(float inner, PokerSeat seat, const std::vector<int>& shown, bool isHighest) const;
    Fan restOfFour(PokerSeat seat) const;

    const Table table_;
    const engine::Size screen_;
    const engine::Vec2 middle_; // of the screen
};

} // namespace poker

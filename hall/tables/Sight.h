// What one seat at a card table sees of a round: its own hand, what lies or lay open, and how many cards the others
// hold. Never a hidden card. And how likely it is, after all that, that the others beat something.
//
// Points are 3 to 13 for three to king, 14 for an ace, 15 for a two, 16 and 17 for the jokers.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

namespace hall::tables {

constexpr int LowestPoint = 3;
constexpr int Ace = 14; // the highest point of a row
constexpr int Two = 15;
constexpr int Joker = 16; // and the point above it

using Counts = std::array<int, Joker + 2>; // how many cards there are of each point

// What decides a play: so many cards of each of so many neighbouring points.
struct Body {
    int each = 1;
    int length = 1;
    int lowest = 0;

    int size() const { return each * length; }
    bool isRocket() const { return lowest == Joker && length == 2; }
    bool isBomb() const { return each >= 4 || isRocket(); }
};

// A play, with all cards that leave the hand for it.
struct Move {
    Body body;
    Counts cards{};
    int size = 0;
};

struct Sight {
    struct Seat {
        int cards = 0;
        int toGo = 0; // cards that it still has to get rid of
        bool isPartner = false;
        Counts known{}; // what everybody knows to be in its hand

        bool hasLastCard() const { return toGo == 1; }
    };

    // How a round of any game looks from a seat. `deck` holds all cards of the game; `pointOf` tells a card's point,
    // and `cardsOf` which cards have left the hand for a play.
    template <class Round, class PointOf, class CardsOf>
    Sight(const Round& round, int seat, const std::vector<int>& deck, PointOf pointOf, CardsOf cardsOf);

    bool isWild(int point) const { return wild >> point & 1; }
    int placeOf(int seat) const { return (seat - own_ + int(seats.size())) % int(seats.size()); }

    int decks = 1;
    int shortestPairRow = 3;
    bool carriesSingles = true; // triples may take single cards along
    std::uint32_t wild = 0;     // the points that stand for others, a bit each

    Counts hand{};
    Counts unseen{};          // neither in the hand nor played
    std::vector<Seat> seats;  // the own one first, then as they have their turns
    std::optional<Move> last; // the play to beat, and whose it is
    std::size_t holder = 0;

private:
    int own_;
};

class Odds {
public:
    explicit Odds(const Sight& sight);

    // That this seat can beat a play, which is larger than its body when other cards go along.
    double beats(std::size_t seat, const Body& body, int size) const;
    // That no opponent beats it.
    double holds(const Body& body, int size = 0) const;

private:
    double bombs(std::size_t seat, const Body& body) const;
    double follows(const Body& body, const std::array<std::array<double, 9>, Joker + 2>& chances) const;

    const Sight& sight_;
    // By seat, point and number: that it holds at least so many. The own seat stands for all opponents together, as it
    // makes no difference who of them has a single card.
    std::vector<std::array<std::array<double, 9>, Joker + 2>> chances_;
};

template <class Round, class PointOf, class CardsOf>
Sight::Sight(const Round& round, int seat, const std::vector<int>& deck, PointOf pointOf, CardsOf cardsOf)
    : seats(round.hands.size())
    , own_(seat) {
    for (const int card : deck)
        ++unseen[pointOf(card)];
    for (const int card : round.hands[seat]) {
        ++hand[pointOf(card)];
        --unseen[pointOf(card)];
    }
    const bool hasLandlord = round.landlord >= 0;
    for (int other = 0; other < int(seats.size()); ++other) {
        Seat& there = seats[placeOf(other)];
        there.cards = there.toGo = int(round.hands[other].size());
        there.isPartner = hasLandlord && other != seat && other != round.landlord && seat != round.landlord;
    }
    if (hasLandlord && round.landlord != seat)
        for (const int card : round.bottom)
            ++seats[placeOf(round.landlord)].known[pointOf(card)];
    for (const auto& play : round.plays) {
        Counts& known = seats[placeOf(play.seat)].known;
        for (const int card : cardsOf(play)) {
            --unseen[pointOf(card)];
            if (known[pointOf(card)] > 0) --known[pointOf(card)];
        }
    }
}

} // namespace hall::tables

// What one seat at a card table sees of a round: its own hand, what lies or lay open, and how many cards the others
// hold. Never a hidden card. And how likely it is, after all that, that the others beat something.
#pragma once

#include "hall/tables/Pack.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

namespace hall::tables {

// What decides a play: so many cards of each of so many neighbouring points.
struct Body {
    int each = 1;
    int length = 1;
    int lowest = 0;
    int carried = 0; // cards that go along with each of these points

    int size() const { return (each + carried) * length; }
    bool isRocket() const { return lowest == Joker && length == 2; }
    bool isBomb() const { return (each >= 4 && carried == 0) || isRocket(); }
};

// A play, with all cards that leave the hand for it.
struct Move {
    Body body;
    Counts cards{};

    int size() const { return body.size(); }
    bool isPass() const { return body.each == 0; }
};

struct Sight {
    static constexpr int Nobody = -1;

    struct Seat {
        int cards = 0;
        int toGo = 0; // cards that it still has to get rid of
        bool isPartner = false;
        Counts known{}; // what everybody knows to be in its hand
        // --- What its plays tell of the rest of its hand
        int plays = 0;
        Pack::Points parted = 0; // points that it has played by themselves
        // The highest single card, pair and triple with which it has led, and the lowest ones that it let pass.
        std::array<int, 4> led{LowestPoint, LowestPoint, LowestPoint, LowestPoint};
        std::array<int, 4> passed{Joker + 1, Joker + 1, Joker + 1, Joker + 1};

        bool hasLastCard() const { return toGo == 1; }
    };

    // How a round of any game looks from a seat. `deck` holds all cards of the game; `pointOf` tells a card's point,
    // and `moveOf` what somebody has played.
    template <class Round, class PointOf, class MoveOf>
    Sight(const Round& round, int seat, const std::vector<int>& deck, PointOf pointOf, MoveOf moveOf);

    // How it would look with the landlord's role, and so many cards that nobody has seen.
    void takeRole(int bottom);

    bool isWild(int point) const { return wild >> point & 1; }
    bool areOpponents(int a, int b) const { return a != b && (landlord == Nobody || a == landlord || b == landlord); }
    int placeOf(int seat) const { return (seat - own_ + int(seats.size())) % int(seats.size()); }

    // --- The game
    int decks = 1;
    std::array<int, 4> shortestRows{0, ShortestStraight, 3, 2}; // of single cards, pairs and triples
    bool carriesSingles = true;                                 // triples may take single cards along
    bool mustPlay = false;                                      // who can beat the last play does so
    std::uint32_t wild = 0;                                     // the points that stand for others, a bit each
    int willBeWild = 0;                                         // points of which nobody knows yet that they do

    Counts hand{};
    Counts unseen{};          // neither in the hand nor played
    std::vector<Seat> seats;  // the own one first, then as they have their turns
    int landlord = Nobody;    // his place among them; without one everybody plays for himself
    std::optional<Move> last; // the play to beat, and whose it is
    int holder = 0;

private:
    void follow(int place, const Move& move);

    int own_;
    int passes_ = 0; // since the last play
};

class Odds {
public:
    explicit Odds(const Sight& sight);

    // That this seat can beat a play.
    double beats(std::size_t seat, const Body& body) const;
    // That no opponent beats it.
    double holds(const Body& body) const;

private:
    double bombs(std::size_t seat, const Body& body) const;
    double follows(const Body& body, const std::array<std::array<double, 9>, Joker + 2>& chances) const;

    const Sight& sight_;
    // By seat, point and number: that it holds at least so many. The own seat stands for all opponents together, as it
    // makes no difference who of them has a single card.
    std::vector<std::array<std::array<double, 9>, Joker + 2>> chances_;
};

template <class Round, class PointOf, class MoveOf>
Sight::Sight(const Round& round, int seat, const std::vector<int>& deck, PointOf pointOf, MoveOf moveOf)
    : seats(round.hands.size())
    , own_(seat) {
    for (const int card : deck)
        ++unseen[pointOf(card)];
    for (const int card : round.hands[seat]) {
        ++hand[pointOf(card)];
        --unseen[pointOf(card)];
    }
    if (round.landlord >= 0) landlord = placeOf(round.landlord);
    for (int other = 0; other < int(seats.size()); ++other) {
        Seat& there = seats[placeOf(other)];
        there.cards = there.toGo = int(round.hands[other].size());
        there.isPartner = other != seat && !areOpponents(placeOf(other), 0);
    }
    if (landlord > 0)
        for (const int card : round.bottom)
            ++seats[landlord].known[pointOf(card)];
    for (const auto& play : round.plays)
        follow(placeOf(play.seat), moveOf(play));
}

} // namespace hall::tables

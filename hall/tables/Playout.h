// Plays a round out to its end in a microsecond or two, as hasty players would who see each other's cards. One such
// round says little; hundreds of them tell what a play is worth (hall/tables/Lookahead.h).
//
// It knows no wildcards: each has become a card that its hand can use.
#pragma once

#include "hall/tables/Sight.h"

#include <array>

namespace hall::tables {

class Playout {
public:
    // A seat's cards, with the straights that are best played as such.
    class Hand {
    public:
        Hand() = default;
        Hand(Pack cards, int size, int toGo, int plays);

        void take(Pack::Points points, int each);
        // About so many plays get rid of it.
        int countPlays() const;
        // How hard it is to get rid of cards without a straight.
        static int burden(const Pack& cards);

        Pack cards;
        Pack loose; // what is in no straight
        struct Straight {
            int lowest = 0;
            int length = 0;
        };
        std::array<Straight, 3> straights;
        int countStraights = 0;
        int size = 0;
        int toGo = 0;  // cards that it still has to get rid of
        int plays = 0; // so far in the round

    private:
        void findStraights();
    };

    explicit Playout(const Sight& sight)
        : sight_(sight) {}

    // --- How it begins
    std::array<Hand, 4> hands;
    int turn = 0;
    Body last; // what lies on the table
    int holder = NoHolder;
    int bombs = 0;
    static constexpr int NoHolder = -1; // whoever is on turn leads

    // Tells who is out first.
    int run();

private:
    struct Parts {
        std::array<Body, 20> plays;
        std::size_t count = 0;

        void add(const Body& play) { plays[count++] = play; }
        auto begin() const { return plays.begin(); }
        auto end() const { return plays.begin() + count; }
    };

    Parts split(const Hand& hand) const;
    bool hasRocket(const Pack& cards) const;
    bool follows(const Hand& hand, const Body& play) const;
    bool isBeaten(int seat, const Body& play) const;
    bool runsOut(int seat) const;
    double risk(const Body& play) const;

    void lead();
    void follow();
    bool findFollow(const Hand& hand, bool mayBreak, Body& play) const;
    bool findBomb(const Hand& hand, Body& play) const;
    void lay(const Body& play);

    Hand& at(int seat) { return hands[static_cast<std::size_t>(seat)]; }
    const Hand& at(int seat) const { return hands[static_cast<std::size_t>(seat)]; }
    int seats() const { return int(sight_.seats.size()); }

    const Sight& sight_;
};

} // namespace hall::tables

// Takes a hand apart into plays, in the way that costs the fewest leads: what others beat costs one, what beats theirs
// brings one. Every hand that has been seen on the way is remembered, as the hands that two plays leave are much alike.
#pragma once

#include "hall/tables/Sight.h"

#include <boost/unordered/unordered_flat_map.hpp>

#include <cstdint>
#include <vector>

namespace hall::tables {

class Split {
public:
    Split(const Sight& sight, const Odds& odds);

    struct Parts {
        double cost = 0;
        std::vector<Body> bodies; // without what triples take along
    };
    Parts of(const Counts& hand);

private:
    struct Step { // how the lowest point of a hand goes
        int each = 0;
        int wildcards = 0; // among them
        int length = 1;
        bool isCarried = false;
        float cost = 0; // of the whole hand from here on
    };
    // The cards up to the twos in one number: four bits for each point, for the wildcards, and for the cards that wait
    // for a triple to take them along.
    class Rest {
    public:
        Rest(const Counts& hand, const Sight& sight);

        std::uint64_t key() const { return bits_; }
        bool isEmpty() const { return (bits_ & CardBits) == 0; }
        int lowest() const;
        int count(int point) const { return int(bits_ >> shiftOf(point) & 15); }
        int wildcards() const { return count(Two + 1); }
        int waiting() const { return count(Two + 2) - NoneWaiting; } // below 0: triples that can still take something
        bool hasTriples() const { return (((bits_ & CardBits) + 0x5555555555555) & 0x8888888888888) != 0; }
        bool canWait() const { return waiting() < MostWaiting && (waiting() < 0 || wildcards() > 0 || hasTriples()); }
        Rest after(const Step& step) const;

    private:
        static constexpr std::uint64_t CardBits = 0xFFFFFFFFFFFFF;
        static constexpr int NoneWaiting = 8;
        static constexpr int MostWaiting = 3;
        static constexpr int MostFree = 2;
        static constexpr int shiftOf(int point) { return 4 * (point - LowestPoint); }

        std::uint64_t bits_;
    };

    double price(const Body& body);
    float cheapest(const Rest& rest);
    template <class Consider>
    void forEachStep(const Rest& rest, Consider consider) const;

    const Sight& sight_;
    const Odds& odds_;
    std::array<std::array<std::array<double, Joker + 2>, 13>, 9> prices_;
    boost::unordered_flat_map<std::uint64_t, Step> steps_;
};

} // namespace hall::tables

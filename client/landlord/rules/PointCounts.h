#pragma once

#include <array>
#include <bit>
#include <cstdint>

// A set of card points, one bit a point.
using PointSet = std::uint32_t;

constexpr int LowestPoint = 3;
constexpr int AcePoint = 14; // the highest point that a sequence may reach
constexpr int TwoPoint = 15;
constexpr int SmallJokerPoint = 16;
constexpr int BigJokerPoint = 17;

constexpr PointSet pointBit(int point) { return PointSet{1} << point; }
constexpr int lowestPoint(PointSet points) { return std::countr_zero(points); }
constexpr int highestPoint(PointSet points) { return std::bit_width(points) - 1; }

// True when the points follow each other without a gap.
constexpr bool isConsecutive(PointSet points) {
    if (points == 0) return false;
    const PointSet fromZero = points >> std::countr_zero(points);
    return (fromZero & (fromZero + 1)) == 0;
}

// How often each card point occurs in a play. The rules need nothing else of the cards: suits never matter, and a play
// kept this way is sorted by itself. With wildcards a point can occur more than four times.
class PointCounts {
public:
    // A number that is no card point counts as point 0, which no combination contains.
    void add(int point) {
        if (point < LowestPoint || point > BigJokerPoint) point = 0;
        const int before = counts_[point]++;
        if (before < 4) moreThan_[before] |= pointBit(point);
        odd_ ^= pointBit(point);
        ++cards_;
    }

    // Takes back a card point that was added.
    void remove(int point) {
        const int after = --counts_[point];
        if (after < 4) moreThan_[after] &= ~pointBit(point);
        odd_ ^= pointBit(point);
        --cards_;
    }

    int total() const { return cards_; }

    // The points that occur at least this often (1..4).
    PointSet atLeast(int times) const { return moreThan_[times - 1]; }

    // The points that occur an odd number of times: those that pairs alone cannot make up.
    PointSet oddOnes() const { return odd_; }

    // True when every point of the play occurs exactly this often (1..3).
    bool allExactly(int times) const { return atLeast(1) == atLeast(times) && atLeast(times + 1) == 0; }

private:
    std::array<std::uint8_t, BigJokerPoint + 1> counts_{};
    std::array<PointSet, 4> moreThan_{};
    PointSet odd_ = 0;
    int cards_ = 0;
};

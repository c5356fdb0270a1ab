// Cards by what they are worth: how many there are of each point, all in one number.
//
// Points are 3 to 13 for three to king, 14 for an ace, 15 for a two, 16 and 17 for the jokers.
#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>

namespace hall::tables {

constexpr int LowestPoint = 3;
constexpr int Ace = 14; // the highest point of a row
constexpr int Two = 15;
constexpr int Joker = 16; // and the point above it
constexpr int ShortestStraight = 5;

using Counts = std::array<int, Joker + 2>; // how many cards there are of each point

// Four bits hold the count of a point, up to the eight of two decks. A set of points has the lowest of these bits for
// each.
class Pack {
public:
    using Points = std::uint64_t;

    constexpr Pack() = default;
    explicit constexpr Pack(const Counts& counts) {
        for (int point = LowestPoint; point <= Joker + 1; ++point)
            add(point, counts[static_cast<std::size_t>(point)]);
    }

    // --- Sets of points
    static constexpr Points only(int point) { return Points{1} << 4 * (point - LowestPoint); }
    static constexpr Points below(int point) { return All & (only(point) - 1); }
    static constexpr Points above(int point) { return All & ~(2 * only(point) - 1); }
    static constexpr Points row(int lowest, int length) { return below(lowest + length) & ~below(lowest); }
    static constexpr int lowest(Points points) { return LowestPoint + std::countr_zero(points) / 4; }
    // Where so many neighbours begin. Rows end with the ace.
    static constexpr Points rows(Points points, int length) {
        points &= below(Two);
        Points starts = points;
        for (int next = 1; next < length; ++next)
            starts &= points >> 4 * next;
        return starts;
    }

    constexpr int count(int point) const { return int(cards_ >> 4 * (point - LowestPoint) & 15); }
    constexpr Points atLeast(int count) const { return (cards_ + All * Points(8 - count)) >> 3 & All; }
    constexpr Points exactly(int count) const { return atLeast(count) & ~atLeast(count + 1); }
    constexpr void add(int point, int count) { cards_ += only(point) * Points(count); }
    constexpr void take(Points points, int each) { cards_ -= points * Points(each); }

private:
    static constexpr Points All = 0x0111111111111111;

    std::uint64_t cards_ = 0;
};

} // namespace hall::tables

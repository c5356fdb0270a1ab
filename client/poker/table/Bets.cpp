/*
 * Keeps one factor for each kind and rebuilds the capped product whenever one is set.
 */
#include "poker/table/Bets.h"

#include <algorithm>
#include <cstdint>

namespace poker {

namespace {

constexpr std::int64_t MostBet = 1'000'000'000;

} // namespace

void Bets::reset() { *this = {}; }

void Bets::set(int kind, int factor) {
    betMultiples[kind] = std::max(1, factor);
    // Capped after each step: at most 1'000'000'000 times the largest int, about 2.1e18, still
    // fits in 64 bits.
    std::int64_t total = 1;
    for (const auto& [each, multiple] : betMultiples)
        total = std::min(MostBet, total * multiple);
    mTotalBet = int(total);
}

int Bets::of(int kind) const {
    const auto known = betMultiples.find(kind);
    return known == betMultiples.end() ? 1 : known->second;
}

} // namespace poker

#include "landlord/rules/CardPhase.h"
#include "landlord/rules/CardRules.h"
#include "landlord/rules/LaiziCardPhase.h"
#include "landlord/rules/LaiziCardRules.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <random>
#include <vector>

// The card rules answer while the player's finger is still on the screen. Reading a play should stay well under a
// microsecond, all hints of a full hand under a tenth of a millisecond, and a turn with four wildcards under a frame.

namespace {

constexpr int WILD = 7;

const std::vector<std::vector<int>> plays{
    {5},
    {5, 18},
    {3, 16, 29, 4},
    {3, 16, 29, 4, 17},
    {8, 9, 10, 11, 12},
    {3, 16, 4, 17, 5, 18},
    {3, 16, 29, 4, 17, 30},
    {3, 16, 29, 4, 17, 30, 9, 10},
    {3, 16, 29, 4, 17, 30, 9, 22, 10, 23},
    {3, 16, 29, 4, 17, 30, 5, 18, 31, 9, 10, 11},
    {3, 16, 29, 42, 9, 10},
    {3, 16, 29, 42, 9, 22, 10, 23},
    {3, 16, 29, 42},
    {5, 18, 31, 44, 6, 19, 32, 45, 8, 21, 34, 47, 9, 22, 35, 48, 10, 23, 36, 49},
};

// Full hands, every other one rich in triples; the first cards are wildcards if asked for.
std::vector<std::array<int, HandSlots>> deal(int wildcards) {
    std::mt19937 random(1);
    std::vector<std::array<int, HandSlots>> hands(40);
    for (std::size_t i = 0; i < hands.size(); ++i) {
        std::vector<int> deck;
        for (int code = 1; code <= 54; ++code) {
            const bool thin = i % 2 && (code > 39 || code % 13 < 3);
            if (code % 13 != WILD && !thin) deck.push_back(code);
        }
        std::shuffle(deck.begin(), deck.end(), random);
        for (int slot = 0; slot < HandSlots; ++slot) {
            hands[i][slot] = slot < wildcards ? WILD + 13 * slot : deck[slot];
        }
    }
    return hands;
}

void readPlay(benchmark::State& state) {
    std::size_t next = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(CardRules::getType(plays[next++ % plays.size()]));
    }
}
BENCHMARK(readPlay);

void allHintsOfFullHand(benchmark::State& state) {
    const auto hands = deal(0);
    std::size_t next = 0;
    std::vector<std::vector<int>> hints;
    for (auto _ : state) {
        hints.clear();
        CardPhase::getAllOverCards(hands[next % hands.size()].data(), plays[next % plays.size()], hints);
        benchmark::DoNotOptimize(hints.data());
        ++next;
    }
}
BENCHMARK(allHintsOfFullHand);

void readPlayWithFourWildcards(benchmark::State& state) {
    const std::vector<int> play{7, 20, 33, 46, 3, 16, 4, 17, 5, 18, 6, 9};
    for (auto _ : state) {
        benchmark::DoNotOptimize(LaiziCardRules::canChu(play, WILD));
    }
}
BENCHMARK(readPlayWithFourWildcards)->Unit(benchmark::kMicrosecond);

// Times one call for every hand and play, and reports the slowest beside the mean.
template <class Call>
void timeWorstTurn(benchmark::State& state, Call call) {
    const auto hands = deal(4);
    double slowest = 0;
    std::size_t next = 0;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        call(hands[next / plays.size() % hands.size()].data(), plays[next % plays.size()]);
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
        slowest = std::max(slowest, taken.count());
        state.SetIterationTime(taken.count());
        ++next;
    }
    state.counters["slowest_ms"] = slowest * 1000;
}

void hintWithFourWildcards(benchmark::State& state) {
    timeWorstTurn(state, [](const int* hand, const std::vector<int>& last) {
        std::vector<int> hint;
        LaiziCardPhase::getOverCards(hand, last, hint, WILD);
        benchmark::DoNotOptimize(hint.data());
    });
}
BENCHMARK(hintWithFourWildcards)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(2800);

// Raised cards that belong to no hint make the table look at all of them.
void turnStartWithFourWildcards(benchmark::State& state) {
    timeWorstTurn(state, [](const int* hand, const std::vector<int>& last) {
        std::vector<int> hint;
        bool canFollow = false;
        const std::vector<int> raised(hand, hand + HandSlots - 2);
        LaiziCardPhase::getTipOverCards(hand, last, raised, hint, canFollow, WILD);
        benchmark::DoNotOptimize(canFollow);
    });
}
BENCHMARK(turnStartWithFourWildcards)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(2800);

} // namespace

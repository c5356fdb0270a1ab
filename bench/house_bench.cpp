// How the house plays: 5,000 rounds of each game against itself. What a regular would laugh at (HouseRounds.h) should
// be seen in fewer than 3 rounds of 1,000, no win at once missed, nothing refused, and the landlord should win about
// every other round. A choice may take 10 ms, as the whole room waits for it, and 3 on average.
// And whether all that is offered to players can be played, in 20,000 hands of each game with wildcards.
#include "HouseRounds.h"

#include <benchmark/benchmark.h>

#include <string>

namespace {

constexpr int Rounds = 5000;
constexpr int Hands = 20'000;

template <class Family>
void playRounds(benchmark::State& state, const Family& family) {
    house::Evening<Family> evening(family);
    for (auto _ : state)
        evening.playRound();
    const house::Verdict& verdict = evening.verdict;
    const auto percent = [](int part, int whole) { return 100.0 * part / std::max(1, whole); };
    state.counters["landlord_wins_%"] = percent(verdict.landlordWins, verdict.rounds);
    state.counters["last_card_let_through_%"] = percent(verdict.letThrough, verdict.lastCards);
    state.counters["bomb_kept_%"] = percent(verdict.keptBombs, verdict.rounds);
    state.counters["never_played_%"] = percent(verdict.neverPlayed, verdict.rounds);
    state.counters["lead_kept_%"] = percent(verdict.keptLeads, verdict.rounds);
    state.counters["wins_missed"] = verdict.missedWins;
    state.counters["refused"] = verdict.refused;
    state.counters["not_hinted"] = verdict.notHinted;
    state.counters["average_ms"] = verdict.thinking / std::max(1, verdict.choices);
    state.counters["slowest_ms"] = verdict.slowest;
}

template <class Family>
void tryHints(benchmark::State& state, const Family& family) {
    house::Evening<Family> evening(family);
    for (auto _ : state)
        evening.tryHints();
    state.counters["hints"] = evening.verdict.hints;
    state.counters["refused"] = evening.verdict.refused;
}

template <class Family>
void add(int game, const Family& family, bool hasWildcards) {
    const auto listed = [&](const std::string& name, auto measure, int times) {
        benchmark::RegisterBenchmark((name + std::to_string(game)).c_str(), measure, family)
            ->Iterations(times)
            ->Unit(benchmark::kMillisecond);
    };
    listed("house/game_", playRounds<Family>, Rounds);
    if (hasWildcards) listed("house/hints_", tryHints<Family>, Hands);
}

const bool areListed = [] {
    add(1, house::Landlord{false}, false);
    add(2, house::Landlord{true}, true);
    for (const hall::poker::Game& game : hall::poker::games)
        add(game.type, house::Poker{game}, game.wildcards > 0);
    return true;
}();

} // namespace

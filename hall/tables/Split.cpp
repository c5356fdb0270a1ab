/*
 * Searches the ways to play a hand out from its lowest point upwards and keeps the cheapest. of()
 * sets the jokers aside, packs the other cards into a Rest and lets cheapest() fill steps_ with
 * the best step for each remainder; then it walks these steps again to list the plays.
 * forEachStep() proposes the steps, and price() rates them by the odds that no opponent beats
 * them. Prices and steps outlive a call, so a Split fits only one unchanged state of its Sight and
 * Odds.
 */
#include "hall/tables/Split.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

namespace hall::tables {

namespace {

// In leads. Bombs bring more than the highest card, and a spare wildcard will do some good.
constexpr double RocketValue = -1.6;
constexpr double BombValue = -1.4;
constexpr double SpareWildcard = -0.3;
// Replaces price() for a single card or pair that goes along with a triple, where a lead of its
// own could cost up to 1.
constexpr double Carried = 0.05;
// By the cards of a point: what a single card, a pair or a triple brings that nobody beats, and what one is worth that
// can go on top of others.
constexpr double TakesTrick[] = {0, 0.7, 0.5, 0.4};
// Scaled in price() by the share of the unseen cards that are lower.
constexpr double Follows[] = {0, 0.5, 0.4, 0.3};

} // namespace

// The number of waiting cards is stored 8 higher, so that -2 to 3 becomes 6 to 11 and never
// borrows from the next field. Wild points leave their own field empty, so lowest() never names
// one.
Split::Rest::Rest(const Counts& hand, const Sight& sight)
    : bits_(std::uint64_t{NoneWaiting} << shiftOf(Two + 2)) {
    int wildcards = 0;
    for (int point = LowestPoint; point <= Two; ++point)
        if (sight.isWild(point))
            wildcards += hand[point];
        else
            bits_ += static_cast<std::uint64_t>(hand[point]) << shiftOf(point);
    bits_ += static_cast<std::uint64_t>(wildcards) << shiftOf(Two + 1);
}

// Needs a remainder that is not empty: without card bits, the zeros run on past the twos.
int Split::Rest::lowest() const { return LowestPoint + std::countr_zero(bits_ & CardBits) / 4; }

Split::Rest Split::Rest::after(const Step& step) const {
    Rest rest = *this;
    const int first = lowest();
    int missing = step.wildcards;
    for (int point = first; point < first + step.length; ++point) {
        // A single point gives exactly its natural cards: a pair with one wildcard takes 2 - 1 =
        // 1, even from three held. In a run, each point gives what it has up to `each`, and the
        // gaps add up to step.wildcards.
        const int taken = std::min(step.length == 1 ? step.each - missing : step.each, count(point));
        rest.bits_ -= static_cast<std::uint64_t>(taken) << shiftOf(point);
    }
    rest.bits_ -= static_cast<std::uint64_t>(step.wildcards) << shiftOf(Two + 1);
    // From 0, a run of two triples gives -2, and a pair that then goes along -1. The lower limit
    // lets remainders that differ only in further free triples share a key.
    const int now = std::max(-MostFree, waiting() + step.isCarried - (step.each == 3 ? step.length : 0));
    rest.bits_ += static_cast<std::uint64_t>(now - waiting()) << shiftOf(Two + 2);
    return rest;
}

Split::Split(const Sight& sight, const Odds& odds)
    : sight_(sight)
    , odds_(odds) {
    // NaN marks a price not worked out yet, as 0 and negative numbers are real prices.
    for (auto& lengths : prices_)
        for (auto& points : lengths)
            points.fill(std::numeric_limits<double>::quiet_NaN());
    steps_.reserve(4000);
}

double Split::price(const Body& body) {
    if (body.isRocket()) return RocketValue;
    double& price = prices_[std::min(body.each, 8)][body.length][body.lowest];
    if (!std::isnan(price)) return price;
    const double holds = odds_.holds(body);
    // Returning here also keeps body.each within the two tables, which end at 3.
    if (body.isBomb()) return price = BombValue * holds;
    price = 1 - holds;
    if (body.length > 1) return price;
    int lower = 0;
    int all = 0;
    for (int point = LowestPoint; point <= Joker + 1; ++point) {
        all += sight_.unseen[point];
        if (point < body.lowest) lower += sight_.unseen[point];
    }
    // A single card that surely holds costs 0 - 0.7 = -0.7; one surely beaten, with half of the
    // unseen cards lower, costs 1 - 0.5 * 0.5 = 0.75.
    price -= holds * TakesTrick[body.each] + (1 - holds) * Follows[body.each] * lower / std::max(1, all);
    return price;
}

// All that can be done with the lowest point. Bombs stay whole.
template <class Consider>
void Split::forEachStep(const Rest& rest, Consider consider) const {
    // Each step takes at least one natural card of this point, which is why the recursion in
    // cheapest() ends.
    const int lowest = rest.lowest();
    const int held = rest.count(lowest);
    for (int natural = held > 3 ? held : 1; natural <= held; ++natural) {
        for (int wildcards = 0; wildcards <= rest.wildcards() && natural + wildcards <= std::max(4, held); ++wildcards)
            consider({natural + wildcards, wildcards});
        if ((natural == 2 || (natural == 1 && sight_.carriesSingles)) && rest.canWait())
            consider({natural, 0, 1, true});
    }
    for (int each = 1; each <= std::min(3, held + rest.wildcards()); ++each) {
        const int shortest = sight_.shortestRows[static_cast<std::size_t>(each)];
        int wildcards = 0;
        for (int length = 1; lowest + length - 1 <= Ace; ++length) {
            const int count = rest.count(lowest + length - 1);
            // With one wildcard, neighbouring points that hold 2, 1 and 2 make a run of three
            // pairs, as only the middle one lacks a card.
            wildcards += std::max(0, each - count);
            if (wildcards > rest.wildcards() || count > 3) break;
            if (length >= shortest) consider({each, wildcards, length});
        }
    }
}

float Split::cheapest(const Rest& rest) {
    // Cards still waiting here found no triple and cost a lead each; triples with room left cost
    // nothing.
    if (rest.isEmpty()) return float(std::max(0, rest.waiting()) + SpareWildcard * rest.wildcards());
    if (const auto known = steps_.find(rest.key()); known != steps_.end()) return known->second.cost;
    Step best{.cost = std::numeric_limits<float>::max()};
    forEachStep(rest, [&](Step step) {
        const double own = step.isCarried ? Carried : price({step.each, step.length, rest.lowest()});
        step.cost = float(own) + cheapest(rest.after(step));
        if (step.cost < best.cost) best = step;
    });
    // Stored only now, as the recursion inserts too, and a flat map moves its elements when it
    // grows.
    steps_.emplace(rest.key(), best);
    return best.cost;
}

Split::Parts Split::of(const Counts& hand) {
    Parts parts;
    const auto add = [&](const Body& body) {
        parts.cost += price(body);
        parts.bodies.push_back(body);
    };
    if (hand[Joker] == sight_.decks && hand[Joker + 1] == sight_.decks)
        add({sight_.decks, 2, Joker});
    else
        for (int i = 0; i < hand[Joker] + hand[Joker + 1]; ++i)
            add({1, 1, i < hand[Joker] ? Joker : Joker + 1});
    Rest rest(hand, sight_);
    parts.cost += cheapest(rest);
    std::vector<Body> carried;
    int carriers = 0;
    while (!rest.isEmpty()) {
        // The empty remainder has no stored step, so the loop must stop before it. The costs are
        // already in parts.cost, hence no add() here.
        const Step step = steps_.at(rest.key());
        (step.isCarried ? carried : parts.bodies).push_back({step.each, step.length, rest.lowest()});
        if (step.each == 3) carriers += step.length;
        rest = rest.after(step);
    }
    // A spare wildcard is listed as a single card of the highest wild point.
    for (int i = 0; i < rest.wildcards(); ++i)
        parts.bodies.push_back({1, 1, int(std::bit_width(sight_.wild)) - 1});
    // Some may have waited in vain.
    for (std::size_t i = static_cast<std::size_t>(carriers); i < carried.size(); ++i)
        parts.bodies.push_back(carried[i]);
    return parts;
}

} // namespace hall::tables

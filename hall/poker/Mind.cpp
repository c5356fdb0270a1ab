#include "hall/poker/Mind.h"

#include "hall/tables/Groups.h"

#include <algorithm>
#include <limits>

namespace hall::poker {

namespace {

using tables::Held;

Held hold(const Round& round, const Cards& cards) {
    Held held;
    held.decks = round.game.decks;
    const Rules rules = round.rules();
    for (const int card : cards) {
        ++(rules.isWild(card) ? held.wildcards : held.count[static_cast<std::size_t>(pointOf(card))]);
    }
    return held;
}

int playsWithout(const Round& round, int seat, const Cards& play) {
    Cards rest = round.handOf(seat);
    for (const int card : play) {
        rest.erase(std::ranges::find(rest, card));
    }
    return tables::playsLeft(hold(round, rest));
}

// What makes a hand strong: jokers, twos, aces and bombs, in the measure of one deck.
int strength(const Round& round, int seat) {
    const Held held = hold(round, round.handOf(seat));
    const int strength = held.count[JOKER + 1] * 4 + held.count[JOKER] * 3 + held.count[TWO] * 2 + held.count[ACE] +
                         4 * static_cast<int>(std::ranges::count_if(held.count, [](int count) { return count >= 4; }));
    return strength / round.game.decks + (round.seats() == 2 ? 2 : 0);
}

std::size_t fewestCardsOfEnemies(const Round& round, int seat) {
    std::size_t fewest = 99;
    for (int other = 0; other < round.seats(); ++other) {
        if (other != seat && !round.isPartner(other, seat)) fewest = std::min(fewest, round.handOf(other).size());
    }
    return fewest;
}

Cards follow(const Round& round, int seat, const Round::Play& last) {
    const Cards& hand = round.handOf(seat);
    const int now = tables::playsLeft(hold(round, hand));
    const std::size_t enemy = fewestCardsOfEnemies(round, seat);
    const bool ofPartner = round.isPartner(last.seat, seat);
    const Rules rules = round.rules();
    const std::vector<Cards> hints = rules.hints(hand, &last.what);
    Cards best;
    int lowest = 0;
    for (const Cards& play : hints) {
        if (play.size() == hand.size()) return play;
        const Combination what = rules.read(play, &last.what).play;
        const int after = playsWithout(round, seat, play);
        if (what.isBomb() && (ofPartner || (after > 2 && enemy > 5))) continue;
        // The partner keeps the trick unless a low card can go along at no cost.
        if (ofPartner && after > 1 && (after >= now || what.point >= 13 || last.what.point >= 10)) continue;
        // Nor is a good combination broken for a trick while nobody is near the end. With two decks nearly everything
        // is part of one.
        if (!what.isBomb() && after >= now + round.game.decks && enemy > 4) continue;
        // Twos and jokers are not thrown at low cards early.
        if (!what.isBomb() && what.point >= TWO && last.what.point < 10 && after > 4 && enemy > 6) continue;
        const int cost = after * 20 + what.point + (what.isBomb() ? 15 : 0);
        if (!best.empty() && cost >= lowest) continue;
        best = play;
        lowest = cost;
    }
    return best.empty() && round.game.mustPlay && !hints.empty() ? hints.front() : best;
}

} // namespace

// Low cards first, and many at once. Nobody is let out with his last cards, and bombs are kept: also from going along
// as "four with two", or from losing a card.
std::vector<Cards> rankLeads(const Round& round, int seat) {
    const Cards& hand = round.handOf(seat);
    const Rules rules = round.rules();
    const Held held = hold(round, hand);
    const std::size_t enemy = fewestCardsOfEnemies(round, seat);
    const int next = round.nextSeat(seat);
    const bool partnerGoesOut = round.isPartner(next, seat) && round.handOf(next).size() == 1;
    struct Lead {
        int cost;
        Cards cards;
    };
    std::vector<Lead> leads;
    for (const Cards& play : rules.hints(hand, nullptr)) {
        const Combination what = rules.read(play, nullptr).play;
        const bool spendsBomb =
            what.isBomb() || std::ranges::any_of(play, [&](int card) {
                return !rules.isWild(card) && held.count[static_cast<std::size_t>(pointOf(card))] >= 4;
            });
        int cost = 20 * playsWithout(round, seat, play) + 2 * what.point - static_cast<int>(play.size());
        if (spendsBomb) cost += 60;
        if (play.size() == enemy && enemy <= 2) cost += 60 - 2 * what.point;
        if (partnerGoesOut && play.size() == 1) cost -= 100;
        if (play.size() == hand.size()) cost = std::numeric_limits<int>::min();
        leads.push_back({cost, play});
    }
    std::ranges::stable_sort(leads, {}, &Lead::cost);
    std::vector<Cards> plays;
    for (Lead& lead : leads) {
        plays.push_back(std::move(lead.cards));
    }
    return plays;
}

bool wantsRole(const Round& round, int seat, int eagerness) {
    // Taking the role over from somebody who wants it too needs more, and each time more again.
    return strength(round, seat) + eagerness >= (round.isCalled() ? 10 + 2 * round.robs() : 7);
}

bool wantsToDouble(const Round& round, int seat) { return strength(round, seat) >= (seat == round.landlord ? 14 : 11); }

Cards choosePlay(const Round& round, int seat) {
    const Round::Play* last = round.toBeat();
    return last ? follow(round, seat, *last) : rankLeads(round, seat).front();
}

} // namespace hall::poker

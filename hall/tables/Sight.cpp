/*
 * Sight keeps a running record of the moves given to follow(), and Odds turns it into chances that
 * a play is beaten. The constructor of Odds spreads the cards whose holder is unknown over the
 * other seats by the size of their hands. follows() and bombs() read that table, beats() joins
 * them for one seat, and holds() for all opponents. The table is filled once, so an Odds does not
 * learn of later moves. Row 0 belongs to no single hand: it stands for the opponents together.
 */
#include "hall/tables/Sight.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace hall::tables {

namespace {

constexpr int Most = 8; // cards of a point, with two decks

int sum(const Counts& counts) { return std::accumulate(counts.begin(), counts.end(), 0); }

// That somebody who has this part of all cards holds so many of a few.
double chanceOf(int wanted, int cards, double part) {
    // Adds up a binomial distribution from wanted upwards: at least 1 of 2 cards with a part of
    // 0.5 gives 0.5 + 0.25 = 0.75.
    if (wanted <= 0) return 1;
    double chance = 0;
    double ways = 1;
    for (int held = 0; held <= cards; ++held) {
        if (held >= wanted) chance += ways * std::pow(part, held) * std::pow(1 - part, cards - held);
        // Steps from one binomial coefficient to the next, so no factorials are needed.
        ways = ways * (cards - held) / (held + 1);
    }
    return std::min(1.0, chance);
}

} // namespace

void Sight::takeRole(int bottom) {
    landlord = 0;
    seats[0].cards += bottom;
    seats[0].toGo += bottom;
}

// What somebody does, in the order in which it was done.
void Sight::follow(int place, const Move& move) {
    Seat& seat = seats[static_cast<std::size_t>(place)];
    const bool isCommon = last && last->body.length == 1 && last->body.each <= 3;
    if (move.isPass()) {
        if (isCommon && areOpponents(place, holder)) {
            int& lowest = seat.passed[static_cast<std::size_t>(last->body.each)];
            lowest = std::min(lowest, last->body.lowest);
        }
        // Once all others have passed in a row, the next play is a lead and has nothing to beat.
        if (++passes_ == std::ssize(seats) - 1) last.reset();
        return;
    }
    for (int point = LowestPoint; point <= Joker + 1; ++point) {
        const auto at = static_cast<std::size_t>(point);
        unseen[at] -= move.cards[at];
        seat.known[at] = std::max(0, seat.known[at] - move.cards[at]);
        if (move.body.length == 1 && move.body.each <= 3 && move.cards[at] > 0) seat.parted |= Pack::only(point);
    }
    // Must come before last is replaced below, as an empty last is what marks a lead.
    if (!last && move.body.length == 1 && move.body.each <= 3) {
        int& highest = seat.led[static_cast<std::size_t>(move.body.each)];
        highest = std::max(highest, move.body.lowest);
    }
    ++seat.plays;
    last = move;
    holder = place;
    passes_ = 0;
}

Odds::Odds(const Sight& sight)
    : sight_(sight)
    , chances_(sight.seats.size()) {
    Counts hidden = sight.unseen;
    for (const Sight::Seat& seat : sight.seats)
        for (int point = LowestPoint; point <= Joker + 1; ++point)
            hidden[point] -= seat.known[point];
    // At least 1, so that the division below holds when nothing is hidden.
    const double all = std::max(1, sum(hidden));
    double ofOpponents = 0;
    Counts known{};
    for (std::size_t place = 1; place < sight.seats.size(); ++place) {
        const Sight::Seat& seat = sight.seats[place];
        auto& chances = chances_[place];
        // A hand of 17 with 2 known cards takes 15 of 30 hidden ones, a part of 0.5.
        const double part = std::clamp((seat.cards - sum(seat.known)) / all, 0.0, 1.0);
        double noWildcard = 1;
        for (int point = LowestPoint; point <= Joker + 1; ++point) {
            for (int wanted = 1; wanted <= Most; ++wanted)
                chances[point][wanted] = chanceOf(wanted - seat.known[point], hidden[point], part);
            if (sight.isWild(point)) noWildcard *= 1 - chances[point][1];
            if (!seat.isPartner) known[point] += seat.known[point];
        }
        for (int point = LowestPoint; point <= Two; ++point)
            for (int wanted = Most; wanted > 1; --wanted)
                chances[point][wanted] += (chances[point][wanted - 1] - chances[point][wanted]) * (1 - noWildcard);
        if (!seat.isPartner) ofOpponents += part;
    }
    // Only groups of one are filled in here, so this row serves single cards alone.
    for (int point = LowestPoint; point <= Joker + 1; ++point)
        chances_[0][point][1] = chanceOf(1 - known[point], hidden[point], std::min(1.0, ofOpponents));
}

// That a higher play of the same kind is there.
double Odds::follows(const Body& body, const std::array<std::array<double, 9>, Joker + 2>& chances) const {
    double misses = 1;
    // Runs end at the ace, while groups of one point may go up to the jokers.
    const int highest = body.length > 1 ? Ace : Joker + 1;
    for (int lowest = body.lowest + 1; lowest + body.length - 1 <= highest; ++lowest) {
        double isThere = 1;
        for (int point = lowest; point < lowest + body.length; ++point)
            isThere *= chances[point][body.each];
        misses *= 1 - isThere;
    }
    return 1 - misses;
}

double Odds::bombs(std::size_t seat, const Body& body) const {
    if (body.isRocket()) return 0;
    const int cards = sight_.seats[seat].cards;
    const int decks = sight_.decks;
    const auto& chances = chances_[seat];
    double misses = 1;
    for (int point = LowestPoint; point <= Two; ++point) {
        // Four sixes fall to four of a higher point, or to five of a lower one.
        const int wanted = !body.isBomb() ? 4 : point > body.lowest ? body.each : body.each + 1;
        // Checked before the lookup, which also keeps wanted within the table.
        if (wanted <= std::min(4 * decks, cards)) misses *= 1 - chances[point][wanted];
    }
    if (cards >= 2 * decks) misses *= 1 - chances[Joker][decks] * chances[Joker + 1][decks];
    return 1 - misses;
}

double Odds::beats(std::size_t seat, const Body& body) const {
    const bool canFollow = !body.isBomb() && sight_.seats[seat].cards >= body.size();
    return 1 - (1 - bombs(seat, body)) * (1 - (canFollow ? follows(body, chances_[seat]) : 0));
}

double Odds::holds(const Body& body) const {
    const bool isSingle = body.size() == 1;
    // Opponents are pooled for a single card: if one higher card is hidden and two of them have a
    // part of 0.5 each, somebody surely has it, whereas separate chances would give only 0.75.
    double holds = isSingle ? 1 - follows(body, chances_[0]) : 1;
    for (std::size_t seat = 1; seat < sight_.seats.size(); ++seat)
        if (!sight_.seats[seat].isPartner) holds *= 1 - (isSingle ? bombs(seat, body) : beats(seat, body));
    return holds;
}

} // namespace hall::tables

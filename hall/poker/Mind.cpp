#include "hall/poker/Mind.h"

#include "hall/tables/Regular.h"

#include <algorithm>

namespace hall::poker {

using tables::Move;
using tables::Regular;
using tables::Sight;

namespace {

Move moveOf(const Combination& play, const Cards& cards) {
    Move move{play.body(), {}, static_cast<int>(cards.size())};
    for (const int card : cards) {
        ++move.cards[pointOf(card)];
    }
    return move;
}

std::vector<Move> movesOf(const std::vector<Rules::Offer>& offers) {
    std::vector<Move> moves;
    for (const Rules::Offer& offer : offers) {
        moves.push_back(moveOf(offer.play, offer.cards));
    }
    return moves;
}

Sight look(const Round& round, int seat) {
    const Game& game = round.game;
    Sight sight(round, seat, deckOf(game), pointOf, [](const Round::Play& play) { return play.cards; });
    sight.decks = game.decks;
    sight.shortestPairRow = game.shortestPairRow;
    sight.carriesSingles = game.carriesSingles;
    for (const int face : round.wildcards) {
        sight.wild |= 1U << pointOf(face);
    }
    for (int other = 0; other < game.seats; ++other) {
        if (other != round.landlord) sight.seats[sight.placeOf(other)].toGo -= round.conceded();
    }
    if (const Round::Play* last = round.toBeat()) {
        sight.last = moveOf(last->what, last->cards);
        sight.holder = sight.placeOf(last->seat);
    }
    return sight;
}

// What a hand must be worth for the landlord to win about every other round. Wildcards help two opponents more than one
// landlord. Of two players each takes the role from the other until it costs too many cards.
double worthOfRole(const Round& round) {
    if (round.game.concedes) return -9 + 1.6 * (round.robs() + round.isCalled());
    return -6 + 1.2 * round.game.wildcards + (round.isCalled() ? 0.5 : 0);
}

} // namespace

std::vector<Cards> rankLeads(const Round& round, int seat) {
    std::vector<Rules::Offer> offers = round.rules().offers(round.handOf(seat), nullptr);
    std::vector<Cards> leads;
    for (const std::size_t place : Regular(look(round, seat)).rank(movesOf(offers))) {
        leads.push_back(std::move(offers[place].cards));
    }
    return leads;
}

bool wantsRole(const Round& round, int seat, int eagerness) {
    return Regular(look(round, seat)).worth() + eagerness / 2.0 >= worthOfRole(round);
}

bool wantsToDouble(const Round& round, int seat) {
    return Regular(look(round, seat)).worth() >= tables::WORTH_DOUBLING;
}

Cards choosePlay(const Round& round, int seat) {
    const Round::Play* last = round.toBeat();
    if (!last) return rankLeads(round, seat).front();
    const std::vector<Rules::Offer> offers = round.rules().offers(round.handOf(seat), &last->what);
    const auto chosen = Regular(look(round, seat)).choose(movesOf(offers), !round.game.mustPlay);
    return chosen ? offers[*chosen].cards : Cards{};
}

} // namespace hall::poker

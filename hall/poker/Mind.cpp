/*
 * Translates between a poker round and Regular, the player that all tables share. look gives one
 * seat's view of the round, and movesOf turns the offers of Rules into moves. Regular answers with
 * places in that list, so moves and offers must keep the same order for a place to lead back to
 * its cards.
 */
#include "hall/poker/Mind.h"

#include "hall/tables/Regular.h"

#include <algorithm>

namespace hall::poker {

using tables::Move;
using tables::Regular;
using tables::Sight;

namespace {

Move moveOf(const Combination& play, const Cards& cards) {
    Move move{play.body(), {}};
    // A wildcard counts at its own point here, not at the one it stands for.
    for (const int card : cards)
        ++move.cards[pointOf(card)];
    return move;
}

std::vector<Move> movesOf(const std::vector<Rules::Offer>& offers) {
    std::vector<Move> moves;
    for (const Rules::Offer& offer : offers)
        moves.push_back(moveOf(offer.play, offer.cards));
    return moves;
}

Sight look(const Round& round, int seat) {
    const Game& game = round.game;
    Sight sight(round, seat, deckOf(game), pointOf,
                [](const Round::Play& play) { return moveOf(play.what, play.cards); });
    sight.decks = game.decks;
    sight.shortestRows[2] = game.shortestPairRow;
    sight.carriesSingles = game.carriesSingles;
    sight.mustPlay = game.mustPlay;
    // One bit for each wild point: face 2 is point 15 and sets bit 15.
    for (const int face : round.wildcards)
        sight.wild |= 1U << pointOf(face);
    for (int other = 0; other < game.seats; ++other)
        if (other != round.landlord) sight.seats[sight.placeOf(other)].toGo -= round.conceded();
    return sight;
}

} // namespace

std::vector<Cards> rankLeads(const Round& round, int seat) {
    std::vector<Rules::Offer> offers = round.rules().offers(round.handOf(seat), nullptr);
    std::vector<Cards> leads;
    for (const std::size_t place : Regular(look(round, seat)).rank(movesOf(offers)))
        leads.push_back(std::move(offers[place].cards));
    return leads;
}

bool wantsRole(const Round& round, int seat, int eagerness) {
    Sight sight = look(round, seat);
    sight.takeRole(round.game.bottom);
    sight.willBeWild = round.game.wildcards;
    // conceded() is 0 until there is a landlord, so what the role would give away comes off here:
    // called and robbed once, that is 1 + 1 = 2 cards.
    if (round.game.concedes)
        for (std::size_t other = 1; other < sight.seats.size(); ++other)
            sight.seats[other].toGo -= round.robs() + round.isCalled();
    return Regular(sight).wantsRole(round.isCalled(), eagerness);
}

bool wantsToDouble(const Round& round, int seat) { return Regular(look(round, seat)).wantsToDouble(); }

Cards choosePlay(const Round& round, int seat) {
    const Round::Play* last = round.toBeat();
    const std::vector<Rules::Offer> offers = round.rules().offers(round.handOf(seat), last ? &last->what : nullptr);
    // A pass is a choice only against a play, and not in a game where he must beat it if he can.
    const auto chosen = Regular(look(round, seat)).choose(movesOf(offers), last && !round.game.mustPlay);
    return chosen ? offers[*chosen].cards : Cards{};
}

} // namespace hall::poker

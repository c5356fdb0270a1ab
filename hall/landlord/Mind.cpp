/*
 * Translates a landlord round into the terms of tables::Regular and leaves the decisions to it.
 * look() builds the Sight that Regular judges by, and bodyOf() and moveOf() turn combinations into
 * Moves it can compare. To lead, the candidates come from the poker rules; to follow, from the
 * landlord hints. Both ways keep cards and moves in step, so that the index Regular returns picks
 * the cards to play. The round itself is only read.
 */
#include "hall/landlord/Mind.h"

#include "hall/poker/Combinations.h"
#include "hall/tables/Regular.h"
#include "landlord/rules/CardRules.h"
#include "landlord/rules/LaiziCardPhase.h"
#include "landlord/rules/LaiziCardRules.h"

#include <algorithm>
#include <numeric>

namespace hall::landlord {

using tables::Body;
using tables::Move;
using tables::Regular;
using tables::Sight;

namespace {

constexpr int Deck = 54;

Body bodyOf(const SPaiType& type) {
    static constexpr int each[] = {0, 1, 2, 1, 2, 3, 3, 3, 3, 3, 4, 4, 4, 4, 4};
    if (type.type == PAI_ROCKET) return {1, 2, tables::Joker};
    const int with = type.with * (type.type == PAI_FOUR_AND_ONE || type.type == PAI_FOUR_AND_PAIR ? 2 : 1);
    // The third value counts back from the point by the length less one: length 5 at point 9 gives
    // 5.
    return {each[type.type], type.length, type.point - type.length + 1, with};
}

Move moveOf(const Body& body, const Cards& cards) {
    Move move{body, {}};
    for (const int card : cards)
        ++move.cards[CardUtils::getCardCaclPoint(card)];
    return move;
}

Sight look(const Round& round, int seat) {
    Cards deck(Deck);
    std::iota(deck.begin(), deck.end(), 1);
    Sight sight(round, seat, deck, CardUtils::getCardCaclPoint,
                [](const Round::Play& play) { return moveOf(bodyOf(play.type), play.own); });
    if (round.wildcard > 0) sight.wild = 1U << CardUtils::getCardCaclPoint(round.wildcard);
    return sight;
}

// The poker family has the same cards, numbered from 0 with the kings first, and knows all that can be led.
Cards chooseLead(const Round& round, int seat) {
    const Cards& hand = round.hands[seat];
    Cards numbers;
    // Cards 1 to 51 keep their number, 52 becomes 0, and the jokers 53 and 54 become 52 and 53.
    // The loop over offer.cards undoes exactly this, so the two must change together.
    for (const int card : hand)
        numbers.push_back(card > 52 ? card - 1 : card % 52);
    const bool hasWildcards = round.wildcard > 0;
    const poker::Rules rules(*poker::findGame(hasWildcards ? 22 : 21),
                             hasWildcards ? Cards{round.wildcard % 13} : Cards{});
    std::vector<Cards> leads;
    std::vector<Move> moves;
    for (const poker::Rules::Offer& offer : rules.offers(numbers, nullptr)) {
        Cards lead;
        for (const int number : offer.cards)
            lead.push_back(number >= 52 ? number + 1 : number == 0 ? 52 : number);
        // An offer that the landlord rules refuse is left out of both lists, or the chosen index
        // would point at the wrong cards.
        if (!LaiziCardRules::canChu(lead, round.wildcard)) continue;
        leads.push_back(lead);
        moves.push_back(moveOf(offer.play.body(), lead));
    }
    return leads[*Regular(look(round, seat)).choose(moves, false)];
}

// One of the hints that a player gets, as everybody reads it.
Cards chooseFollow(const Round& round, int seat, const SPaiType& last) {
    const Cards& hand = round.hands[seat];
    std::array<int, HandSlots> slots{};
    std::ranges::copy(hand, slots.begin());
    std::vector<std::vector<int>> hints;
    LaiziCardPhase::getAllOverCards(slots.data(), last, hints, round.wildcard);
    // A hint names places in slots, not cards; the places are replaced by the cards before
    // anything reads them.
    for (std::vector<int>& hint : hints)
        std::ranges::transform(hint, hint.begin(), [&](int slot) { return slots[slot]; });
    hints.push_back(hand); // wins at once

    std::vector<Cards> plays;
    std::vector<Move> moves;
    for (const Cards& cards : hints) {
        SPaiType type;
        Cards trueCards;
        LaiziCardRules::getType(cards, round.wildcard, type, trueCards, -1);
        if (!CardRules::isBigType(last, type)) continue; // beats it only when it is meant otherwise
        moves.push_back(moveOf(bodyOf(type), cards));
        plays.push_back(cards);
    }
    const auto chosen = Regular(look(round, seat)).choose(moves, true);
    return chosen ? plays[*chosen] : Cards{};
}

} // namespace

bool wantsRole(const Round& round, int seat, int eagerness) {
    Sight sight = look(round, seat);
    sight.takeRole(round.cardsBelow());
    // During the bidding round.wildcard is still 0, so look() marks no card as wild. The sight
    // learns only that there will be one.
    sight.willBeWild = round.hasWildcards();
    return Regular(sight).wantsRole(round.isCalled(), eagerness);
}

bool wantsToDouble(const Round& round, int seat) { return Regular(look(round, seat)).wantsToDouble(); }

Cards choosePlay(const Round& round, int seat) {
    const Round::Play* last = round.toBeat();
    return last ? chooseFollow(round, seat, last->type) : chooseLead(round, seat);
}

} // namespace hall::landlord

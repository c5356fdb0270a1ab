// The same facts in the words of each family of games, as the hall's rounds have them.
#pragma once

#include "hall/landlord/Round.h"
#include "hall/landlord/Table.h"
#include "hall/poker/Round.h"
#include "hall/poker/Table.h"
#include "landlord/rules/LaiziCardRules.h"
#include "poker/kit/PokerCard.h"
#include "rounds/Facts.h"

#include <array>

namespace rounds {

using hall::tables::Cards;
using Phase = hall::tables::Round::Phase;

// --- The landlord table

inline int codeOf(const hall::landlord::Round&, int card) { return card; }
inline int pointOf(const hall::landlord::Round&, int card) { return CardUtils::getCardCaclPoint(card); }
inline bool isWild(const hall::landlord::Round& round, int card) {
    return round.wildcard > 0 && pointOf(round, card) == pointOf(round, round.wildcard);
}
inline const Cards& ownCards(const hall::landlord::Round::Play& play) { return play.own; }
// The cards that lie there, each wildcard as what it stands for, in the order of ownCards().
inline Cards meant(const hall::landlord::Round& round, const hall::landlord::Round::Play& play) {
    if (play.shown != play.own) return play.shown;
    const auto isNatural = [&](int card) { return !isWild(round, card); };
    if (round.wildcard == 0 || std::ranges::none_of(play.own, isNatural)) return play.own;
    SPaiType type;
    Cards whole;
    LaiziCardRules::getType(play.own, round.wildcard, type, whole, -1);
    Cards meant = play.own;
    auto next = whole.begin() + std::ranges::count_if(play.own, isNatural);
    for (int& card : meant)
        if (isWild(round, card)) card = *next++;
    return meant;
}
inline std::int64_t ownMultiple(const hall::landlord::Round& round, int seat) {
    if (round.landlord != hall::tables::NoSeat) return round.multipleFor(seat);
    return std::int64_t{round.StartMultiple} * round.stakes[std::size_t(seat)] << round.robs();
}

// How many cards there are of each rank, as the counters have them: ace, two .. king, the jokers.
using Counts = std::array<int, 15>;
inline Counts deckOf(const hall::landlord::Round&) { return {4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 1, 1}; }

inline bool mayPass(const hall::landlord::Round& round) { return !round.isLead(); }
// After a try: whoever has played that is asked what he means.
inline bool isAsked(const hall::landlord::Round& tried) { return tried.choices.size() > 1; }

// --- The poker tables

inline int codeOf(const hall::poker::Round&, int card) { return PokerCard::toCode(card); }
inline int pointOf(const hall::poker::Round&, int card) { return hall::poker::pointOf(card); }
inline bool isWild(const hall::poker::Round& round, int card) { return round.rules().isWild(card); }
inline const Cards& ownCards(const hall::poker::Round::Play& play) { return play.cards; }
inline Cards meant(const hall::poker::Round&, const hall::poker::Round::Play& play) { return play.shown; }
inline std::int64_t ownMultiple(const hall::poker::Round& round, int seat) {
    return round.multiple() * (round.doubled[std::size_t(seat)] ? 2 : 1) * round.opposingStakes(seat);
}
inline Counts deckOf(const hall::poker::Round& round) {
    const hall::poker::Game& game = round.game;
    Counts deck{game.aces, game.twos};
    for (int rank = game.lowest; rank <= 13; ++rank)
        deck[std::size_t(rank - 1)] = 4;
    deck[13] = deck[14] = game.hasJokers;
    for (int& count : deck)
        count *= game.decks;
    return deck;
}
inline bool mayPass(const hall::poker::Round& round) { return round.mayPass(); }
inline bool isAsked(const hall::poker::Round&) { return false; }

// --- Both

// What lies before a seat: its last play, until its next turn.
template <class Round>
std::string lyingBefore(const Round& round, int seat) {
    const bool isOver = round.phase == Phase::Over;
    if (!isOver && (seat == round.turn || round.isLead())) return "";
    const auto last =
        std::find_if(round.plays.rbegin(), round.plays.rend(), [&](const auto& play) { return play.seat == seat; });
    if (last == round.plays.rend()) return "";
    const Cards& own = ownCards(*last);
    const Cards whole = meant(round, *last);
    std::vector<std::string> names;
    for (std::size_t i = 0; i < own.size(); ++i)
        names.push_back(nameOf(codeOf(round, whole[i]), isWild(round, own[i]), !isWild(round, own[i])));
    return listed(names);
}

// How many cards of each rank nobody has played.
template <class Round>
std::string unseen(const Round& round) {
    Counts deck = deckOf(round);
    for (const auto& play : round.plays)
        for (const int card : ownCards(play)) {
            const int code = codeOf(round, card);
            --deck[std::size_t(code > 52 ? code - 40 : (code - 1) % 13)];
        }
    std::string counts;
    for (const int count : deck)
        counts += (counts.empty() ? "" : " ") + std::to_string(count);
    return counts;
}

template <class Round>
Facts factsOf(const Round& round, int own, int base) {
    Facts facts{{Counter, unseen(round)}};
    const int seats = int(round.hands.size());
    for (int place = 0; place < seats; ++place)
        facts[of(Play, place)] = lyingBefore(round, (own + place) % seats);
    if (!round.bids.empty() || !round.plays.empty()) { // until then the cards are on their way
        std::vector<std::string> hand;
        for (const int card : round.hands[std::size_t(own)])
            hand.push_back(nameOf(codeOf(round, card), isWild(round, card)));
        facts[Hand] = listed(hand);
        for (int place = 1; place < seats; ++place)
            facts[of(Left, place)] = std::to_string(round.hands[std::size_t((own + place) % seats)].size());
        if (round.phase == Phase::Bidding || round.phase == Phase::Playing)
            facts[Turn] = std::to_string((round.turn - own + seats) % seats);
    }
    if (round.phase != Phase::Over) // the last play may double it, which is told with the result
        facts[Multiple] = std::to_string(base) + "f  x  " + std::to_string(ownMultiple(round, own)) + "b";
    return facts;
}

} // namespace rounds

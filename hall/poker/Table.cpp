/*
 * Begins hands at a poker table and turns what a player's client sends into moves on them. receive
 * looks up the sender's seat, refuses words about a hand when none is running, and hands the rest
 * to the bidding, the doubling, play, pass, sync or the chat. In play and pass the round judges
 * the move first, and only a move it does not refuse is announced. The hand lives in round_, which
 * beginRound fills and endRound empties, so code that reaches into it needs a running hand.
 */
#include "hall/poker/Table.h"

#include "hall/poker/Mind.h"
#include "hall/poker/Words.h"

namespace hall::poker {

using namespace pokertable;

// The base is built before the member game, so the seat count needs a lookup of its own. Both
// results are dereferenced unchecked: zone.game must name a game that findGame knows.
Table::Table(int id, const Zone& zone, const Occasion& occasion, Host& host)
    : tables::Table(id, findGame(zone.game)->seats, zone, occasion, host)
    , game(*findGame(zone.game))
    , host_(host)
    , shownCoins_(std::size_t(game.seats)) {}

const Table::Pace& Table::pace() const {
    static constexpr Pace pace{.dealing = 5.5,
                               .bidding = 15,
                               .playing = 25,
                               .landlordShown = 2.5,
                               .doubling = 5,
                               .lastWord = 1.8,
                               .isClockRenewed = false,
                               .areSeatsKept = true};
    return pace;
}

tables::Round& Table::beginRound(bool landlordInAnyCase) {
    std::optional<Deal> deal = host_.chosenDeal();
    // A deal chosen by the host goes before a shuffled one. emplace destroys the hand that was
    // there, so references to the old round end here.
    round_.emplace(game, deal ? std::move(*deal) : Deal::shuffle(game, host_.random()), landlordInAnyCase);
    return *round_;
}

// Without poker:: these three names would find the member functions themselves.
bool Table::wantsRole(int seat, int eagerness) { return poker::wantsRole(*round_, seat, eagerness); }
bool Table::wantsToDouble(int seat) { return poker::wantsToDouble(*round_, seat); }
Cards Table::choosePlay(int seat) { return poker::choosePlay(*round_, seat); }

// --- What a player asks for

void Table::receive(std::int64_t player, const Message& message) {
    const int seat = seatOf(player);
    if (seat == NoSeat) return; // the house plays this hand for him
    const Code what = codeOf(message);
    // These three go on to use round_ unchecked; Auto and Sync look for a hand themselves.
    const bool isAboutHand = what == Code::ActionChoice || what == Code::Play || what == Code::Pass;
    if (isAboutHand && !round_) return refuse(seat, "plays although no hand is running");
    switch (what) {
    case Code::ActionChoice: { // each answers the question that was on his screen, however late it comes
        const int action = number(message, Choice);
        if (action == Double || action == NoDouble) return answerDouble(seat, action == Double);
        // Whatever is neither Call nor Rob counts as a no.
        return bid(seat, action == Call || action == Rob);
    }
    case Code::Play:
        return play(seat, toCards(text(message, Played)));
    case Code::Pass:
        return pass(seat);
    case Code::Auto:
        if (round_) setAutomatic(seat, number(message, IsAutomatic) != 0);
        return;
    case Code::Sync:
        return sync(seat, number(message, Position));
    case Code::InRoom:
        if (PokerMessageKind(number(message, MessageKind)) != PokerMessageKind::Chat) return;
        return speech_.hear(player, {number(message, Item), text(message, Text), number(message, Target)});
    default:
        return refuse(seat, "sends what only the hall says");
    }
}

void Table::play(int seat, const Cards& cards) {
    const Refusal refusal = round_->play(seat, cards);
    if (!refusal) return announcePlay(seat);
    // The client does not know the rules: a play that is none is an everyday thing, one out of turn is not.
    if (round_->phase == Round::Phase::Playing && round_->turn == seat)
        tell(seat, message(Code::InvalidPlay));
    else
        refuse(seat, refusal);
}

void Table::pass(int seat) {
    if (const Refusal refusal = round_->pass(seat)) return refuse(seat, refusal);
    announcePlay(seat);
}

// A client that has lost count asks what a position really holds.
void Table::sync(int seat, int position) {
    if (!round_ || position < 1 || position > countSeats()) return;
    // Positions count from 1, seats from 0: at a table of three, positions 1 to 3 are seats 0 to
    // 2.
    const Cards& hand = round_->handOf(position - 1);
    if (position == seat + 1)
        tell(seat, message(Code::Sync, {{Position, position}, {Hand, toJson(hand)}}));
    else
        tell(seat, message(Code::Sync, {{Position, position}, {Count, std::ssize(hand)}}));
}

} // namespace hall::poker

/*
 * Carries a hand from the deal to the payment as a chain of steps timed on agenda_. deal opens the
 * bidding; bid passes the turn on, has the cards dealt anew, or leads through announceLandlord,
 * askToDouble and openPlay to the plays. announcePlay then opens one turn after another until the
 * round is over and settle shares out the coins. The waiting steps are filed under When::Turn, and
 * a step drops that kind before it files the next, so that an old time limit does not strike in a
 * later turn. round_ decides phase and turn; the code here follows it and tells the clients.
 */
#include "hall/poker/Mind.h"
#include "hall/poker/Table.h"
#include "hall/poker/Words.h"

#include <algorithm>
#include <cmath>

namespace hall::poker {

namespace json = boost::json;
using When = Agenda::Kind;

namespace {

constexpr double DEALING = 5.5;        // the client lays the cards out that long
constexpr double LANDLORD_SHOWN = 2.5; // and shows the bottom cards and the wildcards
constexpr double DOUBLING = 5;         // to think about the stake
constexpr double AFTER_DOUBLING = 1.8; // the client still shows who has done what
constexpr double NEW_DEAL = 1.5;       // after nobody wanted the role
constexpr double LAST_PLAY = 1;        // stays on the table before the hand is settled
constexpr double KEPT_SEAT = 20;       // for somebody who was away when the hand ended
constexpr int MOST_UNWANTED_DEALS = 3;
constexpr std::size_t MOST_HINTS = 60;

json::object offer(int action) { return {{"U", action}, {"z", action}}; }

// Two to the power of the exponent: 3 gives 8. The limit of 20 keeps the shift within an int, so
// 25 gives 1048576, the same as 20. The exponent must not be negative.
int power(int exponent) { return 1 << std::min(exponent, 20); }

} // namespace

// --- The deal and the landlord

void Table::deal() {
    // Asks again a second later while the host allows no new hand. After a deal that nobody
    // wanted, round_ is still filled, so the next deal goes ahead without asking.
    if (!round_ && !host_.mayDeal()) return agenda_.after(1, When::Table, [this] { deal(); });
    agenda_.drop(When::Turn);
    // The last argument is true for the third deal in a row: with 0 or 1 unwanted deals the sum
    // stays below 3, with 2 it reaches it.
    round_.emplace(game, host_.nextDeal(game), unwantedDeals_ + 1 >= MOST_UNWANTED_DEALS);
    lastEnd_.reset();
    tellAll({{"b", code::BEGIN}});
    for (int seat = 0; seat < game.seats; ++seat) {
        // askToDouble and answerDouble take hasAnswered as it stands, so it has to be cleared
        // before each hand.
        at(seat).isAutomatic = at(seat).hasAnswered = false;
        holdStake(at(seat));
        tell(seat, {{"b", code::DEAL}, {"e", seat + 1}, {"k", toJson(round_->handOf(seat))}});
        tellOthers(seat, {{"b", code::DEAL}, {"e", seat + 1}, {"l", std::ssize(round_->handOf(seat))}});
    }
    openTurn(DEALING);
}

// He may have bought coins since he sat down, or spent them. A deal that nobody wanted has taken its stakes already.
void Table::holdStake(Seat& seat) {
    if (!seat.isPerson || seat.stake > 0) return;
    // Fetched before the cost is worked out, because without a cap the cost is his whole score.
    if (const std::optional<Player> now = host_.players().find(seat.player.id)) seat.player = *now;
    // With a cap, one cap for each other seat: three seats and a cap of 1000 make 2000. What
    // counts as his stake is what hold returns, not this sum.
    const std::int64_t cost = zone.cap > 0 ? (game.seats - 1) * zone.cap : seat.player.score;
    seat.stake = host_.players().hold(seat.player.id, cost);
}

Message Table::turnMessage(int seat) const {
    const Round& round = *round_;
    // Rounded to whole seconds, but at least 1: with 0.3 seconds left the client still hears 1.
    const int secondsLeft = std::max(1, static_cast<int>(std::lround(turnTimeLeft())));
    if (round.phase == Round::Phase::Playing) {
        Message message{{"b", code::PLAY_TURN},         {"e", seat + 1},    {"Z", round.toBeat() ? 0 : 1},
                        {"8", round.mayPass() ? 1 : 0}, {"A", secondsLeft}, {"1", std::ssize(round.handOf(seat))}};
        json::array hints;
        // Null means that the seat leads. Then rankLeads proposes the plays; otherwise the rules
        // look for what beats the last one.
        const Round::Play* last = round.toBeat();
        for (const Cards& hint : last ? round.rules().hints(round.handOf(seat), &last->what) : rankLeads(round, seat)) {
            // The first 60 are kept, so the order in which the hints come decides which of them
            // the player gets.
            if (hints.size() < MOST_HINTS) hints.push_back(toJson(hint));
        }
        message["w"] = hints;
        return message;
    }
    json::array actions;
    const bool isDoubling = round.phase == Round::Phase::Doubling;
    actions.push_back(offer(isDoubling ? DOUBLE : round.isCalled() ? ROB : CALL));
    actions.push_back(offer(isDoubling ? NO_DOUBLE : round.isCalled() ? NO_ROB : NO_CALL));
    // The question about doubling is not opened through openTurn, so its time is the constant and
    // not what is left of a turn.
    return {{"b", code::ACTION_TURN},
            {"e", seat + 1},
            {"A", isDoubling ? static_cast<int>(DOUBLING) : secondsLeft},
            {"K", actions}};
}

// Only the seat itself hears what it can do.
Message Table::turnOfAnother() const {
    Message message = turnMessage(round_->turn);
    // The hints are made from the hand of the seat on turn and would give its cards away. A
    // message holds either these or the offers, and erasing a key that is absent does nothing.
    message.erase("w");
    message.erase("K");
    return message;
}

void Table::openTurn(double pause) {
    // The time to think starts when the pause ends: a turn opened at 100 with a pause of 5.5
    // begins at 105.5. The seat is told of it only then.
    turnBegan_ = agenda_.now() + pause;
    if (pause <= 0) return waitForTurn();
    agenda_.drop(When::Turn);
    agenda_.after(pause, When::Turn, [this] { waitForTurn(); });
}

// Tells how the turn stands. The house acts for the seat when its time is up: who hands over to the house and takes his
// cards back, or comes back to the table, gets no new time.
void Table::waitForTurn() {
    // setAutomatic comes here in the middle of a turn, so a limit for the same turn may still be
    // waiting. turnBegan_ stays as it is, which is why nobody gains time this way.
    agenda_.drop(When::Turn);
    const int seat = round_->turn;
    at(seat).isLate = false;
    tell(seat, turnMessage(seat));
    tellOthers(seat, turnOfAnother());
    // The house takes between 1 and 2.5 seconds to look natural at the table's pace, but no longer
    // than the turn has left: with 0.8 seconds to go it acts after 0.8.
    const double time = isPlayedByHouse(seat) ? std::min(turnTimeLeft(), moment(1, 2.5)) : turnTimeLeft();
    agenda_.after(time, When::Turn, [this, seat] { actFor(seat); });
}

void Table::actFor(int seat) {
    if (round_->phase == Round::Phase::Bidding) {
        // A person who lets his time run out in the bidding is marked late and bids no; the house
        // does not take over his hand for that. waitForTurn clears the mark when the seat is on
        // turn again.
        at(seat).isLate = at(seat).isPerson;
        // Only a seat without a person weighs its cards, and more eagerly after each unwanted
        // deal: the last argument is 0, then 2, then 4.
        return bid(seat, !at(seat).isPerson && wantsRole(*round_, seat, 2 * unwantedDeals_));
    }
    // Once the cards are being played, running out of time hands the seat over to the house.
    // setAutomatic may start the wait for this turn anew; the play that follows at once moves on
    // and drops that wait.
    if (!isPlayedByHouse(seat)) setAutomatic(seat, true);
    playFor(seat);
}

void Table::bid(int seat, bool yes) {
    // Has to be read before the bid is made, or the first call could be announced as a rob.
    const bool isRob = round_->isCalled();
    if (const Refusal refusal = round_->bid(seat, yes)) return refuse(seat, refusal);
    Message message{
        {"b", code::ACTION_TAKEN}, {"e", seat + 1}, {"z", isRob ? (yes ? ROB : NO_ROB) : (yes ? CALL : NO_CALL)}};
    if (isRob && yes) {
        message["3"] = static_cast<int>(ROBS);
        // The factor is that of all robs so far, this one included, not of this one alone: with
        // robs() at 2 it is 4.
        message["4"] = power(round_->robs());
    }
    tellAll(message);
    // The phase after the bid tells how it went: still Bidding means that another seat is asked,
    // Doubling that there is a landlord, anything else that nobody wanted the role.
    if (round_->phase == Round::Phase::Bidding) return openTurn();
    if (round_->phase == Round::Phase::Doubling) return announceLandlord();
    ++unwantedDeals_;
    agenda_.drop(When::Turn);
    agenda_.after(NEW_DEAL, When::Turn, [this] { deal(); });
}

void Table::announceLandlord() {
    unwantedDeals_ = 0;
    const Round& round = *round_;
    Message message{{"b", code::BANKER},
                    {"e", round.landlord + 1},
                    {"S", toJson(round.bottom)},
                    {"4", round.bottomBonus()},
                    {"Y", toJson(round.wildcards)}};
    if (round.conceded() > 0) message["2"] = round.conceded();
    tellOthers(round.landlord, message);
    // Added only after the others have been told, so that the landlord's hand goes to him alone.
    message["k"] = toJson(round.handOf(round.landlord));
    tell(round.landlord, message);
    agenda_.drop(When::Turn);
    agenda_.after(LANDLORD_SHOWN, When::Turn, [this] { askToDouble(); });
}

// Everybody is asked at the same time.
void Table::askToDouble() {
    agenda_.drop(When::Turn);
    for (int seat = 0; seat < game.seats; ++seat) {
        // Who has less than the cap, or plays in a friend room, is not asked and counts as having
        // answered. With a cap of 1000, a seat with 800 is passed over. If this holds for all
        // seats, play opens at once.
        if (at(seat).player.score < zone.cap || friendRoom > 0) at(seat).hasAnswered = true;
    }
    if (std::ranges::all_of(seats_, [](const auto& seat) { return seat->hasAnswered; })) return openPlay();
    for (int seat = 0; seat < game.seats; ++seat) {
        if (at(seat).hasAnswered) continue;
        if (isPlayedByHouse(seat))
            agenda_.after(moment(1, 2.5), When::Turn,
                          [this, seat] { answerDouble(seat, wantsToDouble(*round_, seat)); });
        else
            tell(seat, turnMessage(seat));
    }
    // Six seconds, one more than the clients are told, so that an answer given at the last moment
    // still arrives. If all have answered before, openTurn drops this limit.
    agenda_.after(DOUBLING + 1, When::Turn, [this] {
        // The phase is tested before each seat because the last missing answer opens the play from
        // within answerDouble.
        for (int seat = 0; round_->phase == Round::Phase::Doubling && seat < game.seats; ++seat) {
            if (!at(seat).hasAnswered) answerDouble(seat, false);
        }
    });
}

void Table::answerDouble(int seat, bool yes) {
    if (round_->phase != Round::Phase::Doubling || at(seat).hasAnswered) return; // too late
    at(seat).hasAnswered = true;
    // Comes before the messages, so that opposingStakes below is read with this double made.
    if (yes) round_->doubleStake(seat);
    Message message{{"b", code::ACTION_TAKEN}, {"e", seat + 1}, {"z", yes ? DOUBLE : NO_DOUBLE}};
    for (int other = 0; other < game.seats; ++other) {
        if (yes) {
            // Each seat hears the double as it concerns itself: the one who doubled and his
            // partners a factor of 2, the other side the stakes that now stand against them.
            const bool isOwnSide = other == seat || round_->isPartner(seat, other);
            message["3"] = static_cast<int>(isOwnSide ? OWN_DOUBLE : LANDLORD);
            message["4"] = isOwnSide ? 2 : round_->opposingStakes(other);
        }
        tell(other, message);
    }
    if (std::ranges::all_of(seats_, [](const auto& other) { return other->hasAnswered; })) openPlay();
}

void Table::openPlay() {
    // The phase has to change before the turn opens, since the turn's message and the time limit
    // go by it.
    round_->beginPlay();
    openTurn(AFTER_DOUBLING);
}

// --- Plays

void Table::playFor(int seat) {
    const Cards cards = choosePlay(*round_, seat);
    // An empty choice stands for a pass.
    if (const Refusal refusal = cards.empty() ? round_->pass(seat) : round_->play(seat, cards)) {
        return host_.complain(at(seat).player.id, std::string("the house ") + refusal);
    }
    announcePlay();
}

void Table::play(int seat, const Cards& cards) {
    const Refusal refusal = round_->play(seat, cards);
    if (!refusal) return announcePlay();
    // The client does not know the rules: a play that is none is an everyday thing, one out of turn is not.
    if (round_->phase == Round::Phase::Playing && round_->turn == seat)
        tell(seat, {{"b", code::INVALID}});
    else
        refuse(seat, refusal);
}

void Table::pass(int seat) {
    if (const Refusal refusal = round_->pass(seat)) return refuse(seat, refusal);
    announcePlay();
}

void Table::announcePlay() {
    const Round& round = *round_;
    // The round has taken the move by now and may have moved its turn, so the seat is read from
    // the play. A pass is in the list too, as a play without cards.
    const Round::Play& play = round.plays.back();
    if (play.cards.empty()) {
        tellAll({{"b", code::PASS}, {"e", play.seat + 1}});
        return openTurn();
    }
    Message message{{"b", code::PLAYED},
                    {"e", play.seat + 1},
                    {"Z", play.isLead ? 1 : 0},
                    {"w", toJson(play.cards)},
                    {"x", toJson(play.shown)},
                    {"u", play.what.type()},
                    {"1", std::ssize(round.handOf(play.seat))}};
    if (play.what.isBomb()) {
        message["3"] = static_cast<int>(BOMBS);
        message["4"] = power(round.bombs());
    }
    tellAll(message);
    if (round.phase != Round::Phase::Over) return openTurn();
    agenda_.drop(When::Turn);
    agenda_.after(LAST_PLAY, When::Turn, [this] { settle(); });
}

// --- The end

void Table::settle() {
    const Round& round = *round_;
    std::vector<std::int64_t> scores(seats_.size());
    std::vector<tables::Result> results;
    for (auto& seat : seats_) {
        // The stake is handed over and set to 0 in one step. holdStake skips a seat whose stake is
        // above 0, so without this the next hand would hold nothing.
        if (seat->isPerson) results.push_back({.player = seat->player.id, .stake = std::exchange(seat->stake, 0)});
    }
    // Runs inside the host's settle, which must have filled in each result's wealth before it
    // calls this. For people that wealth replaces the score known at the table; for the other
    // seats the table's score is all there is. It leaves its outcome in scores and in results.
    const auto share = [&] {
        std::vector<std::int64_t> wealth;
        for (const auto& seat : seats_)
            wealth.push_back(seat->player.score);
        for (const tables::Result& result : results)
            wealth[static_cast<std::size_t>(seatOf(result.player))] = result.wealth;
        scores = round.scores(zone.base, zone.cap, wealth);
        for (tables::Result& result : results) {
            const int seat = seatOf(result.player);
            result.score = scores[static_cast<std::size_t>(seat)];
            result.won = round.hasWon(seat);
            result.ranAway = at(seat).isAway;
        }
    };
    if (host_.players().settle(results, {.friendRoom = friendRoom}, share)) {
        // Every seat first gets its change added. For people the wealth from the settling then
        // replaces that sum, so coins that moved elsewhere during the hand are counted as well.
        for (std::size_t seat = 0; seat < seats_.size(); ++seat)
            seats_[seat]->player.score += scores[seat];
        for (const tables::Result& result : results)
            at(seatOf(result.player)).player.score = result.wealth;
    } else {
        scores.assign(seats_.size(), 0); // no coin has moved
    }

    // The entries show the cards left in each hand, so they are built while the round still
    // exists; the name round refers into round_ and ends with it.
    json::array entries;
    for (int seat = 0; seat < game.seats; ++seat) {
        json::array bets;
        if (round.isSpring()) bets.push_back({{"3", static_cast<int>(SPRING)}, {"4", 2}});
        entries.push_back({{"e", seat + 1},
                           {"11", scores[static_cast<std::size_t>(seat)]},
                           {"C", at(seat).player.score},
                           {"m", toJson(round.handOf(seat))},
                           {"12", bets}});
    }
    lastEnd_ = Message{{"b", code::END}, {"9", entries}, {"x", json::array()}};
    tellAll(*lastEnd_);

    // Now and then an opponent has had enough, and one who sat in for a friend makes room for him.
    round_.reset();
    // Counted before anybody is made to get up.
    regulars_ = countPeople();
    for (int seat = 0; seat < game.seats; ++seat) {
        Seat& who = at(seat);
        // The seats of the house are ready at once; people have to say so again after each hand.
        who.isReady = !who.isPerson;
        // A seat of the house is given up in a friend room, when its coins no longer reach the
        // larger of minimum and cap, or when a draw between 0 and 1 falls below 0.1. With a
        // minimum of 500 and a cap of 800, one that holds 700 leaves.
        if (!who.isPerson &&
            (friendRoom > 0 || who.player.score < std::max(zone.minimum, zone.cap) || moment(0, 1) < 0.1))
            getUp(seat);
        else if (who.isAway)
            agenda_.after(KEPT_SEAT, When::Turn, [this, player = who.player.id] {
                // Looked up again by his id, since in the meantime he may have left, changed seats
                // or come back. The next deal drops this wait along with the others of its kind.
                const int kept = seatOf(player);
                if (kept == NO_SEAT || !at(kept).isAway) return;
                getUp(kept);
                expectPlayers();
            });
    }
    expectPlayers();
}

void Table::setAutomatic(int seat, bool automatic) {
    Seat& who = at(seat);
    // Saying the same twice must neither repeat the message nor start the wait again.
    if (who.isAutomatic == automatic) return;
    who.isAutomatic = automatic;
    if (automatic) tell(seat, {{"b", code::AUTO}});
    // If the seat is on turn, its wait is set anew: short when the house takes over, the rest of
    // the turn when the player takes his cards back.
    if (isAsked(seat)) waitForTurn();
}

// --- Back in a hand that still runs

Message Table::snapshot(int seat) const {
    const Round& round = *round_;
    Message message = ownJoin(seat);
    message["m"] = toJson(round.handOf(seat));
    message["I"] = at(seat).isAutomatic ? 1 : 0;
    json::array plays;
    for (const Round::Play& play : round.plays) {
        // Passes are left out; the client gets only the cards that were laid down.
        if (!play.cards.empty()) plays.push_back(toJson(play.cards));
    }
    message["G"] = plays;
    json::array bets;
    const auto add = [&](Bet bet, int factor) {
        // A factor of 1 changes nothing and is not sent: without robs or bombs, power(0) is 1 and
        // no entry appears.
        if (factor >= 2) bets.push_back({{"3", static_cast<int>(bet)}, {"4", factor}});
    };
    add(START, round.startMultiple());
    add(ROBS, power(round.robs()));
    add(BOMBS, power(round.bombs()));
    add(LANDLORD, round.opposingStakes(seat));
    add(OWN_DOUBLE, round.doubled[static_cast<std::size_t>(seat)] ? 2 : 1);
    message["5"] = bets;
    // Until the bidding is decided the message ends here, so the bottom cards are not shown too
    // early.
    if (round.landlord == NO_SEAT) return message;
    message["6"] = round.landlord + 1;
    message["S"] = toJson(round.bottom);
    message["4"] = round.bottomBonus();
    message["Y"] = toJson(round.wildcards);
    if (round.conceded() > 0) message["2"] = round.conceded();
    return message;
}

// The play that lies before the seat goes with the seat.
void Table::addPlay(int seat, Message& join) const {
    const Round::Play* play = round_ ? round_->lyingBefore(seat) : nullptr;
    if (!play) return;
    join["w"] = toJson(play->cards);
    join["x"] = toJson(play->shown);
}

// A client that has lost count asks what a position really holds.
void Table::sync(int seat, int position) {
    if (!round_ || position < 1 || position > game.seats) return;
    const Cards& hand = round_->handOf(position - 1);
    if (position == seat + 1)
        tell(seat, {{"b", code::SYNC}, {"e", position}, {"m", toJson(hand)}});
    else
        tell(seat, {{"b", code::SYNC}, {"e", position}, {"l", std::ssize(hand)}});
}

} // namespace hall::poker

/*
 * Puts what happens at a table into messages and sends them to whoever is to hear them. tellAll
 * and tellOthers go over the seats and end in tell, which skips a seat that does not hear; say,
 * post, tellSeat and the news of a hand's end go to a player by his id instead. The words about a
 * hand are read from round_, so it must still be there when they are made. While the hand runs, a
 * seat's cards go to itself and the others get their number. shownCoins_ remembers which score the
 * table last heard, which spares tellDeal needless repeats.
 */
#include "hall/poker/Words.h"

#include "hall/World.h"
#include "hall/poker/Mind.h"
#include "hall/poker/Table.h"

#include <algorithm>
#include <cmath>

namespace hall::poker {

namespace json = boost::json;
using namespace pokertable;

namespace {

constexpr std::size_t MostHints = 60;

// The action goes out under two keys: Choice is the one that receive reads when the player
// answers, Action the one used to announce what somebody did.
json::object offer(int action) { return {{Choice, action}, {Action, action}}; }

json::object bet(BetKind kind, int factor) { return {{Bet, int(kind)}, {Factor, factor}}; }

// insert leaves a key that is already in the message as it was, so words added this way cannot
// overwrite earlier ones.
void add(const json::object& words, Message& message) { message.insert(words.begin(), words.end()); }

// Doubles once for each step: 0 gives 1, 4 gives 16. From 20 on it stays at 1048576, which keeps
// the shift within an int.
int power(int exponent) { return 1 << std::min(exponent, 20); }

} // namespace

void Table::tell(int seat, const Message& message) {
    if (hears(seat)) host_.send(at(seat).player.id, message);
}

// The order matters: at(seat) is asked only once the seat is known to be taken.
bool Table::hears(int seat) const { return isTaken(seat) && at(seat).isThere(); }

// NoSeat matches no index in the loop, so nobody is left out.
void Table::tellAll(const Message& message) { tellOthers(NoSeat, message); }

void Table::tellOthers(int seat, const Message& message) {
    for (int other = 0; other < countSeats(); ++other)
        if (other != seat) tell(other, message);
}

// --- Who is there

Message Table::info(const Zone& agreed) const {
    // Only the fee comes from agreed, the zone as this player plays in it; the other terms are
    // those of the table.
    return message(Code::TableInfo, {{GameType, game.type},
                                     {Place, isOfFriends() ? ZoneOfFriends : zone.kind},
                                     {Base, zone.base},
                                     {Fee, agreed.fee},
                                     {Cap, zone.cap},
                                     {Factor, game.hasLandlord ? 15 : 1},
                                     {Notice, ""},
                                     {HasHelp, 1},
                                     {NoStart, isOfFriends() ? 1 : 0},
                                     {WantsReceipts, 0},
                                     {Minimum, zone.minimum}});
}

Message Table::join(int seat) const {
    const Player& player = at(seat).player;
    return message(Code::Join, {{PlayerId, player.id},
                                {Position, seat + 1},
                                {Gender, player.gender},
                                {Coins, player.score},
                                {Name, player.name},
                                {Portrait, player.avatar},
                                {Level, player.level},
                                {Title, player.levelName}});
}

Message Table::ownJoin(int seat) const {
    Message own = join(seat);
    own[Seats] = countSeats();
    own[Seconds] = int(pace().bidding);
    own[PlaySeconds] = int(pace().playing);
    // A deck has 54 cards, so a game with two decks says 108.
    own[Deck] = game.decks * 54;
    own[Count] = game.hand;
    json::array others;
    for (int other = 0; other < countSeats(); ++other) {
        // Somebody still unseen is left out only between hands. While a hand runs his seat holds
        // cards, so he has to be listed.
        if (other == seat || !isTaken(other) || (!round_ && at(other).isUnseen)) continue;
        Message present = join(other);
        // Inside the list this is a plain entry and not a message of its own, so it carries no
        // code.
        present.erase(MessageCode);
        present[Count] = round_ ? std::ssize(round_->handOf(other)) : 0;
        addPlay(other, present);
        others.push_back(present);
    }
    own[Others] = others;
    addPlay(seat, own);
    return own;
}

void Table::tellSeat(int seat, std::int64_t player) {
    Message own = ownJoin(seat);
    if (at(seat).player.id != player) { // the house still sits there for him
        // The seat's message was made from the hand that the house is playing there. For the one
        // who waits, the id becomes his own, the plays are taken out and the others' card counts
        // go to 0, so that he sees no cards of a hand he is not in.
        own[PlayerId] = player;
        own.erase(Played);
        own.erase(Shown);
        for (json::value& other : own[Others].as_array()) {
            other.as_object()[Count] = 0;
            other.as_object().erase(Played);
            other.as_object().erase(Shown);
        }
    }
    const bool isKept = isKeptWaiting(seat, player);
    if (isKept) own[IsPlaying] = 1;
    host_.send(player, own);
    // Who is ready matters only between hands, and not to somebody who is kept waiting. It follows
    // his own join, which has named the seats these positions belong to.
    for (int other = 0; !round_ && !isKept && other < countSeats(); ++other)
        if (other != seat && isTaken(other) && isReady(other))
            host_.send(player, message(Code::Ready, {{Position, other + 1}}));
}

void Table::tellJoin(int seat) {
    // Noted for the comparison in tellDeal; otherwise the next deal would show this seat again
    // although its coins had not changed.
    shownCoins_[std::size_t(seat)] = at(seat).player.score;
    tellOthers(seat, join(seat));
}

void Table::tellReady(int seat) {
    // The seat first catches up on who was ready before it. Then everybody, the seat included,
    // hears that it is ready.
    for (int other = 0; other < countSeats(); ++other)
        if (other != seat && isTaken(other) && isReady(other))
            tell(seat, message(Code::Ready, {{Position, other + 1}}));
    tellAll(message(Code::Ready, {{Position, seat + 1}}));
}

void Table::tellLeave(int seat) { tellOthers(seat, message(Code::Leave, {{Position, seat + 1}})); }

void Table::say(std::int64_t player, const std::string& words) {
    host_.send(player, said(PokerMessageKind::Tip, words));
}

void Table::post(std::int64_t player, const std::string& words) {
    // Empty words take the notice away, which has a message kind of its own.
    host_.send(player, words.empty() ? message(Code::InRoom, {{MessageKind, int(PokerMessageKind::NoticeReset)}})
                                     : said(PokerMessageKind::Notice, words));
}

// --- A hand

void Table::tellDeal() {
    // Who has got coins since the last hand, or spent some, is shown anew. Before, that would take his result away.
    for (int seat = 0; seat < countSeats(); ++seat)
        if (at(seat).player.score != shownCoins_[std::size_t(seat)]) tellJoin(seat);
    tellAll(message(Code::Begin));
    for (int seat = 0; seat < countSeats(); ++seat) {
        // Each deal is told twice: with the cards to the seat that holds them, with only their
        // number to the rest.
        tell(seat, message(Code::Deal, {{Position, seat + 1}, {Dealt, toJson(round_->handOf(seat))}}));
        tellOthers(seat, message(Code::Deal, {{Position, seat + 1}, {Count, std::ssize(round_->handOf(seat))}}));
    }
}

Message Table::turnMessage() const {
    const Round& round = *round_;
    // The clients count in whole seconds and are never told less than 1: 7.6 becomes 8, and 0.2
    // becomes 1.
    const int secondsLeft = std::max(1, int(std::lround(turnTimeLeft())));
    // This message goes to the whole table, so it holds nothing taken from the hand but the number
    // of cards left. What the seat may choose from is added by addOffers.
    if (round.phase != Round::Phase::Playing)
        return message(Code::ActionTurn, {{Position, round.turn + 1}, {Seconds, secondsLeft}});
    return message(Code::PlayTurn, {{Position, round.turn + 1},
                                    {IsLead, round.isLead() ? 1 : 0},
                                    {MayPass, round.mayPass() ? 1 : 0},
                                    {Seconds, secondsLeft},
                                    {Left, std::ssize(round.handOf(round.turn))}});
}

// What the seat on turn can do.
void Table::addOffers(Message& turn) const {
    const Round& round = *round_;
    json::array offers;
    if (round.phase != Round::Phase::Playing) {
        // Until somebody has called, the choice is to call or not; from then on it is to rob or
        // not.
        offers.push_back(offer(round.isCalled() ? Rob : Call));
        offers.push_back(offer(round.isCalled() ? NoRob : NoCall));
        turn[Offers] = offers;
        return;
    }
    // Who leads has nothing to beat, so his whole hand is ranked for leads; otherwise the round
    // lists what beats the play before him. Past the limit the rest is dropped, so the early ones
    // are those that reach the client.
    for (const Cards& hint : round.isLead() ? rankLeads(round, round.turn) : round.hints())
        if (offers.size() < MostHints) offers.push_back(toJson(hint));
    turn[Hints] = offers;
}

void Table::tellTurn(int seat, double) {
    Message turn = turnMessage();
    // The others are told first, because addOffers then puts the seat's own hints into this same
    // message.
    tellOthers(seat, turn);
    if (!hears(seat)) return; // hints take a while
    addOffers(turn);
    tell(seat, turn);
}

void Table::tellBid(int seat, bool yes, bool isRob) {
    const int action = isRob ? (yes ? Rob : NoRob) : (yes ? Call : NoCall);
    Message bid = message(Code::ActionTaken, {{Position, seat + 1}, {Action, action}});
    // A plain call or a refusal carries no factor. A rob tells the factor of all robs together:
    // with robs() at 3 it is 8.
    if (isRob && yes) add(bet(RobBet, power(round_->robs())), bid);
    tellAll(bid);
}

void Table::tellLandlord() {
    const Round& round = *round_;
    Message banker = message(Code::Banker, {{Position, round.landlord + 1}});
    add(landlordWords(), banker);
    tellOthers(round.landlord, banker);
    // From here on the message is for the landlord alone, whose cards it now holds.
    banker[Dealt] = toJson(round.handOf(round.landlord));
    tell(round.landlord, banker);
}

// What everybody sees once it is known who the landlord is.
Message Table::landlordWords() const {
    const Round& round = *round_;
    Message words{{Bottom, toJson(round.bottom)}, {Factor, round.bottomBonus()}, {Wildcards, toJson(round.wildcards)}};
    // Sent only if something was conceded, so the key's absence means none.
    if (round.conceded() > 0) words[Conceded] = round.conceded();
    return words;
}

void Table::tellDoubling(int seat) {
    json::array actions;
    actions.push_back(offer(Double));
    actions.push_back(offer(NoDouble));
    tell(seat, message(Code::ActionTurn, {{Position, seat + 1}, {Seconds, int(pace().doubling)}, {Offers, actions}}));
}

void Table::tellDoubled(int seat, bool yes) {
    for (int other = 0; other < countSeats(); ++other) {
        // Built anew for each listener, since the factor depends on the side he is on: the one who
        // doubled and his partners hear 2 as their own bet, the others hear the stakes against
        // them. A no is told without any factor.
        Message answer = message(Code::ActionTaken, {{Position, seat + 1}, {Action, yes ? Double : NoDouble}});
        const bool isOwnSide = other == seat || round_->isPartner(seat, other);
        if (yes) add(isOwnSide ? bet(OwnDoubleBet, 2) : bet(LandlordBet, round_->opposingStakes(other)), answer);
        tell(other, answer);
    }
}

void Table::tellPlay() {
    const Round& round = *round_;
    const Round::Play& play = round.plays.back();
    // A play without cards is how the round records a pass, and nothing else is told of it.
    if (play.cards.empty()) return tellAll(message(Code::Pass, {{Position, play.seat + 1}}));
    Message played = message(Code::Played, {{Position, play.seat + 1},
                                            {IsLead, play.isLead ? 1 : 0},
                                            {Played, toJson(play.cards)},
                                            {Shown, toJson(play.shown)},
                                            {pokertable::Combination, play.what.type()},
                                            {Left, std::ssize(round.handOf(play.seat))}});
    // The play is already in the round, so the factor is the one that holds after this bomb: with
    // bombs() at 2 it is 4.
    if (play.what.isBomb()) add(bet(BombBet, power(round.bombs())), played);
    tellAll(played);
}

void Table::tellAutomatic(int seat, bool) {
    // Only the start is told. When the player takes his cards back, nothing is sent here.
    if (at(seat).round->isAutomatic) tell(seat, message(Code::Auto));
}

// --- Back in a hand that still runs

void Table::restore(int seat) {
    // The state goes first, because the questions that follow only make sense to a client that
    // knows the hand.
    tell(seat, stateFor(seat));
    if (isAsked(seat)) return; // he is told at once
    // An open question about doubling is put again, as the player may never have seen it or has
    // lost it with his connection.
    if (at(seat).round->doubling == tables::Doubling::Asked) tellDoubling(seat);
    // For another seat's turn he gets the message without offers, and only if that seat is really
    // being asked at the moment.
    if (isAsked(round_->turn)) tell(seat, turnMessage());
}

Message Table::stateFor(int seat) const {
    const Round& round = *round_;
    Message state = ownJoin(seat);
    state[Hand] = toJson(round.handOf(seat));
    state[IsAutomatic] = at(seat).round->isAutomatic ? 1 : 0;
    json::array plays;
    for (const Round::Play& play : round.plays)
        if (!play.cards.empty()) plays.push_back(toJson(play.cards));
    state[Plays] = plays;
    json::array bets;
    // Each factor that multiplies the stake for this seat, with those below 2 left out as they
    // change nothing. Only the first entry spells out std::pair; the type of the others follows
    // from it.
    for (const auto& [kind, factor] : {std::pair(StartBet, round.startMultiple()),
                                       {RobBet, power(round.robs())},
                                       {BombBet, power(round.bombs())},
                                       {LandlordBet, round.opposingStakes(seat)},
                                       {OwnDoubleBet, round.doubled[std::size_t(seat)] ? 2 : 1}})
        if (factor >= 2) bets.push_back(bet(kind, factor));
    state[Bets] = bets;
    // Before the bidding is decided there is no landlord to name, and the bottom cards must stay
    // hidden.
    if (round.landlord == NoSeat) return state;
    state[Landlord] = round.landlord + 1;
    add(landlordWords(), state);
    return state;
}

// The play that lies before the seat goes with the seat.
void Table::addPlay(int seat, Message& join) const {
    // Null both when no hand runs and when nothing lies before the seat; the message then stays as
    // it is.
    const Round::Play* play = round_ ? round_->lyingBefore(seat) : nullptr;
    if (!play) return;
    join[Played] = toJson(play->cards);
    join[Shown] = toJson(play->shown);
}

// --- Talk

bool Table::tellSpeech(std::int64_t speaker, const TableMessage& message) {
    const int seat = seatOf(speaker);
    // False means that the words reached nobody: the speaker has no seat here, or is not there to
    // hear.
    if (seat == NoSeat || !hears(seat)) return false;
    Message words = said(PokerMessageKind::Chat, message.text);
    add({{Speaker, speaker}, {Target, message.to}, {Item, message.code}}, words);
    // The speaker hears his own words along with everybody else.
    tellAll(words);
    return true;
}

// --- The end

Message Table::end(const std::vector<std::int64_t>& scores) const {
    json::array entries;
    for (int seat = 0; seat < countSeats(); ++seat) {
        json::array bets;
        // Asked for each seat separately, so one result can carry the factor of 2 while another
        // has none.
        if (round_->isDoubled(seat)) bets.push_back(bet(SpringBet, 2));
        entries.push_back({{Position, seat + 1},
                           {Change, scores[std::size_t(seat)]},
                           {Coins, at(seat).player.score},
                           {Hand, toJson(round_->handOf(seat))},
                           {LastBets, bets}});
    }
    // Coins is each score as it stands when this is called; the changes in scores are shown beside
    // it and not added here.
    return message(Code::End, {{Results, entries}, {Shown, json::array()}});
}

void Table::tellEnd(const std::vector<std::int64_t>& scores) {
    for (int seat = 0; seat < countSeats(); ++seat)
        shownCoins_[std::size_t(seat)] = at(seat).player.score;
    // The scores were noted just above because this message shows them. At the next deal only
    // seats whose coins have changed since then are shown again.
    tellAll(end(scores));
}

// The table as it stood, and how the hand ended.
tables::News Table::newsOfEnd(int seat, const std::vector<std::int64_t>& scores) {
    // Both messages are made now and kept inside the function, since the round and the seat may be
    // gone when it is called. The host is held by reference and has to outlive it.
    return [&host = host_, player = at(seat).player.id, seat, state = stateFor(seat),
            end = end(scores)](std::int64_t wealth) mutable {
        host.send(player, state);
        // His wealth is known only when the news is delivered, so it replaces the score written
        // earlier. The index fits because end lists the seats in order, one entry each.
        end[Results].as_array()[std::size_t(seat)].as_object()[Coins] = wealth;
        host.send(player, end);
    };
}

} // namespace hall::poker

#include "hall/poker/Words.h"

#include "hall/World.h"
#include "hall/poker/Mind.h"
#include "hall/poker/Table.h"

#include <algorithm>
#include <cmath>

namespace hall::poker {

namespace json = boost::json;

namespace {

constexpr std::size_t MostHints = 60;

json::object offer(int action) { return {{"U", action}, {"z", action}}; }

int power(int exponent) { return 1 << std::min(exponent, 20); }

} // namespace

void Table::tell(int seat, const Message& message) {
    if (isTaken(seat) && at(seat).isPerson && !at(seat).awaySince) host_.send(at(seat).player.id, message);
}

void Table::tellAll(const Message& message) { tellOthers(NoSeat, message); }

void Table::tellOthers(int seat, const Message& message) {
    for (int other = 0; other < countSeats(); ++other)
        if (other != seat) tell(other, message);
}

// --- Who is there

Message Table::info(const Zone& agreed) const {
    return {{"b", code::Info},
            {"O", game.type},
            {"P", isOfFriends() ? ZoneOfFriends : zone.kind},
            {"Q", zone.base},
            {"S", agreed.fee},
            {"R", zone.cap},
            {"4", game.hasLandlord ? 15 : 1},
            {"16", ""},
            {"17", 1},
            {"N", isOfFriends() ? 1 : 0},
            {"L", 0},
            {"M", zone.minimum}};
}

Message Table::join(int seat) const {
    const Player& player = at(seat).player;
    return {{"b", code::Join},  {"g", player.id},     {"e", seat + 1},     {"h", player.gender},   {"C", player.score},
            {"j", player.name}, {"i", player.avatar}, {"E", player.level}, {"D", player.levelName}};
}

Message Table::ownJoin(int seat) const {
    Message own = join(seat);
    own["F"] = countSeats();
    own["A"] = int(pace().bidding);
    own["B"] = int(pace().playing);
    own["J"] = game.decks * 54;
    own["l"] = game.hand;
    json::array others;
    for (int other = 0; other < countSeats(); ++other) {
        if (other == seat || !isTaken(other) || (!round_ && at(other).awaySince)) continue;
        Message present = join(other);
        present.erase("b");
        present["l"] = round_ ? std::ssize(round_->handOf(other)) : 0;
        addPlay(other, present);
        others.push_back(present);
    }
    own["f"] = others;
    addPlay(seat, own);
    return own;
}

void Table::tellSeat(int seat, std::int64_t player) {
    Message own = ownJoin(seat);
    if (at(seat).player.id != player) { // the house still sits there for him
        own["g"] = player;
        own.erase("w");
        own.erase("x");
        for (json::value& other : own["f"].as_array()) {
            other.as_object()["l"] = 0;
            other.as_object().erase("w");
            other.as_object().erase("x");
        }
    }
    host_.send(player, own);
    for (int other = 0; !round_ && other < countSeats(); ++other)
        if (other != seat && isTaken(other) && at(other).isReady)
            host_.send(player, {{"b", code::Ready}, {"e", other + 1}});
}

void Table::tellJoin(int seat) { tellOthers(seat, join(seat)); }

void Table::tellReady(int seat) {
    for (int other = 0; other < countSeats(); ++other)
        if (other != seat && isTaken(other) && at(other).isReady) tell(seat, {{"b", code::Ready}, {"e", other + 1}});
    tellAll({{"b", code::Ready}, {"e", seat + 1}});
}

void Table::tellLeave(int seat) { tellOthers(seat, {{"b", code::Leave}, {"e", seat + 1}}); }

void Table::say(std::int64_t player, const std::string& words) { host_.send(player, tip(words)); }

// --- A hand

void Table::tellDeal() {
    tellAll({{"b", code::Begin}});
    for (int seat = 0; seat < countSeats(); ++seat) {
        tell(seat, {{"b", code::Deal}, {"e", seat + 1}, {"k", toJson(round_->handOf(seat))}});
        tellOthers(seat, {{"b", code::Deal}, {"e", seat + 1}, {"l", std::ssize(round_->handOf(seat))}});
    }
}

Message Table::turnMessage(int seat) const {
    const Round& round = *round_;
    const int secondsLeft = std::max(1, int(std::lround(turnTimeLeft())));
    if (round.phase != Round::Phase::Playing) {
        json::array actions;
        actions.push_back(offer(round.isCalled() ? Rob : Call));
        actions.push_back(offer(round.isCalled() ? NoRob : NoCall));
        return {{"b", code::ActionTurn}, {"e", seat + 1}, {"A", secondsLeft}, {"K", actions}};
    }
    Message message{{"b", code::PlayTurn},          {"e", seat + 1},    {"Z", round.isLead() ? 1 : 0},
                    {"8", round.mayPass() ? 1 : 0}, {"A", secondsLeft}, {"1", std::ssize(round.handOf(seat))}};
    json::array hints;
    for (const Cards& hint : round.isLead() ? rankLeads(round, seat) : round.hints())
        if (hints.size() < MostHints) hints.push_back(toJson(hint));
    message["w"] = hints;
    return message;
}

// Only the seat itself hears what it can do.
Message Table::turnOfAnother() const {
    Message message = turnMessage(round_->turn);
    message.erase("w");
    message.erase("K");
    return message;
}

void Table::tellTurn(int seat, double) {
    tell(seat, turnMessage(seat));
    tellOthers(seat, turnOfAnother());
}

void Table::tellBid(int seat, bool yes, bool isRob) {
    Message message{
        {"b", code::ActionTaken}, {"e", seat + 1}, {"z", isRob ? (yes ? Rob : NoRob) : (yes ? Call : NoCall)}};
    if (isRob && yes) {
        message["3"] = int(Robs);
        message["4"] = power(round_->robs());
    }
    tellAll(message);
}

void Table::tellLandlord() {
    const Round& round = *round_;
    Message message{{"b", code::Banker},
                    {"e", round.landlord + 1},
                    {"S", toJson(round.bottom)},
                    {"4", round.bottomBonus()},
                    {"Y", toJson(round.wildcards)}};
    if (round.conceded() > 0) message["2"] = round.conceded();
    tellOthers(round.landlord, message);
    message["k"] = toJson(round.handOf(round.landlord));
    tell(round.landlord, message);
}

void Table::tellDoubling(int seat) {
    json::array actions;
    actions.push_back(offer(Double));
    actions.push_back(offer(NoDouble));
    tell(seat, {{"b", code::ActionTurn}, {"e", seat + 1}, {"A", int(pace().doubling)}, {"K", actions}});
}

void Table::tellDoubled(int seat, bool yes) {
    Message message{{"b", code::ActionTaken}, {"e", seat + 1}, {"z", yes ? Double : NoDouble}};
    for (int other = 0; other < countSeats(); ++other) {
        if (yes) {
            const bool isOwnSide = other == seat || round_->isPartner(seat, other);
            message["3"] = int(isOwnSide ? OwnDouble : Landlord);
            message["4"] = isOwnSide ? 2 : round_->opposingStakes(other);
        }
        tell(other, message);
    }
}

void Table::tellPlay() {
    const Round& round = *round_;
    const Round::Play& play = round.plays.back();
    if (play.cards.empty()) return tellAll({{"b", code::Pass}, {"e", play.seat + 1}});
    Message message{{"b", code::Played},
                    {"e", play.seat + 1},
                    {"Z", play.isLead ? 1 : 0},
                    {"w", toJson(play.cards)},
                    {"x", toJson(play.shown)},
                    {"u", play.what.type()},
                    {"1", std::ssize(round.handOf(play.seat))}};
    if (play.what.isBomb()) {
        message["3"] = int(Bombs);
        message["4"] = power(round.bombs());
    }
    tellAll(message);
}

void Table::tellAutomatic(int seat, bool) {
    if (at(seat).isAutomatic) tell(seat, {{"b", code::Auto}});
}

// --- Back in a hand that still runs

void Table::restore(int seat) {
    tell(seat, stateFor(seat));
    if (isAsked(seat)) return; // he is told at once
    if (at(seat).doubling == Doubling::Asked) tellDoubling(seat);
    if (isAsked(round_->turn)) tell(seat, turnOfAnother());
}

Message Table::stateFor(int seat) const {
    const Round& round = *round_;
    Message message = ownJoin(seat);
    message["m"] = toJson(round.handOf(seat));
    message["I"] = at(seat).isAutomatic ? 1 : 0;
    json::array plays;
    for (const Round::Play& play : round.plays)
        if (!play.cards.empty()) plays.push_back(toJson(play.cards));
    message["G"] = plays;
    json::array bets;
    const auto add = [&](Bet bet, int factor) {
        if (factor >= 2) bets.push_back({{"3", int(bet)}, {"4", factor}});
    };
    add(Start, round.startMultiple());
    add(Robs, power(round.robs()));
    add(Bombs, power(round.bombs()));
    add(Landlord, round.opposingStakes(seat));
    add(OwnDouble, round.doubled[static_cast<std::size_t>(seat)] ? 2 : 1);
    message["5"] = bets;
    if (round.landlord == NoSeat) return message;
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

// --- The end

Message Table::end(const std::vector<std::int64_t>& scores) const {
    json::array entries;
    for (int seat = 0; seat < countSeats(); ++seat) {
        json::array bets;
        if (round_->isSpring()) bets.push_back({{"3", int(Spring)}, {"4", 2}});
        entries.push_back({{"e", seat + 1},
                           {"11", scores[static_cast<std::size_t>(seat)]},
                           {"C", at(seat).player.score},
                           {"m", toJson(round_->handOf(seat))},
                           {"12", bets}});
    }
    return {{"b", code::End}, {"9", entries}, {"x", json::array()}};
}

void Table::tellEnd(const std::vector<std::int64_t>& scores) { tellAll(end(scores)); }

// The table as it stood, and how the hand ended.
tables::News Table::newsOfEnd(int seat, const std::vector<std::int64_t>& scores) {
    return [&host = host_, player = at(seat).player.id, seat, state = stateFor(seat),
            end = end(scores)](std::int64_t wealth) mutable {
        host.send(player, state);
        end["9"].as_array()[static_cast<std::size_t>(seat)].as_object()["C"] = wealth;
        host.send(player, end);
    };
}

} // namespace hall::poker

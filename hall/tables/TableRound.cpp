#include "hall/tables/Table.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace hall::tables {

using When = Agenda::Kind;
using Where = Occupant::Where;
using Phase = Round::Phase;
using namespace deadlines;

namespace {

constexpr double NewDeal = 1.5;  // after nobody wanted the role
constexpr double LastPlay = 1;   // stays on the table before the round is settled
constexpr double Boredom = 0.15; // how likely an opponent of the house has had enough
constexpr int MostUnwantedDeals = 3;
constexpr double BetweenTries = 1; // to settle a round
constexpr int PatientTries = 3;    // before people hear why they wait
constexpr int MostTries = 30;      // before the round counts as never played

} // namespace

// --- The deal and the landlord

// Every way to the cards leads through here, so whoever has given his coins away meanwhile, or whose friends have ended
// their room, gets none. While the hall cannot tell, nobody does.
bool Table::mayAllPlay() {
    bool mayAll = true;
    for (int seat = 0; seat < countSeats(); ++seat) {
        Seat& who = at(seat);
        if (!who.isPerson) continue;
        const std::optional<Player> now = host_.players().find(who.player.id);
        const Agreement::State agreement = agreementWith(who.player.id);
        if (!now || agreement == Agreement::State::Unknown) return putOff();
        who.player = *now;
        const char* why = agreement == Agreement::State::Ended ? "这里的牌局已经结束"
                          : now->score < zone.minimum          ? "金币不够继续在这张桌子玩了"
                          : now->free() < zone.minimum         ? AtStakeElsewhere
                                                               : nullptr;
        if (!why) {
            tellThePoor(who);
            continue;
        }
        sendAway(seat, why);
        mayAll = false;
    }
    return mayAll;
}

// The hall can keep nothing just now. Who waits for his cards hears it once.
bool Table::putOff() {
    waiting_.end(); // what follows is nobody's fault
    for (auto& seat : seats_)
        if (seat && seat->isThere()) sayOnce(*seat, "牌厅一时记不了账，不能发牌，恢复后马上开始，请稍等");
    return false;
}

void Table::deal() {
    agenda_.drop(When::Turn);
    if (!isRunning()) {
        if (!host_.mayDeal()) return sayToAll("牌厅要重新开门，等大家打完手上这一局，请稍等");
        if (!mayAllPlay() || !holdStakes()) return gather();
    }
    waiting_.end();
    for (int seat = 0; seat < countSeats(); ++seat)
        if (!at(seat).owner) showAtTop(seat, "");
    for (auto& seat : seats_) { // when nobody wanted the last deal, the same is at stake
        seat->isKeptWaiting = seat->hasHadHisWait = false;
        seat->round = {.stake = seat->round->stake, .mayDouble = seat->round->mayDouble};
    }
    current_ = &beginRound(unwantedDeals_ + 1 >= MostUnwantedDeals);
    current_->isAmongFriends = isOfFriends();
    tellDeal();
    openTurn(pace().dealing);
}

// What is held cannot be spent before the settlement: every coin that is won comes from somebody.
bool Table::holdStakes() {
    std::vector<Result> round = people();
    const std::int64_t cost = zone.cap > 0 ? (countSeats() - 1) * zone.cap : std::numeric_limits<std::int64_t>::max();
    if (!host_.players().hold(round, cost, zone, occasion)) return putOff();
    for (auto& seat : seats_)
        seat->round = {.mayDouble = !zone.isForFriends && seat->player.free() >= zone.cap};
    for (const Result& result : round)
        at(seatOf(result.player)).round->stake = result.stake;
    return true;
}

void Table::bid(int seat, bool yes) {
    const bool isRob = current_->isCalled();
    if (const Refusal refusal = current_->bid(seat, yes)) return refuse(seat, refusal);
    tellBid(seat, yes, isRob);
    if (current_->phase == Phase::Bidding) return openTurn();
    agenda_.drop(When::Turn);
    if (current_->phase == Phase::Doubling) {
        unwantedDeals_ = 0;
        tellLandlord();
        if (pace().landlordShown <= 0) return askToDouble();
        return agenda_.after(pace().landlordShown, When::Turn, [this] { askToDouble(); });
    }
    ++unwantedDeals_;
    tellUnwanted();
    agenda_.after(NewDeal, When::Turn, [this] { deal(); });
}

// Everybody is asked at the same time. The house doubles for itself, and for nobody else.
void Table::askToDouble() {
    agenda_.drop(When::Turn);
    bool isAnybodyAsked = false;
    for (int seat = 0; seat < countSeats(); ++seat) {
        if (!isAskedToDouble(seat)) continue;
        isAnybodyAsked = true;
        at(seat).round->doubling = Doubling::Asked;
        at(seat).round->isLate = false;
        if (!isPlayedByHouse(seat)) {
            tellDoubling(seat);
            continue;
        }
        agenda_.after(at(seat).round->mayDouble ? moment(0.5, 2.5) : 0, When::Turn, [this, seat] {
            answerDouble(seat, !at(seat).isPerson && at(seat).round->mayDouble && wantsToDouble(seat));
        });
    }
    if (!isAnybodyAsked) return lead();
    agenda_.after(pace().doubling + Grace, When::Turn, [this] {
        for (int seat = 0; seat < countSeats(); ++seat) {
            if (at(seat).round->doubling != Doubling::Asked) continue;
            at(seat).round->isLate = true;
            answerDouble(seat, false);
        }
    });
}

void Table::answerDouble(int seat, bool yes) {
    InRound& who = *at(seat).round;
    if (who.doubling != Doubling::Asked) {
        // What comes when the time is just up has been answered for him.
        if (who.doubling == Doubling::NotAsked) refuse(seat, "doubles when nobody is asked");
        return;
    }
    if (yes && !who.mayDouble) return refuse(seat, "doubles without the score for it");
    who.doubling = Doubling::Answered;
    if (yes) current_->doubleStake(seat);
    tellDoubled(seat, yes);
    if (std::ranges::any_of(seats_, [](const auto& other) { return other->round->doubling == Doubling::Asked; }))
        return;
    agenda_.drop(When::Turn);
    agenda_.after(pace().lastWord, When::Turn, [this] { lead(); });
}

void Table::lead() {
    current_->beginPlay();
    tellLead();
    openTurn();
}

// --- Turns

bool Table::isPlayedByHouse(int seat) const {
    return !at(seat).isPerson || at(seat).isAway() || at(seat).round->isAutomatic;
}

bool Table::isAsked(int seat) const {
    if (!isRunning() || current_->turn != seat || agenda_.now() < turnBegan_) return false;
    return current_->phase == Phase::Bidding || current_->phase == Phase::Playing;
}

bool Table::canOnlyPass(int seat) const {
    return current_->phase == Phase::Playing && !current_->isLead() && current_->hints().empty();
}

double Table::turnTimeLeft() const {
    const double thinking = current_->phase == Phase::Playing ? pace().playing : pace().bidding;
    return std::clamp(turnBegan_ + thinking * (pace().isClockRenewed ? 2 : 1) - agenda_.now(), 0.0, thinking);
}

void Table::openTurn(double pause) {
    turnBegan_ = agenda_.now() + pause;
    at(current_->turn).round->isLate = false;
    if (pause <= 0) return waitForTurn();
    agenda_.drop(When::Turn);
    agenda_.after(pause, When::Turn, [this] { waitForTurn(); });
}

// The house acts for the seat when its time is up. Who hands over to the house and takes his cards back, or comes back
// to the table, cannot hold up the others for ever. Who can only pass is not waited for longer than his client takes to
// do it by itself: of two passes the later one would count for his next turn.
void Table::waitForTurn() {
    agenda_.drop(When::Turn);
    const int seat = current_->turn;
    const double left = turnTimeLeft();
    const Seat& who = at(seat);
    const double toReturn = who.isAway() && !who.round->isAutomatic ? who.since + ToReturn - agenda_.now() : 0;
    const double time = isPlayedByHouse(seat) ? std::min(left, std::max(toReturn, moment(1, 2.5)))
                        : canOnlyPass(seat)   ? std::min(left, moment(7, 8))
                        : left > 0            ? left + Grace
                                              : 0;
    tellTurn(seat, time);
    agenda_.after(time, When::Turn, [this, seat] { actFor(seat); });
}

void Table::actFor(int seat) {
    Seat& who = at(seat);
    who.round->isLate = who.isPerson;
    if (isOfFriends() && who.isAway()) tellAbsence(who);
    if (current_->phase == Phase::Bidding) return bid(seat, !who.isPerson && wantsRole(seat, 2 * unwantedDeals_));
    if (!isPlayedByHouse(seat)) {
        if (canOnlyPass(seat)) {
            current_->skip();
            return announcePlay(seat);
        }
        who.round->isAutomatic = true;
        tellAutomatic(seat, true);
        if (isOfFriends()) tellAbsence(who);
    }
    playFor(seat);
}

// The round must go on, whatever the house has in mind.
void Table::playFor(int seat) {
    const Cards cards = choosePlay(seat);
    if (const Refusal refusal = cards.empty() ? current_->pass(seat) : current_->playAsItLies(seat, cards)) {
        host_.complain(at(seat).player.id, std::string("is played for by the house, which ") + refusal);
        const auto canBePlayed = [&](const Cards& hint) { return !current_->playAsItLies(seat, hint); };
        if (current_->pass(seat) && std::ranges::none_of(current_->hints(), canBePlayed)) current_->skip();
    }
    announcePlay(seat);
}

void Table::announcePlay(int seat) {
    tellPlay();
    at(seat).round->isRestored = false;
    if (current_->phase != Phase::Over) return openTurn();
    agenda_.drop(When::Turn);
    agenda_.after(LastPlay, When::Turn, [this] { settle(); });
}

void Table::setAutomatic(int seat, bool automatic) {
    if (std::exchange(at(seat).round->isAutomatic, automatic) == automatic) return;
    tellAutomatic(seat, false);
    if (isAsked(seat)) waitForTurn();
}

void Table::refuse(int seat, Refusal refusal) {
    // What a player does when the house has acted for him comes too late, and does no harm.
    const std::optional<InRound>& round = at(seat).round;
    const bool isTooLate = round && (round->isAutomatic || round->isLate);
    if (!isTooLate) host_.complain(at(seat).player.id, refusal);
}

// --- The end

std::vector<Result> Table::people() const {
    std::vector<Result> people;
    for (const auto& seat : seats_)
        if (seat->isPerson)
            people.push_back({.player = seat->player.id, .stake = seat->round ? seat->round->stake : 0});
    return people;
}

// Whoever has won or lost hears it when it is so. While nothing can be booked the coins stay held, and it is tried
// again; where only this round cannot be booked, it counts as never played.
void Table::settle(int tries) {
    std::vector<std::int64_t> scores(seats_.size());
    std::vector<Result> results = people();
    if (!book(results, scores)) {
        if (tries < MostTries || !host_.players().release(results)) {
            if (tries == PatientTries) sayToAll("正在结算这一局，请稍等一下");
            return agenda_.after(BetweenTries, When::Turn, [this, tries] { settle(tries + 1); });
        }
        scores.assign(seats_.size(), 0);
        sayToAll("这一局没能结算，不算数，大家的金币都没有变");
    }
    tellEnd(scores);
    for (int seat = 0; seat < countSeats(); ++seat) {
        Seat& who = at(seat);
        if (who.isPerson)
            host_.keepNews(who.player.id, *this, scores[std::size_t(seat)], who.isThere(), newsOfEnd(seat, scores));
        if (who.isThere()) beginToRead(who);
        who.heard.clear();
        // His friends wait for him from now on, or from when he knows it.
        Occupant& holder = who.holder();
        if (holder.where == Where::Away) holder.since = agenda_.now();
        if (holder.isReading()) beginToRead(holder);
        holder.heard.clear();
    }
    endRound();
    current_ = nullptr;
    for (auto& seat : seats_)
        seat->round.reset();
    waiting_.endRound(agenda_.now());
    // Clients ask the first seat first whether it wants to be the landlord. Where they clear their table, friends move
    // on by one.
    if (isOfFriends() && !pace().areSeatsKept) std::ranges::rotate(seats_, seats_.begin() + 1);
    if (isOfFriends()) resultUntil_ = agenda_.now() + ToRead;
    for (int seat = 0; seat < countSeats(); ++seat)
        standUp(seat);
    gather();
}

// For all of them, or for nobody.
bool Table::book(std::vector<Result>& results, std::vector<std::int64_t>& scores) {
    const auto share = [&] {
        std::vector<std::int64_t> wealth;
        for (const auto& seat : seats_)
            wealth.push_back(seat->player.score);
        for (const Result& result : results)
            wealth[std::size_t(seatOf(result.player))] = result.wealth;
        scores = current_->scores(zone.base, zone.cap, wealth);
        for (Result& result : results) {
            const int seat = seatOf(result.player);
            result.score = scores[std::size_t(seat)];
            result.won = current_->hasWon(seat);
            result.isAway = at(seat).isAway();
            result.ranAway = at(seat).isAway() && agenda_.now() - at(seat).since >= ToRunAway;
        }
    };
    if (!host_.players().settle(results, occasion, share)) return false;
    for (std::size_t seat = 0; seat < seats_.size(); ++seat)
        seats_[seat]->player.score += scores[seat];
    for (const Result& result : results)
        at(seatOf(result.player)).player.score = result.wealth;
    if (occasion.match > 0) {
        std::vector<Result> house;
        for (int seat = 0; seat < countSeats(); ++seat)
            if (!at(seat).isPerson) house.push_back({.player = at(seat).player.id, .score = scores[std::size_t(seat)]});
        host_.players().countHouse(occasion, house);
    }
    return true;
}

void Table::callOff() {
    for (const When plans : {When::Turn, When::Table, When::Talk})
        agenda_.drop(plans);
    if (isRunning()) giveBack(people());
    endRound();
    current_ = nullptr;
    for (std::optional<Seat>& seat : seats_) {
        const std::optional<Seat> who = std::exchange(seat, std::nullopt);
        if (who && who->isPerson) host_.sendAway(who->player.id, "这张桌子出了问题，没打完的一局不算数，请重新入座");
    }
}

void Table::giveBack(const std::vector<Result>& stakes) {
    if (host_.players().release(stakes)) return;
    agenda_.after(BetweenTries, When::Debt, [this, stakes] { giveBack(stakes); });
}

void Table::standUp(int seat) {
    Seat& who = at(seat);
    if (isOfFriends() && who.isLent()) { // until all have read the result
        if (!who.owner || !who.owner->isWaiting()) return;
        showAtTop(seat, aboutReaders());
        return tellSeat(seat, who.owner->player.id); // what the others have now
    }
    if (!who.isPerson) { // now and then one has had enough
        if (who.player.score < std::max(zone.minimum, zone.cap) || moment(0, 1) < Boredom) getUp(seat);
        return;
    }
    if (isOfFriends()) { // his chair is kept; who is away does not sit there any more
        if (!who.isAway()) return;
        who.isUnseen = true;
        return tellLeave(seat);
    }
    if (!pace().areSeatsKept)
        seats_[std::size_t(seat)].reset(); // clients clear the table themselves
    else if (who.isAway())
        getUp(seat);
}

} // namespace hall::tables

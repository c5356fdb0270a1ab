#include "hall/tables/Table.h"

#include "hall/tables/House.h"

#include <algorithm>
#include <ranges>

namespace hall::tables {

using When = Agenda::Kind;
using Where = Occupant::Where;

Table::Table(int id, int seats, const Zone& zone, const Occasion& occasion, Host& host)
    : id(id)
    , zone(zone)
    , occasion(occasion)
    , host_(host)
    , seats_(std::size_t(seats))
    , waiting_(seats, isOfFriends()) {}

// --- Who is there

std::vector<Player> Table::players() const {
    std::vector<Player> players;
    for (const std::optional<Seat>& seat : seats_)
        if (seat) players.push_back(seat->player);
    return players;
}

std::vector<int> Table::freeSeats() const {
    std::vector<int> free;
    for (int seat = 0; seat < countSeats(); ++seat)
        if (!isTaken(seat)) free.push_back(seat);
    return free;
}

int Table::countPeople() const {
    return int(std::ranges::count_if(seats_, [](const auto& seat) { return seat && seat->isThere(); }));
}

bool Table::isAnybody(bool (Occupant::*what)() const) const {
    return std::ranges::any_of(seats_, [what](const auto& seat) { return seat && ((*seat).*what)(); });
}

bool Table::isGathering() const {
    return !isRunning() && !freeSeats().empty() && !isAnybody(&Occupant::isReading) && !isAnybody(&Occupant::isAway);
}

int Table::seatOf(std::int64_t player) const {
    const auto seat = std::ranges::find_if(seats_, [&](const auto& seat) { return seat && seat->player.id == player; });
    return seat == seats_.end() ? NoSeat : int(seat - seats_.begin());
}

int Table::chairOf(std::int64_t player) const {
    const auto seat = std::ranges::find_if(
        seats_, [&](const auto& seat) { return seat && seat->owner && seat->owner->player.id == player; });
    return seat == seats_.end() ? NoSeat : int(seat - seats_.begin());
}

void Table::sayToAll(const std::string& words) {
    for (const auto& seat : seats_)
        if (seat && seat->isThere()) say(seat->player.id, words);
}

void Table::sayOnce(Occupant& who, const std::string& words) {
    if (std::ranges::count(who.heard, words) > 0) return;
    who.heard.push_back(words);
    say(who.player.id, words);
}

void Table::showAtTop(int seat, const std::string& words) {
    Occupant& who = at(seat).holder();
    if (who.isThere() && std::exchange(who.atTop, words) != words) post(who.player.id, words);
}

void Table::tellWhy(int seat, const std::string& words) {
    showAtTop(seat, words);
    if (!words.empty()) sayOnce(at(seat), words);
}

void Table::tellWaiting(const std::string& why) {
    for (int seat = 0; seat < countSeats(); ++seat)
        if (isTaken(seat) && at(seat).isWaiting()) tellWhy(seat, why);
}

double Table::moment(double least, double most) { return std::uniform_real_distribution(least, most)(host_.random()); }

// --- Sitting down and getting up

void Table::take(int seat, Occupant who) {
    who.isUnseen = who.where != Where::Ready; // his chair is kept; whom the others see come looks ready
    seats_[std::size_t(seat)] = Seat{std::move(who), {}, {}};
    if (!at(seat).isUnseen) tellJoin(seat);
}

void Table::getUp(int seat) {
    tellLeave(seat);
    seats_[std::size_t(seat)].reset();
}

void Table::sendAway(int seat, const std::string& why) {
    const std::int64_t player = at(seat).player.id;
    getUp(seat);
    host_.sendAway(player, why);
}

bool Table::sit(const Player& player) {
    if (seats(player.id)) {
        getReady(player.id);
        return true;
    }
    if (isOfFriends() && !isRunning()) freeChairs();
    waiting_.enter(player.id, agenda_.now());
    const std::vector<int> free = freeSeats();
    int seat = NoSeat;
    if (!free.empty()) {
        seat = free[std::uniform_int_distribution<std::size_t>(0, free.size() - 1)(host_.random())];
    } else if (isOfFriends()) {
        for (seat = 0; !isSpare(seat);)
            if (++seat == countSeats()) return false;
        at(seat).owner = Occupant{.player = player};
        comeBack(player.id);
        return true;
    }
    if (seat == NoSeat || isRunning()) return false;
    take(seat, {.player = player, .isKeptWaiting = isOfFriends() && isAnybody(&Occupant::isReading)});
    tellSeat(seat, player.id);
    gather();
    return true;
}

// The house makes room for a friend, and so does who has left the room.
bool Table::isSpare(int seat) {
    const Occupant& who = at(seat).holder();
    return !who.isPerson || agreementWith(who.player.id) == Agreement::State::Ended;
}

void Table::comeBack(std::int64_t player) {
    if (const int chair = chairOf(player); chair != NoSeat) {
        Occupant& owner = *at(chair).owner;
        owner.where = Where::Ready;
        // Its result is read, or cards come in a moment.
        if (isRunning() || resultUntil_ || waiting_.isOver(agenda_.now())) {
            tellSeat(chair, player);
            constexpr const char* Next = "牌局正在进行，下一局您就上桌";
            say(player, Next);
            return showAtTop(chair, Next);
        }
        owner.isKeptWaiting = isAnybody(&Occupant::isReading);
        Occupant back = std::move(owner);
        getUp(chair);
        take(chair, std::move(back));
        tellSeat(chair, player);
        return gather();
    }
    const int seat = seatOf(player);
    Seat& who = at(seat);
    if (isRunning()) {
        who.where = Where::Ready;
        who.round->isAutomatic = false;
        who.round->isRestored = true;
        restore(seat);
        if (isAsked(seat)) waitForTurn();
        return;
    }
    if (who.isAway()) beginToRead(who);
    if (std::exchange(who.isUnseen, false)) tellJoin(seat);
    tellSeat(seat, player);
    gather();
}

void Table::comeBackToRead(std::int64_t player) {
    const int seat = seatOf(player);
    if (seat == NoSeat || isRunning()) return;
    if (at(seat).isAway()) beginToRead(at(seat));
    at(seat).isUnseen = true; // he may have sat elsewhere then, and hears where he sits when he is ready
    gather();
}

void Table::getReady(std::int64_t player) {
    const int seat = seatOf(player);
    if (seat == NoSeat) return comeBack(player);
    if (isRunning()) return; // too late
    const bool wasReady = std::exchange(at(seat).where, Where::Ready) == Where::Ready;
    // He may have bought coins since, or spent them.
    if (const std::optional<Player> now = host_.players().find(player)) at(seat).player = *now;
    // The others don't see him, and he has not heard who came and went. Where clients clear their table, tellReady()
    // says it.
    if (std::exchange(at(seat).isUnseen, false) && pace().areSeatsKept) {
        tellJoin(seat);
        tellSeat(seat, player);
    }
    tellReady(seat);
    if (wasReady) return;
    hurry(seat);
    gather();
}

// Somebody wants to go on, and others still look at their result: they hear of him. Who has too few coins for
// another round is given the time to get some.
void Table::hurry(int seat) {
    if (isOfFriends()) return; // see hurryReaders()
    for (int other = 0; other < countSeats(); ++other) {
        if (!isTaken(other) || !at(other).isReading()) continue;
        Seat& reader = at(other);
        if (const auto now = host_.players().find(reader.player.id); now && now->score < zone.minimum) continue;
        reader.since = std::min(reader.since, agenda_.now());
    }
    callReaders();
}

// One line names all who wait. Who comes while it is still read is named in the next one.
void Table::callReaders() {
    constexpr double ToReadIt = 3;
    const std::string words = aboutWaiting();
    if (words.empty() || agenda_.now() < callIsReadUntil_) return;
    bool isNew = false;
    for (auto& seat : seats_) {
        if (!seat || !seat->isReading() || seat->since == Never || std::ranges::count(seat->heard, words) > 0) continue;
        sayOnce(*seat, words);
        isNew = true;
    }
    if (!isNew) return;
    callIsReadUntil_ = agenda_.now() + ToReadIt;
    agenda_.after(ToReadIt, When::Talk, [this] { callReaders(); });
}

void Table::leave(std::int64_t player) {
    if (const int chair = chairOf(player); chair != NoSeat) return goAway(*at(chair).owner);
    const int seat = seatOf(player);
    if (seat == NoSeat || at(seat).isAway()) return;
    if (isRunning()) {
        goAway(at(seat));
        if (at(seat).round->doubling == Doubling::Asked) return answerDouble(seat, false);
        if (isAsked(seat)) waitForTurn();
        return;
    }
    if (isOfFriends()) {
        tellLeave(seat);
        goAway(at(seat));
        at(seat).isUnseen = true;
    } else {
        getUp(seat);
    }
    gather();
}

void Table::goAway(Occupant& who) {
    who.where = Where::Away;
    who.since = agenda_.now();
    who.atTop.clear();
}

// Nobody waits for him yet, or he does not know.
void Table::beginToRead(Occupant& who) {
    who.where = Where::Reads;
    who.since = Never;
}

void Table::giveUp(std::int64_t player) {
    if (isRunning()) return leave(player);
    const int seat = std::max(seatOf(player), chairOf(player));
    if (seat == NoSeat) return;
    getUp(seat);
    gather();
}

// --- Waiting for others

// The next free seat is taken by an opponent of the house, unless somebody else comes before. The cards are dealt once
// everybody is ready; who lets the others wait for too long gives up his seat. Nobody sits down while somebody still
// looks at the last result.
void Table::gather() {
    agenda_.drop(When::Table);
    if (isRunning()) return;
    if (isOfFriends()) return lookForFriends();
    tellWaiting(aboutReaders());
    double nextToGo = Never;
    for (auto& seat : seats_) {
        if (!seat || !seat->isReading()) continue;
        if (!isAnybody(&Occupant::isWaiting)) seat->since = Never; // who has hurried him has gone
        nextToGo = std::min(nextToGo, waiting_.until(*seat));
    }
    if (nextToGo < Never) {
        agenda_.after(std::max(0.0, nextToGo - agenda_.now()), When::Table, [this] {
            for (int seat = 0; seat < countSeats(); ++seat)
                if (isTaken(seat) && waiting_.until(at(seat)) <= agenda_.now())
                    sendAway(seat, "您很久没有准备，座位已经让给别人了");
            gather();
        });
        return;
    }
    if (!hasPeople()) return waiting_.end();
    if (freeSeats().empty()) return agenda_.after(BeforeDeal, When::Table, [this] { deal(); });
    if (!zone.hasHousePlayers) return;
    waiting_.begin(agenda_.now());
    if (host_.isAnybodyNear(*this)) {
        if (!waiting_.isOverForWhoIsNear(agenda_.now())) return agenda_.after(Look, When::Table, [this] { gather(); });
        host_.expectNobodyNear(*this);
    }
    agenda_.after(moment(0.8, 2), When::Table, [this] {
        seatOpponent(freeSeats().front());
        gather();
    });
}

void Table::seatOpponent(int seat) {
    Occupant house{.player = findOpponent(zone, players(), host_.players().invited(occasion), host_.random()),
                   .isPerson = false};
    isTaken(seat) ? lend(seat, std::move(house)) : take(seat, std::move(house));
}

Agreement::State Table::agreementWith(std::int64_t player) const {
    return occasion ? host_.players().agreement(occasion, player, zone).state : Agreement::State::Open;
}

} // namespace hall::tables

#include "hall/tables/Table.h"

#include "hall/tables/House.h"

#include <algorithm>
#include <limits>
#include <ranges>

namespace hall::tables {

using When = Agenda::Kind;

namespace {

constexpr double ForWhoIsNear = 8; // until the house takes the seat that he may want
constexpr double ToGetReady = 90;
constexpr double ForAReader = 25; // of the last result, when somebody waits for him

} // namespace

Table::Table(int id, int seats, const Zone& zone, const Occasion& occasion, Host& host)
    : id(id)
    , zone(zone)
    , occasion(occasion)
    , host_(host)
    , seats_(std::size_t(seats)) {}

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
    return int(
        std::ranges::count_if(seats_, [](const auto& seat) { return seat && seat->isPerson && !seat->awaySince; }));
}

bool Table::isGathering() const {
    return !isRunning() && !freeSeats().empty() &&
           std::ranges::all_of(seats_, [](const auto& seat) { return !seat || seat->isReady; });
}

int Table::seatOf(std::int64_t player) const {
    const auto seat = std::ranges::find_if(seats_, [&](const auto& seat) { return seat && seat->player.id == player; });
    return seat == seats_.end() ? NoSeat : int(seat - seats_.begin());
}

int Table::chairOf(std::int64_t player) const {
    const auto seat = std::ranges::find_if(
        seats_, [&](const auto& seat) { return seat && seat->owner && seat->owner->id == player; });
    return seat == seats_.end() ? NoSeat : int(seat - seats_.begin());
}

void Table::sayToAll(const std::string& words) {
    for (const auto& seat : seats_)
        if (seat && seat->isPerson && !seat->awaySince) say(seat->player.id, words);
}

void Table::sayOnce(Seat& who, const std::string& words) {
    if (std::ranges::count(who.heard, words) > 0) return;
    who.heard.push_back(words);
    say(who.player.id, words);
}

void Table::showAtTop(int seat, const std::string& words) {
    Seat& who = at(seat);
    const bool isThere = who.owner ? who.ownerState >= Owner::Reads : who.isPerson && !who.awaySince;
    if (isThere && std::exchange(who.atTop, words) != words) post(who.owner ? who.owner->id : who.player.id, words);
}

void Table::tellWhy(int seat, const std::string& words) {
    showAtTop(seat, words);
    if (!words.empty()) sayOnce(at(seat), words);
}

void Table::tellWaiting(const std::string& why) {
    for (int seat = 0; seat < countSeats(); ++seat)
        if (isWaiting(seats_[std::size_t(seat)])) tellWhy(seat, why);
}

double Table::moment(double least, double most) { return std::uniform_real_distribution(least, most)(host_.random()); }

// --- Sitting down and getting up

void Table::take(int seat, Seat who) {
    // His chair is kept, and nobody sees him there: who has come looks ready.
    const bool isUnseen = who.awaySince || who.hasLetWait;
    seats_[std::size_t(seat)] = std::move(who);
    if (!isUnseen) tellJoin(seat);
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
    latecomers_.enter(player.id, agenda_.now());
    const std::vector<int> free = freeSeats();
    int seat = NoSeat;
    if (!free.empty()) {
        seat = free[std::uniform_int_distribution<std::size_t>(0, free.size() - 1)(host_.random())];
    } else if (isOfFriends()) {
        for (seat = 0; !isSpare(seat);)
            if (++seat == countSeats()) return false;
        at(seat).owner = player;
        comeBack(player.id);
        return true;
    }
    if (seat == NoSeat || isRunning()) return false;
    take(seat,
         {.player = player, .isPerson = true, .isReady = true, .isKeptWaiting = isOfFriends() && isAnybodyReading()});
    tellSeat(seat, player.id);
    gather();
    return true;
}

// The house makes room for a friend, and so does who has left the room.
bool Table::isSpare(int seat) {
    const Seat& who = at(seat);
    if (!who.owner && !who.isPerson) return true;
    return agreementWith(who.owner ? who.owner->id : who.player.id) == Agreement::State::Ended;
}

void Table::comeBack(std::int64_t player) {
    if (const int chair = chairOf(player); chair != NoSeat) {
        if (isRunning()) {
            at(chair).ownerState = Owner::IsBack;
            tellSeat(chair, player);
            constexpr const char* Next = "牌局正在进行，下一局您就上桌";
            say(player, Next);
            return showAtTop(chair, Next);
        }
        const Player owner = *at(chair).owner;
        std::string atTop = at(chair).atTop;
        getUp(chair);
        take(chair, {.player = owner,
                     .isPerson = true,
                     .isReady = true,
                     .atTop = std::move(atTop),
                     .isKeptWaiting = isAnybodyReading()});
        tellSeat(chair, player);
        return gather();
    }
    const int seat = seatOf(player);
    const bool wasAway = std::exchange(at(seat).awaySince, std::nullopt).has_value();
    at(seat).isCalledBack = false;
    if (!isRunning()) {
        if (wasAway) tellJoin(seat);
        tellSeat(seat, player);
        return gather();
    }
    at(seat).round->isAutomatic = false;
    at(seat).round->isRestored = true;
    restore(seat);
    if (isAsked(seat)) waitForTurn();
}

void Table::comeBackToRead(std::int64_t player) {
    const int seat = seatOf(player);
    if (seat == NoSeat || isRunning()) return;
    at(seat).awaySince.reset();
    at(seat).isCalledBack = false;
    gather();
}

void Table::getReady(std::int64_t player) {
    const int seat = seatOf(player);
    if (seat == NoSeat) return comeBack(player);
    if (isRunning()) return; // too late
    const bool wasReady = std::exchange(at(seat).isReady, true);
    at(seat).awaySince.reset();
    at(seat).isCalledBack = false;
    // He may have bought coins since, or spent them.
    if (const std::optional<Player> now = host_.players().find(player)) at(seat).player = *now;
    // The others don't see him, and he has not heard who came and went. Where clients clear their table, tellReady()
    // says it.
    if (std::exchange(at(seat).hasLetWait, false) && pace().areSeatsKept) {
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
        if (!isTaken(other) || at(other).isReady) continue;
        Seat& reader = at(other);
        if (const auto now = host_.players().find(reader.player.id); now && now->score < zone.minimum) continue;
        reader.readyBy = std::min(reader.readyBy, agenda_.now() + ForAReader);
        say(reader.player.id, at(seat).player.name + "在等您打下一局");
    }
}

void Table::leave(std::int64_t player) {
    if (const int chair = chairOf(player); chair != NoSeat) {
        at(chair).ownerState = Owner::HasLeft;
        at(chair).atTop.clear();
        return;
    }
    const int seat = seatOf(player);
    if (seat == NoSeat || at(seat).awaySince) return;
    at(seat).atTop.clear();
    if (isRunning()) {
        at(seat).awaySince = agenda_.now();
        if (at(seat).round->doubling == Doubling::Asked) return answerDouble(seat, false);
        if (isAsked(seat)) waitForTurn();
        return;
    }
    if (!isOfFriends()) {
        getUp(seat);
        return gather();
    }
    tellLeave(seat);
    at(seat).awaySince = agenda_.now();
    at(seat).isReady = false;
    at(seat).readyBy = Whenever;
    gather();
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
    const bool isWaitedFor = std::ranges::any_of(seats_, isWaiting);
    tellWaiting(aboutReaders());
    for (auto& seat : seats_) // who has hurried him may have gone
        if (seat && !seat->isReady && !isWaitedFor && endedAt_) seat->readyBy = *endedAt_ + ToGetReady;
    double nextToGo = std::numeric_limits<double>::infinity();
    for (const auto& seat : seats_)
        if (seat && !seat->isReady) nextToGo = std::min(nextToGo, seat->readyBy);
    if (nextToGo < std::numeric_limits<double>::infinity()) {
        agenda_.after(std::max(0.0, nextToGo - agenda_.now()), When::Table, [this] {
            for (int seat = 0; seat < countSeats(); ++seat)
                if (isTaken(seat) && !at(seat).isReady && at(seat).readyBy <= agenda_.now())
                    sendAway(seat, "您很久没有准备，座位已经让给别人了");
            gather();
        });
        return;
    }
    if (!hasPeople()) return waitingSince_.reset();
    if (freeSeats().empty()) return agenda_.after(BeforeDeal, When::Table, [this] { deal(); });
    if (!zone.hasHousePlayers) return;
    if (!waitingSince_) waitingSince_ = agenda_.now();
    if (host_.isAnybodyNear(*this)) {
        if (agenda_.now() - *waitingSince_ < ForWhoIsNear)
            return agenda_.after(Look, When::Table, [this] { gather(); });
        host_.expectNobodyNear(*this);
    }
    agenda_.after(moment(0.8, 2), When::Table, [this] {
        seatOpponent(freeSeats().front());
        gather();
    });
}

void Table::seatOpponent(int seat) {
    Seat house{.player = findOpponent(zone, players(), host_.players().invited(occasion), host_.random()),
               .isReady = true};
    if (isTaken(seat)) {
        if (isReading(seats_[std::size_t(seat)])) {
            showAtTop(seat, "大家先打一局，您准备好了就从下一局接着打");
            house.ownerState = Owner::Reads;
        }
        house.owner = at(seat).player;
        house.atTop = at(seat).atTop;
    }
    take(seat, std::move(house));
}

Agreement::State Table::agreementWith(std::int64_t player) const {
    return occasion ? host_.players().agreement(occasion, player, zone).state : Agreement::State::Open;
}

} // namespace hall::tables

// How friends wait for each other.
#include "hall/tables/Table.h"

#include <algorithm>
#include <ranges>

namespace hall::tables {

using When = Agenda::Kind;

namespace {

constexpr const char* WaitForYou = "在等您打下一局";
constexpr double GoneForGood = 600; // while the others wait

// --- Until the house sits in for them
constexpr double ForAReader = 60; // of the last result, once he knows who waits
constexpr double ForWhoIsAway = 45;

} // namespace

// Friends are waited for; then the house sits in for them, if they have agreed on that.
void Table::lookForFriends() {
    agenda_.drop(When::Table);
    if (resultUntil_) {
        const double left = *resultUntil_ - agenda_.now();
        const bool isChairLent =
            std::ranges::any_of(std::views::iota(0, countSeats()), [this](int seat) { return isForOwner(seat); });
        if (isChairLent && left > 0) return agenda_.after(left, When::Table, [this] { lookForFriends(); });
    }
    // The house sits in for nobody's sake when the others have gone.
    if (std::exchange(resultUntil_, std::nullopt) || std::ranges::none_of(seats_, isWaiting)) giveChairsBack();
    freeChairs();
    hurryReaders();
    if (std::ranges::none_of(seats_, isWaiting)) {
        awaited_.clear();
        return waitingSince_.reset();
    }
    if (!waitingSince_) waitingSince_ = agenda_.now();
    for (auto& seat : seats_)
        if (isWaiting(seat)) tellThePoor(*seat);

    int missing = NoSeat; // a free seat rather than somebody's chair
    for (int seat = 0; seat < countSeats(); ++seat)
        if (!isTaken(seat) || (missing == NoSeat && !at(seat).isReady)) missing = seat;
    if (missing == NoSeat) return agenda_.after(BeforeDeal, When::Table, [this] { deal(); });
    letNewcomersIn();
    callBack();
    if (zone.hasHousePlayers) {
        if (agenda_.now() >= expectFriends()) seatOpponent(missing);
    } else {
        const std::string readers = aboutReaders();
        tellWaiting(readers.empty() ? "在等朋友入座" : readers);
        giveUpFriends();
    }
    agenda_.after(Look, When::Table, [this] { lookForFriends(); });
}

std::string Table::namesOf(bool (*isMeant)(const std::optional<Seat>& seat)) const {
    std::string names;
    for (const auto& seat : seats_)
        if (isMeant(seat)) names += (names.empty() ? "" : "、") + seat->player.name;
    return names;
}

std::string Table::aboutReaders() const {
    const std::string readers = namesOf(isReading);
    return readers.empty() ? "" : readers + "还在看上一局，请稍等";
}

// In the middle of a round his figure stays at the table, and the house plays for it.
void Table::tellAbsence(const Seat& who) {
    const std::string why = who.player.name + (who.awaySince ? "不在" : "没来得及出牌") + "，这几手由牌厅替打";
    for (auto& seat : seats_)
        if (&*seat != &who && seat->isPerson && !seat->awaySince) sayOnce(*seat, why);
}

// Where clients clear their table after the result, he sees nobody there then, and reads who has stayed.
std::string Table::companyOf(int seat) const {
    if (pace().areSeatsKept) return "";
    std::string names;
    for (int other = 0; other < countSeats(); ++other)
        if (other != seat && isReading(seats_[std::size_t(other)]))
            names += (names.empty() ? "" : "、") + at(other).player.name;
    return names.empty() ? "" : names + "也还在这里，点“开始游戏”接着打";
}

// Who still reads his result hears who waits for him. Before the house takes his place, he has a minute from then on;
// who has let it play for him once has a moment.
void Table::hurryReaders() {
    const std::string waiting = namesOf(isWaiting);
    for (int seat = 0; seat < countSeats(); ++seat) {
        if (!isReading(seats_[std::size_t(seat)])) continue;
        waiting.empty() ? showAtTop(seat, companyOf(seat)) : tellWhy(seat, waiting + WaitForYou);
        double& readyBy = at(seat).readyBy;
        readyBy = waiting.empty()
                      ? Whenever
                      : std::min(readyBy, agenda_.now() + (at(seat).hasLetWait ? Latecomers::Moment : ForAReader));
    }
}

// Who has gone to the lobby hears once who waits for him, and has his time from then on.
void Table::callBack() {
    for (auto& seat : seats_) {
        if (!seat || !seat->awaySince || seat->isCalledBack) continue;
        seat->isCalledBack = host_.players().callBack(occasion, seat->player.id, namesOf(isWaiting) + WaitForYou);
        if (!seat->isCalledBack) continue;
        seat->awaySince = agenda_.now();
        awaited_.erase(seat->player.id);
    }
}

// Tells those who wait for whom they do so, and until when the house leaves him his place.
double Table::expectFriends() {
    auto [until, names] = latecomers_.expect(host_.players(), occasion, *waitingSince_, agenda_.now(),
                                             [this](std::int64_t player) { return seats(player); });
    const std::string readers = names.empty() ? aboutReaders() : "";
    for (const auto& seat : seats_) {
        if (isReading(seat)) until = std::max(until, seat->readyBy);
        if (!seat || !seat->awaySince || *seat->awaySince + forWhoIsAway() <= agenda_.now()) continue;
        until = std::max(until, *seat->awaySince + forWhoIsAway());
        names += (names.empty() ? "" : "、") + seat->player.name;
    }
    tellWaiting(until <= *waitingSince_ + Latecomers::Moment ? "" // not worth a word
                : readers.empty() ? "在等朋友" + names + "入座，久等不来就请牌厅的牌友陪打"
                                  : readers);
    return until;
}

// Where there are two, nobody is to lose his only opponent to a bad line.
double Table::forWhoIsAway() const { return countSeats() == 2 ? ForAReader : ForWhoIsAway; }

bool Table::isKeptWaiting(int seat, std::int64_t player) const {
    return at(seat).player.id != player || at(seat).isKeptWaiting;
}

// Nobody plays or reads any more, and still somebody is missing: the new ones wait for him like all others.
void Table::letNewcomersIn() {
    if (isAnybodyReading()) return;
    for (int seat = 0; seat < countSeats(); ++seat)
        if (isTaken(seat) && std::exchange(at(seat).isKeptWaiting, false)) tellSeat(seat, at(seat).player.id);
}

// Whoever has nothing cannot lose, so he cannot win either: see Round::isAmongFriends.
void Table::tellThePoor(Seat& who) {
    if (isOfFriends() && who.player.free() <= 0)
        sayOnce(who, "您没有金币，这一局不赢也不输；大厅的活动和免费比赛里有金币拿");
}

// Somebody has played there in place of a friend: the house, or who has left the room since.
bool Table::isForOwner(int seat) const { return isTaken(seat) && (!at(seat).isPerson || at(seat).owner); }

void Table::giveChairsBack() {
    for (int seat = 0; seat < countSeats(); ++seat) {
        if (!isForOwner(seat)) continue;
        const std::optional<Player> owner = at(seat).owner;
        const Owner state = at(seat).ownerState;
        std::string atTop = at(seat).atTop;
        getUp(seat);
        if (!owner) continue;
        const bool isBack = state == Owner::IsBack;
        Seat chair{.player = host_.players().find(owner->id).value_or(*owner),
                   .isPerson = true,
                   .isReady = isBack,
                   .atTop = std::move(atTop),
                   .isKeptWaiting = isBack && isAnybodyReading(),
                   .hasLetWait = state == Owner::Reads};
        if (state == Owner::HasLeft) chair.awaySince = agenda_.now();
        if (state == Owner::Away) { // for whom nobody waits again
            chair.awaySince = agenda_.now() - forWhoIsAway();
            chair.isCalledBack = true;
        }
        take(seat, std::move(chair));
        if (isBack) tellSeat(seat, owner->id);
    }
}

// Who has never come, has gone, or only looks at his result: another friend can have his place.
void Table::giveUpFriends() {
    for (const std::int64_t player : host_.players().members(occasion)) {
        const int seat = seatOf(player);
        if (seat != NoSeat && at(seat).isReady) {
            awaited_.erase(player);
            continue;
        }
        const double since = awaited_.try_emplace(player, agenda_.now()).first->second;
        if (agenda_.now() - since < GoneForGood) continue;
        const std::optional<Player> known = host_.players().find(player);
        if (!known || !host_.players().leave(occasion, player)) continue;
        awaited_.erase(player);
        if (seat != NoSeat) sendAway(seat, "您很久没有准备，座位已经让给别人了");
        sayToAll(known->name + "很久没来，座位空出来了，可以再请一位朋友");
    }
}

// Of who has left the room, and of everybody when it has ended. Who still looks at his result hears of that when he
// asks for another round.
void Table::freeChairs() {
    for (int seat = 0; seat < countSeats(); ++seat) {
        if (!isTaken(seat) || isForOwner(seat)) continue;
        if (agreementWith(at(seat).player.id) != Agreement::State::Ended) continue;
        at(seat).isReady ? sendAway(seat, "这个房间的牌局已经结束") : getUp(seat);
    }
}

} // namespace hall::tables

// How friends wait for each other.
#include "hall/tables/Table.h"

#include <algorithm>

namespace hall::tables {

using When = Agenda::Kind;
using Where = Occupant::Where;

// Friends are waited for; then the house sits in for them, if they have agreed on that.
void Table::lookForFriends() {
    agenda_.drop(When::Table);
    if (resultUntil_) {
        const double left = *resultUntil_ - agenda_.now();
        const bool isChairLent = std::ranges::any_of(seats_, [](const auto& seat) { return seat && seat->isLent(); });
        if (isChairLent && left > 0) return agenda_.after(left, When::Table, [this] { lookForFriends(); });
    }
    freeChairs();
    // The house sits in for nobody's sake when the others have gone.
    if (std::exchange(resultUntil_, std::nullopt) || !isAnybody(&Occupant::isWaiting)) giveChairsBack();
    hurryReaders();
    if (!isAnybody(&Occupant::isWaiting)) return waiting_.end();
    waiting_.begin(agenda_.now());
    for (auto& seat : seats_)
        if (seat && seat->isWaiting()) tellThePoor(*seat);

    int missing = NoSeat; // a free seat rather than somebody's chair
    for (int seat = 0; seat < countSeats(); ++seat)
        if (!isTaken(seat) || (missing == NoSeat && !isReady(seat))) missing = seat;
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

// The house plays in the place of whose chair it is, if there is anybody.
void Table::lend(int seat, Occupant house) {
    if (at(seat).isReading()) showAtTop(seat, "大家先打一局，您准备好了就从下一局接着打");
    Occupant owner = at(seat);
    owner.hasHadHisWait = true;
    take(seat, std::move(house));
    at(seat).owner = std::move(owner);
}

std::string Table::namesOf(bool (Occupant::*what)() const) const {
    std::string names;
    for (const auto& seat : seats_)
        if (seat && ((*seat).*what)()) names += (names.empty() ? "" : "、") + seat->player.name;
    return names;
}

std::string Table::aboutReaders() const {
    const std::string readers = namesOf(&Occupant::isReading);
    return readers.empty() ? "" : readers + "还在看上一局，请稍等";
}

std::string Table::aboutWaiting() const {
    const std::string waiting = namesOf(&Occupant::isWaiting);
    return waiting.empty() ? "" : waiting + "在等您打下一局";
}

// In the middle of a round his figure stays at the table, and the house plays for it.
void Table::tellAbsence(const Seat& who) {
    const std::string why = who.player.name + (who.isAway() ? "不在" : "没来得及出牌") + "，这几手由牌厅替打";
    for (auto& seat : seats_)
        if (&*seat != &who && seat->isThere()) sayOnce(*seat, why);
}

// Where clients clear their table after the result, he sees nobody there then, and reads who has stayed.
std::string Table::companyOf(int seat) const {
    if (pace().areSeatsKept) return "";
    std::string names;
    for (int other = 0; other < countSeats(); ++other)
        if (other != seat && isTaken(other) && at(other).isReading())
            names += (names.empty() ? "" : "、") + at(other).player.name;
    return names.empty() ? "" : names + "也还在这里，点“开始游戏”接着打";
}

// Who still reads his result hears who waits for him, and is waited for from then on.
void Table::hurryReaders() {
    const std::string waiting = aboutWaiting();
    for (int seat = 0; seat < countSeats(); ++seat) {
        if (!isTaken(seat) || !at(seat).isReading()) continue;
        double& since = at(seat).since;
        since = waiting.empty() ? Never : std::min(since, agenda_.now());
        showAtTop(seat, waiting.empty() ? companyOf(seat) : waiting);
    }
    callReaders();
}

// Who has gone to the lobby hears once who waits for him, and has his time from then on.
void Table::callBack() {
    for (auto& seat : seats_) {
        if (!seat || seat->where != Where::Away) continue;
        if (!host_.players().callBack(occasion, seat->player.id, aboutWaiting())) continue;
        seat->where = Where::Gone;
        seat->since = agenda_.now();
        waiting_.forget(seat->player.id);
    }
}

// Tells those who wait for whom they do so, and until when the house leaves him his place.
double Table::expectFriends() {
    const Waiting::Wait wait = waiting_.forFriends(host_.players(), occasion, seats_, agenda_.now());
    const std::string readers = wait.names.empty() ? aboutReaders() : "";
    tellWaiting(wait.isShort ? ""
                : !readers.empty()
                    ? readers
                    : "在等" + (wait.names.empty() ? "朋友" : wait.names) + "入座，久等不来就请牌厅的牌友陪打");
    return wait.until;
}

std::vector<std::int64_t> Table::keptPlaces() const {
    std::vector<std::int64_t> kept;
    const auto keep = [&](const Occupant& who, bool isInRound) {
        if (who.isPerson && (isInRound || who.isThere() || agenda_.now() < waiting_.until(who)))
            kept.push_back(who.player.id);
    };
    for (const auto& seat : seats_) {
        if (!seat) continue;
        keep(*seat, isRunning());
        if (seat->owner) keep(*seat->owner, false);
    }
    return kept;
}

bool Table::isKeptWaiting(int seat, std::int64_t player) const {
    return at(seat).player.id != player || at(seat).isKeptWaiting;
}

// Nobody plays or reads any more, and still somebody is missing: the new ones wait for him like all others.
void Table::letNewcomersIn() {
    if (isAnybody(&Occupant::isReading)) return;
    for (int seat = 0; seat < countSeats(); ++seat)
        if (isTaken(seat) && std::exchange(at(seat).isKeptWaiting, false)) tellSeat(seat, at(seat).player.id);
}

// Whoever has nothing cannot lose, so he cannot win either: see Round::isAmongFriends.
void Table::tellThePoor(Seat& who) {
    if (isOfFriends() && who.player.free() <= 0)
        sayOnce(who, "您没有金币，这一局不赢也不输；大厅的活动和免费比赛里有金币拿");
}

void Table::giveChairsBack() {
    std::vector<Occupant> others;
    for (int seat = 0; seat < countSeats(); ++seat) {
        if (!isTaken(seat) || !at(seat).isLent()) continue;
        const Seat who = at(seat);
        getUp(seat);
        // He had left the room in the middle of the round, and has a place there again: another friend was promised his
        // chair, for whom there is one that the house leaves.
        const bool staysHere = who.isPerson && agreementWith(who.player.id) == Agreement::State::Open;
        if (staysHere) take(seat, who);
        if (who.owner && staysHere) others.push_back(*who.owner);
        if (who.owner && !staysHere) giveChair(seat, *who.owner);
    }
    for (const Occupant& other : others)
        if (const std::vector<int> free = freeSeats(); !free.empty()) giveChair(free.front(), other);
}

void Table::giveChair(int seat, Occupant who) {
    who.player = host_.players().find(who.player.id).value_or(who.player);
    who.isKeptWaiting = who.isWaiting() && isAnybody(&Occupant::isReading);
    take(seat, who);
    if (who.isWaiting()) tellSeat(seat, who.player.id);
}

// Who has never come, has gone, or only looks at his result: another friend can have his place.
void Table::giveUpFriends() {
    std::vector<std::int64_t> missing = host_.players().members(occasion);
    std::erase_if(missing, [this](std::int64_t player) {
        const int seat = seatOf(player);
        return seat != NoSeat && isReady(seat);
    });
    for (const std::int64_t player : waiting_.goneForGood(missing, agenda_.now())) {
        const std::optional<Player> known = host_.players().find(player);
        if (!known || !host_.players().leave(occasion, player)) continue;
        if (const int seat = seatOf(player); seat != NoSeat) sendAway(seat, "您很久没有准备，座位已经让给别人了");
        sayToAll(known->name + "很久没来，座位空出来了，可以再请一位朋友");
    }
}

// Of who has left the room, and of everybody when it has ended. Who still looks at his result hears of that when he
// asks for another round.
void Table::freeChairs() {
    for (int seat = 0; seat < countSeats(); ++seat) {
        if (!isTaken(seat)) continue;
        const Occupant who = at(seat).holder();
        if (!who.isPerson || agreementWith(who.player.id) != Agreement::State::Ended) continue;
        constexpr const char* Ended = "这个房间的牌局已经结束";
        if (at(seat).owner) { // the house sits there
            at(seat).owner.reset();
            if (who.isWaiting()) host_.sendAway(who.player.id, Ended);
        } else {
            who.isWaiting() ? sendAway(seat, Ended) : getUp(seat);
        }
    }
}

} // namespace hall::tables

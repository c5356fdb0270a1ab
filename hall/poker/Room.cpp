#include "hall/poker/Room.h"

#include "hall/poker/Words.h"
#include "hall/tables/Places.h"

#include <algorithm>

namespace hall::poker {

namespace {

// What the tables say now and then in the place of a notice.
boost::json::array tips(const Game& game) {
    if (!game.hasLandlord) return {"能压就要压，想好再拆牌", "剩一张牌的时候，别忘了提醒自己出大的", "炸弹留着翻倍"};
    if (game.concedes) return {"抢一次地主，就多让一张牌", "牌少的时候先数一数让了几张"};
    return {"先出小牌，再留大牌收尾", "农民是一家人，别压同伴的好牌", "王炸留到最需要的时候"};
}

} // namespace

Room::Room(tables::Players& players, std::vector<Zone> zones, Outlet outlet)
    : players_(players)
    , zones_(std::move(zones))
    , outlet_(std::move(outlet)) {}

// --- Coming and going

void Room::open(Line line, std::int64_t player, int zoneId, int friendRoom) {
    const auto zone = std::ranges::find(zones_, zoneId, &Zone::id);
    const std::optional<Player> known = players_.find(player);
    if (zone == zones_.end() || !known) return refuse(line, "这张桌子不见了，请换一个房间");

    friendRoom = std::max(0, friendRoom);
    // The client shows the game and the stakes of the place that he has asked for.
    if (Table* table = findTableOf(player); table && (table->zone.id != zone->id || table->friendRoom != friendRoom)) {
        if (table->isRunning())
            return refuse(line, tables::unfinishedAt(table->zone, {.friendRoom = table->friendRoom}));
        table->leave(player);
    }
    Guest& guest = guests_[player];
    if (guest.line != 0) outlet_.close(std::exchange(guest.line, 0)); // he comes over another line now
    lines_[line] = player;
    guest.line = line;
    if (Table* table = findTableOf(player)) {
        welcome(line, *table);
        return table->comeBack(player);
    }
    if (known->score < zone->minimum) return refuse(line, "金币不够进这个房间，换一个小一点的吧");
    if (zone->maximum > 0 && known->score > zone->maximum) return refuse(line, "你的金币太多啦，去高一级的房间吧");
    guest.friendRoom = friendRoom;
    const std::optional<Zone> agreed =
        friendRoom > 0 ? players_.agreedZone({.friendRoom = friendRoom}, player, *zone) : *zone;
    if (!agreed) return refuse(line, "这个房间的牌局已经结束");
    guest.zone = *agreed;
    welcome(line, findTable(guest));
    if (friendRoom > 0) sit(player); // friends have said that they want to play
}

// What the table is; and hints may take turns in the place of its notice.
void Room::welcome(Line line, const Table& table) {
    constexpr int NO_NOTICE = 5;
    outlet_.send(line, table.info());
    outlet_.send(line, {{"b", code::IN_ROOM}, {"n", NO_NOTICE}});
}

void Room::refuse(Line line, const std::string& reason) { outlet_.send(line, {{"b", code::EXIT}, {"7", reason}}); }

void Room::sit(std::int64_t player) {
    Guest& guest = guests_[player];
    const std::optional<Player> known = players_.find(player);
    if (!known) return refuse(guest.line, "没有找到你的账号");
    Table& table = findTable(guest);
    if (table.isRunning() || table.isFull()) return refuse(guest.line, "房间已经坐满了，请稍后再来或换一个");
    guest.table = table.id;
    table.sit(*known);
}

void Room::close(Line line) {
    const auto open = lines_.find(line);
    if (open == lines_.end()) return;
    const std::int64_t player = open->second;
    lines_.erase(open);
    const auto guest = guests_.find(player);
    if (guest == guests_.end() || guest->second.line != line) return; // he has come over another line since
    guest->second.line = 0;
    if (Table* table = findTableOf(player)) table->leave(player);
}

void Room::receive(Line line, const Message& message) {
    const auto open = lines_.find(line);
    if (open == lines_.end()) return;
    const std::int64_t player = open->second;
    Table* table = findTableOf(player);
    switch (number(message, "b", -1)) {
    case code::PING:
        return outlet_.send(line, {{"b", code::PING_ANSWER}});
    case code::PING_ANSWER:
    case code::RECEIPT:
        return;
    case code::TIPS:
        return outlet_.send(line, {{"b", code::TIPS}, {"T", tips(*findGame(guests_[player].zone.game))}});
    case code::JOIN_REQUEST:
        if (!table) sit(player); // else he has tapped twice
        return;
    default:
        break;
    }
    if (table) return table->receive(player, message);
    // The seat may have been given to others while these were on their way.
    const int what = number(message, "b", -1);
    if (what != code::READY_REQUEST && what != code::IN_ROOM && what != code::AUTO)
        complain(player, "plays without a seat");
}

// --- Tables

void Room::advance(double seconds) {
    for (auto& [id, table] : tables_) {
        table->advance(seconds);
    }
    std::erase_if(tables_, [](const auto& entry) { return !entry.second->isNeeded(); });
    presence_.show(tables_);
}

bool Room::isPlaying() const {
    return std::ranges::any_of(tables_, [](const auto& entry) { return entry.second->isRunning(); });
}

const Table* Room::tableOf(std::int64_t player) const { return const_cast<Room*>(this)->findTableOf(player); }

Table* Room::findTableOf(std::int64_t player) {
    const auto guest = guests_.find(player);
    if (guest == guests_.end()) return nullptr;
    const auto table = tables_.find(guest->second.table);
    return table != tables_.end() && table->second->seats(player) ? table->second.get() : nullptr;
}

// Friends meet at the one table of their room, others where people wait already.
Table& Room::findTable(const Guest& guest) {
    for (auto& [id, table] : tables_) {
        if (table->zone.id != guest.zone.id || table->friendRoom != guest.friendRoom) continue;
        if (guest.friendRoom > 0 || (!table->isRunning() && !table->isFull())) return *table;
    }
    const int id = ++lastTable_;
    TableHost& host = *this;
    return *tables_
                .emplace(id,
                         std::make_unique<Table>(id, *findGame(guest.zone.game), guest.zone, guest.friendRoom, host))
                .first->second;
}

void Room::send(std::int64_t player, const Message& message) {
    const auto guest = guests_.find(player);
    if (guest != guests_.end() && guest->second.line != 0) outlet_.send(guest->second.line, message);
}

void Room::complain(std::int64_t player, const std::string& what) {
    outlet_.complain("player " + std::to_string(player) + " " + what);
}

Deal Room::nextDeal(const Game& game) {
    if (deals_.empty()) return Deal::shuffle(game, random_);
    Deal deal = std::move(deals_.front());
    deals_.pop_front();
    return deal;
}

} // namespace hall::poker

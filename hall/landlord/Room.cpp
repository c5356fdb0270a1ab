#include "hall/landlord/Room.h"

#include "hall/tables/Places.h"

#include <algorithm>

namespace hall::landlord {

using Wrapper = protocol::RMessageWrapper;
using protocol::REnterResult;

namespace {

constexpr int SHOWN_CARDS = 5; // the stake of a start with the cards shown

} // namespace

Room::Room(Players& players, std::vector<Zone> zones, Outlet outlet)
    : players_(players)
    , zones_(std::move(zones))
    , outlet_(std::move(outlet)) {}

void Room::open(Line line, std::int64_t player) {
    lines_[line] = player;
    if (player != 0) welcome(player, line, true);
}

// Until he asks for a table himself he hears nothing of the one where he was cut off.
void Room::welcome(std::int64_t player, Line line, bool isKnown) {
    if (Table* table = findLastTableOf(player)) table->leave(player);
    Guest& guest = guests_[player];
    guest.line = line;
    guest.isKnown = isKnown;
}

void Room::close(Line line) {
    const auto open = lines_.find(line);
    if (open == lines_.end()) return;
    const std::int64_t player = open->second;
    lines_.erase(open);
    const auto guest = guests_.find(player);
    if (guest == guests_.end() || guest->second.line != line) return; // he has come over another line since
    guest->second.line = 0;
    if (Table* table = findLastTableOf(player)) table->leave(player);
}

void Room::advance(double seconds) {
    for (auto& [id, table] : tables_) {
        table->advance(seconds);
    }
    // A table is kept for those who have just played on it.
    const auto isKnown = [this](int table) {
        return std::ranges::any_of(
            guests_, [table](const auto& guest) { return guest.second.line != 0 && guest.second.lastTable == table; });
    };
    std::erase_if(tables_, [&](const auto& entry) {
        const auto& [id, table] = entry;
        return !table->isRunning() && !table->hasPeople() && !isKnown(id);
    });
    presence_.show(tables_);
}

bool Room::isPlaying() const {
    return std::ranges::any_of(tables_, [](const auto& entry) { return entry.second->isRunning(); });
}

const Table* Room::tableOf(std::int64_t player) const { return const_cast<Room*>(this)->findTableOf(player); }

Table* Room::findTableOf(std::int64_t player) {
    Table* table = findLastTableOf(player);
    return table && table->seats(player) ? table : nullptr;
}

Table* Room::findLastTableOf(std::int64_t player) {
    const auto guest = guests_.find(player);
    if (guest == guests_.end()) return nullptr;
    const auto table = tables_.find(guest->second.lastTable);
    return table == tables_.end() ? nullptr : table->second.get();
}

void Room::receive(Line line, const Wrapper& message) {
    const auto open = lines_.find(line);
    if (open == lines_.end()) return;
    std::int64_t& player = open->second;
    if (message.messagetype() == Wrapper::RPing) return outlet_.send(line, message);
    if (player == 0) {
        if (message.messagetype() != Wrapper::REnterRequest) return complain(0, "speaks before it has said who it is");
        const std::int64_t named = message.enterrequest().userid();
        const auto guest = guests_.find(named);
        if (guest != guests_.end() && guest->second.line != 0 && guest->second.isKnown) {
            return complain(named, "is here already, and somebody else takes the name");
        }
        player = named;
        welcome(player, line, false);
    }
    if (message.messagetype() == Wrapper::REnterRequest) return enter(player, message.enterrequest());
    if (message.messagetype() == Wrapper::RChangeTable) return changeTable(player);
    if (Table* table = findTableOf(player)) return table->receive(player, message);

    if (message.messagetype() == Wrapper::RGameMessage) {
        if (Table* table = findLastTableOf(player)) table->chat(player, message.gamemessage());
    } else if (message.messagetype() != Wrapper::RRobotRequest) { // the round may have ended while it was on its way
        complain(player, "plays without a seat");
    }
}

void Room::enter(std::int64_t player, const protocol::REnterRequest& request) {
    if (request.userid() != player) {
        complain(player, "asks for a seat in another name");
        return refuseEntry(player, REnterResult::ROOMERROR);
    }
    const auto zone = std::ranges::find(zones_, request.peerid(), &Zone::id);
    const std::optional<Player> known = players_.find(player);
    if (zone == zones_.end() || !known) {
        complain(player, zone == zones_.end() ? "asks for a zone that is not there" : "is nobody whom the hall knows");
        return refuseEntry(player, REnterResult::ROOMERROR);
    }
    const Occasion occasion{std::max(0, request.roomid()), std::max(0, request.matchid())};
    if (Table* table = findTableOf(player)) {
        // The client shows the game and the stakes of the place that he has asked for.
        if (table->zone.id == zone->id && table->occasion == occasion) return table->comeBack(player);
        if (table->isRunning())
            return refuseEntry(player, Notice::Message, tables::unfinishedAt(table->zone, table->occasion));
        table->leave(player);
    }
    if (known->score < zone->minimum) return refuseEntry(player, REnterResult::ROOMLOWSCORE);
    if (zone->maximum > 0 && known->score > zone->maximum) return refuseEntry(player, REnterResult::ROOMHIGHTSCORE);

    const std::optional<Zone> agreed = occasion ? players_.agreedZone(occasion, player, *zone) : *zone;
    if (!agreed) {
        return refuseEntry(player, Notice::Tip,
                           occasion.match > 0 ? "比赛已经结束，或者您的局数打完了" : "这个房间的牌局已经结束");
    }
    Guest& guest = guests_[player];
    guest.zone = agreed;
    guest.occasion = occasion;
    if (request.dubo() != 1 && request.dubo() != SHOWN_CARDS) complain(player, "asks for a stake that is not offered");
    seatAt(player, request.dubo() == SHOWN_CARDS ? SHOWN_CARDS : 1, 0);
}

void Room::changeTable(std::int64_t player) {
    const Guest& guest = guests_[player];
    if (!guest.zone) return complain(player, "changes the table before it had one");
    Table* table = findTableOf(player);
    if (table && table->isRunning()) return complain(player, "changes the table during a round");
    if (table) table->leave(player);
    seatAt(player, 1, guest.lastTable);
}

void Room::seatAt(std::int64_t player, int stake, int otherThan) {
    const std::optional<Player> known = players_.find(player);
    if (!known) return refuseEntry(player, REnterResult::ROOMERROR);
    Guest& guest = guests_[player];
    Table& table = findTable(guest, otherThan);
    if (table.isRunning() || table.isFull()) return refuseEntry(player, REnterResult::ROOMFULL);
    if (Table* last = findLastTableOf(player)) last->leave(player);
    guest.lastTable = table.id;
    table.sit(*known, stake);
}

// Friends meet at the one table of their room. Others go where people wait already, or back to the table that they
// know.
Table& Room::findTable(const Guest& guest, int otherThan) {
    Table* best = nullptr;
    int most = -1;
    for (auto& [id, table] : tables_) {
        if (table->zone.id != guest.zone->id || table->occasion != guest.occasion) continue;
        if (guest.occasion.friendRoom > 0) return *table;
        if (id == otherThan || table->isRunning() || table->isFull()) continue;
        const int rank = (table->hasPeople() ? 2 : 0) + (id == guest.lastTable ? 1 : 0);
        if (rank > most) {
            best = table.get();
            most = rank;
        }
    }
    if (best && most > 0) return *best;
    const int id = ++lastTable_;
    TableHost& host = *this;
    return *tables_.emplace(id, std::make_unique<Table>(id, *guest.zone, guest.occasion, host)).first->second;
}

void Room::refuseEntry(std::int64_t player, REnterResult::REnterResultType reason) {
    Wrapper message;
    message.set_messagetype(Wrapper::REnterResult);
    message.mutable_enterresult()->set_enterresulttype(reason);
    send(player, message);
}

// The client shows it in place of its own words.
void Room::refuseEntry(std::int64_t player, Notice notice, const std::string& why) {
    Wrapper message;
    message.set_messagetype(Wrapper::RNotice);
    message.mutable_notice()->set_type(static_cast<int>(notice));
    message.mutable_notice()->set_content(why);
    message.mutable_notice()->set_action("");
    send(player, message);
    refuseEntry(player, REnterResult::ROOMERROR);
}

void Room::send(std::int64_t player, const Wrapper& message) {
    const auto guest = guests_.find(player);
    if (guest != guests_.end() && guest->second.line != 0) outlet_.send(guest->second.line, message);
}

void Room::complain(std::int64_t player, const std::string& what) {
    outlet_.complain("player " + std::to_string(player) + " " + what);
}

Deal Room::nextDeal(bool withWildcards) {
    if (deals_.empty()) return Deal::shuffle(random_, withWildcards);
    const Deal deal = std::move(deals_.front());
    deals_.pop_front();
    return deal;
}

} // namespace hall::landlord

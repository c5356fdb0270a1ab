/*
 * Brings players from their first line to a seat and passes on what they say. open judges a
 * newcomer with admit and shows him a table; getReady asks admit again before he sits, since the
 * first answer may no longer hold. hear deals with what needs no seat and leaves the rest to the
 * player's table. Whatever admit refuses goes through isLetIn, which sends the reason as well as
 * giving the answer.
 */
#include "hall/poker/Room.h"

#include "hall/poker/Words.h"

#include <cstdlib>

namespace hall::poker {

using namespace pokertable;
using tables::Admission;

namespace {

// What the tables say now and then in the place of a notice.
boost::json::array tips(const Game& game) {
    if (!game.hasLandlord) return {"能压就要压，想好再拆牌", "下家只剩一张牌时，单张要出最大的", "炸弹留着翻倍"};
    if (game.concedes) return {"抢一次地主，就多让一张牌", "牌少的时候先数一数让了几张"};
    return {"先出小牌，再留大牌收尾", "记住出过的大牌，心里更有数", "王炸留到最需要的时候"};
}

} // namespace

void Room::welcome(Line line, std::int64_t player, const std::string& address) {
    const std::size_t last = address.rfind('/');
    const bool isPlace = last != std::string::npos && last > 0;
    const int friendRoom = isPlace ? std::atoi(address.c_str() + last + 1) : 0; // "*" is 0
    open(line, player, isPlace ? std::atoi(address.c_str() + address.rfind('/', last - 1) + 1) : 0, friendRoom);
}

void Room::open(Line line, std::int64_t player, int zone, int friendRoom) {
    tables::Room<Table>::open(line, player);
    const Occasion occasion{.friendRoom = std::max(0, friendRoom)};
    const Admission admission = admit(player, zone, occasion);
    // isLetIn sends its farewell at once, so it stands behind looksBack: who looks back is shown
    // the table and his news first, and hears a refusal only further down.
    if (!looksBack(player, zone, occasion) && !isLetIn(player, admission)) return;

    Table& table = admission == Admission::IsSeated ? *findTable(player) : tableFor(player);
    say(line, table.info(*guestOf(player).zone));
    say(line, message(Code::InRoom, {{MessageKind, int(PokerMessageKind::NoticeReset)}}));
    if (admission == Admission::IsSeated) table.comeBack(player);
    if (tellNews(player)) { // he is asked whether he wants another hand
        // His own table, if he has one, need not be the one that tableFor gave above.
        if (Table* last = findTable(player)) last->comeBackToRead(player);
        return;
    }
    if (!isLetIn(player, admission)) return;
    const bool isPlaying = admission == Admission::IsSeated && table.isRunning();
    if (occasion && !isPlaying) getReady(player); // friends have said that they want to play
}

bool Room::isLetIn(std::int64_t player, Admission admission) {
    const auto refuse = [&](const std::string& why) {
        sayFarewell(guestOf(player).line, why);
        return false;
    };
    // There is no default, so that a compiler can warn when a new Admission has no answer here.
    switch (admission) {
    case Admission::Admitted:
    case Admission::IsSeated:
        return true;
    case Admission::NoSuchPlace:
        return refuse("这张桌子不见了，请换一个房间");
    case Admission::Unfinished:
        return refuse(unfinishedPlace(player));
    case Admission::TooPoor:
        return refuse("金币不够进这个场次，换一个低一级的吧");
    case Admission::AtStake:
        return refuse(tables::AtStakeElsewhere);
    case Admission::GivenUp:
        return refuse(tables::SeatGivenUp);
    case Admission::Unknown:
        return refuse(tables::OutOfReach);
    case Admission::TooRich:
        return refuse("您的金币够多了，去高一级的场次吧");
    case Admission::Ended:
        return refuse("这个房间的牌局已经结束");
    }
    return false;
}

void Room::getReady(std::int64_t player) {
    const Guest& guest = guestOf(player);
    const Admission admission = admit(player, guest.zone->id, guest.occasion);
    if (!isLetIn(player, admission)) return;
    if (admission == Admission::IsSeated) return findTable(player)->getReady(player);
    Table& table = tableFor(player);
    guestOf(player).table = table.id;
    if (!table.sit(guest.player)) sayFarewell(guest.line, "房间已经坐满了，请稍后再来或换一个");
}

void Room::sayTip(std::int64_t player, const std::string& words) { send(player, said(PokerMessageKind::Tip, words)); }

void Room::sayFarewell(Line line, const std::string& why) { say(line, message(Code::Exit, {{Reason, why}})); }

void Room::hear(std::int64_t player, const Message& words) {
    const Guest& guest = guestOf(player);
    // The order counts. Pings are answered even for a guest without a zone, while the tips read
    // the zone and so come after its check. A ready request goes to getReady from seated players
    // too, which hands them on to their table.
    const Code what = codeOf(words);
    if (what == Code::Ping) return send(player, message(Code::PingAnswer));
    if (what == Code::PingAnswer || what == Code::Receipt) return;
    if (!guest.zone) return; // who was refused has nothing to say
    if (what == Code::Tips) return send(player, message(Code::Tips, {{Texts, tips(*findGame(guest.zone->game))}}));
    Table* table = findTable(player);
    if (what == Code::ReadyRequest || (what == Code::JoinRequest && !table)) return getReady(player);
    if (what == Code::JoinRequest) return; // tapped twice
    if (table) return table->receive(player, words);
    // The seat may have been given to others while these were on their way.
    if (what != Code::InRoom && what != Code::Auto) complain(player, "plays without a seat");
}

} // namespace hall::poker

/*
 * Answers what a player sends over his line: requests for a seat or another table are settled
 * here, pings go back as they came, and the rest goes to his table. A request for a seat passes
 * admit(), tellNews() and isLetIn(), and ends in seat() or at the table he already has. Each
 * refusal by isLetIn() reaches the client as an REnterResult, in some cases after a notice with
 * the reason.
 */
#include "hall/landlord/Room.h"

#include "hall/landlord/Words.h"

namespace hall::landlord {

using tables::Admission;
using Wrapper = protocol::RMessageWrapper;
using protocol::REnterResult;

namespace {

constexpr int ShownCards = 5; // the stake of a start with the cards shown
constexpr int OnlyBack = 0;   // of who wants to go on with his round after a lost line, and no other one

Wrapper entry(REnterResult::REnterResultType result) {
    Wrapper message;
    message.set_messagetype(Wrapper::REnterResult);
    message.mutable_enterresult()->set_enterresulttype(result);
    return message;
}

} // namespace

void Room::welcome(Line line, std::int64_t player, const std::string&) {
    open(line, player);
    // The line is opened first, because the round is told over it. Without a running round nothing
    // is sent.
    if (const Table* table = findTable(player); table && table->isPlaying(player)) say(line, table->roundOf(player));
}

void Room::hear(std::int64_t player, const Wrapper& message) {
    const Guest& guest = guestOf(player);
    switch (message.messagetype()) {
    case Wrapper::RPing:
        return send(player, message);
    case Wrapper::REnterRequest:
        return enter(player, message.enterrequest());
    case Wrapper::RChangeTable:
        return changeTable(player);
    default:
        break;
    }
    // A guest without a zone counts as one without a table, even if findTable() would still know
    // one.
    Table* table = guest.zone ? findTable(player) : nullptr;
    if (table) return table->receive(player, message);

    // A game message that comes too late goes to the table he had last, if there is one, and is
    // dropped without a complaint otherwise.
    if (message.messagetype() == Wrapper::RGameMessage) {
        if (Table* last = guest.zone ? lastTableOf(player) : nullptr) last->receive(player, message);
    } else if (message.messagetype() != Wrapper::RRobotRequest) { // the round may have ended while it was on its way
        complain(player, "plays without a seat");
    }
}

void Room::enter(std::int64_t player, const protocol::REnterRequest& request) {
    if (request.userid() != player) {
        complain(player, "asks for a seat in another name");
        return refuse(player, REnterResult::ROOMERROR);
    }
    // Negative numbers from the wire become 0, so that occasion.match > 0 is enough to tell a
    // match.
    const Occasion occasion{std::max(0, request.roomid()), std::max(0, request.matchid())};
    const Admission admission = admit(player, request.peerid(), occasion);
    // Who looks back gets past this point even when he will be refused, so he reads the news first
    // and the refusal comes from the second isLetIn(). For the others that second call merely
    // repeats a yes.
    if (!looksBack(player, request.peerid(), occasion) && !isLetIn(player, admission, occasion)) return;
    if (tellNews(player)) { // he asks again when he has seen it
        if (Table* last = findTable(player)) last->comeBackToRead(player);
        return;
    }
    if (!isLetIn(player, admission, occasion)) return;
    // Who wants only his old round back gets no new seat and no answer when that round no longer
    // runs.
    if (const Table* last = findTable(player); request.dubo() == OnlyBack && !(last && last->isPlaying(player))) return;
    if (request.dubo() != OnlyBack && request.dubo() != 1 && request.dubo() != ShownCards)
        complain(player, "asks for a stake that is not offered");
    // A stake that is not offered has been complained about but does not stop him: 3, for example,
    // counts as 1.
    const int stake = request.dubo() == ShownCards ? ShownCards : 1;
    if (admission == Admission::Admitted) return seat(player, stake, 0);
    // Admission is IsSeated here, as isLetIn() lets nobody else through but the admitted. So there
    // is a table to return to or to get ready at.
    Table& table = *findTable(player);
    if (table.isRunning()) return table.comeBack(player);
    table.raiseStake(player, stake);
    table.getReady(player);
}

void Room::changeTable(std::int64_t player) {
    // A copy, not a reference: the zone is reset below, and its id is needed after that.
    const Guest guest = guestOf(player);
    if (!guest.zone) return complain(player, "changes the table before it had one");
    Table* table = findTable(player);
    if (table && table->isRunning()) return complain(player, "changes the table during a round");
    // He leaves before he is admitted again, so a refusal further down does not bring him back to
    // this table.
    if (table) table->leave(player);
    guestOf(player).zone.reset(); // who has won too much for this zone finds no others here
    const Admission admission = admit(player, guest.zone->id, guest.occasion);
    if (isLetIn(player, admission, guest.occasion)) seat(player, 1, guest.table);
}

void Room::seat(std::int64_t player, int stake, int otherThan) {
    Table& table = tableFor(player, otherThan);
    // The old table is given up only when the new one is another; who is handed the same table
    // again keeps his place there.
    if (Table* last = lastTableOf(player); last && last != &table) last->leave(player);
    table.raiseStake(player, stake);
    Guest& guest = guestOf(player);
    guest.table = table.id;
    if (!table.sit(guest.player)) refuse(player, REnterResult::ROOMFULL);
}

bool Room::isLetIn(std::int64_t player, Admission admission, const Occasion& occasion) {
    switch (admission) {
    case Admission::Admitted:
    case Admission::IsSeated:
        return true;
    case Admission::NoSuchPlace:
        complain(player, "asks for a place that is not there");
        refuse(player, REnterResult::ROOMERROR);
        return false;
    case Admission::AtStake:
        sayFarewell(guestOf(player).line, tables::AtStakeElsewhere);
        return false;
    case Admission::GivenUp:
        sayFarewell(guestOf(player).line, tables::SeatGivenUp);
        return false;
    case Admission::Unknown:
        sayFarewell(guestOf(player).line, tables::OutOfReach);
        return false;
    case Admission::TooPoor:
        refuse(player, REnterResult::ROOMLOWSCORE);
        return false;
    case Admission::TooRich:
        refuse(player, REnterResult::ROOMHIGHTSCORE);
        return false;
    case Admission::Unfinished:
        // The notice goes out ahead of the refusal, as in sayFarewell().
        send(player, notice(Notice::Message, unfinishedPlace(player)));
        refuse(player, REnterResult::ROOMERROR);
        return false;
    case Admission::Ended:
        send(player, notice(Notice::Tip, occasion.match > 0 ? "您没有报名，或者比赛还没开始、已经打完了"
                                                            : "这个房间的牌局已经结束"));
        refuse(player, REnterResult::ROOMERROR);
        return false;
    }
    return false;
}

void Room::refuse(std::int64_t player, REnterResult::REnterResultType reason) { send(player, entry(reason)); }

void Room::sayTip(std::int64_t player, const std::string& words) { send(player, notice(Notice::Tip, words)); }

// The client shows the notice in place of its own words.
void Room::sayFarewell(Line line, const std::string& why) {
    say(line, notice(Notice::Message, why));
    say(line, entry(REnterResult::ROOMERROR));
}

} // namespace hall::landlord

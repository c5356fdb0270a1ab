// What the players of a landlord table hear.
#include "hall/landlord/Words.h"

#include "hall/landlord/Table.h"
#include "landlord/rules/LaiziCardRules.h"

#include <algorithm>

namespace hall::landlord {

using Wrapper = protocol::RMessageWrapper;
using When = tables::Agenda::Kind;

namespace {

// tellTurn compares a turn's whole time with this. A turn of 12 or less brings no remark at all,
// and a longer one brings it once 12 have gone by.
constexpr double Patience = 12; // until somebody says so

// Assign replaces whatever the list held, so filling the same field twice leaves the second set of
// cards and not both. It is a template because the callers pass differently declared list fields
// of the messages.
template <class List>
void fill(List* list, const Cards& cards) {
    list->Assign(cards.begin(), cards.end());
}

Wrapper wrap(Wrapper::RMessageType type) {
    Wrapper message;
    message.set_messagetype(type);
    return message;
}

} // namespace

// The test that decides whether tell() delivers anything. isTaken comes first, so the player at
// the seat is looked at only when there is one. Somebody who sits but is not ready hears nothing
// by this way.
bool Table::hears(int seat) const {
    return isTaken(seat) && at(seat).isThere() && isReady(seat);
}

// A message to a seat that does not hear is dropped without a word to the caller. Whatever must
// reach a player regardless goes straight to host_.send with his id, as in tellSeat, say and post.
void Table::tell(int seat, const Wrapper& message) {
    if (hears(seat)) host_.send(at(seat).player.id, message);
}

// NoSeat equals none of the seats that tellOthers counts through, so nobody is left out.
void Table::tellAll(const Wrapper& message) { tellOthers(NoSeat, message); }

void Table::tellOthers(int seat, const Wrapper& message) {
    for (int other = 0; other < Seats; ++other)
        if (other != seat) tell(other, message);
}

// --- Who is there

void Table::describe(int seat, protocol::RPlayerJoin& join) const {
    // Reads the seat without asking whether it is taken, so that is for the caller to know. The
    // score is the one the player has at this moment.
    const Player& player = at(seat).player;
    join.set_positionid(seat);
    join.set_userid(player.id);
    join.set_nickname(player.name);
    join.set_score(player.score);
    join.set_sex(player.gender);
    join.set_wincount(player.won);
    join.set_runcount(player.run);
    join.set_totalcount(player.played);
    join.set_levelvalue(player.level);
    join.set_levelname(player.levelName);
    join.set_avatar(player.avatar);
}

// Tells one player where he sits and whom he sees there. The player is named by id because this
// also has to reach somebody who is not ready yet.
void Table::tellSeat(int seat, std::int64_t player) {
    // tellEnd puts those who heard a result on this list. Whoever is seated again no longer
    // belongs there.
    std::erase(lingering_, player);
    Wrapper message = wrap(Wrapper::REnterResult);
    protocol::REnterResult& result = *message.mutable_enterresult();
    result.set_enterresulttype(protocol::REnterResult::ROOMOK);
    result.set_tableid(id);
    result.set_positionid(seat);
    result.set_userid(player);
    const auto stake = stakes_.find(player);
    // A player for whom no stake is noted plays for 1. tellEnd empties the stakes, so this is also
    // what holds after a round until another is noted.
    result.set_dubo(stake == stakes_.end() ? 1 : stake->second);
    // Has to be set before the loop below, which reads it back. Normally only ready players are
    // listed, but somebody who is kept waiting also sees those who are there without being ready.
    if (isKeptWaiting(seat, player)) result.set_isplaying(true);
    for (int other = 0; other < Seats; ++other)
        if (other != seat && isTaken(other) && (isReady(other) || (result.isplaying() && at(other).isThere())))
            describe(other, *result.mutable_otherplayer()->add_player());
    // Not through tell(), which would drop the message for a player who is not ready.
    host_.send(player, message);
}

void Table::tellJoin(int seat) {
    if (!isReady(seat)) return; // nobody sees him yet
    Wrapper message = wrap(Wrapper::RPlayerJoin);
    describe(seat, *message.mutable_playjoin());
    tellOthers(seat, message);
}

// The player's readiness must be set before this is called, or tellJoin returns without telling
// the others. He gets his own view of the table first, and then the others learn of him.
void Table::tellReady(int seat) {
    tellSeat(seat, at(seat).player.id);
    tellJoin(seat);
}

// Call it while the player still has his seat and is still ready: the id is read from the seat,
// and a seat that is not ready is passed over, since tellJoin never announced it either.
void Table::tellLeave(int seat) {
    if (!isReady(seat)) return;
    Wrapper message = wrap(Wrapper::RPlayerLeave);
    protocol::RPlayerLeave& leave = *message.mutable_playleave();
    leave.set_positionid(seat);
    leave.set_userid(at(seat).player.id);
    leave.set_tableid(id);
    tellOthers(seat, message);
}

// Goes to a player by id, whether or not he hears the table. This kind of notice goes away by
// itself, while the one that post sends stays at the top of the table.
void Table::say(std::int64_t player, const std::string& words) { host_.send(player, notice(Notice::Tip, words)); }

void Table::post(std::int64_t player, const std::string& words) { host_.send(player, notice(Notice::InTheBar, words)); }

// --- A round

void Table::tellDeal() {
    // Each seat gets a message of its own, because it holds that player's cards. One message for
    // all would show every hand to everybody.
    for (int seat = 0; seat < Seats; ++seat) {
        Wrapper message = wrap(Wrapper::RBeginCardResult);
        protocol::RBeginCardResult& deal = *message.mutable_begincardresult();
        deal.set_userid(at(seat).player.id);
        deal.set_tableid(id);
        deal.set_positionid(seat);
        fill(deal.mutable_cards(), round_->hands[seat]);
        tell(seat, message);
    }
    // The distribution includes both of its bounds, hence Seats - 1 for the last seat.
    chatter(std::uniform_int_distribution(0, Seats - 1)(host_.random()), 0.2, {Phrase::GoodEvening});
}

// Sends nothing at once, but only lets the player after the one on turn grow impatient. The seat
// is captured by value, since the remark is made long after this call has returned.
void Table::tellTurn(int seat, double time) {
    if (time > Patience)
        agenda().after(Patience, When::Turn, [this, seat] { chatter(nextSeat(seat), 0.5, {Phrase::HurryUp}); });
}

// Call it after the round has taken in the bid. Both the end of the bidding and the next seat are
// read from the round as it now stands, and a next seat is named only while the bidding goes on.
void Table::tellBid(int seat, bool yes, bool) {
    const bool isEnd = round_->phase != Round::Phase::Bidding;
    Wrapper message = wrap(Wrapper::RRobActionResult);
    protocol::RRobActionResult& result = *message.mutable_robactionresult();
    result.set_positionid(seat);
    result.set_tableid(id);
    result.set_rob(yes);
    result.set_isend(isEnd);
    if (!isEnd) result.set_nextpositionid(round_->turn);
    tellAll(message);
}

// Or that nobody wanted the role.
void Table::tellLandlord() {
    const bool isDecided = round_->landlord != NoSeat;
    Wrapper message = wrap(Wrapper::RRobEndResult);
    protocol::RRobEndResult& result = *message.mutable_robendresult();
    result.set_tableid(id);
    result.set_robendtype(isDecided ? protocol::RRobEndResult::ROB_OK : protocol::RRobEndResult::ROB_FAIL);
    if (isDecided) {
        result.set_robpositionid(round_->landlord);
        fill(result.mutable_dipai()->mutable_card(), round_->bottom);
        // A wildcard of 0 means that the round has none, and the field then stays unset.
        if (round_->wildcard > 0) result.set_laizi(round_->wildcard);
        result.set_bet(int(round_->multiple()));
        result.set_dipaibet(round_->bottomBonus());
        result.mutable_stakes()->Assign(round_->stakes.begin(), round_->stakes.end());
    }
    tellAll(message);
}

void Table::tellDoubled(int seat, bool yes) {
    if (!at(seat).round->mayDouble) return; // he was not asked, and seems to say nothing
    Wrapper message = wrap(Wrapper::RDoubleResult);
    message.mutable_doubleresult()->set_positionid(seat);
    message.mutable_doubleresult()->set_doubled(yes);
    tellAll(message);
}

void Table::tellLead() {
    Wrapper message = wrap(Wrapper::RDizhuChupai);
    message.mutable_dizhuchupai()->set_positionid(round_->landlord);
    tellAll(message);
}

// A play with wildcards could mean several things, and he has to say which.
void Table::tellChoices(int seat) {
    Wrapper message = wrap(Wrapper::RCardTypeSelect);
    protocol::RCardTypeSelect& select = *message.mutable_cardtypeselect();
    select.set_positionid(seat);
    select.set_tableid(id);
    // The cards go out in one flat list, each shown card followed by the one from the hand that
    // stands for it. Shown 5, 6 with own 5, 9 becomes 5, 5, 6, 9. Both lists must therefore be
    // equally long. Only the player who has to choose gets them.
    for (const auto& [shown, own, type] : round_->choices) {
        protocol::RCards& pairs = *select.add_cardchu();
        for (std::size_t i = 0; i < shown.size(); ++i) {
            pairs.add_card(shown[i]);
            pairs.add_card(own[i]);
        }
    }
    tell(seat, message);
}

// Tells of the last play in the round, so the play must already be recorded and its cards taken
// from the hand.
void Table::tellPlay() {
    const Round::Play& play = round_->plays.back();
    const bool isPass = play.shown.empty();
    const bool isEnd = round_->phase == Round::Phase::Over;
    Wrapper message = wrap(Wrapper::RCardActionResult);
    protocol::RCardActionResult& result = *message.mutable_cardactionresult();
    result.set_positionid(play.seat);
    // In this message the field carries how many cards the player still holds, not the number of
    // the table.
    result.set_tableid(int(round_->hands[play.seat].size()));
    result.set_cardactiontype(isPass ? protocol::RCardActionResult::CARD_PASS : protocol::RCardActionResult::CARD_CHU);
    result.set_end(isEnd);
    result.set_isfirstcard(round_->hasJustLed());
    result.set_cardtype(LaiziCardRules::cardTypeOf(play.type));
    if (!isPass) fill(result.mutable_cardchu()->mutable_card(), play.shown);
    // Sent only when the cards from the hand differ from what they are shown as, which happens
    // with wildcards. Without the field, the shown cards are the ones that were held.
    if (play.own != play.shown) fill(result.mutable_held(), play.own);
    tellAll(message);

    // A long or strong play is remarked on by the next player. The comparison relies on the order
    // of the types, where everything from PAI_SOFT_BOMB on counts. Otherwise the player himself
    // speaks up when he has just played down to one or two cards; a pass with two cards left does
    // not count.
    if (play.shown.size() >= 8 || play.type.type >= PAI_SOFT_BOMB)
        chatter(nextSeat(play.seat), 0.3, {Phrase::WellPlayed, Phrase::BadLuck});
    else if (!isPass && !isEnd && round_->hands[play.seat].size() <= 2)
        chatter(play.seat, 0.2, {Phrase::SafeNow});
}

// Call it after isAutomatic has changed, since that decides which of the two messages goes out.
// The player himself is told only when the hall made the change; the others are told either way.
void Table::tellAutomatic(int seat, bool byHall) {
    const tables::Seat& who = at(seat);
    if (byHall) {
        Wrapper message = wrap(Wrapper::RRobotNotify);
        message.mutable_robotnotify()->set_userid(who.player.id);
        tell(seat, message);
    }
    // Generic because the two messages are unrelated types that merely have setters of the same
    // names.
    const auto describe = [&](auto& change) {
        change.set_positionid(seat);
        change.set_userid(who.player.id);
        change.set_tableid(id);
    };
    const bool isAutomatic = who.round->isAutomatic;
    Wrapper message = wrap(isAutomatic ? Wrapper::RPlayerAuto : Wrapper::RPlayerLeaveAuto);
    isAutomatic ? describe(*message.mutable_playauto()) : describe(*message.mutable_playerleaveauto());
    tellOthers(seat, message);
}

// --- Back in a round that still runs

void Table::restore(int seat) {
    // Nobody wanted these cards, and others come at once.
    if (round_->phase == Round::Phase::Over && round_->landlord == NoSeat) return tellSeat(seat, at(seat).player.id);
    // This goes through tell(), so the player must be there and ready before he is restored.
    tell(seat, stateFor(seat));
}

// Builds all that a client needs to draw a running round from nothing, as this seat may see it.
// There are two shapes: until there is a landlord it carries the last bids, and afterwards the
// bottom cards, the stakes and the last plays. newsOfEnd uses it too, for a round that is over.
Wrapper Table::stateFor(int seat) const {
    const Round& round = *round_;
    const bool isDecided = round.landlord != NoSeat;
    Wrapper message = wrap(Wrapper::RReconnectResult);
    using Result = protocol::RReconnectResult;
    Result& result = *message.mutable_reconnectresult();
    result.set_reconnectresulttype(isDecided ? Result::TABLEROBBED : Result::TABLENOROB);
    result.set_tableid(id);
    result.set_positionid(seat);
    result.set_userid(at(seat).player.id);
    result.set_dubo(round.stakes[seat]);
    result.set_jiabei(round.doubled[seat]);
    // Each rob doubles the bet: none gives 1, and three give 8. Bombs are sent beside it and are
    // not counted in.
    result.set_bet(1 << round.robs());
    result.set_bomb(round.bombs());
    fill(result.mutable_mycards()->mutable_card(), round.hands[seat]);
    for (int other = 0; other < Seats; ++other) {
        if (other == seat) continue;
        describe(other, *result.mutable_otherplayer()->add_player());
        // Of the other hands only the number of cards is given away.
        Result::RCardLeave& left = *result.add_othercardleave();
        left.set_positionid(other);
        left.set_cardleave(int(round.hands[other].size()));
    }

    if (!isDecided) {
        result.set_waitactionpositionid(round.turn);
        result.set_robcount(int(round.bids.size()));
        if (round.isCalled()) result.set_hasjiaodizhu(true);
        // Copies the bid that lies so many places from the end, 1 being the last. The mutable
        // accessor creates the part of the message it is called on, so the early return leaves it
        // unset: after a single bid there is a last one but none before it.
        const auto add = [&](std::size_t back, Result::RRobAction* (Result::*action)()) {
            if (back > round.bids.size()) return;
            const Round::Bid& bid = round.bids[round.bids.size() - back];
            (result.*action)()->set_positionid(bid.seat);
            (result.*action)()->set_rob(bid.yes);
        };
        add(1, &Result::mutable_lastrobaction);
        add(2, &Result::mutable_lastprevrobaction);
        return message;
    }
    result.set_dzpositionid(round.landlord);
    fill(result.mutable_dipai()->mutable_card(), round.bottom);
    result.set_dipaibet(round.bottomBonus());
    // One entry for every seat, this one included, so that the place in the list is the seat. A
    // stake of 3 that was doubled goes out as 6.
    for (int other = 0; other < Seats; ++other)
        result.add_stakes(round.stakes[other] * (round.doubled[other] ? 2 : 1));
    if (round.wildcard > 0) result.set_laizi(round.wildcard);
    // In any other phase no single seat is named as the one to wait for.
    if (round.phase == Round::Phase::Playing) result.set_waitactionpositionid(round.turn);
    const auto add = [&](std::size_t back, Result::RCardAction* (Result::*action)()) {
        if (back > round.plays.size()) return;
        const Round::Play& play = round.plays[round.plays.size() - back];
        (result.*action)()->set_positionid(play.seat);
        // A pass names its seat and has no cards or type. That still differs from no play at all,
        // where the whole part is missing.
        if (play.shown.empty()) return;
        fill((result.*action)()->mutable_cards()->mutable_card(), play.shown);
        (result.*action)()->set_cardtype(LaiziCardRules::cardTypeOf(play.type));
        if (play.own != play.shown) fill((result.*action)()->mutable_held(), play.own);
    };
    add(1, &Result::mutable_lastcardaction);
    // What was done before a lead belongs to a trick that is over.
    if (!round.hasJustLed()) add(2, &Result::mutable_lastprevcardaction);
    return message;
}

// --- The end

Wrapper Table::endFor(int seat, const std::vector<std::int64_t>& scores) const {
    // The result as one seat gets it: only the bet depends on the seat, the rest is the same for
    // all. scores needs an entry for each seat.
    const Round& round = *round_;
    Wrapper message = wrap(Wrapper::RCardEndResult);
    protocol::RCardEndResult& end = *message.mutable_cardendresult();
    end.set_tableid(id);
    end.set_spring(round.isSpring());
    end.set_bomb(round.bombs());
    // The multiple is a 64-bit number and the field a 32-bit one, so anything above 2147483647 is
    // sent as 2147483647.
    end.set_bet(int(std::min<std::int64_t>(round.multipleFor(seat), INT32_MAX)));
    end.set_dzpos(round.landlord);
    for (int other = 0; other < Seats; ++other) {
        // Whoever has played his last card gets no entry, so these have to be found by their
        // position and not by their place in the list.
        if (!round.hands[other].empty()) {
            protocol::RCardEndResult::RLeaveCard& left = *end.add_leavecard();
            left.set_positionid(other);
            fill(left.mutable_cards(), round.hands[other]);
        }
        using ScoreEnd = protocol::RCardEndResult::RScoreEnd;
        const bool won = round.hasWon(other);
        // Added for every seat in order, without gaps. newsOfEnd relies on this when it picks an
        // entry by the seat's number.
        ScoreEnd& score = *end.add_scoreend();
        score.set_positionid(other);
        score.set_score(int(scores[std::size_t(other)]));
        score.set_wintype(round.isLandlord(other) ? (won ? ScoreEnd::DIZHU_WIN : ScoreEnd::DIZHU_LOSE)
                                                  : (won ? ScoreEnd::NONGMIN_WIN : ScoreEnd::NONGMIN_LOSE));
        score.set_totalscore(at(other).player.score);
    }
    return message;
}

void Table::tellEnd(const std::vector<std::int64_t>& scores) {
    lingering_.clear();
    for (int seat = 0; seat < Seats; ++seat) {
        // tell() asks the same, but only those who really heard the result may go on the lingering
        // list.
        if (!hears(seat)) continue;
        tell(seat, endFor(seat, scores));
        lingering_.push_back(at(seat).player.id);
    }
    stakes_.clear();
}

// The table as it stood, and how it ended.
tables::News Table::newsOfEnd(int seat, const std::vector<std::int64_t>& scores) {
    // Everything is built now and kept in the returned function, so it still tells of this round
    // when the table has moved on. Only the host is held by reference and has to outlive it. The
    // state goes out before the end, and the total score is replaced by the wealth known when the
    // news is delivered.
    return [&host = host_, player = at(seat).player.id, seat, state = stateFor(seat),
            end = endFor(seat, scores)](std::int64_t wealth) mutable {
        host.send(player, state);
        end.mutable_cardendresult()->mutable_scoreend(seat)->set_totalscore(wealth);
        host.send(player, end);
    };
}

} // namespace hall::landlord

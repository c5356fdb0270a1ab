/*
 * Checks a message from the room server by its type, before handlers use its seats as positions
 * and its codes as cards. faultOf picks the check; the small helpers each judge one kind of value
 * and return a text or null, and firstOf joins them into one answer. Nothing is stored or
 * corrected here.
 */
#include "landlord/table/MessageGate.h"

#include "landlord/table/Round.h"

#include <algorithm>

namespace {

constexpr int LastCard = 54;
constexpr int LastWildcard = 52;
constexpr int NumbersOfACard = 2; // in a reading: the card that is played, and the own one

constexpr const char* BadSeat = "there is no such seat";
constexpr const char* BadCards = "there are no such cards";
constexpr const char* BadPlayer = "a player sits at no seat";

using protocol::RMessageWrapper;

const char* seat(int position) { return Round::isSeat(position) ? nullptr : BadSeat; }

// Valid codes run from 1 to 54, so 0, the mark of an empty slot, is refused. An empty list passes.
const char* cards(const google::protobuf::RepeatedField<int>& codes, int most = HandSlots) {
    const bool areCards =
        std::all_of(codes.begin(), codes.end(), [](int code) { return code >= 1 && code <= LastCard; });
    return areCards && codes.size() <= most ? nullptr : BadCards;
}
const char* cards(const protocol::RCards& list) { return cards(list.card()); }

// Below 1 for a game without one.
const char* wildcard(int code) { return code <= LastWildcard ? nullptr : BadCards; }

const char* stake(int factor) { return factor >= 1 ? nullptr : "a stake cannot be raised by that"; }

const char* stakes(const google::protobuf::RepeatedField<int>& factors) {
    // onRobEndResult copies the factors one after another into the stakes, so their number must be
    // limited here.
    if (factors.size() > Round::Seats) return BadSeat;
    // It is enough to test the smallest factor. The empty list is handled first because it has no
    // smallest element to read.
    return factors.empty() ? nullptr : stake(*std::min_element(factors.begin(), factors.end()));
}

const char* players(const protocol::ROtherPlayer& others) {
    const auto& list = others.player();
    return std::all_of(list.begin(), list.end(), [](const auto& player) { return Round::isSeat(player.positionid()); })
               ? nullptr
               : BadPlayer;
}

// Every check in the braces has already run when this is called; it only picks the first text. A
// value that must not be judged has to be left out by a condition at the call.
const char* firstOf(std::initializer_list<const char*> faults) {
    const auto fault = std::find_if(faults.begin(), faults.end(), [](const char* text) { return text; });
    return fault == faults.end() ? nullptr : *fault;
}

const char* check(const protocol::REnterResult& result) {
    // Unless the room was entered, seat and players are not looked at.
    if (result.enterresulttype() != protocol::REnterResult::ROOMOK) return nullptr;
    return firstOf({seat(result.positionid()), players(result.otherplayer())});
}

const char* check(const protocol::RRobActionResult& result) {
    // When the bidding is over there is no next seat, so that field may hold anything.
    return firstOf({seat(result.positionid()), result.isend() ? nullptr : seat(result.nextpositionid())});
}

const char* check(const protocol::RRobEndResult& result) {
    // onRobEndResult stops at the same case before it reads a seat or a card.
    if (result.robendtype() == protocol::RRobEndResult::ROB_FAIL) return nullptr;
    return firstOf(
        {seat(result.robpositionid()), cards(result.dipai()), wildcard(result.laizi()), stakes(result.stakes())});
}

const char* check(const protocol::RCardEndResult& result) {
    for (const auto& left : result.leavecard())
        if (const char* fault = firstOf({seat(left.positionid()), cards(left.cards())})) return fault;
    for (const auto& entry : result.scoreend())
        if (const char* fault = seat(entry.positionid())) return fault;
    return nullptr;
}

const char* check(const protocol::RReconnectResult& result) {
    // Judges the seat of an action only if the message carries that action; a missing one is no
    // fault.
    const auto action = [](bool isGiven, const auto& given) { return isGiven ? seat(given.positionid()) : nullptr; };
    if (const char* fault =
            firstOf({seat(result.positionid()), players(result.otherplayer()), cards(result.mycards()),
                     result.has_waitactionpositionid() ? seat(result.waitactionpositionid()) : nullptr}))
        return fault;
    // What else is read depends on how far the round has come.
    if (result.reconnectresulttype() == protocol::RReconnectResult::TABLENOROB)
        return firstOf({action(result.has_lastrobaction(), result.lastrobaction()),
                        action(result.has_lastprevrobaction(), result.lastprevrobaction())});
    // The cards of the last actions need no such condition: protobuf returns an empty default for
    // an unset message, and an empty list passes.
    return firstOf({seat(result.dzpositionid()), cards(result.dipai()), wildcard(result.laizi()),
                    stakes(result.stakes()), action(result.has_lastcardaction(), result.lastcardaction()),
                    action(result.has_lastprevcardaction(), result.lastprevcardaction()),
                    cards(result.lastcardaction().cards()), cards(result.lastprevcardaction().cards())});
}

const char* check(const protocol::RCardTypeSelect& select) {
    // A reading may be twice as long as a hand, because each card brings its own card along: five
    // cards are ten numbers. Both numbers of a pair must be valid codes.
    for (const protocol::RCards& reading : select.cardchu())
        if (const char* fault = cards(reading.card(), HandSlots * NumbersOfACard)) return fault;
    return nullptr;
}

} // namespace

const char* faultOf(const RMessageWrapper& message) {
    switch (message.messagetype()) {
    case RMessageWrapper::REnterResult:
        return check(message.enterresult());
    case RMessageWrapper::RPlayerJoin:
        return seat(message.playjoin().positionid());
    case RMessageWrapper::RPlayerLeave:
        return seat(message.playleave().positionid());
    case RMessageWrapper::RRobActionResult:
        return check(message.robactionresult());
    case RMessageWrapper::RRobEndResult:
        return check(message.robendresult());
    case RMessageWrapper::RCardActionResult:
        return firstOf({seat(message.cardactionresult().positionid()), cards(message.cardactionresult().cardchu())});
    case RMessageWrapper::RCardEndResult:
        return check(message.cardendresult());
    case RMessageWrapper::RReconnectResult:
        return check(message.reconnectresult());
    case RMessageWrapper::RDuboResult:
        return stake(message.duboresult().dubo());
    case RMessageWrapper::RDoubleResult:
        return seat(message.doubleresult().positionid());
    case RMessageWrapper::RDizhuChupai:
        return seat(message.dizhuchupai().positionid());
    case RMessageWrapper::RCardTypeSelect:
        return check(message.cardtypeselect());
    // Other types pass unchecked. A new handler that relies on a seat or on cards needs a case
    // above.
    default:
        return nullptr;
    }
}

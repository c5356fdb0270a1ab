/*
 * Fits the landlord game into the general table: it hands over the timing, a dealt round and the
 * decisions of the house, and turns players' messages into steps of the round. Talk goes to the
 * speech part first, which comes back through tellSpeech, so it needs neither a seat nor a round.
 * The other messages need a seat, and a refusal from the round goes back to the sender instead of
 * being announced. What has been accepted is told to those concerned before the next turn is
 * waited for.
 */
#include "hall/landlord/Table.h"

#include "hall/landlord/Mind.h"
#include "room/protocol/GameMessage.h"
#include "wire/landlordtable.h"

#include <algorithm>

namespace hall::landlord {

using Wrapper = protocol::RMessageWrapper;

namespace {

// Emotes are sent as negative codes: with 12 of them, chatter draws from -101 down to -112.
constexpr int Emotes = 12;

Wrapper wrap(const TableMessage& message, const Player& speaker) {
    return protocol::wrap(message, {speaker.id, speaker.name, speaker.gender});
}

} // namespace

Table::Table(int id, const Zone& zone, const Occasion& occasion, Host& host)
    : tables::Table(id, Seats, zone, occasion, host)
    , host_(host) {}

const Table::Pace& Table::pace() const {
    // Static, because the caller gets a reference that must outlive this call.
    static constexpr Pace pace{.dealing = 4,
                               .bidding = landlordtable::TurnSeconds,
                               .playing = landlordtable::TurnSeconds,
                               .landlordShown = 0,
                               .doubling = landlordtable::DoubleSeconds,
                               .lastWord = 1,
                               .isClockRenewed = true,
                               .areSeatsKept = false};
    return pace;
}

// A deal chosen by the host goes before a shuffled one. The stakes are copied into the round by
// player, not by seat, and who has asked for none plays for 1.
tables::Round& Table::beginRound(bool landlordInAnyCase) {
    std::optional<Deal> deal = host_.chosenDeal();
    if (!deal) deal = Deal::shuffle(host_.random(), withWildcards(zone));
    round_.emplace(*deal, landlordInAnyCase);
    for (int seat = 0; seat < Seats; ++seat) {
        const auto stake = stakes_.find(at(seat).player.id);
        round_->stakes[seat] = stake == stakes_.end() ? 1 : stake->second;
    }
    return *round_;
}

bool Table::wantsRole(int seat, int eagerness) { return landlord::wantsRole(*round_, seat, eagerness); }
bool Table::wantsToDouble(int seat) { return landlord::wantsToDouble(*round_, seat); }
Cards Table::choosePlay(int seat) { return landlord::choosePlay(*round_, seat); }

void Table::leave(std::int64_t player) {
    // Without this he would still be sent the talk of those who have just played here. Nothing
    // happens if he is not among them.
    std::erase(lingering_, player);
    tables::Table::leave(player);
}

// --- What a player asks for

void Table::receive(std::int64_t player, const Wrapper& message) {
    // Stands before the search for a seat, since those who linger after a round have none and may
    // still talk.
    if (message.messagetype() == Wrapper::RGameMessage)
        return speech_.hear(player, protocol::unwrap(message.gamemessage()));
    const int seat = seatOf(player);
    if (seat == NoSeat) return; // the house plays this round for him
    // Comes first in the conditions below: it keeps them from touching a round that is not there,
    // and the sender gets one refusal, not two.
    const auto inRound = [&] {
        if (!round_) refuse(seat, "plays although no round is running");
        return round_.has_value();
    };
    // The seat is known from the player already. The message must name the same seat and this
    // table, so one meant for another table changes nothing here.
    const auto isOwnSeat = [&](const auto& request) {
        const bool isOwn = request.positionid() == seat && request.tableid() == id;
        if (!isOwn) refuse(seat, "speaks for another seat or table");
        return isOwn;
    };
    switch (message.messagetype()) {
    case Wrapper::RRobRequest:
        if (inRound() && isOwnSeat(message.robrequest())) bid(seat, message.robrequest().rob());
        break;
    case Wrapper::RDubo:
        if (inRound() && isOwnSeat(message.duborequest())) {
            // Tapped in the last moment of the deal, it comes when somebody has bid already.
            if (round_->phase == Round::Phase::Bidding && !round_->bids.empty()) break;
            const int factor = message.duborequest().dubo();
            // A raised stake is confirmed to the one who asked, not to the whole table.
            if (const Refusal refusal = round_->raiseStake(seat, factor)) return refuse(seat, refusal);
            Wrapper answer;
            answer.set_messagetype(Wrapper::RDuboResult);
            answer.mutable_duboresult()->set_dubo(factor);
            tell(seat, answer);
        }
        break;
    case Wrapper::RDouble:
        if (inRound() && isOwnSeat(message.doublerequest())) answerDouble(seat, message.doublerequest().doubled());
        break;
    case Wrapper::RCardRequest:
        if (!inRound() || !isOwnSeat(message.cardrequest())) break;
        if (message.cardrequest().cardrequesttype() == protocol::RCardRequest::CARD_PASS) {
            pass(seat);
        } else {
            const auto& cards = message.cardrequest().cardchu().card();
            play(seat, {cards.begin(), cards.end()});
        }
        break;
    case Wrapper::RRobotRequest:
        // Without a round the wish is dropped without a refusal.
        if (round_) setAutomatic(seat, message.robotrequest().enter());
        break;
    default:
        refuse(seat, "sends what only the hall says");
    }
}

// When the cards can be read in several ways the round keeps the choices and nothing is announced
// yet. The player is asked which he means, and his time runs on.
void Table::play(int seat, const Cards& cards) {
    if (const Refusal refusal = round_->play(seat, cards)) return refuse(seat, refusal);
    if (round_->choices.empty()) return announcePlay(seat);
    tellChoices(seat);
    waitForTurn();
}

void Table::pass(int seat) {
    // After a return to the table a client may take its lead for a turn like any other. The house leads for it.
    if (at(seat).round->isRestored && round_->phase == Round::Phase::Playing && round_->turn == seat &&
        round_->isLead())
        return playFor(seat);
    if (const Refusal refusal = round_->pass(seat)) return refuse(seat, refusal);
    announcePlay(seat);
}

// --- Talk

// Those at the table hear each other, and so do those who have just played there.
bool Table::tellSpeech(std::int64_t speaker, const TableMessage& message) {
    // The result tells whether the words went out. A speaker without a seat that hears must be
    // among the lingering, and his name is then looked up with the host.
    const int seat = seatOf(speaker);
    const bool isAtTable = seat != NoSeat && hears(seat);
    if (!isAtTable && std::ranges::find(lingering_, speaker) == lingering_.end()) return false;
    const std::optional<Player> known = isAtTable ? at(seat).player : host_.players().find(speaker);
    if (!known) return false;
    const int target = seatOf(message.to);
    const bool isReading = target != NoSeat && !isReady(target);
    if (isAtTable && isReading) return false; // and his table is empty
    const Wrapper words = wrap(message, *known);
    if (!isAtTable) {
        // The speaker is in this list himself, so he gets his own words back as well.
        for (const std::int64_t other : lingering_)
            host_.send(other, words);
        return true;
    }
    tellAll(words);
    if (message.code == TableMessage::Voice) return true; // the house has no ears for it
    // Empty seats and people are passed over by chatter, so only opponents of the house may
    // answer, each by its own chance.
    for (int other = 0; other < Seats; ++other)
        if (other != seat) chatter(other, 0.4, {Phrase::GoodEvening, Phrase::LetMeThink, Phrase::CloseCall});
    return true;
}

// An opponent of the house says or shows something after a moment, if it feels like it.
void Table::chatter(int seat, double likelihood, std::initializer_list<Phrase> phrases) {
    if (!isTaken(seat) || at(seat).isPerson || moment(0, 1) > likelihood) return;
    // Both ends of the range count, so a list of one phrase gives pick(0), which is 0. The list
    // must not be empty, or the range would end at -1.
    const auto pick = [this](int most) { return std::uniform_int_distribution(0, most)(host_.random()); };
    // One time in three it is an emote, else one of the phrases.
    const bool isEmote = pick(2) == 0;
    const int code = isEmote ? -101 - pick(Emotes - 1) : int(phrases.begin()[pick(int(phrases.size()) - 1)]);
    // The words are wrapped now and kept by value: when the moment comes the speaker may have left
    // the seat, and the list of phrases is gone.
    agenda().after(moment(1, 3), tables::Agenda::Kind::Talk,
                   [this, words = wrap({code}, at(seat).player)] { tellAll(words); });
}

} // namespace hall::landlord

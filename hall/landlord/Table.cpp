#include "hall/landlord/Table.h"

#include "hall/landlord/Mind.h"

#include <algorithm>

namespace hall::landlord {

using Wrapper = protocol::RMessageWrapper;

namespace {

constexpr int Emotes = 12;
constexpr int Voice = -1000;
constexpr std::size_t LongestText = 256;

} // namespace

Table::Table(int id, const Zone& zone, const Occasion& occasion, Host& host)
    : tables::Table(id, Seats, zone, occasion, host)
    , host_(host) {}

const Table::Pace& Table::pace() const {
    static constexpr Pace pace{.dealing = 4,
                               .bidding = 30,
                               .playing = 30,
                               .landlordShown = 0,
                               .doubling = 3,
                               .lastWord = 1,
                               .isClockRenewed = true,
                               .areSeatsKept = false};
    return pace;
}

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
    std::erase(lingering_, player);
    tables::Table::leave(player);
}

// --- What a player asks for

void Table::receive(std::int64_t player, const Wrapper& message) {
    if (message.messagetype() == Wrapper::RGameMessage) return chat(player, message.gamemessage());
    const int seat = seatOf(player);
    if (seat == NoSeat) return; // the house plays this round for him
    const auto inRound = [&] {
        if (!round_) refuse(seat, "plays although no round is running");
        return round_.has_value();
    };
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
        if (round_) setAutomatic(seat, message.robotrequest().enter());
        break;
    default:
        refuse(seat, "sends what only the hall says");
    }
}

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

// Everybody hears it, the speaker included.
void Table::chat(std::int64_t player, const protocol::RGameMessage& message) {
    const int seat = seatOf(player);
    const bool isAtTable = seat != NoSeat && hears(seat);
    if (!isAtTable && std::ranges::find(lingering_, player) == lingering_.end()) return;
    if (message.userid() != player) return host_.complain(player, "speaks in another name");
    if (message.content().size() > LongestText || message.sender().size() > LongestText)
        return host_.complain(player, "says too much at once");
    Wrapper wrapper;
    wrapper.set_messagetype(Wrapper::RGameMessage);
    *wrapper.mutable_gamemessage() = message;
    if (message.contentidx() >= 1) { // a phrase stands beside its speaker's name
        const std::optional<tables::Player> speaker = host_.players().find(player);
        wrapper.mutable_gamemessage()->set_sender(speaker ? speaker->name : "");
    }
    if (!isAtTable) {
        for (const std::int64_t other : lingering_)
            host_.send(other, wrapper);
        return;
    }
    tellAll(wrapper);
    if (message.contentidx() <= Voice) return; // the house has no ears for it
    for (int other = 0; other < Seats; ++other)
        if (other != seat) chatter(other, 0.4, {Phrase::GoodEvening, Phrase::LetMeThink, Phrase::CloseCall});
}

// An opponent of the house says or shows something after a moment, if it feels like it.
void Table::chatter(int seat, double likelihood, std::initializer_list<Phrase> phrases) {
    if (!isTaken(seat) || at(seat).isPerson || moment(0, 1) > likelihood) return;
    const auto pick = [this](int most) { return std::uniform_int_distribution(0, most)(host_.random()); };
    const bool isEmote = pick(2) == 0;
    Wrapper wrapper;
    wrapper.set_messagetype(Wrapper::RGameMessage);
    protocol::RGameMessage& message = *wrapper.mutable_gamemessage();
    message.set_userid(at(seat).player.id);
    message.set_content("");
    message.set_contentidx(isEmote ? -101 - pick(Emotes - 1) : int(phrases.begin()[pick(int(phrases.size()) - 1)]));
    message.set_gender(at(seat).player.gender);
    message.set_sender(isEmote ? "-1" : at(seat).player.name);
    agenda().after(moment(1, 3), tables::Agenda::Kind::Talk, [this, wrapper] { tellAll(wrapper); });
}

} // namespace hall::landlord

#include "hall/landlord/Table.h"

#include "hall/tables/House.h"

#include <algorithm>

namespace hall::landlord {

using Wrapper = protocol::RMessageWrapper;

namespace {

constexpr double BEFORE_DEAL = 1;  // once everybody sits
constexpr double FOR_FRIENDS = 25; // until the house sits in for friends who do not come
constexpr int EMOTES = 12;
constexpr int VOICE = -1000;
constexpr std::size_t LONGEST_TEXT = 256;

} // namespace

Table::Table(int id, const Zone& zone, const Occasion& occasion, TableHost& host)
    : id(id)
    , zone(zone)
    , occasion(occasion)
    , host_(host) {}

std::vector<Player> Table::players() const {
    std::vector<Player> players;
    for (const std::optional<Seat>& seat : seats_) {
        if (seat) players.push_back(seat->player);
    }
    return players;
}

std::vector<int> Table::freeSeats() const {
    std::vector<int> free;
    for (int seat = 0; seat < SEATS; ++seat) {
        if (!seats_[seat]) free.push_back(seat);
    }
    return free;
}

int Table::countPeople() const {
    return static_cast<int>(std::ranges::count_if(seats_, [](const auto& seat) { return seat && seat->isPerson; }));
}

int Table::seatOf(std::int64_t player) const {
    for (int seat = 0; seat < SEATS; ++seat) {
        if (seats_[seat] && seats_[seat]->player.id == player) return seat;
    }
    return NO_SEAT;
}

bool Table::isAsked(int seat) const {
    if (!round_ || round_->turn != seat) return false;
    return round_->phase == Round::Phase::Bidding || round_->phase == Round::Phase::Playing;
}

bool Table::canDouble(int seat) const { return !zone.isForFriends && seats_[seat]->player.score >= zone.cap; }

bool Table::isPlayedByHouse(int seat) const {
    return !seats_[seat]->isPerson || seats_[seat]->isAway || seats_[seat]->isAutomatic;
}

double Table::moment(double least, double most) { return std::uniform_real_distribution(least, most)(host_.random()); }

void Table::describe(int seat, protocol::RPlayerJoin& join) const {
    const Player& player = seats_[seat]->player;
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

void Table::take(int seat, const Seat& who, int stake) {
    seats_[seat] = who;
    stakes_[seat] = stake;
    Wrapper message;
    message.set_messagetype(Wrapper::RPlayerJoin);
    describe(seat, *message.mutable_playjoin());
    tellOthers(seat, message);
}

void Table::sit(const Player& player, int stake) {
    const std::vector<int> free = freeSeats();
    const int seat = free[std::uniform_int_distribution<std::size_t>(0, free.size() - 1)(host_.random())];
    take(seat, {.player = player, .isPerson = true}, stake);
    enterResult(seat);
    expectOpponent();
}

void Table::enterResult(int seat) {
    Wrapper message;
    message.set_messagetype(Wrapper::REnterResult);
    protocol::REnterResult& result = *message.mutable_enterresult();
    result.set_enterresulttype(protocol::REnterResult::ROOMOK);
    result.set_tableid(id);
    result.set_positionid(seat);
    result.set_userid(seats_[seat]->player.id);
    result.set_dubo(stakes_[seat]);
    for (int other = 0; other < SEATS; ++other) {
        if (other != seat && seats_[other]) describe(other, *result.mutable_otherplayer()->add_player());
    }
    tell(seat, message);
}

// The next seat is taken by an opponent of the house, unless somebody else comes before.
void Table::expectOpponent() {
    agenda_.drop(Agenda::Kind::Table);
    if (freeSeats().empty()) {
        agenda_.after(BEFORE_DEAL, Agenda::Kind::Table, [this] { deal(); });
    } else if (zone.hasHousePlayers) {
        // Once the friends are together, or are not coming, there is nobody to wait for.
        const bool isHouseHere = std::ssize(players()) > countPeople();
        const bool isGathered = isHouseHere || (regulars_ > 0 && countPeople() >= regulars_);
        const double patience = !zone.isForFriends ? moment(0.8, 2) : isGathered ? moment(3, 5) : FOR_FRIENDS;
        agenda_.after(patience, Agenda::Kind::Table, [this] { seatOpponent(); });
    }
}

void Table::seatOpponent() {
    take(freeSeats().front(), {.player = tables::findOpponent(zone, players(), host_.random())}, 1);
    expectOpponent();
}

void Table::comeBack(std::int64_t player) {
    const int seat = seatOf(player);
    seats_[seat]->isAway = false;
    if (!round_ || (round_->phase == Round::Phase::Over && round_->landlord == NO_SEAT)) {
        return enterResult(seat); // the cards come later
    }
    seats_[seat]->isAutomatic = false;
    seats_[seat]->isRestored = true;
    restore(seat);
}

void Table::leave(std::int64_t player) {
    std::erase(lingering_, player);
    const int seat = seatOf(player);
    if (seat == NO_SEAT) return;
    if (round_) {
        seats_[seat]->isAway = true;
        if (isAsked(seat)) waitForTurn();
        return;
    }
    seats_[seat].reset();
    Wrapper message;
    message.set_messagetype(Wrapper::RPlayerLeave);
    protocol::RPlayerLeave& leave = *message.mutable_playleave();
    leave.set_positionid(seat);
    leave.set_userid(player);
    leave.set_tableid(id);
    tellAll(message);
    agenda_.drop(Agenda::Kind::Table);
    if (hasPeople()) expectOpponent();
}

void Table::tell(int seat, const Wrapper& message) {
    if (seats_[seat] && seats_[seat]->isPerson && !seats_[seat]->isAway) host_.send(seats_[seat]->player.id, message);
}

void Table::tellAll(const Wrapper& message) {
    for (int seat = 0; seat < SEATS; ++seat) {
        tell(seat, message);
    }
}

void Table::tellOthers(int seat, const Wrapper& message) {
    for (int other = 0; other < SEATS; ++other) {
        if (other != seat) tell(other, message);
    }
}

void Table::refuse(int seat, Refusal refusal) {
    // What a player does when the house has acted for him comes too late, and does no harm.
    if (!seats_[seat]->isAutomatic && !seats_[seat]->isLate) host_.complain(seats_[seat]->player.id, refusal);
}

void Table::receive(std::int64_t player, const Wrapper& message) {
    const int seat = seatOf(player);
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
            const Refusal refusal = round_->raiseStake(seat, factor);
            if (refusal) return refuse(seat, refusal);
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
    case Wrapper::RGameMessage:
        chat(player, message.gamemessage());
        break;
    default:
        refuse(seat, "sends what only the hall says");
    }
}

// Everybody hears it, the speaker included.
void Table::chat(std::int64_t player, const protocol::RGameMessage& message) {
    const int seat = seatOf(player);
    if (seat == NO_SEAT && std::ranges::find(lingering_, player) == lingering_.end()) return;
    if (message.userid() != player) return host_.complain(player, "speaks in another name");
    if (message.content().size() > LONGEST_TEXT || message.sender().size() > LONGEST_TEXT) {
        return host_.complain(player, "says too much at once");
    }
    Wrapper wrapper;
    wrapper.set_messagetype(Wrapper::RGameMessage);
    *wrapper.mutable_gamemessage() = message;
    if (seat == NO_SEAT) {
        for (const std::int64_t other : lingering_)
            host_.send(other, wrapper);
        return;
    }
    tellAll(wrapper);
    if (message.contentidx() <= VOICE) return; // the house has no ears for it
    for (int other = 0; other < SEATS; ++other) {
        if (other != seat) chatter(other, 0.4, {Phrase::GoodEvening, Phrase::LetMeThink, Phrase::CloseCall});
    }
}

// An opponent of the house says or shows something after a moment, if it feels like it.
void Table::chatter(int seat, double likelihood, std::initializer_list<Phrase> phrases) {
    if (!seats_[seat] || seats_[seat]->isPerson || moment(0, 1) > likelihood) return;
    const auto pick = [this](int most) { return std::uniform_int_distribution(0, most)(host_.random()); };
    const bool isEmote = pick(2) == 0;
    Wrapper wrapper;
    wrapper.set_messagetype(Wrapper::RGameMessage);
    protocol::RGameMessage& message = *wrapper.mutable_gamemessage();
    message.set_userid(seats_[seat]->player.id);
    message.set_content("");
    message.set_contentidx(isEmote ? -101 - pick(EMOTES - 1)
                                   : static_cast<int>(phrases.begin()[pick(static_cast<int>(phrases.size()) - 1)]));
    message.set_gender(seats_[seat]->player.gender);
    message.set_sender(isEmote ? "-1" : seats_[seat]->player.name);
    agenda_.after(moment(1, 3), Agenda::Kind::Table, [this, wrapper] { tellAll(wrapper); });
}

} // namespace hall::landlord

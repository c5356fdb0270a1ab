#include "hall/poker/Table.h"

#include "hall/poker/Words.h"
#include "hall/tables/House.h"

#include <algorithm>

namespace hall::poker {

namespace json = boost::json;

namespace {

constexpr int FRIEND_ROOM = -1;
constexpr double BEFORE_DEAL = 1;   // once everybody sits and is ready
constexpr double FOR_FRIENDS = 25;  // until the house sits in for friends who do not come
constexpr double TO_GET_READY = 90; // then he has to give his seat to others
constexpr std::size_t LONGEST_TEXT = 256;

} // namespace

Table::Table(int id, const Game& game, const Zone& zone, int friendRoom, TableHost& host)
    : id(id)
    , game(game)
    , zone(zone)
    , friendRoom(friendRoom)
    , host_(host)
    , seats_(static_cast<std::size_t>(game.seats)) {}

// --- Who is there

std::vector<Player> Table::players() const {
    std::vector<Player> players;
    for (const std::optional<Seat>& seat : seats_) {
        if (seat) players.push_back(seat->player);
    }
    return players;
}

std::vector<int> Table::freeSeats() const {
    std::vector<int> free;
    for (int seat = 0; seat < game.seats; ++seat) {
        if (!seats_[static_cast<std::size_t>(seat)]) free.push_back(seat);
    }
    return free;
}

int Table::countPeople() const {
    return static_cast<int>(
        std::ranges::count_if(seats_, [](const auto& seat) { return seat && seat->isPerson && !seat->isAway; }));
}

bool Table::isNeeded() const {
    return isRunning() || std::ranges::any_of(seats_, [](const auto& seat) { return seat && seat->isPerson; });
}

int Table::seatOf(std::int64_t player) const {
    const auto seat =
        std::ranges::find_if(seats_, [player](const auto& seat) { return seat && seat->player.id == player; });
    return seat == seats_.end() ? NO_SEAT : static_cast<int>(seat - seats_.begin());
}

bool Table::isPlayedByHouse(int seat) const { return !at(seat).isPerson || at(seat).isAway || at(seat).isAutomatic; }

bool Table::isAsked(int seat) const {
    if (!round_ || round_->turn != seat || agenda_.now() < turnBegan_) return false;
    return round_->phase == Round::Phase::Bidding || round_->phase == Round::Phase::Playing;
}

double Table::turnTimeLeft() const {
    const int seconds = round_->phase == Round::Phase::Playing ? PLAY_SECONDS : ACTION_SECONDS;
    return std::max(0.0, turnBegan_ + seconds - agenda_.now());
}

double Table::moment(double least, double most) { return std::uniform_real_distribution(least, most)(host_.random()); }

// --- Sitting down and getting up

Message Table::info() const {
    return {{"b", code::INFO},
            {"O", game.type},
            {"P", friendRoom > 0 ? FRIEND_ROOM : zone.kind},
            {"Q", zone.base},
            {"S", 0},
            {"R", zone.cap},
            {"4", game.hasLandlord ? 15 : 1},
            {"16", ""},
            {"17", 1},
            {"N", friendRoom > 0 ? 1 : 0},
            {"L", 0},
            {"M", zone.minimum}};
}

Message Table::join(int seat) const {
    const Player& player = at(seat).player;
    return {{"b", code::JOIN},  {"g", player.id},     {"e", seat + 1},     {"h", player.gender},   {"C", player.score},
            {"j", player.name}, {"i", player.avatar}, {"E", player.level}, {"D", player.levelName}};
}

Message Table::ownJoin(int seat) const {
    Message own = join(seat);
    own["F"] = game.seats;
    own["A"] = ACTION_SECONDS;
    own["B"] = PLAY_SECONDS;
    own["J"] = game.decks * 54;
    own["l"] = game.hand;
    json::array others;
    for (int other = 0; other < game.seats; ++other) {
        if (other == seat || !seats_[static_cast<std::size_t>(other)]) continue;
        Message present = join(other);
        present.erase("b");
        present["l"] = round_ ? std::ssize(round_->handOf(other)) : 0;
        addPlay(other, present);
        others.push_back(present);
    }
    own["f"] = others;
    addPlay(seat, own);
    return own;
}

void Table::take(int seat, Seat who) {
    seats_[static_cast<std::size_t>(seat)] = std::move(who);
    tellOthers(seat, join(seat));
}

void Table::sit(const Player& player) {
    const std::vector<int> free = freeSeats();
    const int seat = free[std::uniform_int_distribution<std::size_t>(0, free.size() - 1)(host_.random())];
    take(seat, {.player = player, .isPerson = true, .isReady = true});
    tell(seat, ownJoin(seat));
    for (int other = 0; other < game.seats; ++other) {
        const auto& present = seats_[static_cast<std::size_t>(other)];
        if (other != seat && present && present->isReady) tell(seat, {{"b", code::READY}, {"e", other + 1}});
    }
    expectPlayers();
}

// The next free seat is taken by an opponent of the house, unless somebody else comes before. The cards are dealt once
// everybody is ready; who lets the others wait for too long gives up his seat. Nobody sits down while somebody still
// looks at the last result.
void Table::expectPlayers() {
    agenda_.drop(Agenda::Kind::Table);
    if (round_) return;
    const bool isWaiting =
        std::ranges::any_of(seats_, [](const auto& seat) { return seat && seat->isPerson && !seat->isReady; });
    if (!isWaiting && !freeSeats().empty()) {
        if (!zone.hasHousePlayers || !hasPeople()) return;
        const bool isHouseHere = std::ssize(players()) > countPeople();
        const double patience = friendRoom == 0 || isHouseHere ? moment(0.8, 2)
                                // Friends who have played together need not wait for others.
                                : regulars_ > 0 && countPeople() >= regulars_ ? moment(3, 5)
                                                                              : FOR_FRIENDS;
        agenda_.after(patience, Agenda::Kind::Table, [this] {
            take(freeSeats().front(),
                 {.player = tables::findOpponent(zone, players(), host_.random()), .isReady = true});
            expectPlayers();
        });
    } else if (!isWaiting) {
        agenda_.after(BEFORE_DEAL, Agenda::Kind::Table, [this] { deal(); });
    }
    if (!isWaiting) return;
    agenda_.after(TO_GET_READY, Agenda::Kind::Table, [this] {
        for (int seat = 0; seat < game.seats; ++seat) {
            const auto& slow = seats_[static_cast<std::size_t>(seat)];
            if (!slow || !slow->isPerson || slow->isReady) continue;
            const char* reason = reasonToEnd(seat);
            sendAway(seat, reason ? reason : "你很久没有准备，座位已经让给别人了");
        }
        expectPlayers();
    });
}

// Why he cannot play another hand here, or null.
const char* Table::reasonToEnd(int seat) const {
    const Player& player = at(seat).player;
    if (friendRoom > 0 && !host_.mayGoOn(player.id, zone, friendRoom)) return "这个房间的牌局已经结束";
    return player.score < zone.minimum ? "金币不够继续在这张桌子玩了" : nullptr;
}

void Table::sendAway(int seat, const std::string& reason) {
    tell(seat, {{"b", code::EXIT}, {"7", reason}});
    getUp(seat);
}

void Table::ready(int seat) {
    if (round_ || at(seat).isReady) return; // tapped twice, or too late
    // He may have bought coins since, or spent them.
    if (const std::optional<Player> now = host_.players().find(at(seat).player.id)) at(seat).player = *now;
    if (const char* reason = reasonToEnd(seat)) {
        sendAway(seat, reason);
        return expectPlayers();
    }
    for (int other = 0; other < game.seats; ++other) {
        if (seats_[static_cast<std::size_t>(other)] && at(other).isReady)
            tell(seat, {{"b", code::READY}, {"e", other + 1}});
    }
    at(seat).isReady = true;
    tellAll({{"b", code::READY}, {"e", seat + 1}});
    expectPlayers();
}

void Table::comeBack(std::int64_t player) {
    const int seat = seatOf(player);
    at(seat).isAway = false;
    at(seat).isAutomatic = false;
    if (!round_) {
        tell(seat, ownJoin(seat));
        if (lastEnd_ && !at(seat).isReady) tell(seat, *lastEnd_);
        return expectPlayers();
    }
    tell(seat, snapshot(seat));
    if (isAsked(seat)) return waitForTurn();
    if (round_->phase == Round::Phase::Doubling && !at(seat).hasAnswered) tell(seat, turnMessage(seat));
    if (isAsked(round_->turn)) tell(seat, turnOfAnother());
}

void Table::leave(std::int64_t player) {
    const int seat = seatOf(player);
    if (seat == NO_SEAT) return;
    if (!round_) {
        getUp(seat);
        return expectPlayers();
    }
    at(seat).isAway = true;
    if (round_->phase == Round::Phase::Doubling) return answerDouble(seat, false);
    if (isAsked(seat)) waitForTurn();
}

void Table::getUp(int seat) {
    seats_[static_cast<std::size_t>(seat)].reset();
    tellAll({{"b", code::LEAVE}, {"e", seat + 1}});
}

// --- Messages

void Table::tell(int seat, const Message& message) {
    const auto& who = seats_[static_cast<std::size_t>(seat)];
    if (who && who->isPerson && !who->isAway) host_.send(who->player.id, message);
}

void Table::tellAll(const Message& message) { tellOthers(NO_SEAT, message); }

void Table::tellOthers(int seat, const Message& message) {
    for (int other = 0; other < game.seats; ++other) {
        if (other != seat) tell(other, message);
    }
}

void Table::refuse(int seat, Refusal refusal) {
    // What a player does when the house has acted for him comes too late, and does no harm.
    if (!at(seat).isAutomatic && !at(seat).isLate) host_.complain(at(seat).player.id, refusal);
}

void Table::receive(std::int64_t player, const Message& message) {
    const int seat = seatOf(player);
    switch (number(message, "b", -1)) {
    case code::READY_REQUEST:
        return ready(seat);
    case code::ACTION_CHOICE: {
        const int action = number(message, "U");
        if (!round_) return refuse(seat, "chooses although no hand is running");
        // It may come when the others have begun to play.
        if (round_->phase == Round::Phase::Doubling || action == DOUBLE || action == NO_DOUBLE)
            return answerDouble(seat, action == DOUBLE);
        return bid(seat, action == CALL || action == ROB);
    }
    case code::PLAY:
        if (!round_) return refuse(seat, "plays although no hand is running");
        return play(seat, toCards(text(message, "w")));
    case code::PASS:
        if (!round_) return refuse(seat, "passes although no hand is running");
        return pass(seat);
    case code::AUTO:
        if (round_) setAutomatic(seat, number(message, "I") != 0);
        return;
    case code::SYNC:
        return sync(seat, number(message, "e"));
    case code::IN_ROOM:
        return chat(seat, message);
    default:
        return refuse(seat, "sends what only the hall says");
    }
}

// Everybody hears it, the speaker included, and nobody speaks in another name.
void Table::chat(int seat, const Message& message) {
    constexpr int CHAT = 0;
    if (number(message, "n") != CHAT) return;
    const std::string words = text(message, "q");
    if (words.size() > LONGEST_TEXT) return refuse(seat, "says too much at once");
    tellAll({{"b", code::IN_ROOM},
             {"n", CHAT},
             {"p", at(seat).player.id},
             {"t", number(message, "t")},
             {"r", number(message, "r")},
             {"q", words}});
}

} // namespace hall::poker

/*
 * Keeps timed matches in the tables matches and match_members and works out their results. Rows
 * for an offer appear when visibleTo looks at it; join adds a player, countRound adds to his
 * score, and places ranks everybody, mixing stored scores with those that houseScore draws for the
 * house. The clock alone moves a match on until settle marks it paid, after which countRound and
 * countHouse change nothing. So settle has to be called again as time goes on.
 */
#include "hall/Matches.h"

#include "hall/HousePlayers.h"

#include <algorithm>
#include <random>

namespace hall {

namespace json = boost::json;

namespace {

// readMatch takes these by position, and missing() adds the account behind them as number 4, so a
// new column must shift both.
#define MATCH_COLUMNS "id, offer, begins, paid"
constexpr int PaidWithBusyHouse = 2; // see hasBusyHouse

int numberOf(const json::object& offer, const char* word) { return offer.at(word).to_number<int>(); }

// What one of the house has won by now where nobody has watched him. Every look at the same moment sees the same.
std::int64_t houseScore(int match, int player, int rounds) {
    // Seeded by match and player alone, the draws come in the same order each time: the score
    // after 5 rounds is the one after 4 and one draw more. So a later look continues the earlier
    // one and nothing has to be stored.
    std::mt19937 luck(unsigned(match) * 31 + unsigned(player));
    std::int64_t score = 0;
    for (int i = 0; i < rounds; ++i)
        score += 150 * (std::uniform_int_distribution(-6, 7)(luck));
    return score;
}

} // namespace

int Matches::Match::number(const char* word) const { return numberOf(*offer, word); }

Matches::Match Matches::readMatch(const Row& row) const {
    Match match{.id = int(row.number(0)),
                .offer = world_.find("matches", int(row.number(1))),
                .begins = row.number(2),
                .isPaid = row.number(3) != 0,
                .hasBusyHouse = row.number(3) == PaidWithBusyHouse};
    // Without an offer ends stays 0, so callers test offer before they ask for the state.
    if (match.offer) match.ends = match.begins + 60 * match.number("minutes");
    return match;
}

std::optional<Matches::Match> Matches::find(int id) const {
    const std::vector<Row> rows = store_.run("SELECT " MATCH_COLUMNS " FROM matches WHERE id = ?", id);
    if (rows.empty()) return {};
    const Match match = readMatch(rows.front());
    return match.offer ? std::optional(match) : std::nullopt; // it is not offered any more
}

Matches::Match Matches::matchAt(const json::object& offer, std::time_t begins) {
    const int id = numberOf(offer, "id");
    // Ignoring a second insert leans on offer and begins being unique in the table. The row read
    // back is there whether it is new or old, so front() has something to give.
    store_.run("INSERT OR IGNORE INTO matches(offer, begins, paid) VALUES(?, ?, 0)", id, std::int64_t(begins));
    return readMatch(
        store_.run("SELECT " MATCH_COLUMNS " FROM matches WHERE offer = ? AND begins = ?", id, std::int64_t(begins))
            .front());
}

std::vector<Matches::Match> Matches::visibleTo(int player, std::time_t now) {
    std::vector<Match> visible;
    for (const json::value& record : world_.records("matches")) {
        const json::object& offer = record.as_object();
        const std::time_t every = 60 * numberOf(offer, "every");
        // Matches begin at whole multiples of the interval since the epoch. With 30 minutes, every
        // is 1800, and at 10000 the last one began at 10000 - 1000 = 9000 and the next begins at
        // 10800. The interval must not be 0.
        const std::time_t last = now - now % every;
        if (const Match running = matchAt(offer, last); running.stateAt(now) == State::Running)
            visible.push_back(running);
        Match next = matchAt(offer, last + every);
        while (next.isPaid) // it was played before the clock was set back
            next = matchAt(offer, next.begins + every);
        visible.push_back(next);
        // Paid matches count too, as their end may lie ahead again after the clock was set back.
        for (const Row& row :
             store_.run("SELECT " MATCH_COLUMNS " FROM matches JOIN match_members ON match = id "
                        "WHERE offer = ? AND account = ? AND (begins + ? <= ? OR paid) "
                        "ORDER BY begins DESC LIMIT 1",
                        numberOf(offer, "id"), player, 60 * numberOf(offer, "minutes"), std::int64_t(now)))
            visible.push_back(readMatch(row));
    }
    return visible;
}

bool Matches::isMember(int match, int player) const {
    return !store_.run("SELECT 1 FROM match_members WHERE match = ? AND account = ?", match, player).empty();
}

std::vector<int> Matches::members(int match) const {
    std::vector<int> members;
    // countHouse signs up house players as well, so they are left out here and countMembers adds
    // the whole house just once.
    for (const Row& row : store_.run("SELECT account FROM match_members WHERE match = ?", match))
        if (!isOfHouse(int(row.number(0)))) members.push_back(int(row.number(0)));
    return members;
}

int Matches::countMembers(int match) const { return int(std::ssize(members(match)) + std::ssize(housePlayers())); }

void Matches::join(int match, int player) {
    store_.run("INSERT OR IGNORE INTO match_members(match, account, score, rounds) VALUES(?, ?, 0, 0)", match, player);
}

bool Matches::mayPlay(int id, int player, std::time_t now) const {
    const std::optional<Match> match = find(id);
    if (!match || match->stateAt(now) != State::Running) return false;
    return hasRoundsLeft(*match, player);
}

bool Matches::hasRoundsLeft(const Match& match, int player) const {
    const std::vector<Row> member =
        store_.run("SELECT rounds FROM match_members WHERE match = ? AND account = ?", match.id, player);
    return !member.empty() && member.front().number(0) < match.number("rounds");
}

// Until the match is paid for: a round that was begun in time may end a little later.
void Matches::countRound(int id, const Amounts& scores) {
    for (const auto& [player, score] : scores)
        store_.run("UPDATE match_members SET score = score + ?, rounds = rounds + 1 WHERE match = ? AND account = ? "
                   "AND (SELECT paid FROM matches WHERE id = match) = 0",
                   score, id, player);
}

void Matches::countHouse(int id, int player, std::int64_t score) {
    const std::optional<Match> match = find(id);
    if (!match || match->isPaid) return;
    // The row must be there first: both the look at his rounds and the update find nothing without
    // it.
    join(id, player);
    if (hasRoundsLeft(*match, player)) countRound(id, {{player, score}});
}

std::vector<Matches::Place> Matches::places(const Match& match, std::time_t now) const {
    std::vector<Place> places;
    std::vector<Place> idle; // signed up and did not play
    std::map<int, int> playedHere;
    for (const Row& row : store_.run("SELECT account, score, rounds FROM match_members WHERE match = ?", match.id)) {
        const int player = int(row.number(0));
        playedHere[player] = int(row.number(2));
        (playedHere[player] > 0 ? places : idle).push_back({player, row.number(1)});
    }
    const std::time_t length = match.ends - match.begins;
    const std::time_t passed =
        match.stateAt(now) == State::Ended ? length : std::clamp<std::time_t>(now - match.begins, 0, length);
    // What the house has not played at a table before everybody's eyes, it plays elsewhere.
    const int rounds = match.number("rounds");
    // The house plays evenly over the time: of 10 rounds in 3600 seconds, 1800 seconds give 5.
    const int byNow = int(rounds * passed / std::max<std::time_t>(1, length));
    for (const HousePlayer& player : housePlayers()) {
        // With 10 rounds and 2 played here, 8 are left, so at half time he has min(5, 8) = 5 from
        // elsewhere and 2 from here. With the busy house all 10 count elsewhere, so that the
        // results stay as they were paid.
        const int left = match.hasBusyHouse ? rounds : rounds - playedHere[player.id];
        const std::int64_t elsewhere = houseScore(match.id, player.id, std::min(byNow, left));
        const auto seen = std::ranges::find(places, player.id, &Place::player);
        if (seen == places.end())
            places.push_back({player.id, elsewhere});
        else
            seen->score += elsewhere;
    }
    std::ranges::stable_sort(places, std::ranges::greater(), &Place::score);

    const json::array& rewards = match.offer->at("rewards").as_array();
    for (std::size_t i = 0; i < places.size(); ++i) {
        places[i].number = int(i) + 1;
        if (i < rewards.size()) places[i].reward = rewards[i].to_number<int>();
    }
    // Put in after the numbering, they keep number 0 and no reward, and settle skips them by that
    // number.
    places.insert(places.end(), idle.begin(), idle.end());
    return places;
}

void Matches::settle(std::time_t now, const std::function<void(const Match&, const Place&)>& tell) {
    for (const Row& row :
         store_.run("SELECT " MATCH_COLUMNS " FROM matches WHERE paid = 0 AND begins < ?", std::int64_t(now))) {
        const Match match = readMatch(row);
        if (match.offer && match.stateAt(now) != State::Ended) continue;
        // Marked before anybody is told, so that a later call does not find it again. The copy in
        // match still says unpaid, but by the clock it has ended, so places counts its full
        // length.
        store_.run("UPDATE matches SET paid = 1 WHERE id = ?", match.id);
        if (!match.offer) continue;
        for (const Place& place : places(match, now))
            if (place.number > 0 && !isOfHouse(place.player)) tell(match, place);
    }
}

std::vector<Matches::Missing> Matches::missing(std::time_t now) const {
    std::vector<Missing> missing;
    for (const Row& row : store_.run("SELECT " MATCH_COLUMNS ", account FROM matches JOIN match_members ON match = id "
                                     "WHERE paid = 0 AND begins <= ? AND rounds = 0 AND called = 0",
                                     std::int64_t(now))) {
        const Match match = readMatch(row);
        const int player = int(row.number(4));
        // The query knows no end, so the state drops matches that are already counting. Until
        // noteCalled is called, a player is named again each time.
        if (match.offer && match.stateAt(now) == State::Running && !isOfHouse(player))
            missing.push_back({match, player});
    }
    return missing;
}

void Matches::noteCalled(int match, int player) {
    store_.run("UPDATE match_members SET called = 1 WHERE match = ? AND account = ?", match, player);
}

} // namespace hall

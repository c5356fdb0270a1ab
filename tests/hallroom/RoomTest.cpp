/*
 * Plays thousands of rounds in a landlord room within one process and checks the books after each
 * step. Messages from the room wait in a queue until deliver hands them to the guests, whose
 * answers go straight back into the room. A step moves the time on, lets each guest think and then
 * looks at the settlements. The purse stands in for the stored accounts, so the coins there can be
 * compared with what the guests were told.
 */
#include "Guest.h"

#include "landlord/rules/LaiziCardRules.h"

#include <gmock/gmock.h>

#include <memory>
#include <numeric>
#include <set>

namespace {

using namespace hall::landlord;
using hallroom::Guest;
using hallroom::Kind;
using hallroom::Wrapper;
using testing::IsEmpty;

// These must match the zone ids given to the room below.
constexpr int NORMAL = 101;
constexpr int WILDCARDS = 201;

// Keeps accounts in memory, where the test can read them. Booking adds each result to the balance
// and counts those who ran away.
class Purse : public Players {
public:
    std::int64_t signedIn(const std::string&) override { return 0; }
    std::optional<Player> find(std::int64_t id) override {
        const auto player = players.find(id);
        return player == players.end() ? std::nullopt : std::optional(player->second);
    }
    void book(const std::vector<Result>& results) override {
        for (const Result& result : results) {
            players[result.player].score += result.score;
            players[result.player].run += result.ranAway;
        }
    }
    std::map<std::int64_t, Player> players;
};

// A landlord room whose guests talk to it without any line between them.
class LandlordRoom : public testing::Test {
protected:
    LandlordRoom() { room.seed(7); }

    // Line, player id and place in the list go together: the first guest has number 1 and index 0,
    // which deliver relies on. The account must exist before the line opens, as the room may look
    // it up.
    Guest& invite(Kind kind, int zone, std::int64_t score = 1'000'000) {
        const int number = static_cast<int>(guests.size()) + 1;
        Player& player = purse.players[number];
        player.id = number;
        player.name = "guest " + std::to_string(number);
        player.score = score;
        room.open(number, number);
        guests.push_back(std::make_unique<Guest>(
            number, kind, zone, [this, number](const Wrapper& message) { room.receive(number, message); }, number));
        return *guests.back();
    }

    // Lets everybody hear and answer while the time passes.
    void pass(double seconds) {
        room.advance(seconds);
        deliver();
        for (const auto& guest : guests) {
            guest->think();
            // Delivered after each guest, so that the next one thinks about the table as it stands
            // after this one's play.
            deliver();
        }
    }

    void deliver() {
        while (!letters.empty()) {
            const auto [line, message] = std::move(letters.front());
            // Taken off before it is heard, since the answer may add letters.
            letters.pop_front();
            guests[line - 1]->hear(message);
        }
    }

    // Every card of the deck is at one place.
    void expectWholeDeck(const Round& round, const Deal* = nullptr) {
        std::multiset<int> seen;
        for (const Cards& hand : round.hands) {
            seen.insert(hand.begin(), hand.end());
        }
        for (const Round::Play& play : round.plays) {
            seen.insert(play.own.begin(), play.own.end());
        }
        // The multiset keeps doubles and the set drops them, so different sizes mean that a card
        // is there twice.
        const std::set<int> different(seen.begin(), seen.end());
        ASSERT_EQ(seen.size(), different.size()) << "a card is there twice";
        // Three hands of 17 make 51 until there is a landlord, who gets the remaining three of the
        // 54.
        ASSERT_EQ(seen.size(), round.landlord == NO_SEAT ? 51u : 54u);
    }

    Purse purse;
    std::vector<std::string> complaints;
    std::deque<std::pair<int, Wrapper>> letters;
    // Declared after the purse and the two lists, which it uses through references and callbacks,
    // so they outlive it.
    Room room{purse,
              {{.id = NORMAL, .minimum = 1000, .maximum = 0, .base = 10, .cap = 20000},
               {.id = WILDCARDS, .withWildcards = true, .minimum = 1000, .maximum = 0, .base = 10, .cap = 20000},
               {.id = 102, .minimum = 20000, .maximum = 30000, .base = 100, .cap = 200000}},
              {[this](int line, const Wrapper& message) { letters.emplace_back(line, message); },
               [this](const std::string& what) { complaints.push_back(what); }}};
    std::vector<std::unique_ptr<Guest>> guests;
};

// Four kinds of players, in both games: every round ends, nothing is won that nobody has lost, no card is there twice.
TEST_F(LandlordRoom, BringsEveryRoundToItsEnd) {
    constexpr int ROUNDS = 1000;
    constexpr Kind kinds[] = {Kind::Sensible, Kind::Wild, Kind::Silent, Kind::Flighty};
    // Twelve guests for each game, three of each kind.
    for (int i = 0; i < 24; ++i) {
        invite(kinds[i % 4], i < 12 ? NORMAL : WILDCARDS, 100'000'000);
    }
    std::mt19937 random(3);
    std::map<std::int64_t, int> idle; // steps since the last round ended
    // Each finished round counts once for every guest who heard its end, hence the goal of three
    // times ROUNDS.
    const auto settled = [&] {
        return std::accumulate(guests.begin(), guests.end(), 0,
                               [](int sum, const auto& guest) { return sum + guest->rounds; });
    };
    for (int step = 0; settled() < 3 * ROUNDS; ++step) {
        for (const auto& guest : guests) {
            if (guest->kind == Kind::Flighty && random() % 8 == 0) {
                room.close(static_cast<int>(guest->id));
                room.open(static_cast<int>(guest->id), guest->id);
                // The new line starts without a round, so he asks for a seat below and the room
                // can bring him back to his table.
                guest->isPlaying = false;
            }
            const Table* table = room.tableOf(guest->id);
            if (!table || !guest->isPlaying) guest->askForSeat(random() % 5 == 0 ? 5 : 1);
            if (table && table->round()) expectWholeDeck(*table->round());
        }
        const int before = settled();
        pass(0.5 + random() % 3);
        for (const auto& guest : guests) {
            ASSERT_LT(++idle[guest->id], 2000) << "guest " << guest->id << " never gets to the end of a round";
            // Only guests with a fresh settlement are checked. It is reset afterwards, so that the
            // next step does not take it for another end.
            if (!guest->settlement) continue;
            idle[guest->id] = 0;
            std::int64_t sum = 0;
            for (const auto& score : guest->settlement->scoreend()) {
                sum += score.score();
            }
            ASSERT_EQ(sum, 0);
            guest->settlement.reset();
        }
        ASSERT_GE(settled(), before);
    }
    EXPECT_THAT(complaints, IsEmpty());
    for (const auto& guest : guests) {
        // Flighty guests may be away when a round is settled and miss part of their change, so
        // only the others must agree with the purse.
        if (guest->kind == Kind::Flighty) {
            EXPECT_GT(guest->restored, 0);
        } else {
            EXPECT_EQ(purse.players[guest->id].score, 100'000'000 + guest->change);
        }
    }
}

} // namespace

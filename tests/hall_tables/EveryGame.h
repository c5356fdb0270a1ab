// A test of the tables of every game, with the hall's accounts, its zones and its rooms of friends around them.
#pragma once

#include "Visitor.h"

#include "hall/HousePlayers.h"
#include "hall/RoomPlaces.h"
#include "hall/Routes.h"
#include "hall/Server.h"
#include "hall/tables/News.h"

#include <gmock/gmock.h>

namespace hall_tables {

constexpr std::int64_t Fortune = 1'000'000;

// The hall's players while its store makes trouble.
class TroubledPlayers : public hall::tables::HallPlayers {
public:
    // HallPlayers runs its tasks through this function. The task is done first and the exception
    // comes after it, still inside the visit. Tests that call server.visit themselves do not pass
    // here, so they can look at accounts while the store is out of reach.
    explicit TroubledPlayers(hall::Server& server)
        : HallPlayers([&server, this](const auto& task) {
            server.visit([&](hall::Hall& hall) {
                task(hall);
                if (isOutOfReach) throw std::runtime_error("nothing can be written");
            });
        }) {}
    bool settle(std::vector<hall::tables::Result>& results, const hall::tables::Occasion& occasion,
                const std::function<void()>& share) override {
        // Returns before the hall is asked, so nothing is booked and share is not handed on.
        return !refusesRounds && HallPlayers::settle(results, occasion, share);
    }
    bool isOutOfReach = false;  // and what is done there is lost
    bool refusesRounds = false; // whatever comes
};

class TablesTest : public testing::Test {
protected:
    explicit TablesTest(int game)
        : game(game) {
        server.visit([&](hall::Hall& hall) {
            // start is read from the old clock before it is replaced. From then on the hall
            // follows the tables in whole seconds: 2.5 seconds played are 2 in the hall.
            hall.now = [this, start = hall.now()] { return start + std::time_t(passed); };
            zones = hall::tables::zonesOf(hall.world, cardGames());
        });
        for (hall::tables::Zone& zone : zones) {
            // Has to come before the copies below and before openTables, so that everyday,
            // ofFriends and the room have the same limits.
            zone.maximum = 0;
            if (zone.game != game) continue;
            if (zone.kind == 1) everyday = zone;
            if (zone.kind == -1) ofFriends = zone;
        }
        openTables();
    }

    // Others than before, of which nobody knows any more.
    void openTables() {
        if (!hall::poker::findGame(game))
            room = std::make_unique<LandlordRoom>(players, zones);
        else
            room = std::make_unique<PokerRoom>(players, zones);
        // The same seed for each room, so that chance takes the same course whenever a test is run
        // again.
        room->seed(7);
    }

    int signUp(std::int64_t coins = Fortune) {
        int id = 0;
        server.visit([&](hall::Hall& hall) {
            // The counter keeps the accounts apart, while the shown name is the same for
            // everybody. The coins replace whatever a new account starts with.
            hall::Account& account = hall.accounts.create("guest-" + std::to_string(++guests), "客人");
            account.score = coins;
            id = account.id;
        });
        return id;
    }
    hall::Account accountOf(const Visitor& visitor) {
        // A copy of this moment: it does not follow what happens to the account later, so ask
        // again after each step.
        hall::Account account;
        server.visit([&](hall::Hall& hall) { account = *hall.accounts.byId(visitor.id); });
        return account;
    }
    int openRoom(const Visitor& owner, bool hasHousePlayers = true, int rounds = 8) {
        int number = 0;
        server.visit([&](hall::Hall& hall) {
            number = *hall.rooms.open({.owner = owner.id,
                                       .zone = ofFriends.id,
                                       .rounds = rounds,
                                       .stake = 10,
                                       .fee = 300,
                                       .hasHousePlayers = hasHousePlayers});
        });
        return number;
    }
    void join(const Visitor& visitor, int number) {
        server.visit([&](hall::Hall& hall) { EXPECT_TRUE(hall.rooms.join(visitor.id, number, 4)); });
    }
    Visitor& invite(const hall::tables::Zone& zone, std::int64_t coins = Fortune) {
        // He is entered in visitors because playUntil lets act whom it finds there. He has an
        // account now, but sits nowhere until he comes.
        return *visitors.emplace_back(&room->invite(signUp(coins), zone.id));
    }

    struct Meeting {
        std::vector<Visitor*> friends; // as many as there are seats; the first one has opened the room
        int number;
    };
    Meeting meet(bool hasHousePlayers = true, bool doesLastOneCome = true) {
        std::vector<Visitor*> friends;
        for (int i = 0; i < seats(); ++i)
            friends.push_back(&invite(ofFriends));
        const int number = openRoom(*friends[0], hasHousePlayers);
        for (Visitor* visitor : friends) {
            // Joining is done in the hall and comes before the table. The last one may have joined
            // and still stay away.
            join(*visitor, number);
            if (visitor != friends.back() || doesLastOneCome) visitor->come(number);
        }
        return {friends, number};
    }

    // Seconds until it is so.
    template <class Condition>
    double playUntil(Condition condition, double most = 2000) {
        // The condition is asked before each half second, so one that already holds costs no time
        // and gives 0. Giving up is no failure: the result is then at least most, and the caller
        // has to check what he waited for.
        double seconds = 0;
        for (; !condition() && seconds < most; seconds += 0.5) {
            room->advance(0.5);
            passed += 0.5;
            for (Visitor* visitor : visitors)
                visitor->act();
        }
        return seconds;
    }
    void pass(double seconds) {
        playUntil([] { return false; }, seconds);
    }
    // What the customer service has written to him, the newest last.
    std::vector<std::string> letters(const Visitor& visitor) {
        std::vector<std::string> letters;
        server.visit([&](hall::Hall& hall) {
            for (const hall::ChatMessage& line :
                 hall.chats.read(visitor.id, hall::ChatName{"u", hall::customerService().id}.key(), 0, 100))
                letters.push_back(line.text);
        });
        return letters;
    }
    void passInTheHall(std::time_t seconds) {
        server.visit([&](hall::Hall& hall) {
            // The new clock stands still: seconds played afterwards no longer move it, only
            // another call does. The news is delivered once, after the whole jump.
            hall.now = [now = hall.now() + seconds] { return now; };
            hall::tables::deliverNews(hall);
        });
    }
    // His line is cut in the middle of it, and the house plays it to its end.
    void missRound(Visitor& visitor) {
        visitor.come();
        playUntil([&] { return isRunning(visitor); });
        // Else he would ask for the next round as soon as he is back, and not just hear how this
        // one has ended.
        visitor.wantsMore = false;
        visitor.cut();
        playUntil([&] { return !isRunning(visitor); });
    }
    bool isRunning(const Visitor& visitor) const { return room->look(visitor.id).isRunning; }
    int seats() const { return seatsOf(game); }

    const int game;
    double passed = 0; // seconds at the tables
    // The order matters. players is built with server, and room with players and zones, so each
    // must exist before the next and is destroyed after it.
    hall::Server server;
    TroubledPlayers players{server};
    std::vector<hall::tables::Zone> zones;
    hall::tables::Zone everyday;
    hall::tables::Zone ofFriends;
    std::unique_ptr<GameRoom> room;
    std::vector<Visitor*> visitors;
    int guests = 0;
};

class EveryGame : public TablesTest, public testing::WithParamInterface<int> {
protected:
    EveryGame()
        : TablesTest(GetParam()) {}
    // The room still exists here, as it belongs to the base class. A test that causes complaints
    // on purpose has to empty the list before it ends.
    ~EveryGame() override {
        EXPECT_THAT(room->complaints, testing::IsEmpty());
        for (const Visitor* visitor : visitors)
            EXPECT_THAT(visitor->faults(), testing::IsEmpty());
    }

    // Two meet in a public zone and play a round. The second one reads his result from then on.
    void playARound(Visitor& quick, Visitor& reader) {
        quick.come();
        reader.come();
        playUntil([&] { return isRunning(reader); });
        // Set while the round runs, so he plays it to its end and then asks for no other, whereas
        // quick stays as he was.
        reader.wantsMore = false;
        playUntil([&] { return quick.rounds() == 1 && reader.rounds() == 1; });
    }
};

} // namespace hall_tables

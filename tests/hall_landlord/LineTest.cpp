// Whole rounds over the client's own WebSocket.
#include "Guest.h"

#include "hall/Routes.h"
#include "hall/landlord/Service.h"
#include "room/EventManager.h"
#include "room/NetworkManager.h"
#include "support/HallTest.h"

#include <atomic>

using hall_landlord::Guest;
using hall_landlord::Kind;
using hall_landlord::Wrapper;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The room's clock is held and moved by advance() instead, and the seed is fixed, so the rounds do
// not hang on the speed of the machine or on chance.
class LandlordLine : public HallTest {
protected:
    LandlordLine() {
        server.landlord().holdClock();
        server.landlord().seed(5);
        signIn();
    }

    // Where the hall sends the guests of this zone.
    std::string address(int zone) {
        std::string found;
        director()->httpGetJson("/rest/game2/data", [&](int, rapidjson::Document& data) {
            for (const auto& known : data["50"].GetArray())
                if (known["24"].GetInt() == zone) found = known["42"].GetString();
        });
        // The reply writes into a local variable, so the method must not return before it has
        // come.
        EXPECT_TRUE(frameUntil([&] { return !found.empty(); }));
        return found;
    }

    // Plays as many rounds, while the room's clock runs along.
    template <class Listen>
    void playRounds(Guest& guest, int rounds, Listen listen) {
        // This limit is in real time and ends a round that hangs, whereas the room's own time runs
        // a quarter of a second per step.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        guest.askForSeat();
        for (int asked = 0; guest.rounds < rounds && std::chrono::steady_clock::now() < end;) {
            listen();
            guest.think();
            // The count makes the guest ask once for each settled round and not in each step. That
            // includes the last one, so he leaves the loop with a new request sent.
            if (guest.rounds > asked) {
                asked = guest.rounds;
                guest.askForSeat(5);
            }
            server.landlord().advance(0.25);
        }
        EXPECT_EQ(guest.rounds, rounds);
    }

    std::int64_t scoreInHall() {
        // -1 means that no answer has come yet. The wait ends with a score of 0 or more.
        std::int64_t score = -1;
        director()->httpGetJson("/rest/user2/user/wealth",
                                [&](int, rapidjson::Document& wealth) { score = wealth["U"].GetInt64(); });
        EXPECT_TRUE(frameUntil([&] { return score >= 0; }));
        return score;
    }
};

class LandlordGame : public LandlordLine, public testing::WithParamInterface<int> {};

TEST_P(LandlordGame, IsPlayedOverAWebSocket) {
    NetworkManager& network = *NetworkManager::sharedNetworkManager();
    // 1 gives zone 101 and 2 gives zone 201.
    const int zone = GetParam() * 100 + 1;
    network.connectRoom(address(zone));
    // A seat can be asked for only over a line that stands. Other events that come before it are
    // taken out and dropped.
    ASSERT_TRUE(frameUntil([] {
        const auto event = EventManager::sharedEventManager()->out();
        return event && event->getGameMessage() &&
               event->getGameMessage()->getMessageType() == GAME_MESSAGE_ROOM_CONNECTED;
    }));
    Guest guest(session()->user.id, Kind::Sensible, zone, [&](const Wrapper& message) { network.sendRoom(message); });
    playRounds(guest, 3, [&] {
        engine::waitForPosted(0.001);
        engine::runPosted();
        // The queue is emptied before the guest thinks, so he answers the latest state.
        while (const auto event = EventManager::sharedEventManager()->out()) {
            if (event->getRoomMessage()) guest.hear(*event->getRoomMessage());
        }
    });
    // The session still has the score from before the rounds, so the hall must have booked just
    // what the guest was told.
    EXPECT_EQ(scoreInHall(), session()->user.score + guest.change);
    EXPECT_THAT(server.complaints(), IsEmpty());

    // Atomic, because the hall may call back from another thread.
    std::atomic<bool> isFinished = false;
    server.finish([&] { isFinished = true; });
    scoreInHall(); // which the hall answers after that
    EXPECT_FALSE(isFinished) << "he still reads what he has won";
    // The hall was waiting for this line, and finishes once the client drops it.
    network.dropRoom();
    EXPECT_TRUE(frameUntil([&] { return isFinished.load(); }));
}

INSTANTIATE_TEST_SUITE_P(Normal, LandlordGame, testing::Values(1));
INSTANTIATE_TEST_SUITE_P(WithWildcards, LandlordGame, testing::Values(2));

TEST_F(LandlordLine, ShowsWhoSitsInTheZone) {
    NetworkManager& network = *NetworkManager::sharedNetworkManager();
    network.connectRoom(address(101));
    Guest guest(session()->user.id, Kind::Sensible, 101, [&](const Wrapper& message) { network.sendRoom(message); });
    int opponent = 0;
    ASSERT_TRUE(frameUntil([&] {
        // The guest asks for a seat when the line reports itself, and hears nothing after that. To
        // be seated is enough here.
        while (const auto event = EventManager::sharedEventManager()->out())
            if (event->getGameMessage()) guest.askForSeat();
        server.landlord().advance(0.25);
        server.visit([&](hall::Hall& hall) {
            const bool isSeated = hall.world.zonesOf(1).at(0).at("41") == 1; // the house does not count
            // 0 stands for no opponent yet. The look is repeated in each frame until the house has
            // sat down.
            if (isSeated && !hall.opponents.empty()) opponent = hall.opponents.begin()->first;
        });
        return opponent != 0;
    }));
    const auto ask = [&](const std::string& path, const qel::QELDirector::Params& values, auto read) {
        bool isAnswered = false;
        director()->httpGetJson(path, values, [&](int status, rapidjson::Document& reply) {
            EXPECT_EQ(status, 200);
            read(reply);
            isAnswered = true;
        });
        EXPECT_TRUE(frameUntil([&] { return isAnswered; }));
    };
    ask("/rest/game2/zones", {{"40", "1"}}, [](auto& zones) { EXPECT_EQ(zones[0]["41"].GetInt(), 1); });
    // The opponent's card is asked for by the same path as a player's, and must have text in this
    // field.
    ask("/rest/user2/user/" + std::to_string(opponent), {{"2", "1"}, {"3", "game"}, {"X", "1"}},
        [](auto& card) { EXPECT_GT(card["r"].GetStringLength(), 0u); });
}

// The line of a session that the hall does not know is closed again.
TEST_F(LandlordLine, IsForPlayersOnly) {
    // The address is fetched while the session is still a good one. Only then is its id replaced.
    const std::string room = address(101);
    session()->user.sessionId = "nobodys";
    NetworkManager::sharedNetworkManager()->connectRoom(room);
    std::vector<int> notices;
    ASSERT_TRUE(frameUntil([&] {
        const auto event = EventManager::sharedEventManager()->out();
        if (event && event->getGameMessage()) notices.push_back(event->getGameMessage()->getMessageType());
        return notices.size() == 2;
    }));
    // The connection itself succeeds, so the first notice is a good one, and the refusal follows
    // as the second.
    EXPECT_THAT(notices, ElementsAre(GAME_MESSAGE_ROOM_CONNECTED, GAME_MESSAGE_ROOM_CONNECT_FAILED));
}

} // namespace

// Where the players are, for those who wait for them.
#include "hall/Routes.h"
#include "hall/Server.h"
#include "hall/tables/HallPlayers.h"
#include "hall/tables/News.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::Field;

namespace {

// The program of one ran the hall: he starts it anew, and signs in as often as he likes.
TEST(WhereaboutsTest, FriendsWaitFromTheFirstSignInAfterTheHallHasDied) {
    hall::Server server;
    hall::tables::HallPlayers players([&](const auto& task) { server.visit(task); });
    std::time_t now = 1'700'000'000;
    int player = 0;
    hall::tables::Occasion occasion;
    server.visit([&](hall::Hall& hall) {
        hall.now = [&now] { return now; };
        player = hall.accounts.create("guest-1", "客人").id;
        occasion.friendRoom = *hall.rooms.open({.owner = player, .rounds = 8, .stake = 10});
    });
    std::vector<hall::tables::Result> round{{.player = player}};
    ASSERT_TRUE(players.hold(round, 0, {}, occasion));
    server.visit([&](hall::Hall& hall) { hall.openedAt = now; });

    const auto expectSeconds = [&](double seconds) {
        EXPECT_THAT(players.returners(occasion), ElementsAre(Field(&hall::tables::Returner::time, seconds)));
    };
    const auto signIn = [&] {
        server.visit([&](hall::Hall& hall) { hall::signIn(hall, *hall.accounts.byId(player)); });
    };
    expectSeconds(90);
    now += 60;
    expectSeconds(30);
    signIn();
    expectSeconds(90);
    players.takeToTable(player);
    now += 80;
    server.visit(hall::tables::deliverNews);
    signIn();
    expectSeconds(10);
}

} // namespace

// A room of friends at a poker table, from its number to its last round.
#include "app/Commands.h"
#include "app/GameApplication.h"
#include "hall/Routes.h"
#include "poker/PokerTest.h"

using testing::IsEmpty;
using testing::StartsWith;

TEST_F(PokerTest, ARoomOfFriendsEndsWithItsLastRound) {
    constexpr int Zone = 339; // two players
    openWindow();
    startUp({.game = server.url()});
    registerCommands(*GameApplication::getInstance(), true);
    signIn();
    loadGameData();
    show("main");
    const int me = session()->user.id;
    int room = 0;
    server.visit([&](hall::Hall& hall) {
        room = *hall.rooms.open({.owner = me, .zone = Zone, .rounds = 1, .stake = 25, .fee = 300});
    });
    bus()->invoke("joinRoom", std::to_string(room));
    ASSERT_TRUE(playUntil([] { return isShown("nodeInvite"); }));
    EXPECT_THAT(textOf("inviteLabel"), testing::HasSubstr(std::to_string(room)));
    EXPECT_EQ(textOf("ticketLabel"), "房费 300，每家封顶 25000 金币");
    pass(1);
    look("friends-0-waiting");

    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; })) << "the house sits in for a friend";
    EXPECT_THAT(textOf("betLabel"), StartsWith("25f"));
    EXPECT_FALSE(isShown("nodeInvite"));
    EXPECT_TRUE(isShown("rankBtn"));
    for (int i = 0; table()->table()->inHand && i < 600; ++i) {
        act();
        pass(1);
    }
    pass(3);
    look("friends-1-result");
    server.visit([&](hall::Hall& hall) {
        const std::int64_t score = hall.accounts.byId(me)->score;
        EXPECT_EQ(score, 20000 + hall.rooms.scoresOf(room).at(me) - 300) << "the owner has paid for the room";
        EXPECT_EQ(session()->user.score, score);
        EXPECT_FALSE(hall.rooms.find(room)->isOpen);
    });

    for (const char* button : {"rankBtn", "continueBtn"}) { // there is no other hand
        ASSERT_TRUE(table()) << "who looks at the scores stays";
        tap(button);
        ASSERT_TRUE(playUntil([] { return isShown("rankNum"); }));
        pass(1);
        look(std::string("friends-2-") + button);
        engine::input().keyPressed(engine::KeyCode::Back);
        engine::input().keyReleased(engine::KeyCode::Back);
        pass(1);
    }
    EXPECT_TRUE(playUntil([] { return !table(); }, 10));
    EXPECT_TRUE(playUntil([] { return session()->user.playCount == 1; }, 10)) << "the lobby has not heard of the hand";
    EXPECT_THAT(server.complaints(), IsEmpty());
}

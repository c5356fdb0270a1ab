// A room of friends at a poker table, from its number to its last round.
#include "app/Commands.h"
#include "app/GameApplication.h"
#include "hall/Routes.h"
#include "poker/PokerTest.h"

using testing::IsEmpty;
using testing::StartsWith;

// Takes a private room from its opening to its end at a table for two, with the owner as the only
// real player. sitDown opens the room on the server, joins it through the client and returns once
// the invitation shows; both tests begin with it and use the room's number and the player's id
// that it stores. One test invites a friend and checks that his place is kept for a while. The
// other lets the house fill the place, plays the only round and checks the account and the way
// out.
class FriendRoomTest : public PokerTest {
protected:
    // The player opens a room for two and sits there alone.
    void sitDown() {
        constexpr int Zone = 339;
        openWindow();
        startUp({.game = server.url()});
        registerCommands(*GameApplication::getInstance(), true);
        signIn();
        loadGameData();
        show("main");
        // Has to be read after signing in and before the room is opened, since the owner is given
        // by this id.
        me = session()->user.id;
        server.visit([&](hall::Hall& hall) {
            // A single round is agreed, which is why the last test expects the room to be closed
            // after one hand. Stake and fee come back there in the labels and in the score.
            room = *hall.rooms.open({.owner = me, .zone = Zone, .rounds = 1, .stake = 25, .fee = 300});
        });
        // From here on the client takes the same way as a player who enters the number of a room.
        bus()->invoke("joinRoom", std::to_string(room));
        ASSERT_TRUE(playUntil([] { return isShown("nodeInvite"); }));
    }

    int me = 0;
    int room = 0;
};

// He reads of it in the lobby, is asked whether he wants to go there, and goes.
TEST_F(FriendRoomTest, WhoIsInvitedHasTimeToCome) {
    sitDown();
    server.visit([this](hall::Hall& hall) {
        // The friend writes first, so that there is a chat with him in which the invitation can be
        // sent.
        hall::Account& friendly = hall.accounts.create("guest-friend", "小明");
        hall.chats.write(friendly.id, hall::ChatName{"u", me}.key(), {.text = "来一局？"});
    });
    pass(15);
    tap("inviteBtn");
    ASSERT_TRUE(passHere([] { return findBelow(find("board"), "btn"); }));
    tap(findBelow(find("board")->children().front().get(), "btn")); // in a chat
    ASSERT_TRUE(passHere([] { return entry(0); }));
    // Looks for the friend by name, as other chats may stand before his. The loop ends where there
    // is no further entry.
    for (std::size_t place = 0; entry(place); ++place)
        if (said(place, "nameLabel") == "小明") {
            tap(findBelow(entry(place), "btn"));
            break;
        }
    ASSERT_TRUE(passHere([] { return !find("listView"); })) << "the invitation has gone out";
    ASSERT_TRUE(playUntil([] { return textOf("msg").find("在等朋友小明入座") != std::string::npos; }, 5));
    look("friends-3-invited");
    // Together with the 15 before the invitation more than 50 have gone by, and his place must
    // still be free. After that the house may sit down within the next 15.
    pass(38);
    EXPECT_FALSE(table()->table()->inHand) << "the house has taken his place";
    EXPECT_TRUE(playUntil([] { return table()->table()->inHand; }, 15));
}

TEST_F(FriendRoomTest, EndsWithItsLastRound) {
    sitDown();
    EXPECT_THAT(textOf("inviteLabel"), testing::HasSubstr(std::to_string(room)));
    EXPECT_EQ(textOf("ticketLabel"), "房费 300，每家封顶 25000 金币");
    pass(1);
    look("friends-0-waiting");

    ASSERT_TRUE(playUntil([] { return table()->table()->inHand; })) << "the house sits in for a friend";
    EXPECT_THAT(textOf("betLabel"), StartsWith("25f"));
    EXPECT_FALSE(isShown("nodeInvite"));
    EXPECT_TRUE(isShown("rankBtn"));
    // Acts once a second and gives up after 600 tries, so a hand that hangs can't hold up the test
    // for ever.
    for (int i = 0; table()->table()->inHand && i < 600; ++i) {
        act();
        pass(1);
    }
    pass(3);
    look("friends-1-result");
    server.visit([&](hall::Hall& hall) {
        const std::int64_t score = hall.accounts.byId(me)->score;
        // He begins with 20000, gains or loses what the room has noted for him, and pays the fee
        // of 300: a result of -150 leaves 19550.
        EXPECT_EQ(score, 20000 + hall.rooms.scoresOf(room).at(me) - 300) << "the owner has paid for the room";
        // The client has to know the same score as the server without signing in again.
        EXPECT_EQ(session()->user.score, score);
        EXPECT_FALSE(hall.rooms.find(room)->isOpen);
    });

    // Both buttons have to lead to the scores. Back closes them, and the table must still be there
    // for the second one.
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
    // Only now, after the scores have been closed for the last time, does the table have to go by
    // itself.
    EXPECT_TRUE(playUntil([] { return !table(); }, 10));
    EXPECT_TRUE(playUntil([] { return session()->user.playCount == 1; }, 10)) << "the lobby has not heard of the hand";
    EXPECT_THAT(server.complaints(), IsEmpty());
}

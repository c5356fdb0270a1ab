// What the hall knows about rooms of friends.
#include "hall/FriendRooms.h"

#include <gmock/gmock.h>

using hall::FriendRooms;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;

namespace {

struct FriendRoomsTest : testing::Test {
    hall::Store store;
    // Time stands still at 0. Members are initialised in the order of declaration, so the store
    // and the clock must stay above the rooms that are built from them.
    std::function<std::time_t()> now = [] { return 0; };
    FriendRooms rooms{store, now};
};

} // namespace

TEST_F(FriendRoomsTest, ARoomLastsUntilItsLastRound) {
    const int room = *rooms.open({.owner = 1, .zone = 109, .rounds = 2, .stake = 10, .fee = 300});
    // Picks a number that is certainly not the one just opened.
    EXPECT_FALSE(rooms.find(room == 100000 ? 100001 : 100000));
    // Player 2 joins twice but takes one seat: with the owner and player 3 the three seats are
    // then full.
    EXPECT_TRUE(rooms.join(2, room) && rooms.join(3, room) && rooms.join(2, room));
    EXPECT_FALSE(rooms.join(4, room)) << "there are three seats";
    EXPECT_TRUE(rooms.join(4, room, 4)) << "in most games";
    rooms.leave(4, room);
    EXPECT_TRUE(rooms.isKnownTo(4, room));
    EXPECT_FALSE(rooms.isKnownTo(5, room)) << "who was never there";
    // This frees the seat that player 4 was refused before.
    rooms.leave(3, room);
    EXPECT_TRUE(rooms.join(4, room));

    // The result maps a player to the fee due now. The first counted round makes the owner owe the
    // 300.
    EXPECT_THAT(rooms.countRound(room, {{1, 20}, {2, -10}, {4, -10}}), ElementsAre(Pair(1, 300)));
    EXPECT_EQ(rooms.roomsOf(4).at(0).played, 1);
    // This is the second of two rounds, so it also closes the room. The scores are sums over both:
    // 20 - 40 = -20 for player 1, -10 + 20 = 10 for player 2.
    EXPECT_THAT(rooms.countRound(room, {{1, -40}, {2, 20}, {4, 20}}), IsEmpty()) << "the room is paid for";
    EXPECT_THAT(rooms.roomsOf(4), IsEmpty());
    EXPECT_FALSE(rooms.find(room)->isOpen);
    EXPECT_THAT(rooms.scoresOf(room), ElementsAre(Pair(1, -20), Pair(2, 10), Pair(4, 10)));
}

TEST_F(FriendRoomsTest, FriendsShareTheFeeAndNobodyHoardsRooms) {
    const int room = *rooms.open({.owner = 1, .rounds = 4, .fee = 100, .isFeeShared = true});
    // A shared fee is due per player, 100 from each of the two, and drops to 0 once a round has
    // been counted.
    EXPECT_EQ(rooms.find(room)->feeOf(2), 100);
    EXPECT_THAT(rooms.countRound(room, {{1, 0}, {2, 0}}), ElementsAre(Pair(1, 100), Pair(2, 100)));
    EXPECT_EQ(rooms.find(room)->feeOf(2), 0);
    // Starts at 1 because the room above already counts towards the owner's limit.
    for (int i = 1; i < FriendRooms::MostOfOneOwner; ++i)
        EXPECT_TRUE(rooms.open({.owner = 1, .rounds = 4}));
    EXPECT_FALSE(rooms.open({.owner = 1, .rounds = 4}));
    rooms.end(room);
    EXPECT_TRUE(rooms.open({.owner = 1, .rounds = 4}));
}

TEST_F(FriendRoomsTest, WhoHasNoPlaceAnyMoreStillFindsWhatIsHis) {
    const int room = *rooms.open({.owner = 1, .rounds = 4});
    EXPECT_TRUE(rooms.join(2, room) && rooms.join(3, room));
    rooms.countRound(room, {{1, 20}, {2, -20}, {3, 0}});
    // Three ways to lose a seat: the owner leaves, player 2 has his given away, and player 3
    // leaves. Only the last one loses the room from his list; the scores keep all three, even the
    // 0.
    rooms.leave(1, room);
    rooms.giveAway(2, room);
    rooms.leave(3, room);
    EXPECT_THAT(rooms.roomsOf(1), SizeIs(1)) << "he has opened it, and may end it";
    EXPECT_THAT(rooms.roomsOf(2), SizeIs(1)) << "he may come back";
    EXPECT_THAT(rooms.roomsOf(3), IsEmpty()) << "he has left by himself";
    EXPECT_THAT(rooms.scoresOf(room), ElementsAre(Pair(1, 20), Pair(2, -20), Pair(3, 0)));
}

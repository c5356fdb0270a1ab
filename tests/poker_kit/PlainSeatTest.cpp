// A seat whose layout says nothing but what it has.
#include "KitTest.h"

#include <fstream>

// Replaces the player layout by a minimal one and checks where its parts end up at each of the
// four seats. The layout has to be written before the players are seated, because their
// controllers work on the nodes made from it.
TEST_F(KitTest, ASeatKeepsThePlacesOfItsLayout) {
    std::filesystem::create_directories(folder() / "layout");
    // The stream is a temporary, so the file is closed and complete at the end of this statement.
    std::ofstream(folder() / "layout/poker_player.qel") << R"(<Node>
        <Component name="PokerPlayerController"/>
        <Node name="root">
            <Sprite name="avatar" positionY="3"/>
            <Label name="nickname" text="" positionX="7" positionY="120"/>
            <Label name="score" text="" anchorPointX="0" anchorPointY="0" positionX="40" positionY="-50"/>
            <Node name="ok" positionX="60" positionY="11"/>
        </Node>
    </Node>)";
    openTable(4, 25);
    // At the right and top seats the score goes from 40 to -85 and its anchor from 0 to 1, so the
    // text ends there instead of beginning, and the ready sign goes from 60 to -80. Heights stay
    // as written.
    const struct {
        PokerSeat seat;
        float scoreX, scoreAnchor, readyX;
    } cases[] = {{SEAT_ME, 40, 0, 60}, {SEAT_RIGHT, -85, 1, -80}, {SEAT_TOP, -85, 1, -80}, {SEAT_LEFT, 40, 0, 60}};
    for (int position = 1; position <= 4; ++position)
        seat(position, "湖心亭", 9999);
    for (const auto& expected : cases) {
        PokerPlayer* player = players()->getPlayerBySeat(expected.seat);
        ASSERT_TRUE(player);
        player->controller->base(player); // between two hands
        player->controller->readyOK(player, true);
        const auto part = [&](const char* name) { return findBelow(player->view, name); };
        EXPECT_EQ(part("score")->position(), engine::Vec2(expected.scoreX, -50)) << expected.seat;
        EXPECT_EQ(part("score")->anchorPoint(), engine::Vec2(expected.scoreAnchor, 0)) << expected.seat;
        EXPECT_EQ(part("ok")->position(), engine::Vec2(expected.readyX, 11)) << expected.seat;
        EXPECT_EQ(part("nickname")->position(), engine::Vec2(7, 120)) << expected.seat;
        // The layout gives the avatar only a height, so its x stays 0.
        EXPECT_EQ(part("avatar")->position(), engine::Vec2(0, 3)) << expected.seat;
        for (const char* text : {"nickname", "score"})
            EXPECT_TRUE(part(text)->isVisible()) << text << expected.seat;
    }
}

// Who sits where at a poker table, and what a seat shows and opens.
#include "poker_kit/KitTest.h"

namespace {

// Checks how positions of the server turn into seats around the own player, how players leave, and
// what their views show and open. seatsFrom needs only the managers, with a single player who has
// no view, while the other tests open a table and work through the controllers. Both ways change
// the same shared player list, so seatsFrom clears it before each count.
class PlayersTest : public KitTest {
protected:
    // The names of the seats for the positions 1, 2, ..., as the player at `own` sees them.
    static std::string seatsFrom(int own, int playerCount) {
        manager()->setPlayerCount(playerCount);
        players()->clear();
        PokerPlayer* mine = PokerPlayer::create();
        mine->id = Me;
        mine->position = own;
        players()->addPlayer(mine);
        std::string seats;
        // The seat's number picks the letter, so the string relies on the order me, right, top,
        // left from 0. seatsFrom(2, 3) gives "lmr": position 2 is the own one, 3 sits at the right
        // and 1 at the left.
        for (int position = 1; position <= playerCount; ++position)
            seats += "mrtl"[players()->getPlayerSeat(position)];
        return seats;
    }
};

} // namespace

TEST_F(PlayersTest, TheNextPositionSitsAtTheRight) {
    players()->clear();
    EXPECT_EQ(players()->getPlayerSeat(2), SEAT_ME) << "nobody is there to count from";
    // With two players the other one sits opposite, at the top, and with three the top stays
    // empty.
    const std::tuple<int, int, const char*> cases[] = {{1, 2, "mt"},   {2, 2, "tm"},   {1, 3, "mrl"},
                                                       {2, 3, "lmr"},  {3, 3, "rlm"},  {1, 4, "mrtl"},
                                                       {2, 4, "lmrt"}, {3, 4, "tlmr"}, {4, 4, "rtlm"}};
    for (const auto& [own, count, seats] : cases)
        EXPECT_EQ(seatsFrom(own, count), seats);
    // Sets the table to three places, which makes 4 the first position beyond it.
    seatsFrom(1, 3);
    for (int position : {-900, 4, 900})
        EXPECT_EQ(players()->getPlayerSeat(position), SEAT_ME) << "the table has no such place";
}

TEST_F(PlayersTest, WhoLeavesTakesTheSeatAlong) {
    openTable(3, 17);
    PokerPlayer* mine = seat(1, "我", 100);
    // Weak references do not keep the player alive, so they can still be asked after he is gone. A
    // plain pointer such as `left` must not be used after clearLeave.
    const engine::Weak<PokerPlayer> right = seat(2, "云中君", 100);
    PokerPlayer* left = seat(3, "湖心亭", 100);
    const engine::Weak<engine::Node> view = right->view.get();
    // An id that nobody has must remove no one. Then two ways of leaving follow: marked and swept
    // by clearLeave, and directly through the controller.
    players()->deletePlayer(4711);
    left->left = true;
    players()->clearLeave();
    right->controller->leave(right.get());
    EXPECT_EQ(players()->getPlayers(), std::vector<PokerPlayer*>{mine});
    EXPECT_EQ(players()->getPlayerBySeat(SEAT_LEFT), nullptr);
    // The last references may go only with the end of a frame, so the weak ones are checked after
    // it.
    frame();
    EXPECT_FALSE(right) << "nobody keeps a player who is gone";
    EXPECT_FALSE(view);
}

TEST_F(PlayersTest, ASeatShowsWhoSitsThere) {
    openTable(4, 25);
    seat(1, "我", 100);
    PokerPlayer* top = seat(3, "湖心亭", 12345);
    PokerPlayerController* view = top->controller;
    // A hidden label counts as empty, so the checks do not depend on whether the view hides a text
    // or clears it.
    const auto textOf = [&](const char* name) {
        const auto* label = view->reader->find<engine::Label>(name);
        return label->isVisible() ? label->text() : "";
    };
    EXPECT_EQ(textOf("nickname"), "湖心亭");
    // Scores are shown in units of 10000 with one decimal: 12345 is 1.2345 units and becomes 1.2.
    EXPECT_EQ(textOf("score"), "1.2万");
    view->nickname("");
    view->score(-1);
    EXPECT_EQ(textOf("nickname") + textOf("score"), "");
    view->base(top); // the next hand
    view->score(3000000000);
    EXPECT_EQ(textOf("nickname"), "湖心亭");
    EXPECT_EQ(textOf("score"), "300000.0万");

    const auto* figure = view->reader->find<engine::Sprite>("avatar");
    const engine::Node* root = view->reader->find("root");
    view->animation(top, PokerPlayerController::Smile);
    EXPECT_EQ(figure->childCount(), 0u) << "the figure of a level has no faces";
    view->role(true, top->gender);
    view->animation(top, PokerPlayerController::Smile);
    EXPECT_EQ(figure->childCount(), 1u);
    view->bankerMark(top, true);
    // Marking twice must not add a second mark, since the single removal below has to leave none.
    view->bankerMark(top, true);
    view->bankerMark(top, false);
    EXPECT_FALSE(root->childByName("dizhuMark"));
    // Three seconds later the smile is still there. Only giving up the role takes it off the
    // figure.
    pass(3);
    EXPECT_EQ(figure->childCount(), 1u) << "he has won";
    view->role(false, top->gender);
    EXPECT_EQ(figure->childCount(), 0u);
    pass(1);
    EXPECT_FALSE(findBelow(top->view, "cloud")) << "clouds pass";
}

TEST_F(PlayersTest, ATapOnASeatTellsWhoItIsButNotThroughTheOwnHand) {
    std::filesystem::create_directories(folder() / "layout");
    for (const char* popup : {"userinfo", "poker_playerinfo"})
        std::ofstream(folder() / "layout" / (std::string(popup) + ".qel")) << "<Node name='" << popup << "'/>";
    openTable(3, 17);
    PokerPlayer* mine = seat(1, "我", 100);
    PokerPlayer* right = seat(2, "云中君", 100);
    // Two hand sizes move the first card to different places, and the touch has to stay with the
    // cards at both.
    for (const int count : {17, 33}) {
        PokerCardGroup::inhandCardDelete(cards, SEAT_ME);
        PokerCardGroup::inhandCardShow(cards, SEAT_ME, Cards(std::size_t(count), 3));
        frame();
        const engine::Rect first = hand()[0]->boundingBox();
        // Two units inside the left edge of the first card, at half its height, where the hand
        // ends and the own seat may lie beneath.
        const engine::Vec2 edge(first.x + 2, first.y + first.height / 2);
        engine::input().touchBegan(0, edge);
        engine::input().touchEnded(0, edge);
        frame();
        EXPECT_FALSE(find("userinfo")) << count;
    }
    // The hand of 33 cards is still on the table, so this also shows that the seat can be reached
    // beside it.
    tap(mine->view->childByName("btn"));
    EXPECT_TRUE(find("userinfo"));
    tap(right->view->childByName("btn"));
    ASSERT_TRUE(find("poker_playerinfo"));
    const User* shown = find("poker_playerinfo")->userData<User>();
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->id, right->id);
    EXPECT_EQ(shown->realName, "云中君");
}

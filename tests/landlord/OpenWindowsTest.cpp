// What a player has open over a landlord table, when it needs him.
#include "app/Commands.h"
#include "app/GameApplication.h"
#include "hall/Hall.h"
#include "landlord/TableTest.h"

// Plays at a real table against a test hall and watches what becomes of windows the player has
// opened. Every test begins with comeIn(), which has to sign in and load the game data before a
// table can be entered. Windows are kept as weak references, so one that the table has closed and
// destroyed reads as not open.
class OpenLandlordWindows : public TableTest {
protected:
    void comeIn() {
        openWindow();
        startUp({.game = server.url()});
        registerCommands(*GameApplication::getInstance(), true);
        signIn();
        loadGameData();
    }
    static bool isOpen(const engine::Weak<engine::Node>& window) { return window && window->isRunning(); }
};

TEST_F(OpenLandlordWindows, GoWhenCardsAreDealtAndWhenAThirdOfTheOwnTimeHasRun) {
    comeIn();
    enterTable(NormalZone);
    ASSERT_TRUE(press(tag::Start));
    tap("optionBtn");
    const engine::Weak<engine::Node> settings = find("popup");
    ASSERT_TRUE(isOpen(settings));
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning; }));
    EXPECT_FALSE(isOpen(settings));

    ASSERT_TRUE(playUntil([this] { return button(tag::RobYes); }));
    tap("quitBtn");
    const engine::Weak<engine::Node> question = find("popup");
    table()->onGameBets();
    const engine::Weak<engine::Node> multiples = find("bets");
    // The first closing falls between 9 and 11 seconds after the question, and both windows must
    // go together.
    pass(9);
    EXPECT_TRUE(isOpen(multiples) && isOpen(question));
    look("before-the-call");
    pass(2);
    look("after-the-call");
    EXPECT_FALSE(isOpen(multiples) || isOpen(question));
    EXPECT_TRUE(button(tag::RobYes));
    EXPECT_TRUE(table()) << "nobody has answered that he leaves";

    tap("optionBtn");
    const engine::Weak<engine::Node> later = find("popup");
    // These 12 seconds start at about 11, so the window still stands at about 23 and has to be
    // gone by about 28.
    pass(12);
    EXPECT_TRUE(isOpen(later)) << "he has been called, and has time";
    ASSERT_TRUE(playUntil([&] { return !isOpen(later); }, 5)) << "the house would play for him";
    EXPECT_TRUE(button(tag::RobYes));
}

TEST_F(OpenLandlordWindows, StayUntilTheLastCallWhenTheyHaveJustCome) {
    comeIn();
    enterTable(NormalZone);
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return button(tag::RobYes); }));
    // At 9.7 seconds the window opens just before the first closing. It must outlive that one,
    // being open at 12.7, and go within 14 more.
    pass(9.7);
    tap("optionBtn");
    const engine::Weak<engine::Node> settings = find("popup");
    pass(3);
    EXPECT_TRUE(isOpen(settings));
    EXPECT_TRUE(playUntil([&] { return !isOpen(settings); }, 14));
    EXPECT_TRUE(button(tag::RobYes)) << "there is time to answer";
}

TEST_F(OpenLandlordWindows, LieBelowTheWordsAboutALostLine) {
    comeIn();
    enterTable(NormalZone);
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return button(tag::RobYes); }));
    tap("optionBtn");
    const engine::Weak<engine::Node> settings = find("popup");
    // The settings are open before the line is cut, so the message has to come up over them and
    // still take the tap on its button.
    server.landlord().cutLines();
    ASSERT_TRUE(playUntil([] { return isShown("msg"); }, 10));
    pass(0.3);
    look("lost-over-settings");
    tap("ok");
    EXPECT_TRUE(playUntil([this] { return !table(); }, 10)) << "it leads to the hall";
}

// Whoever has just tapped something there, perhaps twice, does not mean the button that appears.
TEST_F(OpenLandlordWindows, AnInvitationTakesNoTapAtFirst) {
    int room = 0;
    comeIn();
    server.visit([&](hall::Hall& hall) {
        room =
            *hall.rooms.open({.owner = session()->user.id, .zone = FriendZone, .rounds = 1, .stake = 20, .fee = 300});
    });
    enterTable(FriendZone, room);
    const auto invite = [this] { return table()->childByTag(tag::InviteButton); };
    ASSERT_TRUE(playUntil([&] { return invite(); }, 10));
    // The button ignores a tap one second after it was found and takes one a second later.
    pass(1);
    tap(invite());
    EXPECT_FALSE(isShown("board"));
    pass(1);
    tap(invite());
    EXPECT_TRUE(isShown("board"));
}

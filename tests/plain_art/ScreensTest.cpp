// Screens without the layouts that only our code asks for. Others bring none of them.
#include "engine/ui/Button.h"
#include "support/ScreenTest.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace {

// Opens screens of the client while chosen layouts are missing, and checks that the player still
// gets on. leaveOut builds a copy of the main resources out of links, without the layouts named,
// and puts it into the search paths. It has to be called before the window opens, as both tests
// do. One test then goes from the login to the choice of a game, the other meets two questions
// whose popups are gone.
class PlainScreens : public ScreenTest {
protected:
    void leaveOut(const std::vector<std::string>& layouts) {
        const fs::path ours = engine::resourceFolder() / "main_resources";
        const fs::path theirs = folder() / "theirs";
        fs::create_directories(theirs / "layout");
        // Everything beside the layouts is linked whole. The layout folder has to be a real one,
        // since single files are to be missing from it.
        for (const auto& entry : fs::directory_iterator(ours))
            if (entry.path().filename() != "layout") fs::create_symlink(entry, theirs / entry.path().filename());
        for (const auto& entry : fs::directory_iterator(ours / "layout"))
            if (std::ranges::find(layouts, entry.path().stem().string()) == layouts.end())
                fs::create_symlink(entry, theirs / "layout" / entry.path().filename());
        // The test's own folder still comes first, and the reduced copy stands where the full main
        // resources would be.
        engine::files().setSearchPaths({folder().string(), "app_resources", theirs.string()});
    }
};

TEST_F(PlainScreens, LeadAGuestToTheGames) {
    leaveOut({"button"});
    openWindow();
    startUp({.game = server.url()});
    registerCommands(*GameApplication::getInstance(), true);
    bus()->invoke("config", "set LOGIN_TYPE guest;mobile");
    show("login");
    look("plain-login");
    tap("guest");
    ASSERT_TRUE(frameUntil([] { return isShown("gameslistview"); }));
    pass(1);
    look("plain-lobby");
    tap("close"); // the notice of the day
    pass(1);
    hear("showZones");
    tap("btn_game_type_21.png");
    pass(0.5);
    EXPECT_THAT(heard, testing::ElementsAre("showZones 1"));
}

TEST_F(PlainScreens, AskWhatTheyHaveNoPopupOfTheirOwnFor) {
    leaveOut({"confirm_poor", "confirm_room"});
    openLobby();
    director()->addNode("layout/roomcreate.qel");
    pass(0.5);
    settle();
    tap("create");
    pass(0.5);
    look("plain-room");
    // The message has to show up in a node named msg although confirm_room is missing.
    EXPECT_EQ(textOf("msg"), "就这样创建斗地主房间吗？");
    hear("joinRoom");
    tap("ok");
    settle();
    // One touch on ok may ask for the room only once.
    EXPECT_EQ(heard.size(), 1u);
    pass(4); // the tip has gone

    bus()->invoke("missingCoins", "0");
    settle();
    look("plain-poor");
    EXPECT_THAT(textOf("msg"), testing::StartsWith(text("match_text_score_low")));
}

} // namespace

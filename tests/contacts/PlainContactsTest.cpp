// The contacts of layouts that say nothing but what they have.
#include "support/ScreenTest.h"

namespace {

// In both tests bringWithout comes before openGroup, so that the shortened layout already lies in
// the test's folder when the screens are opened.
class PlainContactsTest : public ScreenTest {
protected:
    // The hall's own layout without this line.
    void bringWithout(const std::string& name, const std::string& line) {
        std::string layout = engine::files().readText("layout/" + name + ".qel");
        const std::size_t place = layout.find(line);
        // The line has to stand in the layout character for character. If it does not, the failure
        // shows here and no file is written, since the ASSERT leaves this helper.
        ASSERT_NE(place, layout.npos);
        std::filesystem::create_directories(folder() / "layout");
        std::ofstream(folder() / "layout" / (name + ".qel")) << layout.erase(place, line.size());
    }
    // A group of the hall, which nobody leaves.
    void openGroup() {
        openLobby({1334, 1000});
        answer("/rest/friend2/contacts2", R"([{"a":"g","e":9,"b":"大厅"}])");
        answer("/rest/group2/Group/9", R"({"a":"大厅","l":"","h":1})");
        tap("addFriBtn");
        settle();
        tap("groupBtn");
        settle();
        tap(findBelow(find<engine::ListView>("friendList")->item(1), "btn"));
        settle();
        look("plain-contacts");
    }
};

} // namespace

TEST_F(PlainContactsTest, APanelStandsAtItsPlaceOnATabletToo) {
    bringWithout("socialfriendlist", R"(<Component name="TallWindow"/>)");
    openGroup();
    const engine::Node* panel = find("btn_block");
    ASSERT_TRUE(panel);
    // Climbs from the button to the ancestor tagged 1000. If there is none, the assignment yields
    // null and the test ends there instead of reading the tag of a null node.
    while (panel->tag() != 1000)
        ASSERT_TRUE(panel = panel->parent());
    EXPECT_EQ(panel->position(), find("NodeVec2")->position());
}

TEST_F(PlainContactsTest, AButtonStaysThoughAnotherIsHidden) {
    bringWithout("socialfriendlist_groupinfo", R"(<Node name="blockAlone" positionX="275" positionY="93"/>)");
    openGroup();
    EXPECT_FALSE(isShown("btn_leave"));
    // The button keeps its 445 and does not go to the 275 of the line that was cut.
    EXPECT_EQ(find("btn_block")->position(), engine::Vec2(445, 93));
}

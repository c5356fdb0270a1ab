// What the client does with layouts that have little in common with ours.
#include "engine/draw/Sprite.h"
#include "engine/ui/ScrollView.h"
#include "framework/QELVisibleRect.h"
#include "plain_art/OtherLayouts.h"
#include "poker/PokerTest.h"

using engine::Vec2;

namespace {

// Runs the client against the foreign layouts of OtherLayouts.h, at a poker table and on the
// hall's screens. WithOtherLayouts is laid over a fixture and writes those layouts into the
// fixture's folder, so that the tests open windows which find them. Each test then checks two
// things: that the client places, sizes or hides what it has to, and that it copes with whatever
// these layouts do differently.
template <class Base>
class WithOtherLayouts : public Base {
protected:
    // The base is constructed first, so folder() can be used here, and the files are written
    // before SetUp or a test body asks for a layout.
    WithOtherLayouts() { plain_art::useOtherLayouts(this->folder()); }
};

using OtherTables = WithOtherLayouts<PokerTest>;
using OtherScreens = WithOtherLayouts<ScreenTest>;

TEST_F(OtherTables, OfferWhatTheirBarHas) {
    openTable(TwoPlayers);
    // The bar declares chatBtn just like its other buttons, so it is the client that has to hide
    // it at a table for two.
    EXPECT_FALSE(isShown("chatBtn"));
    ASSERT_TRUE(playUntil([] { return isShown("helpBtn"); }, 10));

    tap("langBtn");
    ASSERT_TRUE(isShown("dialect"));
    // Neither the root nor the label of poker_language has a position, so the label's origin meets
    // that of langNode only if the popup hangs there.
    EXPECT_EQ(find("dialect")->toWorldSpace({}), find("langNode")->toWorldSpace({}));
    pass(0.5);
    tap("langBtn");
    pass(0.5);
    EXPECT_FALSE(isShown("dialect"));

    tap("helpBtn");
    ASSERT_TRUE(isShown("ruleNode"));
    look("other-rules");
    // The layout gives its root no place, so the client sets it from the window's height: 750
    // would give (87, 280).
    EXPECT_EQ(find("ruleNode")->toWorldSpace({}), Vec2(87, qel::QELVisibleRect::getVisibleSize().height - 470));
    EXPECT_FALSE(isShown("close"));
    EXPECT_NE(textOf("desc"), "");
}

TEST_F(OtherScreens, ShowPicturesWhereAPostHasThem) {
    openLobby();
    answer("/rest/sns2/shares", R"({"z":{"n":1,"A":"广场","B":2},"p":[],"o":[{"n":5,"h":"a","v":"b"}]})");
    // Two pictures are named here, parted by a semicolon, hence the two sprites expected below.
    answer("/rest/sns2/share/5", R"({"o":[{"n":5,"v":"湖边起风了","w":"/upload/lake.jpg;/upload/tea.jpg"}]})");
    for (const char* key : {"HOST_UPLOAD", "HOST_DNLOAD"})
        bus()->invoke("config", std::string("set ") + key + " " + server.url());
    bus()->invoke("showShare", "");
    settle();
    look("other-post");
    EXPECT_FALSE(isShown("curSessionName"));

    std::vector<engine::Node*> pictures;
    for (const auto& cell : find("shareimage")->parent()->children())
        if (engine::Node* picture = cell->childByName("sprite")) pictures.push_back(picture);
    ASSERT_EQ(pictures.size(), 2u);
    // In the layouts shareimage stands at (90, 100) and the sprite at (-5, 7) within its cell, so
    // the first picture is due at (85, 107) and the second at (225, 107).
    Vec2 place = find("shareimage")->position() + Vec2(-5, 7);
    for (engine::Node* picture : pictures) {
        ASSERT_TRUE(picture->isVisibleInTree());
        EXPECT_FLOAT_EQ(picture->boundingBox().width, 120);
        EXPECT_FLOAT_EQ(picture->boundingBox().height, 130);
        EXPECT_EQ(picture->parent()->position() + picture->position(), place);
        // The layout makes this button 20 by 20 and stretches it threefold in width; the client
        // has to bring it to a square of 150 all the same.
        EXPECT_EQ(picture->parent()->childByName("bt")->boundingBox().size(), engine::Size(150, 150));
        place.x += 140;
    }
}

TEST_F(OtherScreens, ListGamesForARoomInAScrollView) {
    openLobby();
    director()->addNode("layout/roomcreate.qel");
    pass(0.5);
    settle();
    look("other-room");
    auto* list = find<engine::ScrollView>("gameList");
    const auto& rows = list->innerContainer()->children();
    ASSERT_GT(rows.size(), 1u);
    // 420 is the height of gameList, so this is its upper edge. Rows are 64 high and are measured
    // at their lower edge, hence the subtraction before the first comparison.
    float top = list->toWorldSpace({0, 420}).y;
    for (const auto& row : rows) {
        top -= 64;
        EXPECT_EQ(row->toWorldSpace({}).y, top) << "one below the other";
    }
    auto* second = findBelow(rows[1], "btn");
    tap(second);
    settle();
    EXPECT_FALSE(engine::as<engine::Button>(second)->isEnabled());
    EXPECT_GT(find("contentNode")->childCount(), 0u) << "the questions about that game";
}

} // namespace

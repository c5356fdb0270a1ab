/*
 * Checks the fades and the arrow that a layout sets at the ends of a list. The tests write a small
 * layout into the test's folder, load it with the real list_ends.qel, fill the list with bare
 * rows, and read opacity, place and visibility after a frame has passed. The first child of the
 * included ends is the upper fade, the second the lower one, the third the arrow, so the order in
 * that layout matters here.
 */
#include "PopupTest.h"

#include "engine/ui/ListView.h"

#include <fstream>

using namespace engine;

// Two lists in one layout, as one component serves both.
TEST_F(PopupTest, AListFadesWhereItGoesOn) {
    std::filesystem::create_directories(folder() / "layout");
    // The stream is a temporary and closes at the end of this statement, so the file is complete
    // before addNode reads it.
    std::ofstream(folder() / "layout" / "lists.qel")
        << "<Node><ListView name='left' direction='Vertical' width='300' height='200' positionX='50' positionY='100'/>"
           "<Include name='leftEnds' src='layout/list_ends.qel'/>"
           "<ListView name='right' direction='Vertical' width='300' height='300' positionX='450' positionY='100'/>"
           "<Include name='rightEnds' src='layout/list_ends.qel'/></Node>";
    // The test's folder comes first for the layout just written; list_ends.qel is found in
    // main_resources.
    files().setSearchPaths({folder().string(), "main_resources"});
    director()->addNode("layout/lists.qel");

    // The middles lie 8.5 inside the edges of the list. The left one reaches from 100 to 300,
    // which gives 108.5 and 291.5, and its x is 50 + 300 / 2 = 200.
    const struct {
        const char* list;
        const char* ends;
        Vec2 upper, lower; // the middles of what fades
    } cases[] = {{"left", "leftEnds", {200, 291.5f}, {200, 108.5f}},
                 {"right", "rightEnds", {600, 391.5f}, {600, 108.5f}}};
    for (const auto& [name, ends, upperPlace, lowerPlace] : cases) {
        auto* list = find<ListView>(name);
        const Node* upper = find(ends)->children()[0];
        const Node* lower = find(ends)->children()[1];
        const auto expectShown = [&](int atTop, int atBottom) {
            frame();
            EXPECT_EQ(upper->opacity(), atTop) << name;
            EXPECT_EQ(lower->opacity(), atBottom) << name;
        };
        // An empty list goes on nowhere, so neither end fades.
        expectShown(0, 0);
        for (int i = 0; i < 5; ++i) {
            Node* row = Node::create();
            row->setContentSize({100, 100});
            list->pushBackItem(row);
        }
        list->jumpToTop();
        expectShown(0, 255);
        // Five rows are 500 high in a list of 200 or 300, so halfway there is more on both sides.
        list->jumpToPercent({0, 50});
        expectShown(255, 255);
        list->jumpToBottom();
        expectShown(255, 0);
        pass(1);
        EXPECT_LT(upper->position().distance(upperPlace), 0.1f) << name;
        EXPECT_LT(lower->position().distance(lowerPlace), 0.1f) << name;
    }
}

// The list is 210 high, and its rows 100.
TEST_F(PopupTest, AListTellsOfRowsThatDoNotLookOut) {
    std::filesystem::create_directories(folder() / "layout");
    std::ofstream(folder() / "layout" / "list.qel")
        << "<Node><ListView name='list' direction='Vertical' width='300' height='210' positionX='50' positionY='100'/>"
           "<Include name='ends' src='layout/list_ends.qel'/></Node>";
    files().setSearchPaths({folder().string(), "main_resources"});
    director()->addNode("layout/list.qel");
    auto* list = find<ListView>("list");
    const Node* lower = find("ends")->children()[1];
    const Node* arrow = find("ends")->children()[2];
    // Rows are replaced and laid out before the jump, so that the top is that of the new rows. The
    // second that passes gives the arrow time to come or go.
    const auto fill = [&](int rows, float height) {
        list->removeAllItems();
        for (int i = 0; i < rows; ++i) {
            Node* row = Node::create();
            row->setContentSize({100, height});
            list->pushBackItem(row);
        }
        list->layOut();
        list->jumpToTop();
        pass(1);
    };
    // Two rows fill 200 of 210, and the 10 left over show too little of the third, so the arrow
    // has to tell of it.
    fill(5, 100);
    EXPECT_TRUE(arrow->isVisible());
    list->jumpToPercent({0, 50});
    frame();
    EXPECT_FALSE(arrow->isVisible()) << "he has found them";
    // Two rows take 180, so 30 of the third look out, and the lower fade is as high as that strip.
    fill(5, 90);
    EXPECT_FALSE(arrow->isVisible()) << "the words of the next row look out";
    EXPECT_NEAR(lower->contentSize().height, 30, 1) << "the rows that stand in full stay clear";
    fill(5, 80);
    EXPECT_FALSE(arrow->isVisible()) << "half a row looks out";
    // Two rows make 216, just 6 more than the list shows.
    fill(2, 108);
    EXPECT_FALSE(arrow->isVisible());
    EXPECT_EQ(lower->opacity(), 0) << "nothing follows that is worth a way";
}

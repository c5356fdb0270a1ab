#include "PopupTest.h"

#include "engine/ui/ListView.h"

#include <fstream>

using namespace engine;

// Two lists in one layout: the row that goes on fades, the first and the last one are seen in full.
TEST_F(PopupTest, AListFadesWhereItGoesOn) {
    std::filesystem::create_directories(folder() / "layout");
    std::ofstream(folder() / "layout" / "lists.qel")
        << "<Node><ListView name='down' direction='Vertical' width='300' height='200' positionX='50' positionY='100'/>"
           "<Include name='downEnds' src='layout/list_ends.qel'/>"
           "<ListView name='along' direction='Horizontal' width='300' height='200' positionX='450' positionY='100'/>"
           "<Include name='alongEnds' src='layout/list_ends.qel'/></Node>";
    files().setSearchPaths({folder().string(), "main_resources"});
    director()->addNode("layout/lists.qel");

    const struct {
        const char* list;
        const char* ends;
        Vec2 first, last; // the middles of what fades
    } cases[] = {{"down", "downEnds", {200, 276}, {200, 124}}, {"along", "alongEnds", {474, 200}, {726, 200}}};
    for (const auto& [name, ends, firstPlace, lastPlace] : cases) {
        auto* list = find<ListView>(name);
        const Node* first = find(ends)->children()[0];
        const Node* last = find(ends)->children()[1];
        const auto expectShown = [&](int atFirst, int atLast) {
            frame();
            EXPECT_EQ(first->opacity(), atFirst) << name;
            EXPECT_EQ(last->opacity(), atLast) << name;
        };
        expectShown(0, 0);
        for (int i = 0; i < 5; ++i) {
            Node* row = Node::create();
            row->setContentSize({100, 100});
            list->pushBackItem(row);
        }
        list->layOut();
        list->jumpToPercent({0, 0});
        expectShown(0, 255);
        list->jumpToPercent({50, 50});
        expectShown(255, 255);
        list->jumpToPercent({100, 100});
        expectShown(255, 0);
        EXPECT_EQ(first->position(), firstPlace) << name;
        EXPECT_EQ(last->position(), lastPlace) << name;
    }
}

// Lists that the hall fills.
#include "ui/RowList.h"
#include "framework/JsonUtil.h"
#include "support/ScreenTest.h"

#include <fstream>

namespace {

// The smallest screen that uses a RowList: load asks for an address, and the reply is turned into
// one row per entry.
class ListScreen : public qel::QELController {
public:
    void onEnter() override {
        QELController::onEnter();
        // The list has to be opened before the first load, and the view must exist by then, so
        // this waits for onEnter.
        rows.open(this, "listView", "layout/entry.qel");
    }
    void load(const std::string& url) {
        rows.load(url, {}, [this](const rapidjson::Document& reply) {
            rows.show(JsonUtil::getArray(reply), [](qel::QELReader* row, const rapidjson::Value& entry) {
                // An entry that is not a string still gets a row, with an empty name.
                row->setLabelString("name", entry.IsString() ? entry.GetString() : "");
            });
        });
    }
    ui::RowList rows;

    QEL_COMPONENT(ListScreen)
};

class RowListTest : public ScreenTest {
protected:
    // The layouts must be on disk before show reads them. The row is 120.7 high on purpose: the
    // list counts it as 120, which the heights checked below rely on.
    RowListTest() {
        std::filesystem::create_directories(folder() / "layout");
        std::ofstream(folder() / "layout/entry.qel")
            << "<Node width='300' height='120.7'><Label name='name' text=''/></Node>";
        std::ofstream(folder() / "layout/entries.qel")
            << "<Scene><Component name='ListScreen'/>"
               "<ListView name='listView' width='400' height='300'/></Scene>";
        openWindow();
        show("entries");
        // The controller belongs to the running scene, so the pointer is good for as long as this
        // scene is shown.
        screen = qel::findController<ListScreen>(engine::director().runningScene());
    }
    std::vector<std::string> shown() const {
        std::vector<std::string> names;
        for (engine::Node* item : screen->rows.view()->items())
            names.push_back(engine::as<engine::Label>(item->childByName("name"))->text());
        return names;
    }
    ListScreen* screen = nullptr;
};

} // namespace

TEST_F(RowListTest, ShowsWhatWasAskedForLastAndSaysWhenItWaitsOrHasNothing) {
    answer("/today", R"(["old"])");
    answer("/week", R"(["a", "b", "c"])");
    answer("/empty", "[]");
    // The first answer comes after the second one, and must not replace it.
    server.misbehave("/today", hall::Fault::late(0.2));
    screen->load("/today");
    screen->load("/week");
    EXPECT_TRUE(screen->rows.view()->childByName("node_waiting_data"));
    settle();
    EXPECT_EQ(shown(), (std::vector<std::string>{"a", "b", "c"}));
    // Three rows of 120 make 360. With the fraction kept it would be 362.1.
    EXPECT_EQ(screen->rows.view()->innerSize(), engine::Size(400, 360));
    EXPECT_FALSE(screen->rows.view()->childByName("node_waiting_data"));

    // Refuses one request; the next load of the same address gets the empty list.
    server.misbehave("/empty", hall::Fault::refuse(500));
    screen->load("/empty");
    settle();
    EXPECT_EQ(shown().size(), 3u) << "a failure takes nothing away";
    EXPECT_FALSE(find("node_waiting_datanone"));
    screen->load("/empty");
    settle();
    EXPECT_TRUE(shown().empty());
    EXPECT_TRUE(find("node_waiting_datanone"));
}

TEST_F(RowListTest, AsksASilentHallAgainUntilItAnswers) {
    answer("/today", R"(["a"])");
    answer("/week", R"(["b"])");
    // Two refusals in a row: the first load and the repeat after five seconds fail, and the repeat
    // after that succeeds.
    server.misbehave("/today", hall::Fault::refuse(500), 2);
    screen->load("/today");
    settle();
    EXPECT_TRUE(find("tip"));
    pass(5.1);
    settle();
    EXPECT_FALSE(find("tip")) << "it is said once";
    pass(5.1);
    settle();
    EXPECT_EQ(shown(), std::vector<std::string>{"a"});

    // A list that waits for its repeat is given up as soon as another one is loaded.
    server.misbehave("/today", hall::Fault::refuse(500));
    screen->load("/today");
    settle();
    screen->load("/week");
    settle();
    server.misbehave("/week", hall::Fault::refuse(404));
    screen->load("/week");
    settle();
    // Longer than the five seconds between attempts, so a repeat that was still planned would show
    // up in the counts.
    pass(6);
    settle();
    EXPECT_EQ(shown(), std::vector<std::string>{"b"}) << "nobody waits for the other list any more";
    // Two refused, one answered, and the one that was given up make four.
    EXPECT_EQ(server.requests("/today").size(), 4u);
    EXPECT_EQ(server.requests("/week").size(), 2u) << "a refusal is an answer";
}

TEST_F(RowListTest, KeepsThePlaceInWhatOneReadsAndBeginsOthersAtTheTop) {
    answer("/today", R"(["a", "b", "c", "d", "e", "f"])");
    answer("/week", R"(["1", "2", "3", "4", "5", "6"])");
    screen->load("/today");
    settle();
    const float top = screen->rows.view()->innerPosition().y;
    // Six rows of 120 are 720 high in a view of 300, which leaves 420 to scroll, so 200 is within
    // reach.
    screen->rows.view()->setInnerPosition({0, top + 200});
    screen->load("/today");
    settle();
    EXPECT_EQ(screen->rows.view()->innerPosition().y, top + 200);
    // Another address counts as another list and starts at the top, though it is just as long.
    screen->load("/week");
    settle();
    EXPECT_EQ(screen->rows.view()->innerPosition().y, top);
}

TEST_F(RowListTest, BuildsALongListWithoutAHalt) {
    std::string many = "[\"0\"";
    for (int i = 1; i < 100; ++i)
        many += ", \"" + std::to_string(i) + '"';
    answer("/many", many + "]");
    screen->load("/many");
    // Stops at the first frame with rows, when the list is still being built. A wait for
    // everything would hide that it is built in parts.
    ASSERT_TRUE(frameUntil([this] { return !shown().empty(); }));
    EXPECT_GT(shown().size(), 2u) << "what can be seen is there";
    EXPECT_LT(shown().size(), 50u);
    pass(1);
    ASSERT_EQ(shown().size(), 100u);
    EXPECT_EQ(shown().back(), "99");
    EXPECT_EQ(screen->rows.view()->innerSize().height, 12000);

    screen->load("/many");
    // Catches the list in the middle of being built again, so that the next load has to stop the
    // remaining rows from being added.
    ASSERT_TRUE(frameUntil([this] { return shown().size() < 50; }));
    answer("/few", R"(["a"])");
    screen->load("/few");
    settle();
    pass(1);
    EXPECT_EQ(shown(), std::vector<std::string>{"a"}) << "the rest of the old list is not wanted any more";
}

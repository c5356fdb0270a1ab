/*
 * These tests fill a horizontal strip with the items that a local hall reports and tap them. The
 * fixture points the director at that hall, and show() sets the answer, asks for the list and
 * waits until it has been dealt with. Items stand two to a column, which cell() undoes to find one
 * by its number. A tapped item reports its code and id through a callback, which the fixture
 * gathers in spent.
 */
#include "PopupTest.h"

#include "engine/ui/ListView.h"
#include "hall/Rehearsal.h"
#include "ui/MainUtil.h"

#include <gmock/gmock.h>

using namespace engine;

namespace {

// A chat panel with the strip in it, and a hall that tells what the user has.
class ItemStrip : public PopupTest {
protected:
    void SetUp() override {
        PopupTest::SetUp();
        ASSERT_TRUE(hall.start());
        director()->httpBaseUrl = hall.url();
        // An answer kept from an earlier request would hide the one this test sets.
        director()->clearHttpCache();
        panel = Node::create();
        scene->addChild(panel);
        list = ListView::create();
        list->setDirection(ScrollView::Direction::Horizontal);
        list->setContentSize({600, 300});
        panel->addChild(list);
    }

    void show(const std::string& type, const std::string& items) {
        hall.answer("/rest/game2/properties/" + type, [=](const hall::Request&) { return hall::Reply{200, items}; });
        MainUtil::showPropertyList(type, list, panel, [this](const std::string& code, int id) {
            spent.push_back(code + ' ' + std::to_string(id));
        });
        // The hall must have seen the request, and the director must have let go of the panel,
        // before the strip can be read.
        const auto isThere = [&] { return !hall.requests("/rest/game2/properties/" + type).empty(); };
        EXPECT_TRUE(frameUntil([&] { return isThere() && !director()->isValidTarget(panel); }));
    }
    // Item 3, for example, is the second child of column 1. The result is null where a column or
    // its second cell does not exist.
    Node* cell(std::size_t index) const {
        const Node* column = list->item(index / 2);
        return column && column->childCount() > index % 2 ? column->children()[index % 2].get() : nullptr;
    }
    // Which parts of a cell are seen, and what they say.
    std::string read(std::size_t index) const {
        // A label gives its text and another part its name, in the order of the list below: a
        // visible tag, a quantity of 2 and a blank read "tag x2 blank".
        std::string seen;
        for (const char* name : {"tag", "bean", "money", "quantity", "blank"}) {
            Node* part = cell(index)->childByName(name);
            if (!part->isVisible()) continue;
            const auto* label = as<Label>(part);
            seen += (seen.empty() ? "" : " ") + std::string(label ? label->text() : name);
        }
        return seen;
    }

    hall::Rehearsal hall;
    Node* panel = nullptr;
    ListView* list = nullptr;
    std::vector<std::string> spent;
};

} // namespace

TEST_F(ItemStrip, ShowsWhatTheUserHasOrCanBuy) {
    show("game", R"([{"24":1,"P":1,"35":2,"14":"-101","e":0},
                     {"24":2,"P":0,"35":0,"14":"-202","e":300},
                     {"24":3,"P":0,"35":9,"14":"-777","e":300},
                     {"24":4,"P":0,"35":0,"14":"-203","e":0}])");
    frame();
    look("items");
    // Item 3 is left out, so items 1 and 2 share the first column and cell(2) is item 4.
    ASSERT_EQ(list->itemCount(), 2) << "an item without an animation is left out, an odd one stands alone";
    EXPECT_EQ(list->innerSize().height, 300);
    EXPECT_EQ(cell(0)->position(), Vec2(20, 20));
    EXPECT_EQ(cell(1)->position(), Vec2(20, 160));
    EXPECT_EQ(read(0), "tag x2 blank");
    EXPECT_EQ(read(1), "bean 300 blank");
    EXPECT_EQ(read(2), "");
    EXPECT_EQ(cell(0)->childByName("picture")->childByName("icon")->boundingBox().size(), (Size{95, 95}));
    EXPECT_EQ(cell(0)->childByName("btn")->opacity(), 70);

    // A refusal leaves the strip as it is; an empty list empties it.
    hall.misbehave("/rest/game2/properties/sns", hall::Fault::refuse(500));
    // The fault spoils one request only: the first show() is refused and the second gets the empty
    // list.
    show("sns", "[]");
    EXPECT_EQ(list->itemCount(), 2);
    show("sns", "[]");
    EXPECT_EQ(list->itemCount(), 0);
}

TEST_F(ItemStrip, SpendsTheItemThatIsTapped) {
    show("sns", R"([{"24":5,"P":0,"35":2,"14":"-101","e":0},
                    {"24":6,"P":11,"35":1,"14":"-301","e":500},
                    {"24":7,"P":2,"35":1,"14":"-301","e":500}])");
    for (std::size_t i = 0; i < 3; ++i) {
        frame();
        tap(cell(i)->childByName("btn"));
        EXPECT_FALSE(panel->isVisible());
        // Spending hides the panel, which has to be seen again before the next cell can be tapped.
        panel->setVisible(true);
    }
    // The last two items share their code and price and differ in P, 11 against 2, which changes
    // the two numbers after the price.
    EXPECT_THAT(spent, testing::ElementsAre("-101 5", "-301|500|3|-1 6", "-301|500|1|0 7"));
}

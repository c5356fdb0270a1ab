/*
 * Checks scrolling, gliding, the wheel, pages and the placing of children. Most tests start from
 * the list built in SetUp, move it with touches at window positions and compare its inner position
 * and what its buttons heard. The finger's first 10 units decide between press and scroll and do
 * not move the content, so a drag of 110 scrolls by 100. Changes to the items take effect at the
 * next layout, which comes with a frame or with layOut.
 */
#include "WidgetTest.h"
#include "engine/ui/Button.h"
#include "engine/ui/Menu.h"
#include "engine/ui/PageView.h"
#include "engine/ui/Slider.h"

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

// A list of ten buttons, 100 high each, in a view of 300 x 400 at (100, 100).
class ScrollViewTest : public WidgetTest {
protected:
    void SetUp() override {
        WidgetTest::SetUp();
        list = ListView::create();
        list->setContentSize({300, 400});
        list->setPosition(100, 100);
        for (int i = 0; i < 10; ++i)
            addButton(list, std::to_string(i), {0, 0, 300, 100});
        scene->addChild(list);
        // Lays the items out, so that each test starts at the top.
        frame();
    }

    // The lower edge of the content measured from that of the view. With 1000 in a view of 400 it
    // is 400 - 1000 = -600 at the top of the list and 0 at its end, and it grows as the finger
    // moves up.
    float y() const { return list->innerPosition().y; }
    // Where an item's middle stands in the window.
    Vec2 middleOf(int i) const { return list->item(std::size_t(i))->toWorldSpace({150, 50}); }

    ListView* list = nullptr;
};

TEST_F(ScrollViewTest, ShowsTheFirstItemAtTheTop) {
    EXPECT_EQ(list->innerSize(), (Size{300, 1000}));
    EXPECT_EQ(y(), -600);
    // Item 0 has its middle at 950 in the content: 100 for the view, -600 for the scroll and 950
    // make 450.
    EXPECT_EQ(middleOf(0), Vec2(250, 450));
    list->jumpToBottom();
    EXPECT_EQ(y(), 0);
    EXPECT_EQ(middleOf(9), Vec2(250, 150));
    // Percent count from the top, so 50 is halfway between -600 and 0.
    list->jumpToPercent({0, 50});
    EXPECT_EQ(y(), -300);
    list->removeAllItems();
    list->layOut();
    EXPECT_EQ(list->innerSize(), (Size{300, 400})) << "never smaller than the view";
    EXPECT_EQ(y(), 0);
}

TEST_F(ScrollViewTest, DragThatBeginsOnAButtonScrollsAndCancelsThePress) {
    // This point is 150 above the view's lower edge, thus at 750 in the content and 250 below its
    // top: item 2.
    press({250, 250});
    moveTo({250, 250}, {250, 256});
    lift({250, 256});
    EXPECT_THAT(takeHeard(), ElementsAre("2 began", "2 ended", "2 clicked"));
    EXPECT_EQ(y(), -600) << "a finger that hardly moves presses";

    press({250, 250});
    moveTo({250, 250}, {250, 360});
    // The finger went 110, of which the first 10 were used up in telling a scroll from a press.
    EXPECT_EQ(y(), -500);
    EXPECT_THAT(takeHeard(), ElementsAre("2 began")) << "the end of the press comes when the finger lifts";
    // The rest makes the finger's speed count as zero; without it the list would glide on after
    // the lift.
    pass(0.2);
    lift({250, 360});
    EXPECT_THAT(takeHeard(), ElementsAre("2 cancelled"));
    pass(1);
    EXPECT_EQ(y(), -500) << "a finger that rested before it lifted gives no speed";

    // The next press is a press again.
    tap({250, 360});
    EXPECT_EQ(takeHeard().back(), "2 clicked");
}

TEST_F(ScrollViewTest, ButtonsThatLetTouchesThroughBehaveTheSame) {
    as<Widget>(list->item(2))->setSwallowsTouches(false);
    drag({250, 250}, {250, 360});
    EXPECT_THAT(takeHeard(), ElementsAre("2 began", "2 cancelled"));
    // No exact value here, because the finger lifts while moving and the list may already glide.
    EXPECT_GE(y(), -500);
}

TEST_F(ScrollViewTest, TellsEveryTouchAndHowFarItIsPulledUntilTheFingerLifts) {
    std::vector<std::pair<TouchPhase, float>> pulls; // below the top position
    list->setOnTouch([&](Widget*, TouchPhase phase) {
        // 400 minus the content's height is y at the top, so the difference is how far the content
        // is pulled below that. Moves are left out, as their number depends on the steps of the
        // drag.
        if (phase != TouchPhase::Moved) pulls.emplace_back(phase, 400 - list->innerSize().height - y());
    });
    // The finger goes 150 down. Less the first 10 that is 140, and beyond the end the content
    // follows at half the way: 70.
    drag({250, 450}, {250, 300}); // on a button
    EXPECT_THAT(pulls, ElementsAre(std::pair(TouchPhase::Began, 0.f), std::pair(TouchPhase::Ended, 70.f)));
    pass(0.4);
    EXPECT_EQ(y(), -600) << "the content springs back";

    // Without bounce the same pull at the top moves nothing, even while the finger is down.
    list->setBounceEnabled(false);
    press({250, 450});
    moveTo({250, 450}, {250, 250});
    EXPECT_EQ(y(), -600);
    lift({250, 250});
}

TEST_F(ScrollViewTest, GlidesOnSlowsDownAndIsCaughtWithoutAPress) {
    // The last speed of the finger becomes the speed of the glide, so the first frame after the
    // lift moves about 20 as well.
    drag({250, 150}, {250, 250}, 5); // 20 a frame
    const float lifted = y();
    frame();
    const float first = y() - lifted;
    EXPECT_NEAR(first, 20, 2);
    pass(0.3);
    const float before = y();
    frame();
    EXPECT_GT(y(), before);
    EXPECT_LT(y() - before, first);

    takeHeard();
    // A touch on gliding content stops it, and the button below hears a cancelled press instead of
    // a click. Which item lies there depends on the glide, so substr cuts off its digit and the
    // space.
    tap({250, 250});
    const float caught = y();
    EXPECT_EQ(takeHeard().back().substr(2), "cancelled");
    pass(1);
    EXPECT_EQ(y(), caught);

    // 75 a frame would carry the content far past its end; it has to come to rest at exactly 0.
    drag({250, 150}, {250, 450}, 4); // much too fast for what is left
    pass(3);
    EXPECT_EQ(y(), 0);
}

TEST_F(ScrollViewTest, GoesOnScrollingWhenTheItemUnderTheFingerIsRemoved) {
    press({250, 250});
    moveTo({250, 250}, {250, 290});
    // The pressed button itself goes away while the finger is still down; the scroll must not
    // depend on it.
    list->removeItem(2);
    moveTo({250, 290}, {250, 360});
    // Before the removal the finger had moved the content 40 - 10 = 30 from the top. Nine items
    // put the top at 400 - 900 = -500, so 30 from there is -470, and the last 70 lead to -400.
    EXPECT_EQ(y(), -400) << "the content above stayed where it was, and the finger moved it by 100";
    EXPECT_EQ(middleOf(0).y, 550);
    pass(0.2);
    lift({250, 360});
    // 240 below the top of the content is now the third item, which is the button named 3.
    tap({250, 360});
    EXPECT_EQ(takeHeard().back(), "3 clicked");
}

TEST_F(ScrollViewTest, MayBeEmptiedOrRemovedByItsItemsAndHandlers) {
    // The clicked button is among those removed, while its own callback is running.
    as<Widget>(list->item(0))->setOnClick([this](Widget*) { list->removeAllItems(); });
    tap(middleOf(0));
    EXPECT_EQ(list->itemCount(), 0u);
    list->setOnTouch([this](Widget*, TouchPhase phase) {
        // Here the list takes itself out of the scene while it is still handling the end of the
        // touch.
        if (phase == TouchPhase::Ended) list->removeFromParent();
    });
    drag({250, 450}, {250, 300});
    frame();
    EXPECT_THAT(scene->children(), IsEmpty());
}

TEST_F(ScrollViewTest, ItemThatComesBackWhileItLeavesIsAnItem) {
    Node* item = list->item(0);
    item->setOnExitCallback([&] {
        // Cleared first, so that leaving again cannot call it a second time.
        item->setOnExitCallback({});
        item->removeFromParent();
        list->pushBackItem(item);
    });
    // The callback runs in the middle of this removal and puts the item back at the end. The
    // removal must not then throw out the new entry: ten items remain, and the last is this one.
    list->removeItem(0);
    EXPECT_EQ(list->item(9), item);
}

TEST_F(ScrollViewTest, ItemsOutsideTheViewCannotBePressed) {
    // Its middle is at 100 - 600 + 450 = -50 in the window, below the view's lower edge at 100.
    press(middleOf(5)); // hangs below the view
    lift(middleOf(5));
    // The finger leaves the view on an item that goes on outside it.
    list->item(3)->setContentSize({500, 100});
    // The widened item reaches to x = 600, but the view ends at 400. At 450 the finger is still on
    // the item and yet outside the view, so the press is cancelled.
    drag({250, 150}, {450, 150});
    EXPECT_THAT(takeHeard(), ElementsAre("3 began", "3 cancelled"));
}

TEST_F(ScrollViewTest, KeepsWhatIsReadWhenItemsComeAndGo) {
    list->setInnerPosition({0, -300});
    const Vec2 before = middleOf(5);
    // An older page comes in at the top, and the screen puts the content back where it was.
    Node* older = Node::create();
    older->setContentSize({300, 80});
    list->insertItem(older, 0);
    EXPECT_EQ(list->indexOf(older), 0u);
    // Still the old height, 1000, since the insertion has not been laid out yet.
    const float height = list->innerSize().height;
    list->layOut();
    // The list keeps its distance from the top: -300 + 1000 - 1080 = -380. The old item 5 is now
    // item 6 and stands 80 lower. A screen that wants it unmoved has to add the difference itself.
    EXPECT_EQ(y(), -300 + height - list->innerSize().height);
    EXPECT_EQ(list->item(6)->toWorldSpace({150, 50}), before - Vec2(0, 80));
    // A new one at the end changes nothing that is on screen.
    addButton(list, "new", {0, 0, 300, 100});
    // At the end the same rule hides the change: the content grows by 100 and y falls by 100, so
    // the items on screen stay.
    frame();
    EXPECT_EQ(list->item(6)->toWorldSpace({150, 50}), before - Vec2(0, 80));
}

TEST_F(ScrollViewTest, OverlayInTheFrameIsNoItem) {
    int left = 0;
    Node* overlay = Node::create();
    overlay->setName("waiting");
    overlay->setOnExitCallback([&] { ++left; });
    Node* keeper = Node::create();
    keeper->setName("keeper");
    // The second argument lets a fixed child outlast removeAllItems, as the end of this test
    // shows. The overlay is marked without it and goes with the items.
    Layout::markFixed(keeper, true);
    list->addChild(keeper);
    list->addChild(overlay, 100);
    // Marked after it was added, it moves out of the items without leaving the scene, so its exit
    // callback must not have run.
    Layout::markFixed(overlay);
    overlay->setPosition(150, 200);
    EXPECT_TRUE(overlay->isRunning());
    EXPECT_EQ(left, 0);
    EXPECT_EQ(list->itemCount(), 10u);
    EXPECT_EQ(list->childByName("waiting"), overlay);
    EXPECT_EQ(list->childByName("3"), list->item(3));
    list->item(3)->setTag(446);
    EXPECT_EQ(list->childByTag<Button>(446), list->item(3));

    list->jumpToBottom();
    frame();
    EXPECT_EQ(overlay->toWorldSpace({}), Vec2(250, 300)) << "it does not scroll";
    list->removeAllItems();
    EXPECT_EQ(left, 1);
    EXPECT_EQ(list->childByName("waiting"), nullptr);
    EXPECT_EQ(list->childByName("keeper"), keeper);
}

TEST_F(ScrollViewTest, SliderInAListKeepsTheFinger) {
    Slider* slider = Slider::create();
    slider->setContentSize({200, 40});
    list->insertItem(slider, 0);
    frame();
    const Vec2 start = slider->toWorldSpace({0, 20});
    // The finger moves 60 up, enough to scroll a list, but the slider keeps it. 100 of its 200
    // width is 50 percent, and the list stays at its top.
    drag(start, start + Vec2(100, 60));
    EXPECT_EQ(slider->percent(), 50);
    EXPECT_EQ(y(), 400 - list->innerSize().height);
}

TEST_F(ScrollViewTest, WheelMovesWhatATouchWouldReach) {
    const auto turn = [this](float way) {
        // The wheel moves the content smoothly, so the position is read after it has had time to
        // arrive.
        input().wheelTurned({250, 250}, {0, way});
        pass(0.3);
        return y();
    };
    EXPECT_EQ(turn(100), -500);
    input().wheelTurned({250, 250}, {0, 60});
    // Two turns of 60 without a pause: the second adds to the goal of the first, not to the place
    // reached so far, and -500 becomes -380.
    EXPECT_EQ(turn(60), -380) << "quick turns add up";
    input().wheelTurned({50, 250}, {0, 100}); // beside the list
    EXPECT_EQ(turn(0), -380);
    EXPECT_THAT(takeHeard(), IsEmpty());

    // A popup hides the list, and a menu only does where its items are.
    Menu* menu = Menu::create({MenuItemFont::create("menu")});
    scene->addChild(menu, 1);
    EXPECT_EQ(turn(-20), -400);
    menu->children()[0]->setPosition(250, 250);
    EXPECT_EQ(turn(100), -400);
    menu->removeFromParent();
    Widget* popup = Layout::create();
    popup->setContentSize({1334, 750});
    popup->setTouchEnabled(true);
    scene->addChild(popup, 1);
    EXPECT_EQ(turn(100), -400);

    // At its end the list leaves the wheel to the pages that it lies in.
    popup->removeFromParent();
    // Keeps the list alive between its two parents.
    const engine::Ref<Node> held = list;
    list->removeFromParent();
    PageView* pages = PageView::create();
    pages->setContentSize({300, 400});
    pages->setPosition(100, 100);
    list->setPosition(0, 0);
    pages->addChild(list);
    pages->addChild(Layout::create());
    scene->addChild(pages);
    frame();
    // The list takes this turn because it still has some way to go, though less than 500. Only the
    // next one, begun at its end, reaches the pages.
    EXPECT_EQ(turn(500), 0);
    EXPECT_EQ(pages->currentPage(), 0u);
    turn(100);
    EXPECT_EQ(pages->currentPage(), 1u);
}

TEST_F(ScrollViewTest, RestsWhereNoItemIsCut) {
    list->setRestsAtItems(true);
    const float top = y();
    // Items are 100 high, so an edge of the view falls between two of them when the distance from
    // the top is a multiple of 100.
    const auto isAtAnItem = [&] { return std::fmod(y() - top, 100.f) == 0; };
    drag({200, 300}, {200, 345});
    pass(1);
    EXPECT_GT(y(), top);
    EXPECT_TRUE(isAtAnItem()) << y();
    for (const auto& [way, rest] : {std::pair{1000.f, 0.f}, {-3000.f, top}}) {
        drag({200, 300}, {200, 300 + way}); // to the end and beyond
        drag({200, 300}, {200, 300 + way});
        pass(2);
        EXPECT_EQ(y(), rest);
    }
}

// --- Other containers

TEST_F(ScrollViewTest, PagesTurnAcrossAndTheirListsScrollAlong) {
    list->removeFromParent();
    PageView* pages = PageView::create();
    pages->setContentSize({300, 400});
    pages->addChild(list);
    for (int i = 0; i < 2; ++i)
        pages->addChild(Layout::create());
    scene->addChild(pages);
    frame();

    // 10 across and 100 up: the larger part decides who gets the finger, here the list and not the
    // pages.
    drag({150, 200}, {160, 300}); // along the list in the first page
    EXPECT_GT(y(), -600);
    EXPECT_EQ(pages->innerPosition().x, 0);
    const float before = y();
    pass(2);
    const float after = y();
    EXPECT_GT(after, before);
    drag({250, 250}, {80, 220}); // across
    pass(0.5);
    EXPECT_EQ(y(), after);
    EXPECT_EQ(pages->innerPosition().x, -300);
    // 50 of a width of 300, spread over 30 steps, is neither far nor fast enough to turn, so the
    // page goes back to its place.
    drag({250, 250}, {200, 200}, 30); // too little, too slowly
    pass(0.5);
    EXPECT_EQ(pages->currentPage(), 1u);
    EXPECT_EQ(pages->innerPosition().x, -300);
}

TEST_F(ScrollViewTest, LayoutsPlaceTheirChildrenInOrder) {
    struct Case {
        Layout::Kind kind;
        Vec2 first, second;
    };
    // Places count from below in a height of 300. Vertical: 300 - 50 = 250, then 250 - 40 = 210.
    // Horizontal: the upper edges line up, so the second is at 300 - 40 = 260, right of the first.
    // Absolute leaves the position 7, 7 that was set before.
    for (const Case& c :
         {Case{Layout::Kind::Vertical, {0, 250}, {0, 210}}, Case{Layout::Kind::Horizontal, {0, 250}, {100, 260}},
          Case{Layout::Kind::Absolute, {7, 7}, {7, 7}}}) {
        Layout* layout = Layout::create();
        layout->setContentSize({400, 300});
        layout->setKind(c.kind);
        Node* children[] = {Node::create(), Node::create()};
        children[0]->setContentSize({100, 50});
        children[1]->setContentSize({100, 40});
        for (Node* child : children) {
            child->setPosition(7, 7);
            layout->addChild(child);
        }
        layout->layOut();
        EXPECT_EQ(children[0]->position(), c.first);
        EXPECT_EQ(children[1]->position(), c.second);
    }
}

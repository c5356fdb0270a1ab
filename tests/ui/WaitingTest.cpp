/*
 * These tests check the notices for waiting and for empty lists, on a single node and over the
 * whole screen. Notices on a node are found by their child names, and the global one as the
 * topmost popup. Time is moved by hand, so delays and time limits pass without real waiting.
 */
#include "PopupTest.h"

#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"
#include "ui/WaitingController.h"

using namespace engine;

TEST_F(PopupTest, AScreenWaitsInItsOwnMiddle) {
    auto* list = ListView::create();
    list->setContentSize({400, 300});
    scene->addChild(list);

    WaitingController::showDataWaiting(list);
    const Weak<Node> waiting = list->childByName("node_waiting_data");
    ASSERT_TRUE(waiting);
    // The middle of 400 by 300. The notice is a plain child and does not count as an item of the
    // list.
    EXPECT_EQ(waiting->position(), Vec2(200, 150));
    EXPECT_EQ(list->itemCount(), 0);
    frames(2);
    EXPECT_TRUE(waiting->isVisible());
    look("waiting_data");

    WaitingController::showDataWaiting(list);    // asks for more before the first answer
    WaitingController::hideDataWaiting(nullptr); // of the scene, which does not wait
    EXPECT_TRUE(waiting->parent());
    WaitingController::hideDataWaiting(list);
    frame();
    EXPECT_FALSE(waiting);
    EXPECT_FALSE(list->childByName("node_waiting_data")) << "one hide is enough";

    // The notice is there at once but hidden: still at 0.4 seconds, no longer at 0.6.
    WaitingController::showDataNone(list, 0.5f, true);
    pass(0.4);
    EXPECT_FALSE(list->childByName("node_waiting_datanone")->isVisible());
    pass(0.2);
    EXPECT_TRUE(list->childByName("node_waiting_datanone")->isVisible());
    look("waiting_datanone");
    WaitingController::showDataNone(list, false);
    EXPECT_FALSE(list->childByName("node_waiting_datanone"));
}

TEST_F(PopupTest, TheWholeHallWaitsOnceAndNotForever) {
    int touched = 0;
    auto* below = Button::create();
    below->setContentSize(scene->contentSize());
    below->setAnchorPoint({0, 0});
    below->setOnClick([&](Widget*) { ++touched; });
    scene->addChild(below);

    WaitingController::showGlobalWaitting("正在支付…");
    WaitingController::showGlobalWaitting("正在确认…");
    // The lake, the button and a single notice: the second call changes the text instead of adding
    // another.
    EXPECT_EQ(scene->childCount(), 3);
    EXPECT_EQ(textOf("msg"), "正在确认…");
    frames(2);
    look("waiting_global");
    tap({100, 100});
    EXPECT_EQ(touched, 0);

    // These frames make 30.5 seconds, after which the notice has gone by itself and taps reach the
    // button again.
    for (int i = 0; i < 61; ++i)
        frame(0.5f);
    EXPECT_EQ(scene->childCount(), 2);
    tap({100, 100});
    EXPECT_EQ(touched, 1);
}

TEST_F(PopupTest, AnEmptyListSaysSoForAsLongAsItIsLookedAt) {
    WaitingController::showDataNone(scene, 0.5f, true);
    WaitingController::showDataWaiting(scene);
    // After 31 seconds the waiting notice has given up, while the one for an empty list must still
    // be visible.
    for (int i = 0; i < 62; ++i)
        frame(0.5f);
    EXPECT_FALSE(scene->childByName("node_waiting_data"));
    const Node* nothing = scene->childByName("node_waiting_datanone");
    EXPECT_TRUE(nothing && nothing->isVisible());
}

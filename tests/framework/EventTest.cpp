/*
 * Checks what the event handlers and actions written into a layout do. show() puts up a layout
 * whose ListeningController records each "command" action, so the order of its commands tells
 * which handlers ran. Events come in through engine input, widget clicks or the node's entering
 * and leaving, while act() runs an action directly without any event. Time moves only through
 * frame() and pass(), so delays and pauses can be checked step by step.
 */
#include "Screens.h"

#include "engine/scene/Scheduler.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "framework/KeyNames.h"
#include "framework/QELEventHandler.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Holds the shown layout and its controller. The root is held weakly because some tests remove it;
// the controller is a plain pointer and needs a Ref wherever it must outlast the layout.
class Events : public Screens {
protected:
    // Shows the layout, with a controller that hears the commands of its events.
    engine::Node* show(const std::string& content) {
        // A test may have put up its own scene already, so one is started only when none is
        // running.
        if (!engine::director().runningScene()) runScene();
        root = director()->addNode(
            layout(R"(<Node name="root"><Component name="ListeningController"/>)" + content + "</Node>"));
        controller = qel::findController<ListeningController>(root.get());
        pass(0.3); // what has just come takes no touches
        return root.get();
    }
    // Gives null once no node of that name is left, which the tests use to see a removal.
    engine::Node* node(const char* name) { return controller->reader->find(name); }
    // Runs an action as if the node of that name had sent it.
    void act(const std::string& name, const std::string& target, const std::string& params,
             const char* sender = "root") {
        qel::QELEventAction* action = qel::QELEventAction::create(name, target, params, 0);
        // An action made by hand belongs to no layout, so it is given the controller's reader to
        // look up names with.
        action->reader = controller->reader;
        action->doAction(node(sender));
    }

    engine::Weak<engine::Node> root;
    ListeningController* controller = nullptr;
};

} // namespace

// The two nodes overlap at (10, 10), where the upper one takes the tap and runs its actions in
// order. The next touch ends at (80, 80), outside the upper node but inside the lower, and neither
// answers. A hidden node takes no touches, so the last tap reaches the lower one.
TEST_F(Events, ATouchMustBeginAndEndInside) {
    show(
        R"(<Node name="below" width="100" height="100"><EventHandler event="onTouch" action="command" params="below"/></Node>
        <Node name="above" width="50" height="50"><EventHandler event="onTouch" action="command" params="above">
        <Action name="command" params="second"/></EventHandler></Node>)");
    tap({10, 10});
    EXPECT_THAT(controller->commands, ElementsAre("above", "second"));
    engine::input().touchBegan(1, {10, 10});
    engine::input().touchEnded(1, {80, 80});
    node("above")->setVisible(false);
    tap({10, 10});
    EXPECT_THAT(controller->commands, ElementsAre("above", "second", "below"));
}

// The handler waits for the back key, which Escape stands for as well. It swallows Enter too,
// though it runs nothing for it, so the listener behind it hears neither.
TEST_F(Events, AKeyHandlerStopsEveryKey) {
    show(R"(<Node><EventHandler event=""><KeyboardEvent name="onKeyReleased" keyCode="KEY_BACK"/>
        <Action name="command" params="back"/></EventHandler></Node>)");
    int below = 0;
    engine::KeyListener listener;
    listener.onReleased = [&](engine::KeyEvent&) { ++below; };
    engine::input().addListener(engine::director().runningScene(), listener);
    engine::input().keyReleased(engine::KeyCode::Enter);
    engine::input().keyReleased(engine::KeyCode::Escape);
    EXPECT_THAT(controller->commands, ElementsAre("back"));
    EXPECT_EQ(below, 0);
}

TEST_F(Events, WidgetsTellClicksAndTouches) {
    show(R"(<Layout name="pad" width="100" height="100">
        <EventHandler event="onWidgetTouchBegin" action="command" params="begin"/></Layout>
        <Button name="button" width="50" height="50">
        <EventHandler event="onWidgetClick" action="removeSelf"/></Button>)");
    // This point is inside the pad of 100 but outside the button of 50, so the button does not get
    // in the way.
    tap({80, 80});
    EXPECT_THAT(controller->commands, ElementsAre("begin"));
    ASSERT_TRUE(node("button"));
    engine::as<engine::Widget>(node("button"))->click();
    frame();
    EXPECT_FALSE(node("button"));
}

// removeSelf comes first in both handlers. The action after it must still run, so the handler has
// to survive the removal of its node.
TEST_F(Events, AHandlerRunsAllItsActionsThoughOneRemovesItsNode) {
    show(R"(<Node width="50" height="50"><EventHandler event="onTouch" action="removeSelf">
        <Action name="command" params="touched"/></EventHandler></Node>
        <Button name="button"><EventHandler event="onWidgetClick" action="removeSelf">
        <Action name="command" params="clicked"/></EventHandler></Button>)");
    tap({10, 10});
    engine::as<engine::Widget>(node("button"))->click();
    EXPECT_THAT(controller->commands, ElementsAre("touched", "clicked"));
}

// Triggered at 0 and again at 0.3, the action is due at 0.8 instead of 0.5. At 0.7 nothing has
// run, and at 0.9 it has run once.
TEST_F(Events, ADelayStartsAnewWithEachTrigger) {
    show("");
    qel::QELEventAction* action = qel::QELEventAction::create("command", "", "late", 0.5f);
    action->reader = controller->reader;
    // Keeps the action alive over the frames that pass below.
    const engine::Ref<qel::QELEventAction> held = action;
    action->doDelayAction(root.get());
    pass(0.3);
    action->doDelayAction(root.get());
    pass(0.4);
    EXPECT_TRUE(controller->commands.empty());
    pass(0.2);
    EXPECT_THAT(controller->commands, ElementsAre("late"));
}

TEST_F(Events, ALayoutAnswersItsEnteringAndLeaving) {
    show(R"(<EventHandler event="onEnter" action="command" params="enter"/>
        <EventHandler event="onExit" action="command" params="exit"/>)");
    // Both references are needed: without them the node and its controller could end with the
    // removal, before the node is put back.
    const engine::Ref<engine::Node> held = root.get();
    const engine::Ref<ListeningController> alive = controller;
    held->removeFromParent();
    engine::director().runningScene()->addChild(held);
    EXPECT_THAT(controller->commands, ElementsAre("enter", "exit", "enter"));
}

TEST_F(Events, ActionsChooseTheirNode) {
    show(R"(<Node name="a"/><Node name="b"/>)");
    // With neither target nor params the action falls on its sender.
    act("hide", "", "", "a");
    EXPECT_FALSE(node("a")->isVisible());
    act("hide", "b", "");
    EXPECT_FALSE(node("b")->isVisible());
    // A node named in params goes before the target, so "b" changes and "a" stays hidden.
    act("toggleVisible", "a", "b");
    EXPECT_TRUE(node("b")->isVisible());
    // When params name a node that cannot be found, the action does nothing; it does not fall back
    // to its target.
    act("show", "a", "missing"); // names a node that is not there
    EXPECT_FALSE(node("a")->isVisible());
    act("removeChildren", "root", "");
    frame();
    EXPECT_FALSE(node("a"));
    EXPECT_TRUE(controller->reader.get()); // the layout still works
}

TEST_F(Events, ActionsReplaceAndAddLayouts) {
    show(R"(<Node name="old" zorder="7"/>)");
    const std::string added = layout(R"(<Node name="new"/>)");
    // Here the target is the node to replace and params the file; addChild below takes the file as
    // target and the parent as params. The new node inherits the place in the order, 7, of the one
    // it replaces.
    act("replaceNode", "old", added);
    EXPECT_EQ(root->childByName("new")->zOrder(), 7);
    act("addChild", added, "runningScene");
    EXPECT_TRUE(engine::director().runningScene()->childByName("new"));
    // For showNode params are the text for the new popup, which keeps it as its userText.
    act("showNode", added, "text");
    EXPECT_EQ(engine::director().runningScene()->children().back()->userText(), "text");
    act("replaceScene", layout("<Scene name=\"next\"/>"), "");
    frame();
    EXPECT_EQ(engine::director().runningScene()->name(), "next");
}

// What holds the screen meanwhile can still answer and let it go on.
TEST_F(Events, PausingAllTargetsHoldsOnlyTheTimersAndActionsOfNow) {
    show("");
    int ticks = 0, laterTicks = 0;
    engine::scheduler().schedule(
        &ticks, "tick", [&](float) { ++ticks; }, 0, engine::Scheduler::Forever, 0);
    root->runAction(engine::moveBy(1, {100, 0}));
    act("pauseAllTargets", "", "");
    // Scheduled after the pause, so it runs on while the timer above stands still. The same goes
    // for the move of "over", although its parent is paused.
    engine::scheduler().schedule(
        &laterTicks, "tick", [&](float) { ++laterTicks; }, 0, engine::Scheduler::Forever, 0);
    engine::Node* over = engine::Node::create();
    root->addChild(over);
    over->runAction(engine::moveBy(0.1f, {7, 0}));
    bool isAnswered = false;
    engine::post([&] { isAnswered = true; });
    pass(0.5);
    EXPECT_EQ(ticks, 0);
    EXPECT_EQ(root->position().x, 0);
    EXPECT_GT(laterTicks, 20);
    EXPECT_EQ(over->position().x, 7);
    EXPECT_TRUE(isAnswered);

    act("resume", "", "");
    // The move lasts 1 second and had not begun to show when it was paused, so 1.1 seconds carry
    // it to its end at 100.
    pass(1.1);
    EXPECT_GT(ticks, 50);
    EXPECT_EQ(root->position().x, 100);
    // Both timers run forever and refer to local variables, so they must be taken out before the
    // test returns.
    engine::scheduler().unscheduleAll(&ticks);
    engine::scheduler().unscheduleAll(&laterTicks);
}

TEST_F(Events, ActionsStoreSettingsAndCallTheBus) {
    show("");
    // Numbers in params are read up to the first other character, so "12a" is stored as 12.
    act("setUserDefaultInteger", "EffectsVolume", "12a");
    EXPECT_EQ(director()->getEffectsVolume(), 12);

    // A function of the bus goes before what a layout could do itself.
    std::string heard;
    fn::FunctionFactory::getInstance()->addHandler("hide", [&](const std::string& text) { return heard = text; });
    act("hide", "", "argument");
    // The bus outlives this test while the handler refers to a local string, so it has to be
    // removed here.
    fn::FunctionFactory::getInstance()->removeFunction("hide");
    EXPECT_EQ(heard, "argument");
    EXPECT_TRUE(root->isVisible());
}

// The params hold the file of the new tab and, after a space, the name of the chosen button. Of
// the buttons with the same tag, the chosen one is visible and disabled, while the other is fully
// transparent but can still be clicked. The old tab goes, and the new one hangs directly in the
// scene.
TEST_F(Events, ATabShowsItsButtonAsChosen) {
    show(R"(<Node name="oldTab"/>)");
    const std::string tab =
        layout(R"(<Node name="newTab"><Button name="one" tag="1001"/><Button name="two" tag="1001"/></Node>)");
    act("tabClick", "oldTab", tab + " two");
    engine::Node* shown = engine::director().runningScene()->childByName("newTab");
    ASSERT_TRUE(shown);
    const auto button = [&](const char* name) { return engine::as<engine::Button>(shown->childByName(name)); };
    EXPECT_TRUE(button("one")->isEnabled());
    EXPECT_EQ(button("one")->opacity(), 0);
    EXPECT_FALSE(button("two")->isEnabled());
    EXPECT_EQ(button("two")->opacity(), 255);
    EXPECT_FALSE(root->childByName("oldTab"));
}

TEST(Keys, HaveTheCodesOfTheirEvents) {
    // Two names may share a code, as KEY_ESCAPE and KEY_BACK do, while small and capital letters
    // have separate ones. A bare prefix, a name without the prefix and an empty name all give 0.
    const std::pair<const char*, int> cases[] = {
        {"KEY_PAUSE", 1},   {"KEY_ESCAPE", 6}, {"KEY_BACK", 6},
        {"KEY_ALT", 16},    {"KEY_MENU", 18},  {"KEY_F1", 47},
        {"KEY_0", 76},      {"KEY_A", 124},    {"KEY_CAPITAL_A", 93},
        {"KEY_ENTER", 164}, {"KEY_PLAY", 165}, {"KEY_", 0},
        {"A", 0},           {"", 0},
    };
    for (const auto& [name, code] : cases)
        EXPECT_EQ(int(getKeyCode(name)), code) << name;
}

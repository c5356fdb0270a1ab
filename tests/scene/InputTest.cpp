#include "engine/scene/Input.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

// Cuts off what stands in its upper half.
class Window : public Node {
public:
    bool clipsTouches(Vec2 world) const override { return toNodeSpace(world).y > 50; }
};

class Looks : public Node {
public:
    using Node::addPart;
};

class InputTest : public EngineTest {
protected:
    InputTest()
        : scene(runScene()) {}

    // A node that writes its name whenever it is asked.
    Node* add(Node* parent, const char* name, int z = 0, bool claims = false, bool swallows = false) {
        Node* node = Node::create();
        parent->addChild(node, z, name);
        listen(node, claims, swallows);
        return node;
    }
    void listen(Node* node, bool claims = false, bool swallows = false) {
        TouchListener listener;
        listener.onBegan = [this, node, claims](const Touch&) {
            heard += node->name();
            return claims;
        };
        listener.onMoved = [this, node](const Touch&) { heard += node->name() + "~"; };
        listener.onEnded = [this, node](const Touch&) { heard += node->name() + "."; };
        listener.onCancelled = [this, node](const Touch&) { heard += node->name() + "x"; };
        listener.swallows = swallows;
        input().addListener(node, listener);
    }
    std::string tap(Vec2 point = {10, 10}) {
        heard.clear();
        input().touchBegan(0, point);
        input().touchEnded(0, point);
        return heard;
    }

    Ref<Scene> scene;
    std::string heard;
};

} // namespace

TEST_F(InputTest, WhatIsDrawnOnTopIsAskedFirst) {
    Node* table = add(scene, "t");
    Node* popup = add(scene, "p", 10);
    add(table, "a", 100); // a high z lifts nothing above the table's own level
    add(table, "b", -1);
    add(popup, "c", -5);
    add(popup, "d");
    add(scene, "e");
    EXPECT_EQ(tap(), "dpceatb");

    popup->setVisible(false);
    EXPECT_EQ(tap(), "eatb");
    popup->setVisible(true);
    popup->setOpacity(0);
    pass(0.3);
    EXPECT_EQ(tap(), "dpceatb");

    // Parts stand below or above everything else of their node.
    Looks* button = make<Looks>();
    scene->addChild(button, 20, "B");
    listen(button);
    add(button, "f", 9);
    for (int z : {-1, 0}) {
        Node* part = Node::create();
        part->setName(z ? "u" : "o");
        listen(part);
        button->addPart(part, z);
    }
    pass(0.3);
    EXPECT_EQ(tap(), "ofBudpceatb");
}

TEST_F(InputTest, SwallowedTouchesGoNoDeeper) {
    add(scene, "a", 0, true);
    add(scene, "b", 1, true, true);
    add(scene, "c", 2, true);
    add(scene, "d", 3, false, true); // declines, so it swallows nothing
    std::string all;
    AllTouchesListener many;
    many.onBegan = [&](const std::vector<Touch>&) { all += '+'; };
    input().addListener(scene, many);
    EXPECT_EQ(tap(), "dcbc.b.");
    EXPECT_EQ(all, "");
    scene->removeChild(scene->childByName("b"));
    EXPECT_EQ(tap(), "dcac.a.");
    EXPECT_EQ(all, "+");

    // Listeners with a priority stand around those of nodes.
    std::vector<Input::Handle> handles;
    for (int priority : {-1, 1}) {
        TouchListener fixed;
        fixed.onBegan = [this, priority](const Touch&) {
            heard += priority < 0 ? '<' : '>';
            return false;
        };
        handles.push_back(input().addListener(priority, fixed));
    }
    EXPECT_EQ(tap(), "<dca>c.a.");
    for (Input::Handle handle : handles)
        input().removeListener(handle);
    EXPECT_EQ(tap(), "dcac.a.");
}

TEST_F(InputTest, TouchesHitOnlyWhatTheirPlayerSaw) {
    const auto cover = [this](const char* name) {
        Node* popup = add(scene, name, 10, true, true);
        popup->setContentSize({100, 100});
        input().addPopup(popup);
        return popup;
    };
    add(scene, "a", 0, true, true);
    EXPECT_EQ(tap(), "aa.");
    EXPECT_EQ(tap(), "aa.") << "fast on purpose, as on a card";

    // What stood there has been built anew, as a list is when its first entry has gone, or was hidden.
    Node* row = add(scene, "r", 5, true, true);
    row->setContentSize({100, 100});
    EXPECT_EQ(tap(), "");
    pass(0.3);
    EXPECT_EQ(tap(), "rr.");
    row->setVisible(false);
    row->setVisible(true);
    EXPECT_EQ(tap(), "");
    row->removeFromParent();
    pass(0.3);

    // The popup comes with the tap: the second one reaches neither it nor what it covers.
    Node* popup = cover("p");
    pass(0.1);
    EXPECT_EQ(tap(), "");
    EXPECT_EQ(tap({300, 300}), "aa.") << "beside it";
    pass(0.15);
    EXPECT_EQ(tap({50, 50}), "pp.");
    EXPECT_EQ(tap({50, 50}), "pp.") << "as on a keypad";

    // The tap hides it, or sends it away: the second one does not reach what lay beneath.
    popup->setVisible(false);
    pass(0.1);
    EXPECT_EQ(tap({55, 45}), "");
    popup->removeFromParent();
    EXPECT_EQ(tap({55, 45}), "");
    EXPECT_EQ(tap({300, 300}), "aa.") << "another place was meant";
    pass(0.4);
    EXPECT_EQ(tap({55, 45}), "aa.");

    // It comes by itself, between two taps on what it covers.
    cover("q");
    pass(0.25);
    EXPECT_EQ(tap(), "");
    pass(0.1);
    EXPECT_EQ(tap(), "qq.");

    // What a finger rests on may go, with a popup or without one.
    heard.clear();
    input().touchBegan(0, {300, 300});
    scene->removeAllChildren();
    frame();
    input().touchEnded(0, {300, 300});
    EXPECT_EQ(heard, "q");
}

TEST_F(InputTest, ClippedAwayPartsTakeNoTouch) {
    Node* window = make<Window>();
    scene->addChild(window);
    add(window, "a");
    EXPECT_EQ(tap({10, 40}), "a");
    EXPECT_EQ(tap({10, 60}), "");
}

TEST_F(InputTest, EachFingerGoesItsOwnWay) {
    add(scene, "a", 0, true);
    input().touchBegan(1, {1, 1});
    input().touchBegan(2, {2, 2});
    input().touchMoved(2, {3, 3});
    input().touchMoved(2, {3, 3}); // nothing moved
    input().touchEnded(1, {1, 1});
    input().touchMoved(1, {5, 5}); // of a finger that is up
    input().touchCancelled(2, {3, 3});
    EXPECT_EQ(heard, "aaa~a.ax");
}

TEST_F(InputTest, ANodeMayGoInTheMiddleOfItsTouch) {
    const Ref<Node> kept = add(scene, "a", 0, true);
    input().touchBegan(0, {});
    kept->removeFromParent(false);
    input().touchMoved(0, {1, 0});
    input().touchMoved(0, {2, 0});
    input().touchEnded(0, {2, 0});
    EXPECT_EQ(heard, "aax");

    // A tap that removes the screen from inside its own callback, with a listener below.
    Node* page = Node::create();
    scene->addChild(page);
    add(page, "b");
    Node* button = Node::create();
    page->addChild(button);
    TouchListener listener;
    listener.onBegan = [&, held = std::string("and the callback goes on")](const Touch&) {
        page->removeFromParent();
        heard += held;
        return true;
    };
    input().addListener(button, listener);
    pass(0.3);
    EXPECT_EQ(tap(), "and the callback goes on");
    EXPECT_EQ(tap(), "");
}

TEST_F(InputTest, KeysGoTheSameWayUntilSomeoneStopsThem) {
    const auto add = [&](const char* name, int z, bool stops) {
        Node* node = Node::create();
        scene->addChild(node, z);
        KeyListener listener;
        listener.onPressed = [=, this](KeyEvent& event) {
            heard += name + std::to_string(int(event.key));
            if (stops) event.stop();
        };
        listener.onReleased = [=, this](KeyEvent&) { heard += std::string(name) + "."; };
        input().addListener(node, listener);
    };
    add("a", 0, false);
    add("b", 1, true);
    add("c", 2, false);
    input().keyPressed(KeyCode::Back);
    input().keyReleased(KeyCode::Back);
    EXPECT_EQ(heard, "c6b6c.b.a.");

    // A key that the hook takes reaches nobody, not even with its release.
    heard.clear();
    input().setKeyHook([](KeyCode key) { return key == KeyCode::Left; });
    for (KeyCode key : {KeyCode::Left, KeyCode::Right}) {
        input().keyPressed(key);
        input().keyReleased(key);
    }
    input().setKeyHook({});
    EXPECT_EQ(heard, "c27b27c.b.a.");
}

TEST_F(InputTest, HiddenNodesHearNoKeys) {
    Node* panel = Node::create();
    Node* inner = Node::create();
    panel->addChild(inner);
    scene->addChild(panel);
    for (Node* node : {static_cast<Node*>(scene), inner}) {
        KeyListener listener;
        listener.onPressed = [=, this](KeyEvent& event) {
            heard += node == inner ? "panel " : "scene ";
            event.stop();
        };
        input().addListener(node, listener);
    }
    input().keyPressed(KeyCode::Back);
    panel->setVisible(false);
    input().keyPressed(KeyCode::Back);
    EXPECT_EQ(heard, "panel scene ");
}

TEST_F(InputTest, WhoIsTypedIntoTakesBackspaceAndReturn) {
    KeyListener listener;
    listener.onPressed = [&](KeyEvent&) { heard += 'k'; };
    input().addListener(scene, listener);
    auto target = std::make_shared<Input::TextTarget>();
    target->onText = [&](const std::string& text) { heard += text; };
    target->onDeleteBackward = [&] { heard += '<'; };
    target->onReturn = [&] {
        heard += '!';
        input().setTextTarget(nullptr); // as an edit box does
    };
    input().setTextTarget(target);
    input().textEntered("好");
    input().keyPressed(KeyCode::Backspace);
    input().keyPressed(KeyCode::Escape);
    input().keyPressed(KeyCode::Enter);
    input().textEntered("nobody listens");
    input().keyPressed(KeyCode::Backspace);
    EXPECT_EQ(heard, "好<k!k");
}

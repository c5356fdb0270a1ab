/*
 * Builds small node trees by hand and checks what the tree does with order, coordinates, entering,
 * leaving and lifetime. Its node and component helpers write a line for each step into one journal
 * that the fixture owns, and many tests compare that journal with the expected order. A component
 * can also carry a function that changes the tree in the middle of an entry walk, which is how the
 * harder cases arise. New nodes stay alive without an owner until the release pool is drained, so
 * tests hold a Ref where a node has to outlast a frame.
 */
#include "engine/scene/Component.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

using Journal = std::vector<std::string>;

// Writes down its steps, and does in its enter step what the test wants.
class Writer : public Component {
public:
    // Without a function the component only records. The journal is kept by reference, so it has
    // to outlive the component.
    Writer(Journal& journal, std::function<void()> entering = {})
        : journal_(journal)
        , entering_(std::move(entering)) {}
    void onEnter() override {
        // The line is written before the function runs, so whatever the function causes stands
        // after it in the journal.
        journal_.push_back("component of " + owner()->name() + " enters");
        if (entering_) entering_();
    }
    void onExit() override { journal_.push_back("component of " + owner()->name() + " leaves"); }

private:
    Journal& journal_;
    std::function<void()> entering_;
};

// Logs before handing over to Node, whose onEnter and onExit walk the components and children. A
// parent's line therefore stands before those of everything below it.
class Actor : public Node {
public:
    Actor(std::string name, Journal& journal)
        : journal_(journal) {
        setName(std::move(name));
    }
    // The name can still be read here, because the Node part is destroyed only after this body.
    ~Actor() override { journal_.push_back(name() + " is gone"); }
    void onEnter() override {
        journal_.push_back(name() + " enters");
        Node::onEnter();
    }
    void onExit() override {
        journal_.push_back(name() + " leaves");
        Node::onExit();
    }

private:
    Journal& journal_;
};

// One string shows the order of the children, as long as the names are single letters.
std::string namesOf(const Node* node) {
    std::string names;
    for (const auto& child : node->children())
        names += child->name();
    return names;
}

class NodeTest : public EngineTest {
protected:
    NodeTest()
        : scene(runScene()) {}
    // The node comes back without an owner. A test has to put it into a tree or hold it before the
    // pool is drained.
    Node* actor(const std::string& name) { return make<Actor>(name, journal); }
    Scene* scene;
    Journal journal;
};

} // namespace

TEST_F(NodeTest, ChildrenStandByZAndThenByWhoCameFirst) {
    Node* table = Node::create();
    // Only "c" gets z -1, so it goes to the front. The three at z 0 keep the order they were added
    // in, which gives "cabd".
    for (const char* name : {"a", "b", "c", "d"})
        table->addChild(Node::create(), name[0] == 'c' ? -1 : 0, name);
    EXPECT_EQ(namesOf(table), "cabd");

    // Back at its old z a child stands where it came in.
    table->childByName("a")->setZOrder(5);
    EXPECT_EQ(namesOf(table), "cbda");
    // Had the change of z counted as a new arrival, "a" would now stand last among the zeros and
    // give "cbda".
    table->childByName("a")->setZOrder(0);
    EXPECT_EQ(namesOf(table), "cabd");

    // Without a z it keeps the one that it has.
    const Ref<Node> c = table->childByName("c");
    // The z of -1 has to survive the time without a parent. With a fresh 0 the child would come in
    // last, as "abdc".
    c->removeFromParent();
    table->addChild(c);
    EXPECT_EQ(namesOf(table), "cabd");
    table->validate();
}

TEST_F(NodeTest, ANodeHasOnePlaceInTheTree) {
    Node* top = Node::create();
    Node* middle = Node::create();
    Node* other = Node::create();
    top->addChild(middle);
    // A node that has a parent is not taken over by another: "other" stays empty.
    other->addChild(middle);
    // This would close a ring, with "top" below its own child, so it must change nothing.
    middle->addChild(top);
    EXPECT_EQ(middle->parent(), top);
    EXPECT_EQ(other->childCount(), 0u);
    EXPECT_EQ(middle->childCount(), 0u);
}

TEST_F(NodeTest, PointsGoThroughAnchorScaleAndClockwiseTurn) {
    Node* parent = Node::create();
    parent->setPosition(100, 50);
    Node* card = Node::create();
    card->setContentSize({20, 40});
    card->setAnchorPoint({0.5f, 0.5f});
    card->setPosition(10, 10);
    card->setScale(-2, 1);
    card->setRotation(90);
    parent->addChild(card);

    // The card's right edge, mirrored to the left, then turned clockwise: it points up.
    const Vec2 right = card->toWorldSpace({20, 20});
    EXPECT_NEAR(right.x, 110, 1e-3);
    EXPECT_NEAR(right.y, 80, 1e-3);
    const Vec2 back = card->toNodeSpace(right);
    EXPECT_NEAR(back.x, 20, 1e-3);
    EXPECT_NEAR(back.y, 20, 1e-3);
    // The box is in the parent's space, not the world's. Scaled, the card measures 40 by 40,
    // centred on its position (10, 10), so it starts at -10 on both axes.
    const Rect box = card->boundingBox();
    EXPECT_NEAR(box.x, -10, 1e-3);
    EXPECT_NEAR(box.y, -10, 1e-3);
    EXPECT_NEAR(box.width, 40, 1e-3);
    EXPECT_NEAR(box.height, 40, 1e-3);
}

TEST_F(NodeTest, ComponentsEnterBeforeChildrenAndTheExitCallbackComesFirst) {
    Node* page = actor("page");
    Node* child = actor("child");
    page->addChild(child);
    page->addComponent(make<Writer>(journal));
    child->addComponent(make<Writer>(journal));
    page->setOnExitCallback([&] { journal.push_back("callback"); });

    scene->addChild(page);
    EXPECT_THAT(journal,
                ElementsAre("page enters", "component of page enters", "child enters", "component of child enters"));
    journal.clear();
    // The page loses its parent but not its life: the pool still holds it, so no "is gone" line
    // appears before the next frame.
    page->removeFromParent();
    EXPECT_THAT(journal, ElementsAre("page leaves", "callback", "component of page leaves", "child leaves",
                                     "component of child leaves"));
    journal.clear();
    frame();
    EXPECT_THAT(journal, ElementsAre("page is gone", "child is gone"));
}

TEST_F(NodeTest, WhatAComponentAddsWhileItEntersWaitsForTheWalkAndEntersOnce) {
    Node* page = actor("page");
    // Runs while the page is still entering its components. The new component and the new child
    // are picked up later in that same walk, components first, and each must enter exactly once.
    page->addComponent(make<Writer>(journal, [&] {
        page->addChild(actor("strip"));
        EXPECT_FALSE(page->childByName("strip")->isRunning());
        page->addComponent(make<Writer>(journal));
    }));
    scene->addChild(page);
    EXPECT_THAT(journal,
                ElementsAre("page enters", "component of page enters", "component of page enters", "strip enters"));
    // On screen it enters inside the call.
    page->addChild(actor("late"));
    EXPECT_EQ(journal.back(), "late enters");
}

TEST_F(NodeTest, WalksSurviveNodesThatComeAndGo) {
    Node* page = actor("page");
    for (const char* name : {"a", "b", "c"})
        page->addChild(actor(name));
    // "a" takes "b" away and brings "d" while all of them enter.
    page->childByName("a")->addComponent(make<Writer>(journal, [&] {
        // "b" has not entered yet, so it must neither enter nor leave. "d" enters at once, ahead
        // of "c", because by the time its children enter the page itself already counts as
        // running.
        page->childByName("b")->removeFromParent();
        page->addChild(actor("d"));
    }));
    scene->addChild(page);
    EXPECT_THAT(journal, ElementsAre("page enters", "a enters", "component of a enters", "d enters", "c enters"));
    scene->validate();

    // "c" takes the whole page away in its exit callback, which leaves only once.
    journal.clear();
    // The outer call is still taking "c" out when the page goes. "c" must not leave a second time
    // with the page, and the walk over the page's remaining children must stay intact.
    page->childByName("c")->setOnExitCallback([&] { page->removeFromParent(); });
    page->removeChild(page->childByName("c"));
    EXPECT_THAT(journal, ElementsAre("c leaves", "page leaves", "a leaves", "component of a leaves", "d leaves"));

    // "card" moves to another place while it leaves its old one.
    journal.clear();
    Node* hand = Node::create();
    Node* card = actor("card");
    scene->addChild(hand);
    hand->addChild(card);
    // After the callback the card already has a new parent. The outer removeChild has to notice
    // this, or it would pull the card out of its new place.
    card->setOnExitCallback([&] {
        card->removeFromParent();
        scene->addChild(card);
    });
    hand->removeChild(card);
    EXPECT_EQ(card->parent(), scene);
    EXPECT_THAT(journal, ElementsAre("card enters", "card leaves", "card enters"));
    // The callback refers to a local variable of this test, so it must not run again when the
    // scene is left later.
    card->setOnExitCallback({});
    scene->validate();
}

TEST_F(NodeTest, AComponentThatRemovesItsNodeWhileEnteringStopsTheEntry) {
    Node* page = actor("page");
    page->addChild(actor("child"));
    // Once the page is out of the tree, the walk must not go on to its child. The checks leave
    // open what the second component does.
    page->addComponent(make<Writer>(journal, [&] { page->removeFromParent(); }));
    page->addComponent(make<Writer>(journal));
    scene->addChild(page);
    EXPECT_EQ(scene->childCount(), 0u);
    EXPECT_FALSE(page->isRunning());
    EXPECT_EQ(std::count(journal.begin(), journal.end(), "child enters"), 0);
}

TEST_F(NodeTest, OneComponentServesSeveralNodes) {
    // A component has one owner at a time, and the node that took it last wins. Each line in the
    // journal still names the right node, since every node enters before the next one takes the
    // component.
    const Ref<Writer> shared = make<Writer>(journal);
    for (const char* name : {"left", "right"}) {
        Node* node = Node::create();
        node->setName(name);
        node->addComponent(shared);
        scene->addChild(node);
    }
    EXPECT_THAT(journal, ElementsAre("component of left enters", "component of right enters"));
    EXPECT_EQ(shared->owner(), scene->childByName("right"));
    scene->removeAllChildren();
    // The nodes die with the pool in this frame. The component lives on in the test's Ref and must
    // not keep pointing at a dead owner.
    frame();
    EXPECT_EQ(shared->owner(), nullptr);
}

TEST_F(NodeTest, UserDataKeepsWhatItWasGiven) {
    const Ref node = Node::create();
    node->setUserData(0); // could be read as the address of a text
    ASSERT_TRUE(node->userData<int>());
    EXPECT_EQ(*node->userData<int>(), 0);

    // An any that is handed over has to be stored as it is. Packed into a second any, it would
    // yield no string below.
    const std::any ofAnother = std::string("Li");
    node->setUserData("Wang");
    EXPECT_EQ(*node->userData<std::string>(), "Wang");
    node->setUserData(ofAnother);
    EXPECT_EQ(*node->userData<std::string>(), "Li");
}

TEST_F(NodeTest, AWeakYieldsNothingFromTheLastHoldOn) {
    Node* parent = Node::create();
    // Keeps the parent alive through both drains, since no tree holds it.
    const Ref<Node> held = parent;
    Weak<Node> child;
    {
        Node* made = Node::create();
        child = made;
        parent->addChild(made);
    }
    // From here on the parent's hold is the only one on the child.
    ReleasePool::drain();
    ASSERT_TRUE(child);
    Node* raw = child.get();
    parent->removeAllChildren();
    // The Weak goes empty when the last hold ends, not when the memory is freed. Until the next
    // drain the raw pointer can still be used, as the next line does.
    EXPECT_FALSE(child);
    raw->setName("still whole to the end of the frame");

    // Whoever takes it up again in time keeps it.
    parent->addChild(raw);
    ReleasePool::drain();
    EXPECT_EQ(child.get(), raw);
}

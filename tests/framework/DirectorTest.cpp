/*
 * Checks how the director behind a Screens fixture builds screens out of layout files and clears
 * up after them. A test writes its layout with layout(), which returns a path, hands that path to
 * director(), and then looks at nodes, running scene, timers or kept texts. Ownership runs through
 * many of the tests: controllers, bus handlers, timers and prepare callbacks belong to a node or
 * controller and must end when it leaves. FunctionFactory is shared through getInstance(), so
 * "listener" on that bus shows whether a controller is still at work. Scene changes and timers
 * need frame() or pass() before their effect is read.
 */
#include "Screens.h"

#include "engine/draw/Texture.h"
#include "engine/scene/Transition.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

const std::string WithController = R"(<Node><Component name="ListeningController"/></Node>)";

// An empty answer means that nobody listens, since invoke gives "" for a name without a handler.
// The tests rely on this once the last controller has left.
std::string askListener() { return fn::FunctionFactory::getInstance()->invoke("listener", ""); }

} // namespace

TEST_F(Screens, ClassesAreMadeByTheirNames) {
    const engine::Ref<QELComponent> made = QELComponent::createObject("ListeningController");
    ASSERT_TRUE(engine::as<ListeningController>(made));
    EXPECT_EQ(made->GetClassInfo()->className, "ListeningController");
    EXPECT_TRUE(QELComponent::createObject("QELComponent"));
    // Names must match exactly: another case, an empty name and an unknown name each give null
    // rather than a base object.
    for (const char* name : {"qelcomponent", "", "Nobody"})
        EXPECT_FALSE(QELComponent::createObject(name)) << name;

    // A second ClassInfo for a taken name must not replace the first. If it did, the next line
    // would get the ListeningController this lambda makes.
    ClassInfo second("QELComponent", [] { return QELComponent::createObject("ListeningController"); });
    EXPECT_FALSE(engine::as<ListeningController>(QELComponent::createObject("QELComponent")));
}

TEST_F(Screens, OneControllerServesAllNodesThatNameIt) {
    runScene();
    // "Missing" names a class that does not exist. It is passed over, and neither the node nor the
    // controller beside it suffers.
    engine::Node* root = director()->addNode(layout(R"(<Node>
        <Node name="a"><Component name="ListeningController"/><Component name="Missing"/></Node>
        <Node name="b"><Component name="ListeningController"/></Node></Node>)"));
    auto* controller = qel::findController<ListeningController>(root->childByName("a"));
    ASSERT_TRUE(controller);
    EXPECT_EQ(controller, qel::findController<ListeningController>(root->childByName("b")));
    EXPECT_EQ(controller->reader->find("a"), root->childByName("a"));

    // It leaves with the last of them.
    root->childByName("a")->removeFromParent();
    // Node "b" still names the controller, so the handler has to outlast the removal of "a".
    EXPECT_TRUE(fn::FunctionFactory::getInstance()->containsFunction("listener"));
    root->childByName("b")->removeFromParent();
    EXPECT_FALSE(fn::FunctionFactory::getInstance()->containsFunction("listener"));
}

TEST_F(Screens, PopupsLieAboveEachOtherAndFindTheirText) {
    engine::Scene* scene = runScene();
    // The second argument reaches the controller of the new layout as text, which is why its
    // listener answers "hello".
    engine::Node* first = director()->addNode(layout(WithController), "hello");
    EXPECT_EQ(askListener(), "hello");
    EXPECT_FALSE(director()->addNode("layout/missing.qel"));
    // This overload takes the parent itself, yet the popup still goes on top of the one put up by
    // the shorter call. The gap of 2 checked below is measured across the failed call in between.
    engine::Node* second = director()->addNode(scene, layout("<Node/>"), false);
    EXPECT_EQ(first->parent(), scene);
    EXPECT_GT(first->zOrder(), 10000);
    EXPECT_EQ(second->zOrder(), first->zOrder() + 2);
}

// Both layouts register "listener", and the second does so while the first is still shown. When
// the old one leaves, it must take away its own handler and timer without touching the newer
// handler of the same name.
TEST_F(Screens, AScreenThatLeavesDropsOnlyItsOwn) {
    runScene();
    engine::Node* old = director()->addNode(layout(WithController), "old");
    int ticks = 0;
    // Interval 0, no repeats and a delay of 0.5 make one call after half a second. The last
    // argument ties it to the old controller, so the pass(1) below would count a tick if the timer
    // outlived its owner.
    director()->schedule([&](float) { ++ticks; }, 0, 0, 0.5f, qel::findController<ListeningController>(old));
    engine::Node* next = director()->addNode(layout(WithController), "next");
    old->removeFromParent();
    EXPECT_EQ(askListener(), "next");
    next->removeFromParent();
    EXPECT_EQ(askListener(), "");
    pass(1);
    EXPECT_EQ(ticks, 0);
    EXPECT_EQ(ListeningController::alive, 0); // a controller ends with its layout
}

TEST_F(Screens, NodesOwnThingsToo) {
    engine::Scene* scene = runScene();
    engine::Node* node = engine::Node::create();
    scene->addChild(node);
    auto* bus = fn::FunctionFactory::getInstance();
    bus->addHandler(
        "node", [](const std::string&) { return "here"; }, node);
    // Called without an owner, removeFunction takes away just a handler that was added without
    // one. This one belongs to the node and stays until the node leaves.
    bus->removeFunction("node"); // not nobody's
    EXPECT_EQ(bus->invoke("node", ""), "here");
    // Two owners made separately from one node have to compare equal, so that what was registered
    // under one is found again with the other.
    EXPECT_EQ(qel::Owner(node), qel::Owner(node));
    node->removeFromParent();
    EXPECT_EQ(bus->invoke("node", ""), "");
}

TEST_F(Screens, ScenesReplaceAndCoverEachOther) {
    const std::string scene = R"(<Scene><Component name="ListeningController"/></Scene>)";
    director()->runScene(layout(scene));
    // The tests run a frame after each change of scene before they read runningScene().
    frame();
    engine::Scene* first = engine::director().runningScene();
    // A file that cannot be loaded gives null, and the scene on show is left as it was.
    EXPECT_FALSE(director()->replaceScene("layout/missing.qel", "TransitionFade", 1));
    director()->pushScene(layout("<Node/>")); // put into a scene of its own
    frame();
    EXPECT_NE(engine::director().runningScene(), first);
    engine::director().popScene();
    frame();
    EXPECT_EQ(engine::director().runningScene(), first);
    // A covered scene keeps its controllers: the listener of the first scene is still registered
    // after the push and the pop.
    EXPECT_TRUE(fn::FunctionFactory::getInstance()->containsFunction("listener"));

    auto* fading = engine::as<engine::TransitionScene>(director()->replaceScene(layout(scene), "TransitionFade", 0.3f));
    ASSERT_TRUE(fading);
    EXPECT_EQ(fading->kind(), engine::TransitionKind::Fade);
    // The name of a transition must be spelled exactly. "fade" is not "TransitionFade", so no
    // transition comes back.
    EXPECT_FALSE(engine::as<engine::TransitionScene>(director()->getTransitionScene("fade", 1, first)));
}

TEST_F(Screens, TextsAreKeptUnderTheNameOfTheirFirstFile) {
    director()->loadResource("main",
                             layout(R"(<Node><Property key="ok" value="好"/><Property key="n" value="12a"/></Node>)"));
    // The name "main" is already taken, so this file does not change "ok".
    director()->loadResource("main", layout(R"(<Node><Property key="ok" value="other"/></Node>)"));
    frame();
    EXPECT_EQ(director()->getResource("main", "ok"), "好");
    // Digits are read up to the first other character, so "12a" gives 12. An unknown name gives 0
    // and does not fail.
    EXPECT_EQ(director()->getResourceInt("main", "n"), 12);
    EXPECT_EQ(director()->getResource("main", "none") + director()->getResource("none", "ok"), "");
    EXPECT_EQ(director()->getResourceInt("none", "n"), 0);
}

// A layout that lists its own path as a resource must not load itself without end. Both ways in
// are tried: showing the layout, and loading it for its texts alone.
TEST_F(Screens, AFileMayNameItselfAsAResource) {
    for (const std::string name : {"shown", "only loaded"}) {
        // The file is made empty first because its content has to contain its own path. The
        // temporary stream in the next statement closes at the semicolon, so the text is on disk
        // before anything loads it.
        const std::string file = layout("");
        std::ofstream(file) << R"(<Node><Resource name=")" + name + R"(" path=")" + file +
                                   R"("/><Property key="ok" value="yes"/></Node>)";
        if (name == "shown")
            qel::QELDirector::load(file);
        else
            director()->loadResource(name, file);
        EXPECT_EQ(director()->getResource(name, "ok"), "yes") << name;
    }
}

// The first two calls share the default owner and key. The second keeps the function of the first
// but brings its own delay: at 0.3 only the "lobby" timer has run, and at 0.6 function 1 runs, due
// at 0.5 instead of 0.1. Function 2 never does.
TEST_F(Screens, TimersOfOneKeyKeepTheFirstFunction) {
    std::vector<int> ran;
    director()->schedule([&](float) { ran.push_back(1); }, 0, 0, 0.1f);
    director()->schedule([&](float) { ran.push_back(2); }, 0, 0, 0.5f);
    director()->schedule([&](float) { ran.push_back(3); }, 0, 0, 0.1f, {}, "lobby");
    pass(0.3);
    EXPECT_THAT(ran, ElementsAre(3));
    pass(0.3);
    EXPECT_THAT(ran, ElementsAre(3, 1));
}

TEST_F(Screens, ATouchOutsideClosesADialog) {
    engine::Scene* scene = runScene();
    int behind = 0;
    engine::TouchListener listener;
    // Counts the touches that get past the dialog to the scene, and claims them by returning true.
    listener.onBegan = [&](const engine::Touch&) { return ++behind > 0; };
    engine::input().addListener(scene, listener);
    const auto add = [&](const char* name) {
        engine::Node* node = engine::Node::create();
        node->setName(name);
        node->setPosition(100, 100);
        node->setContentSize({200, 100});
        return node;
    };
    struct Case {
        const char* name;
        engine::Vec2 touch;
        bool closes;
    };
    // The dialog starts at (100, 100) and is 200 by 100, so (150, 150) lies inside it and (50, 50)
    // outside.
    for (const Case& test : {Case{"dialog", {150, 150}, false}, Case{"dialog", {50, 50}, true}}) {
        // The reference keeps the dialog alive after it has closed, so that its parent can still
        // be asked for.
        const engine::Ref<engine::Node> dialog = add(test.name);
        scene->addChild(dialog);
        director()->enableDialogMode(dialog, {}, true);
        tap(test.touch);
        // Closing takes a moment: right after the touch the dialog still has its parent, and 0.2
        // seconds later it has none.
        EXPECT_TRUE(dialog->parent());
        pass(0.2);
        EXPECT_EQ(dialog->parent() == nullptr, test.closes);
        dialog->removeFromParent();
    }
    // A dialog swallows touches inside and outside alike, so nothing behind it has heard either of
    // the two.
    EXPECT_EQ(behind, 0);

    engine::Node* background = add("background");
    engine::Node* panel = add("chatBg1");
    scene->addChild(background);
    background->addChild(panel);
    // Hiding differs from dialog mode in two ways: the background around the panel becomes
    // invisible but is not removed, and the touch that does it still reaches the scene, so behind
    // becomes 1.
    director()->enableDialogHide(panel, true);
    pass(0.3);
    tap({50, 50});
    pass(0.2);
    EXPECT_FALSE(background->isVisible());
    EXPECT_EQ(behind, 1);
}

TEST_F(Screens, BringTheirPicturesAheadOfThem) {
    const auto picture = [this](const char* name) {
        const std::string path = (folder() / name).string();
        EXPECT_TRUE((engine::Image{1, 1, {1, 2, 3, 255}}).save(path));
        return path;
    };
    const std::string own = picture("own.png"), included = picture("included.png"), later = picture("later.png");
    const std::string onSheet = picture("sheet.png");
    // The plist names no picture of its own, so the sheet's picture has to be found as the PNG of
    // the same name beside it.
    std::ofstream(folder() / "sheet.plist") << "<plist><dict><key>frames</key><dict/></dict></plist>";
    const std::string part = layout("<Node><Sprite src='" + included + "'/></Node>");
    const std::string popup = layout("<Node><Sprite src='" + later + "'/></Node>");
    // An included layout with nothing but a comment in it must not keep the preparation from
    // finishing.
    const std::string unwritten = layout("<!-- to come -->");
    const std::string screen = layout("<Scene><Sprite src='" + own + "'/><Include src='" + part + "'/><Include src='" +
                                      unwritten + "'/><Button textureNormal='" + (folder() / "sheet.plist").string() +
                                      "/a.png'><EventHandler event='onWidgetClick' action='showNode' " + "target='" +
                                      popup + "'/></Button></Scene>");
    std::string ready;
    director()->prepare(screen, [&](const std::string& file) { ready = file; });
    ASSERT_TRUE(frameUntil([&] { return !ready.empty(); }));
    EXPECT_EQ(ready, screen);
    for (const std::string& file : {own, included, onSheet})
        EXPECT_TRUE(engine::textures().find(file)) << file;
    EXPECT_FALSE(engine::textures().find(later)) << "a popup is opened later, if at all";

    engine::Scene* scene = runScene();
    engine::Node* owner = engine::Node::create();
    scene->addChild(owner);
    bool isTold = false;
    // The owner leaves before the picture is ready, so this callback must stay silent. The second
    // call for the same picture shows when the first would have been answered.
    director()->prepare(
        own, [&](const std::string&) { isTold = true; }, owner);
    owner->removeFromParent();
    ready.clear();
    director()->prepare(own, [&](const std::string& file) { ready = file; });
    ASSERT_TRUE(frameUntil([&] { return !ready.empty(); }));
    EXPECT_FALSE(isTold) << "its owner has left";
}

/*
 * Checks how the director switches scenes, in what order a frame does its work, how notifications
 * are dispatched, and how a Screen fits a design into a frame. A switch is only noted when it is
 * asked for and happens at the end of a frame, so the scene tests call frame() before they look.
 * Act scenes write a shared journal as they enter, leave and end, while other tests add a letter
 * for each callback, so that a whole order can be compared at once. The Screen tests need no
 * running engine.
 */
#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "engine/scene/Input.h"
#include "engine/scene/Notifications.h"
#include "engine/scene/Transition.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

#include <thread>

using namespace engine;
using testing::ElementsAre;

namespace {

using Journal = std::vector<std::string>;

// Holds the journal by reference and writes to it even from its destructor, so the journal has to
// outlive every scene made with it.
class Act : public Scene {
public:
    Act(std::string name, Journal& journal)
        : journal_(journal) {
        setName(std::move(name));
        // Scheduled without an interval, it counts the frames in which the scene runs; a covered
        // scene stands still.
        schedule("k", [this](float) { ++ticks; });
    }
    ~Act() override { journal_.push_back(name() + " is gone"); }
    void onEnter() override {
        journal_.push_back(name() + " enters");
        Scene::onEnter();
    }
    void onExit() override {
        // Also names the running scene, which shows that the director already points to the new
        // one while the old one leaves.
        journal_.push_back(name() + " leaves under " + director().runningScene()->name());
        Scene::onExit();
    }
    int ticks = 0;

private:
    Journal& journal_;
};

class DirectorTest : public EngineTest {
protected:
    Act* act(const std::string& name) { return make<Act>(name, journal); }
    Journal journal;
};

} // namespace

TEST_F(DirectorTest, TheOldSceneLeavesBeforeTheNewOneEnters) {
    EXPECT_EQ(director().runningScene(), nullptr);
    Scene* login = act("login");
    director().runScene(login);
    EXPECT_EQ(director().runningScene(), nullptr);
    frame();
    EXPECT_EQ(director().runningScene(), login);
    director().replaceScene(act("never seen"));
    // The later request wins: the first scene is dropped without ever entering, and only its end
    // shows up in the journal.
    director().replaceScene(act("lobby"));
    EXPECT_EQ(director().runningScene(), login);
    frame();
    EXPECT_THAT(journal, ElementsAre("login enters", "login leaves under lobby", "lobby enters", "login is gone",
                                     "never seen is gone"));
    EXPECT_EQ(director().sceneCount(), 1u);
}

TEST_F(DirectorTest, ACoveredSceneWaitsWholeAndComesBack) {
    Act* lobby = act("lobby");
    director().runScene(lobby);
    frame();
    director().pushScene(act("table"));
    frames(3);
    EXPECT_EQ(lobby->ticks, 1); // in the frame that ended with the switch
    director().popScene();
    frames(3);
    // Of these three frames the first still belongs to the table and ends with the switch; the
    // other two tick, and 1 + 2 = 3.
    EXPECT_EQ(lobby->ticks, 3);
    EXPECT_THAT(journal, ElementsAre("lobby enters", "lobby leaves under table", "table enters",
                                     "table leaves under lobby", "lobby enters", "table is gone"));

    // Popping the last scene keeps it.
    director().popScene();
    frame();
    EXPECT_EQ(director().runningScene(), lobby);

    director().pushScene(act("a"));
    frame();
    director().pushScene(act("b"));
    frame();
    journal.clear();
    // Scene a lies between b and the root and is not entered on the way down; it just ends.
    director().popToRootScene();
    frame();
    EXPECT_EQ(director().runningScene(), lobby);
    EXPECT_EQ(director().sceneCount(), 1u);
    EXPECT_THAT(journal, ElementsAre("b leaves under lobby", "lobby enters", "a is gone", "b is gone"));
}

TEST_F(DirectorTest, ATransitionShowsTheIncomingSceneFromTheStart) {
    director().runScene(act("lobby"));
    frame();
    Scene* table = act("table");
    int touches = 0;
    TouchListener listener;
    listener.onBegan = [&](const Touch&) { return ++touches; };
    input().addListener(table, listener);
    // What the old scene opens while it leaves stands in the new one.
    Node* overlay = Node::create();
    // Runs while the lobby leaves, when runningScene() is already the table, so the overlay lands
    // there.
    director().runningScene()->setOnExitCallback([&] { director().runningScene()->addChild(overlay); });
    director().replaceScene(TransitionScene::create(TransitionKind::MoveInRight, 0.3f, table));
    frame();
    // The incoming scene counts as the running one at once, not the transition around it.
    EXPECT_EQ(director().runningScene(), table);
    EXPECT_EQ(overlay->parent(), table);
    EXPECT_TRUE(overlay->isRunning());
    EXPECT_TRUE(director().isInTransition());
    // Comes during the transition and reaches nobody, so only the touch after it makes the count
    // 1.
    input().touchBegan(0, {});
    pass(0.3);
    EXPECT_FALSE(director().isInTransition());
    input().touchBegan(0, {});
    EXPECT_EQ(touches, 1);
    EXPECT_EQ(journal.back(), "lobby is gone");
}

TEST_F(DirectorTest, AFrameGoesFromTimersToActionsToPostedTasks) {
    Scene* scene = runScene();
    std::string order;
    post([&] {
        order += 'p';
        // Posted from inside a task, this one waits for the next frame, so a task that keeps
        // posting itself cannot hold up a frame.
        post([&] { order += 'n'; });
        EXPECT_TRUE(isEngineThread());
    });
    // The join makes sure that q is queued before the frame starts, and after p.
    std::thread([&] { post([&] { order += 'q'; }); }).join();
    scene->runAction(call([&] { order += 'a'; }));
    scene->scheduleOnce(
        "k",
        [&](float) {
            order += 't';
            scene->runAction(call([&] { order += 'A'; })); // makes its first step in the next frame
        },
        0);
    frame();
    EXPECT_EQ(order, "tapq");
    frame();
    // The second frame adds A from the actions and then n from the posted tasks.
    EXPECT_EQ(order, "tapqAn");

    // Posted tasks wait during a pause as well and are kept for later.
    director().pause();
    post([&] { order += 'w'; });
    frames(2);
    EXPECT_EQ(order, "tapqAn");
    director().resume();
    frame();
    EXPECT_EQ(order, "tapqAnw");
}

TEST_F(DirectorTest, ObserversComeAndGoDuringADispatch) {
    std::string heard;
    Notifications& center = notifications();
    // Only its address serves, as the mark by which observers are removed together; the value is
    // never read.
    const int owner = 0;
    // Captured by reference, because the first observer needs the handle of one that is registered
    // after it.
    Notifications::Handle last = 0;
    center.observe(
        "coins",
        [&](const std::any& payload) {
            heard += std::to_string(std::any_cast<int>(payload));
            center.removeAll(&owner); // itself and the next one
            center.remove(last);
            center.observe(
                "coins", [&](const std::any&) { heard += 'n'; }, &heard);
        },
        &owner);
    center.observe(
        "coins", [&](const std::any&) { heard += 'o'; }, &owner);
    center.observe(
        "coins", [&](const std::any&) { heard += 's'; }, &heard);
    last = center.observe("coins", [&](const std::any&) { heard += 'l'; });
    center.post("coins", 7);
    // The first observer writes 7 and removes itself, o and l, none of which is heard any more.
    // The n it adds has to wait for the next post, so only s follows.
    EXPECT_EQ(heard, "7s");
    // May go without a payload, because the one observer that casts it is gone by now.
    center.post("coins");
    EXPECT_EQ(heard, "7ssn");
    center.remove("coins", &heard);
    center.post("coins");
    EXPECT_EQ(heard, "7ssn");
}

TEST(ScreenTest, AWindowThatChangesItsShapeStillShowsTheWholeScene) {
    Screen screen;
    screen.setFrameSize({2340, 1080});
    screen.setDesignResolution({1334, 750}, ResolutionPolicy::FixedHeight);
    // The first frame settles this: 1080 / 750 is a scale of 1.44, and 2340 / 1.44 makes the
    // window 1625 by 750. Later resizes must leave it alone.
    const Size window = screen.windowSize();
    for (const Size frame : {Size{1500, 400}, {600, 900}, {2340, 1080}}) {
        screen.resizeFrame(frame);
        EXPECT_EQ(screen.windowSize(), window);
        EXPECT_NEAR(screen.visibleSize().width, window.width, 0.01);
        EXPECT_NEAR(screen.visibleSize().height, window.height, 0.01);
        EXPECT_LE(screen.viewport().maxX(), frame.width + 0.1f);
        EXPECT_LE(screen.viewport().maxY(), frame.height + 0.1f);
    }
}

TEST(ScreenTest, PoliciesDecideWhatIsSeen) {
    const Size design{1334, 750};
    // In the NoBorder row the larger scale wins, 2668 / 1334 = 2, so 1000 / 2 = 500 of the 750 are
    // seen, and half of the missing 250 gives the origin 125. For FixedHeight, 768 / 750 is 1.024,
    // and 1024 / 1.024 gives a width of 1000.
    const struct {
        ResolutionPolicy policy;
        Size frame, window, visible;
        Vec2 origin;
    } cases[] = {
        {ResolutionPolicy::ExactFit, {1024, 768}, design, design, {}},
        {ResolutionPolicy::ShowAll, {2340, 1080}, design, design, {}},
        {ResolutionPolicy::NoBorder, {2668, 1000}, design, {1334, 500}, {0, 125}},
        {ResolutionPolicy::FixedHeight, {2340, 1080}, {1625, 750}, {1625, 750}, {}},
        {ResolutionPolicy::FixedHeight, {1024, 768}, {1000, 750}, {1000, 750}, {}},
        {ResolutionPolicy::FixedWidth, {1024, 768}, {1334, 1000.5f}, {1334, 1000.5f}, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(int(c.policy));
        Screen screen;
        screen.setFrameSize(c.frame);
        screen.setDesignResolution(design, c.policy);
        // An unknown policy must change nothing; otherwise the 10 by 10 design would show in every
        // check below.
        screen.setDesignResolution({10, 10}, ResolutionPolicy::Unknown);
        EXPECT_NEAR(screen.windowSize().width, c.window.width, 0.01);
        EXPECT_NEAR(screen.windowSize().height, c.window.height, 0.01);
        EXPECT_NEAR(screen.visibleSize().width, c.visible.width, 0.01);
        EXPECT_NEAR(screen.visibleSize().height, c.visible.height, 0.01);
        EXPECT_NEAR(screen.visibleOrigin().x, c.origin.x, 0.01);
        EXPECT_NEAR(screen.visibleOrigin().y, c.origin.y, 0.01);
        // The middle of the frame shows the middle of the window.
        const Vec2 middle = screen.fromFrame({c.frame.width / 2, c.frame.height / 2});
        EXPECT_NEAR(middle.x, c.window.width / 2, 0.01);
        EXPECT_NEAR(middle.y, c.window.height / 2, 0.01);
        const Vec2 top = screen.toFrame({0, screen.visibleOrigin().y + screen.visibleSize().height});
        // With NoBorder the viewport is 1500 high in a frame of 1000 and starts at -250, but what
        // is seen begins at the frame's edge, hence 0.
        EXPECT_NEAR(top.y, screen.viewport().y > 0 ? screen.viewport().y : 0, 0.01);
    }
}

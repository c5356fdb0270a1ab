// Timers and actions: what happens when.
#include "engine/draw/Sprite.h"
#include "engine/scene/Action.h"
#include "engine/scene/Scheduler.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

// Gives each test a node that already stands in the running scene, so its timers and actions go on
// with every frame. The Ref keeps the node alive through tests that take it out.
class TimeTest : public EngineTest {
protected:
    TimeTest()
        : node(Node::create()) {
        runScene()->addChild(node);
    }
    Ref<Node> node;
};

} // namespace

TEST_F(TimeTest, TimersRunWhenTheirTimesSay) {
    // Sixty frames make one second. A repeat counts the runs after the first, so 2 means three
    // runs. A delay takes the place of the first interval: with 0.5 and an interval of 0.25 the
    // runs fall at 0.5, 0.75 and 1.0.
    const struct {
        float interval;
        unsigned repeat;
        float delay;
        int afterOneSecond;
        int firstFrame;
    } cases[] = {
        {0, Node::Forever, 0, 60, 1},     // every frame
        {0.04f, Node::Forever, 0, 25, 3}, // remainders carry over
        {0.25f, Node::Forever, 0, 4, 15}, // the first run after one interval
        {0.25f, Node::Forever, 0.5f, 3, 30},
        {0.1f, 2, 0, 3, 6}, // once and two more times
        {0.1f, 0, 0, 1, 6},
        {0, 0, 0.5f, 1, 30},
        {0, 2, 0.5f, 3, 30},
        {0.005f, Node::Forever, 0, 200, 1}, // more often than there are frames
        {1e-8f, Node::Forever, 0, 60, 1},   // no time at all
    };
    // For 0.04 the first run comes in frame 3, at 0.05 seconds. Were the surplus 0.01 dropped each
    // time, a second would hold 20 runs and not 25. An interval of 0.005 needs several runs in one
    // frame, while 1e-8 has to count as every frame, or one frame would hold over a million runs.
    for (const auto& c : cases) {
        int runs = 0, first = 0;
        node->schedule(
            "k", [&](float) { ++runs; }, c.interval, c.repeat, c.delay);
        for (int i = 1; i <= 60; ++i) {
            frame();
            // Frames count from 1, so 0 can stand for "has not run yet".
            if (runs && !first) first = i;
        }
        EXPECT_EQ(runs, c.afterOneSecond) << c.interval << ' ' << c.repeat << ' ' << c.delay;
        EXPECT_EQ(first, c.firstFrame) << c.interval << ' ' << c.repeat << ' ' << c.delay;
        // Frees the key. A timer still filed under it would keep its old function in the next
        // round, with counters that are gone by then.
        node->unschedule("k");
    }
}

TEST_F(TimeTest, SchedulingAgainKeepsTheOldFunctionWithTheNewTimes) {
    std::string runs;
    const int target = 0; // any address will do
    const auto schedule = [&](char name, float delay) {
        scheduler().schedule(
            &target, "k", [&runs, name](float) { runs += name; }, 0, 0, delay);
    };
    schedule('a', 0.1f);
    pass(0.05);
    // Same target and key while the first timer is still waiting: only the new delay is taken
    // over, and 'b' is never written.
    schedule('b', 0.3f);
    pass(0.25);
    // By now 0.3 seconds have passed since the first call but 0.25 since the second. Nothing has
    // run, so the old delay is void and the new one counts from the second call.
    EXPECT_EQ(runs, "");
    pass(0.1);
    EXPECT_EQ(runs, "a");
    // After its last run the key is free, also inside that run.
    scheduler().schedule(
        &target, "k", [&](float) { schedule('c', 0.1f); }, 0, 0, 0.1f);
    // The outer timer runs at about 0.1 and sets up a new one under its own key, which runs at
    // about 0.2. Were the key still taken inside the run, the old function would stay and 'c'
    // would not appear.
    pass(0.3);
    EXPECT_EQ(runs, "ac");
}

TEST_F(TimeTest, NodeTimersWaitOffScreenAndEndWithTheCleanUp) {
    int runs = 0;
    node->schedule("k", [&](float) { ++runs; });
    frame();
    // Fetched while the node still stands in the scene, to put it back there later.
    Scene* scene = node->scene();
    // The false leaves out the clean-up: the timer only pauses while the node is away and goes on
    // when it is back.
    node->removeFromParent(false);
    frames(3);
    EXPECT_EQ(runs, 1);
    scene->addChild(node);
    frame();
    EXPECT_EQ(runs, 2);
    // Without the argument the removal cleans up too, so the timer is gone for good and coming
    // back does not revive it.
    node->removeFromParent();
    scene->addChild(node);
    frames(3);
    EXPECT_EQ(runs, 2);
}

TEST_F(TimeTest, ATimerMayEndItselfAndItsNeighbours) {
    std::string runs;
    const Ref<Node> other = Node::create();
    node->parent()->addChild(other);
    node->schedule("a", [&](float) {
        runs += 'a';
        other->removeFromParent();
        node->removeFromParent();
        // Runs after the timer has been ended from inside its own function. The function must stay
        // alive until it returns, or this line would use a captured reference that is already
        // destroyed.
        runs += 'A';
    });
    other->schedule("b", [&](float) { runs += 'b'; });
    node->schedule("c", [&](float) { runs += 'c'; });
    frames(2);
    // "b" and "c" were due in the same frame, yet neither may run once its node has been taken
    // out.
    EXPECT_EQ(runs, "aA");
}

TEST_F(TimeTest, PartsWithoutLengthRunInOrderInOneFrame) {
    std::string runs;
    const auto note = [&](char name) { return call([&runs, name] { runs += name; }); };
    // A null part is skipped, and a wait of no length does not cost a frame. Only the wait of 0.1
    // splits the row in two.
    node->runAction(sequence({note('a'), nullptr, together({note('b'), note('c')}), repeat(note('d'), 3), wait(0.f),
                              note('e'), wait(0.1f), note('f'), note('g')}));
    // runAction only registers; even parts without length wait for the next frame.
    EXPECT_EQ(runs, "");
    frame();
    EXPECT_EQ(runs, "abcddde");
    pass(0.1);
    EXPECT_EQ(runs, "abcdddefg");
    EXPECT_FALSE(node->hasRunningActions());
}

TEST_F(TimeTest, AnActionRunsAgainFromItsOwnLastCallback) {
    int rounds = 0;
    // Declared before it is filled, because the callback inside the sequence refers to the
    // sequence itself.
    Ref<FiniteAction> round;
    round = sequence({moveBy(0.1f, {10, 0}), call([&] {
                          // While the last callback runs, the action already counts as finished
                          // and has left the node. That is what allows it to be started again from
                          // here without clashing with its own earlier run.
                          EXPECT_TRUE(round->isDone());
                          EXPECT_FALSE(node->hasRunningActions());
                          if (++rounds < 3) node->runAction(round);
                      })});
    EXPECT_FALSE(round->isDone());
    node->runAction(round);
    pass(0.05);
    EXPECT_FALSE(round->isDone());
    pass(0.5);
    EXPECT_EQ(rounds, 3);
    // Three rounds of 10 each. Every round has to start from where the last one ended, not from
    // the first start.
    EXPECT_FLOAT_EQ(node->position().x, 30);
    EXPECT_TRUE(round->isDone());
    round = nullptr;
}

TEST_F(TimeTest, ACallbackThatEndsTheActionEndsItsLaterParts) {
    std::string runs;
    node->runAction(sequence({call([&] {
                                  runs += 'a';
                                  node->removeFromParent();
                              }),
                              call([&] { runs += 'b'; })}));
    // In the middle it is not done yet: stopped and run again it starts over.
    const Ref<Node> other = Node::create();
    // The node still has its parent here, since the callback that removes it runs only with the
    // first frame.
    node->parent()->addChild(other);
    Ref<FiniteAction> twice;
    bool again = true;
    twice = sequence({call([&] { runs += '1'; }), call([&] {
                          // Only the first pass restarts the action. Without this the second pass
                          // would do it again, without end.
                          if (!std::exchange(again, false)) return;
                          EXPECT_FALSE(twice->isDone());
                          other->stopAction(twice);
                          other->runAction(twice);
                      }),
                      call([&] { runs += '2'; })});
    other->runAction(twice);
    frames(3);
    // The first sequence gives "a" and must not reach 'b'. The second gives '1', is started over,
    // then gives '1' and '2'; the pass that was stopped must not add a '2' of its own.
    EXPECT_EQ(runs, "a112");
    twice = nullptr;
}

TEST_F(TimeTest, ActionsWaitForTheScreen) {
    const Ref<Node> away = Node::create();
    away->runAction(moveTo(0.1f, {10, 0}));
    pass(0.2);
    EXPECT_EQ(away->position(), Vec2());
    node->addChild(away);
    pass(0.1);
    // The whole 0.1 seconds were still to come, so the time spent off screen has not been counted.
    EXPECT_EQ(away->position(), Vec2(10, 0));
}

TEST_F(TimeTest, MovesAddUpAndLandExactly) {
    node->setPosition(0.1f, 0.7f);
    node->runAction(moveTo(0.3f, {100.3f, 0.7f}));
    // Both actions write the same position, so each may add only its own share. Half way through
    // the jump the height is 0.7 + 50 while the move goes on sideways.
    node->runAction(jumpBy(0.2f, {}, 50, 1));
    pass(0.1);
    EXPECT_NEAR(node->position().y, 50.7f, 1e-3);
    pass(0.2);
    EXPECT_NEAR(node->position().x, 100.3f, 1e-3);
    EXPECT_NEAR(node->position().y, 0.7f, 1e-3);
    node->runAction(moveTo(0.3f, {33.3f, 0.1f}));
    pass(0.3);
    // Compared exactly: a move that runs alone has to end on its target and not on a sum of
    // rounded steps.
    EXPECT_EQ(node->position(), Vec2(33.3f, 0.1f));
}

TEST_F(TimeTest, ARoundThatRepeatsForeverLosesNoTime) {
    int rounds = 0;
    node->runAction(repeatForever(sequence({wait(0.04f), call([&] { ++rounds; })})));
    pass(2);
    // Two seconds hold 50 rounds of 0.04. If each round began afresh with a frame, it would take
    // 0.05 seconds and only 40 would fit.
    EXPECT_NEAR(rounds, 50, 1);
}

// Each action half way and at its end, on a sprite that stands at (10, 20).
TEST_F(TimeTest, ActionsReachTheirEnd) {
    const auto place = [](Node* n) { return n->position(); };
    const std::vector<Vec2> corners{{10, 20}, {60, 20}, {110, 20}};
    // The halves follow from the curves. For the bezier the height is (20 + 3 * 120 + 3 * 120 +
    // 20) / 8 = 95; QuadIn has done a quarter of its way, so x is 10 + 25 = 35; the jump adds its
    // full 30 at the middle.
    const struct {
        const char* what;
        Ref<FiniteAction> action;
        Vec2 half, end;
    } moves[] = {
        {"moveBy", moveBy(1, {10, 4}), {15, 22}, {20, 24}},
        {"jumpTo", jumpTo(1, {110, 20}, 30, 1), {60, 50}, {110, 20}},
        {"bezierTo", bezierTo(1, {{10, 120}, {110, 120}, {110, 20}}), {60, 95}, {110, 20}},
        {"bezierBy", bezierBy(1, {{0, 100}, {100, 100}, {100, 0}}), {60, 95}, {110, 20}},
        {"splineTo", splineTo(1, corners, 0), {60, 20}, {110, 20}},
        {"splineBy", splineBy(1, {{0, 0}, {50, 30}, {100, 0}}, 0), {60, 50}, {110, 20}},
        {"ease", ease(Ease::QuadIn, moveBy(1, {100, 0})), {35, 20}, {110, 20}},
        {"easePower", easePower(PowerEase::Out, moveBy(1, {100, 0}), 0.5f), {35, 20}, {110, 20}},
        {"easeBezier", easeBezier(moveBy(1, {100, 0}), 0, 0, 1, 1), {60, 20}, {110, 20}},
    };
    for (const auto& c : moves) {
        // The clone is made before the original runs, and it has to go the same way on its own.
        for (const Ref<FiniteAction>& action : {c.action, Ref<FiniteAction>(c.action->clone())}) {
            node->setPosition(10, 20);
            node->runAction(action);
            pass(0.5);
            EXPECT_NEAR(place(node).x, c.half.x, 0.01) << c.what;
            EXPECT_NEAR(place(node).y, c.half.y, 0.01) << c.what;
            pass(0.5);
            // The end is compared exactly, where the half way point has a tolerance.
            EXPECT_EQ(place(node), c.end) << c.what;
        }
    }

    node->setRotation(350);
    node->runAction(rotateTo(1, 10)); // over the top, not all the way round
    node->runAction(scaleTo(1, 3, -1));
    node->runAction(fadeOut(1));
    node->runAction(tintTo(1, {55, 255, 255}));
    node->runAction(blink(1, 2));
    pass(0.5);
    // From 350 to 10 the short way is 20 degrees, so half way is a full turn. The long way round
    // would stand at 180 here.
    EXPECT_NEAR(std::remainder(node->rotation(), 360.f), 0, 0.01);
    EXPECT_FLOAT_EQ(node->scaleX(), 2);
    // Half of 255 is 127.5, which rounds up.
    EXPECT_EQ(node->opacity(), 128);
    EXPECT_EQ(node->color(), (Color3{155, 255, 255}));
    EXPECT_FALSE(node->isVisible());
    // Stopping in a hidden phase of the blink must not leave the node invisible.
    node->stopAllActions();
    EXPECT_TRUE(node->isVisible());
}

TEST_F(TimeTest, EasingsRunFromZeroToOne) {
    for (int i = 0; i <= int(Ease::BounceInOut); ++i) {
        // Just inside the ends, so that a special case for exactly 0 or 1 cannot hide a curve that
        // starts or stops elsewhere.
        EXPECT_NEAR(ease(Ease(i), 0.0001f), 0, 0.02) << i;
        EXPECT_NEAR(ease(Ease(i), 0.9999f), 1, 0.02) << i;
        // "In" mirrors "out", and "in-out" is symmetric.
        const int side = i ? (i - 1) % 3 : 2;
        const Ease mirrored = side == 0 ? Ease(i + 1) : side == 1 ? Ease(i - 1) : Ease(i);
        EXPECT_NEAR(ease(Ease(i), 0.3f) + ease(mirrored, 0.7f), 1, 1e-5) << i;
    }
    EXPECT_NEAR(ease(Ease::SineIn, 0.5f), 1 - std::sqrt(0.5), 1e-5);
    // Back first swings below the start and elastic shoots past the end, so results outside 0 to 1
    // are right and must not be clamped.
    EXPECT_LT(ease(Ease::BackIn, 0.3f), 0);
    EXPECT_GT(ease(Ease::ElasticOut, 0.15f), 1);
}

TEST_F(TimeTest, AnimationsShowEachPictureForItsTime) {
    Sprite* sprite = Sprite::create();
    node->addChild(sprite);
    std::vector<Ref<SpriteFrame>> pictures;
    for (int i = 0; i < 3; ++i)
        pictures.push_back(SpriteFrame::create(nullptr, {0, 0, 1, 1}));
    // Three pictures of 0.1 seconds, shown twice, last 0.6 seconds, which is just what the loop
    // below covers.
    SpriteAnimation* animation = SpriteAnimation::create(pictures, 0.1f, 2);
    sprite->runAction(animate(animation));
    std::string shown;
    for (int i = 0; i < 6; ++i) {
        pass(0.1);
        // Turns the picture into its index. A picture that is not in the list would show as '3'.
        shown += char('0' + (std::find(pictures.begin(), pictures.end(), sprite->spriteFrame()) - pictures.begin()));
    }
    EXPECT_EQ(shown, "120122"); // the next one is due at that very moment
}

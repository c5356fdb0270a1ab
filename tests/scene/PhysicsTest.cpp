/*
 * Runs a scene with a physics world and checks how bodies, shapes and joints behave over time.
 * Bodies hang on nodes, and the tests mostly read the result from the node's position after
 * letting some time pass. Expected heights come from free fall at 98 units per second squared,
 * with a tolerance because the world moves in steps. A body takes part only while its node is in
 * the running scene, which several tests use to start or stop it.
 */
#include "engine/physics/Physics.h"

#include "engine/scene/Node.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

class PhysicsTest : public EngineTest {
protected:
    PhysicsTest()
        : scene(Scene::createWithPhysics()) {
        director().runScene(scene);
        frame();
    }
    // A ball of radius 10, or a floor, around its node.
    PhysicsBody* add(Vec2 position, bool isBall = true) {
        Node* node = Node::create();
        node->setPosition(position);
        PhysicsBody* body = PhysicsBody::create();
        body->addShape(isBall ? PhysicsShape::circle(10, {1, 0, 0.5f}) : PhysicsShape::box({400, 20}, {}), isBall);
        body->setDynamic(isBall);
        node->setPhysicsBody(body);
        scene->addChild(node);
        return body;
    }
    Ref<Scene> scene;
};

TEST_F(PhysicsTest, ABallFallsOntoTheFloorAndItsNodeGoesWithIt) {
    Node* ball = add({100, 100})->node();
    add({100, 0}, false);
    pass(0.5);
    // Half a second of free fall: 98 * 0.5 * 0.5 / 2 = 12.25, so the ball is near 87.75.
    EXPECT_NEAR(ball->position().y, 100 - 98 * 0.25 / 2, 2);
    pass(4);
    // The floor's top is at 10 and the ball's radius is 10, so its centre comes to rest at 20.
    EXPECT_NEAR(ball->position().y, 20, 1);

    // Whoever moves the node moves the body.
    ball->setPosition(100, 80);
    pass(0.1);
    EXPECT_NEAR(ball->position().y, 80, 5);

    // Off the screen nothing falls.
    const Ref<Node> held = ball;
    ball->removeFromParent();
    const Vec2 left = ball->position();
    pass(0.5);
    EXPECT_EQ(ball->position(), left);
}

TEST_F(PhysicsTest, ABoxNeedsNoMassOfItsOwnToFall) {
    PhysicsBody* box = PhysicsBody::create();
    // The shape has a density, but the false keeps it out of the body's mass. The body must fall
    // at the usual rate all the same: 12.25 in half a second, from 0 to about -12.
    box->addShape(PhysicsShape::box({10, 10}, {5, 0, 0}), false);
    box->setMoment(-1); // nothing that moves is without one
    Node* node = Node::create();
    node->setPhysicsBody(box);
    scene->addChild(node);
    pass(0.5);
    EXPECT_NEAR(node->position().y, -12, 2);
    EXPECT_EQ(node->rotation(), 0);
}

TEST_F(PhysicsTest, JointsWaitForBothBodies) {
    PhysicsBody* nail = add({100, 200});
    nail->setDynamic(false);
    const Ref<PhysicsBody> ball = PhysicsBody::create();
    ball->addShape(PhysicsShape::circle(5, {1, 0, 0}), true);
    // The ball has no node yet, so the joint is joined while one of its bodies is outside the
    // world. It has to wait and take hold once the node comes into the scene.
    PhysicsJoint* joint = PhysicsJoint::distance(nail, ball, {}, {});
    joint->setDistance(50);
    joint->join();
    pass(0.1);

    Node* node = Node::create();
    // Starts level with the nail at exactly the joint's distance, so the ball swings down instead
    // of being pulled.
    node->setPosition(150, 200);
    node->setPhysicsBody(ball);
    scene->addChild(node);
    pass(1);
    EXPECT_NEAR(node->position().distance({100, 200}), 50, 1);
    EXPECT_LT(node->position().y, 190);

    // The joint goes with one of its bodies; the other one is free.
    nail->node()->removeFromParent();
    frame();
    EXPECT_EQ(joint->bodyA(), nullptr);
    pass(2);
    // On the joint the ball could not get below 200 - 50 = 150, so a height under 100 proves that
    // it is free.
    EXPECT_LT(node->position().y, 100);
}

TEST_F(PhysicsTest, EveryJointHoldsTwoBodies) {
    PhysicsBody* a = add({0, 100});
    PhysicsBody* b = add({40, 100});
    // The ten joints work on one pair at the same time, so their values must not contradict each
    // other. The bodies stand 40 apart, which lies within the limit of 0 to 60 and halfway along
    // the groove of 80.
    for (PhysicsJoint* joint :
         {PhysicsJoint::fixed(a, b, {20, 100}), PhysicsJoint::gear(a, b, 0, 1),
          PhysicsJoint::limit(a, b, {}, {}, 0, 60), PhysicsJoint::groove(a, b, {0, 0}, {80, 0}, {}),
          PhysicsJoint::motor(a, b, 0), PhysicsJoint::pin(a, b, {20, 100}), PhysicsJoint::ratchet(a, b, 0, 90),
          PhysicsJoint::rotaryLimit(a, b, -10, 20), PhysicsJoint::rotarySpring(a, b, 1, 1),
          PhysicsJoint::spring(a, b, {}, {}, 10, 1)})
        joint->join();
    pass(0.5);
    EXPECT_NEAR(b->node()->position().x - a->node()->position().x, 40, 1);
    // The joints tie the bodies to each other and not to the world, so the pair still falls: to
    // about 88 in half a second.
    EXPECT_LT(a->node()->position().y, 95);
}

// What stands between two bodies that cannot turn has nothing to turn; everything else about it goes on working.
TEST_F(PhysicsTest, NothingTurnsBodiesThatCannotTurn) {
    using Make = std::function<PhysicsJoint*(PhysicsBody*, PhysicsBody*)>;
    // The order matters, because the checks below pick kinds by index: 0 is the fixed joint and 2
    // the motor.
    const Make joints[] = {
        [](auto* a, auto* b) {
            return PhysicsJoint::fixed(a, b, {20, 100});
        },
        [](auto* a, auto* b) { return PhysicsJoint::gear(a, b, 30, 2); },
        [](auto* a, auto* b) { return PhysicsJoint::motor(a, b, 90); },
        [](auto* a, auto* b) { return PhysicsJoint::ratchet(a, b, 10, 90); },
        [](auto* a, auto* b) { return PhysicsJoint::rotaryLimit(a, b, 10, 20); },
        [](auto* a, auto* b) { return PhysicsJoint::rotarySpring(a, b, 10, 1); },
    };
    for (std::size_t i = 0; i < std::size(joints); ++i)
        for (const bool isNailed : {false, true})
            for (const bool isLate : {false, true}) {
                // Names the round in a failure message, since the same checks run for 6 * 2 * 2 =
                // 24 combinations.
                SCOPED_TRACE(std::to_string(i) + (isNailed ? " nailed" : "") + (isLate ? " late" : ""));
                PhysicsBody* a = add({0, 100});
                PhysicsBody* b = add({40, 100});
                a->setDynamic(!isNailed);
                const auto stopTurning = [&] {
                    for (PhysicsBody* body : {a, b})
                        body->setRotationEnabled(false);
                };
                // Turning is switched off either before the joint exists or while it is already at
                // work, and both ways have to end in the same state.
                if (!isLate) stopTurning();
                joints[i](a, b)->join();
                pass(0.1);
                if (isLate) stopTurning();
                // In a late round the body may have turned during the first tenth of a second, so
                // the comparison starts from here and not from 0.
                const float rotation = b->node()->rotation();
                pass(0.2);
                EXPECT_FLOAT_EQ(b->node()->rotation(), rotation);
                // Two bodies that cannot turn leave a turning joint nothing to divide its push
                // among, and a division by zero would show up here as a value that is not finite.
                EXPECT_TRUE(std::isfinite(b->node()->position().y));
                // With the first body nailed, only the pin holds the second. Without it, 0.3
                // seconds of falling would cost about 4.4 units, well beyond the tolerance of 1.
                if (i == 0 && isNailed) {
                    EXPECT_NEAR(b->node()->position().y, 100, 1) << "the pin of a fixed joint holds";
                }

                // Free again, the joint does its work.
                for (PhysicsBody* body : {a, b})
                    body->setRotationEnabled(true);
                pass(0.5);
                // Of the six kinds only the motor turns bodies that start at rest on its own
                // account, so it is the one checked here.
                if (i == 2) {
                    EXPECT_NE(b->node()->rotation(), rotation);
                }
                // The next round puts its bodies in the same places, so these have to be out of
                // the world first.
                a->node()->removeFromParent();
                b->node()->removeFromParent();
                frame();
            }
}

TEST_F(PhysicsTest, ABodyRestsUntilSomethingWakesIt) {
    PhysicsBody* ball = PhysicsBody::create();
    ball->addShape(PhysicsShape::circle(10, {1, 0, 0}), true);
    ball->setResting(true);
    Node* node = Node::create();
    node->setPosition(100, 100);
    node->setPhysicsBody(ball);
    scene->addChild(node);
    pass(0.5);
    // Awake, it would have fallen about 12 units by now.
    EXPECT_EQ(node->position(), Vec2(100, 100));
    EXPECT_TRUE(ball->isResting());

    // The two touch when their centres are 20 apart, after a fall of 30 units or about 0.8
    // seconds. That leaves over a second for the woken ball to drop below 90.
    PhysicsBody* other = add({100, 150}); // falls onto it
    pass(2);
    EXPECT_LT(node->position().y, 90);
    EXPECT_FALSE(ball->isResting());
    other->node()->removeFromParent();
    // Rest can also be forced on a body in full fall, and it must stop where it is.
    ball->setResting(true);
    const float height = node->position().y;
    pass(0.2);
    EXPECT_NEAR(node->position().y, height, 0.01);
    ball->setResting(false);
    pass(0.2);
    EXPECT_LT(node->position().y, height);
}

TEST_F(PhysicsTest, ACircleAddsItsMoment) {
    // An own value of 0 means that the moment is not set at all. The order is part of the check:
    // the moment is set first and the circle added to it.
    const auto momentOf = [](float own, bool hasCircle) {
        PhysicsBody* body = PhysicsBody::create();
        if (own > 0) body->setMoment(own);
        if (hasCircle) body->addShape(PhysicsShape::circle(10, {1, 0, 0}), true);
        return body->moment();
    };
    const float circle = momentOf(0, true);
    // A disc has half its mass times the radius squared: a mass of 3.14159 * 100, times 100,
    // halved, makes about 15708.
    EXPECT_NEAR(circle, 3.14159f * 100 * 100 / 2, 10);
    EXPECT_EQ(momentOf(500, false), 500);
    EXPECT_FLOAT_EQ(momentOf(500, true), 500 + circle);
}

} // namespace

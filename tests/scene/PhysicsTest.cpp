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
    EXPECT_NEAR(ball->position().y, 100 - 98 * 0.25 / 2, 2);
    pass(4);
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
    box->addShape(PhysicsShape::box({10, 10}, {5, 0, 0}), false);
    box->setMass(0); // nothing that moves is without a mass
    box->setMoment(-1);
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
    PhysicsJoint* joint = PhysicsJoint::distance(nail, ball, {}, {});
    joint->setDistance(50);
    joint->join();
    pass(0.1);

    Node* node = Node::create();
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
    EXPECT_LT(node->position().y, 100);
}

TEST_F(PhysicsTest, EveryJointHoldsTwoBodies) {
    PhysicsBody* a = add({0, 100});
    PhysicsBody* b = add({40, 100});
    for (PhysicsJoint* joint :
         {PhysicsJoint::fixed(a, b, {20, 100}), PhysicsJoint::gear(a, b, 0, 1),
          PhysicsJoint::limit(a, b, {}, {}, 0, 60), PhysicsJoint::groove(a, b, {0, 0}, {80, 0}, {}),
          PhysicsJoint::motor(a, b, 0), PhysicsJoint::pin(a, b, {20, 100}), PhysicsJoint::ratchet(a, b, 0, 90),
          PhysicsJoint::rotaryLimit(a, b, -10, 20), PhysicsJoint::rotarySpring(a, b, 1, 1),
          PhysicsJoint::spring(a, b, {}, {}, 10, 1)})
        joint->join();
    pass(0.5);
    EXPECT_NEAR(b->node()->position().x - a->node()->position().x, 40, 1);
    EXPECT_LT(a->node()->position().y, 95);
}

} // namespace

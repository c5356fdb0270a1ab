/*
 * Reads layouts from XML text and checks the physics bodies, shapes and joints that come out of
 * them. The reader keeps what it made under names and tags, and the tests fetch the objects from
 * there to compare them with the attributes. Two tests go further and run the scene, one to see
 * the bodies fall and be drawn, the other to see that senseless numbers leave every position
 * finite.
 */
#include "engine/physics/Physics.h"

#include "layout/LayoutTest.h"

using namespace engine;

namespace {

class PhysicsElementsTest : public LayoutTest {
protected:
    // Neither step is checked for null, so the name has to occur in the layout that was read.
    PhysicsBody* body(const char* name) { return reader->find(name)->physicsBody(); }
};

} // namespace

TEST_F(PhysicsElementsTest, BodiesBelongToTheirNodes) {
    const Ref<Node> root = read(R"(<Node>
        <Node name="ball">
          <PhysicsBody tag="9" velocityX="7"/>
          <PhysicsBody tag="0" velocityX="10" velocityY="-5" positionOffsetX="3" categoryBitmask="6" rest="true">
            <CircleShape tag="2" radius="10" density="2" restitution="0.5" friction="x"/>
          </PhysicsBody>
        </Node>
        <Node name="wall"><PhysicsBody dynamic="false" velocityX="10"><BoxShape width="1" height="2"/></PhysicsBody></Node>
        <PhysicsBody/>
      </Node>)");
    PhysicsBody* ball = body("ball");
    EXPECT_EQ(reader->find<PhysicsBody>(0), ball); // the second body takes the place of the first
    EXPECT_EQ(ball->velocity(), Vec2(10, -5));
    EXPECT_EQ(ball->positionOffset(), Vec2(3, 0));
    EXPECT_EQ(ball->categoryMask(), 6);
    EXPECT_TRUE(ball->isResting());
    // Area times density: 3.1416 * 10 * 10 * 2 = 628.3.
    EXPECT_NEAR(ball->mass(), 628.3f, 0.1f);
    const PhysicsShape* circle = reader->find<PhysicsShape>(2);
    ASSERT_NE(circle, nullptr);
    EXPECT_EQ(circle->body(), ball);
    EXPECT_EQ(circle->material().restitution, 0.5f);
    // Text that is no number reads as 0.
    EXPECT_EQ(circle->material().friction, 0);
    // The layout gives the wall a velocity of 10, but a body that is not dynamic does not take it.
    EXPECT_EQ(body("wall")->velocity(), Vec2());
    // The 1 is what a body has before any shape adds mass.
    EXPECT_EQ(body("wall")->mass(), 1); // a box adds none
}

TEST_F(PhysicsElementsTest, ALineOfPointsMakesOneShapeForEachPiece) {
    const Ref<Node> root = read(R"(<Node><PhysicsBody tag="1" dynamic="false">
        <EdgeSegmentShape tag="5"><Vertex x="0"/><Other/><Vertex x="10"/><Vertex y="10"/><Vertex/></EdgeSegmentShape>
        <EdgeSegmentShape tag="8" toX="10"><Vertex x="50"/></EdgeSegmentShape>
        <EdgeChainShape><Vertex/><Vertex x="5"/></EdgeChainShape>
        <EdgePolygonShape><Vertex/><Vertex x="5"/><Vertex y="5"/></EdgePolygonShape>
        <EdgeBoxShape width="10" height="10"/>
        <PolygonShape tag="-1"><Vertex/><Vertex x="5"/><Vertex y="5"/></PolygonShape>
        <PolygonShape tag="20"/>
      </PhysicsBody></Node>)");
    // Four points make three segments, and the unknown element among them is skipped. The segment
    // given by toX makes one more, and the chain, the edge polygon, the edge box and the first
    // polygon one each: 3 + 1 + 4 = 8.
    EXPECT_EQ(reader->find<PhysicsBody>(1)->shapes().size(), 8u);
    // The pieces are filed under tags that count up from the written one, so each can be found,
    // while every shape itself still carries the written tag 5. A layout has to leave those
    // following tags free, as this one does by going on with 8.
    for (int tag : {5, 6, 7}) {
        ASSERT_NE(reader->find<PhysicsShape>(tag), nullptr) << tag;
        EXPECT_EQ(reader->find<PhysicsShape>(tag)->tag(), 5);
    }
    EXPECT_NE(reader->find<PhysicsShape>(8), nullptr);
    // The polygon exists and is counted above; a tag of -1 just means that it is not filed.
    EXPECT_EQ(reader->tags.count(-1), 0u);
    EXPECT_EQ(reader->tags.count(20), 0u); // no points, no shape
}

TEST_F(PhysicsElementsTest, JointsFindTheirBodiesByTag) {
    const Ref<Node> root = read(R"(<Scene physicsWorld="true">
        <Node tag="1" positionY="100"><PhysicsBody tag="11" dynamic="false"><CircleShape tag="3" radius="1"/></PhysicsBody></Node>
        <Node tag="2" positionX="20" positionY="100"><PhysicsBody><CircleShape radius="1" density="1"/></PhysicsBody>
          <JointPin tag="31" tagA="3" tagB="1"/>
        </Node>
        <Node tag="4"/>
        <JointDistance tag="30" tagA="11" tagB="2" distance="12.5"/>
        <JointPin tag="32" tagA="4" tagB="2"/>
        <JointPin tag="33" tagA="77" tagB="2"/>
        <JointMotor tagA="1" tagB="2"/>
      </Scene>)");
    const auto* distance = reader->find<PhysicsJoint>(30);
    ASSERT_NE(distance, nullptr);
    // The fraction of 12.5 is dropped.
    EXPECT_EQ(distance->distance(), 12);
    // A tag may name the body itself, as 11 does, or the node that has one, as 2 does.
    EXPECT_EQ(distance->bodyA(), reader->find(1)->physicsBody());
    // A shape is no body: the joint takes the one that it stands beside.
    ASSERT_NE(reader->find<PhysicsJoint>(31), nullptr);
    // Tag 3 belongs to a circle on the first node. The joint is written inside the second node, so
    // that node's body becomes its first one.
    EXPECT_EQ(reader->find<PhysicsJoint>(31)->bodyA(), reader->find(2)->physicsBody());
    EXPECT_EQ(reader->find<PhysicsJoint>(32), nullptr); // a node without a body
    EXPECT_EQ(reader->find<PhysicsJoint>(33), nullptr); // nothing of that tag
}

TEST_F(PhysicsElementsTest, TheWorldOfALayoutMovesAndShowsItself) {
    openCanvas({400, 300});
    // With the design as large as the canvas, one unit of the scene is one pixel, so positions can
    // be used to pick pixels below.
    screen().setDesignResolution({400, 300}, ResolutionPolicy::ShowAll);
    Scene* scene = read<Scene>(R"(<Scene physicsWorld="true" physicsDebug="All">
        <Node name="floor" positionX="200" positionY="50"><PhysicsBody dynamic="false"><BoxShape width="300" height="20"/></PhysicsBody></Node>
        <Node name="ball" positionX="200" positionY="120"><PhysicsBody tag="2"><CircleShape radius="20" density="1"/></PhysicsBody></Node>
        <Node positionX="120" positionY="150"><PhysicsBody tag="3"><PolygonShape><Vertex x="-20" y="-20"/><Vertex x="20" y="-20"/><Vertex y="20"/></PolygonShape></PhysicsBody></Node>
        <JointSpring tagA="2" tagB="3" stiffness="10" damping="1"/>
      </Scene>)");
    director().runScene(scene);
    // Time enough for the ball to fall and come to rest.
    pass(4);
    // The floor's top lies at 50 + 20 / 2 = 60, and a ball of radius 20 rests with its centre at
    // 80.
    EXPECT_NEAR(reader->find("ball")->position().y, 80, 1);
    const Image picture = canvas().readPixels();
    // Rows of the picture count from the top, heights in the scene from the bottom, hence the
    // subtraction. The layout has no sprites, so colour at the floor's centre can come only from
    // the debug drawing.
    const std::uint8_t* floor = picture.at(200, 300 - 50);
    EXPECT_GT(floor[2], 50);
}

// The solver ends the program over a gear without a ratio or a mass that is no number; a layout must not get that far.
TEST_F(PhysicsElementsTest, ValuesWithoutSenseDoNoHarm) {
    std::string joints;
    // Each of the eleven kinds comes three times: with nothing but its tags, with values that are
    // no number, infinite or negative, and with finite values near the edge of a float. The last
    // kind passes a plain isfinite check and overflows only when it is multiplied: a radius of
    // 1e30 squared is already beyond the largest float, about 3.4e38.
    for (const char* joint : {"Distance", "Fixed", "Gear", "Groove", "Limit", "Motor", "Pin", "Ratchet", "RotaryLimit",
                              "RotarySpring", "Spring"})
        joints += std::string("<Joint") + joint + " tagA='1' tagB='2'/><Joint" + joint +
                  " tagA='1' tagB='2' ratio='nan' stiffness='nan' damping='-1' rate='inf' max='-3'/><Joint" + joint +
                  " tagA='1' tagB='3' ratio='1e-38' stiffness='1e38' rate='1e38' max='1e38' anchorPointXA='1e38'/>";
    director().runScene(
        read<Scene>("<Scene physicsWorld='true'>"
                    "<Node name='a'><PhysicsBody tag='1' moment='-1' velocityX='nan' linearDamping='nan'>"
                    "<CircleShape radius='nan' density='inf' friction='-1'/><BoxShape/></PhysicsBody></Node>"
                    "<Node name='b'><PhysicsBody tag='2' velocityLimit='nan'><CircleShape/></PhysicsBody></Node>"
                    "<Node name='c'><PhysicsBody tag='3' moment='1e-38' velocityX='1e38' forceY='-1e38' rest='true'>"
                    "<CircleShape radius='1e30' density='1e38'/><BoxShape width='1e38'/></PhysicsBody></Node>" +
                    joints + "</Scene>"));
    // Reading alone proves little; the values have to go through the solver's steps as well.
    pass(1);
    // isfinite refuses NaN as well as infinity, so one bad value that spreads through the joints
    // to another body shows up here too.
    for (const char* name : {"a", "b", "c"})
        EXPECT_TRUE(std::isfinite(reader->find(name)->position().y)) << name;
}

// Rigid bodies for nodes. A body follows its node and the node its body; it joins the world of the scene when the node
// enters, and joints wait for that.
//
// Units are design units, seconds and degrees, clockwise positive as everywhere; positions in a body are measured from
// its centre, the point where the node stands. A body begins dynamic, with a mass of 1 and a moment of 200, which hold
// until it is told others or a shape adds its own. Bodies of one group, other than 0, pass through each other; all
// others collide when each one's category is in the other's collision mask.
#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Object.h"

#include <memory>
#include <vector>

namespace engine {

class Node;
class DrawNode;
class PhysicsBody;

struct PhysicsMaterial {
    float density = 0;
    float restitution = 0;
    float friction = 0;
};

class PhysicsShape : public Object {
public:
    // Null when there are too few points for the shape. A border is the thickness of the line.
    static PhysicsShape* circle(float radius, PhysicsMaterial material, Vec2 offset = {});
    static PhysicsShape* box(Size size, PhysicsMaterial material, Vec2 offset = {});
    static PhysicsShape* polygon(std::vector<Vec2> points, PhysicsMaterial material, Vec2 offset = {});
    static PhysicsShape* edgeSegment(Vec2 from, Vec2 to, PhysicsMaterial material, float border = 1);
    static PhysicsShape* edgeBox(Size size, PhysicsMaterial material, float border = 1);
    static PhysicsShape* edgePolygon(std::vector<Vec2> points, PhysicsMaterial material, float border = 1);
    static PhysicsShape* edgeChain(std::vector<Vec2> points, PhysicsMaterial material, float border = 1);
    ~PhysicsShape() override;

    int tag() const { return tag_; }
    void setTag(int tag) { tag_ = tag; }
    PhysicsBody* body() const { return body_; }
    PhysicsMaterial material() const { return material_; }

private:
    template <class T, class... Arguments>
    friend T* make(Arguments&&...);
    friend class PhysicsBody;
    friend class PhysicsWorld;
    friend class PhysicsJoint;
    struct Form;
    static PhysicsShape* edge(std::vector<Vec2> points, bool closed, PhysicsMaterial material, float border);
    explicit PhysicsShape(std::unique_ptr<Form> form, PhysicsMaterial material);
    std::unique_ptr<Form> form_;
    PhysicsMaterial material_;
    PhysicsBody* body_ = nullptr;
    int tag_ = 0;
};

class PhysicsBody : public Object {
public:
    static PhysicsBody* create() { return make<PhysicsBody>(); }
    PhysicsBody();
    ~PhysicsBody() override;

    int tag() const;
    void setTag(int tag);
    Node* node() const;
    void addShape(PhysicsShape* shape, bool addsMass);
    const std::vector<Ref<PhysicsShape>>& shapes() const;
    bool isDynamic() const;
    void setDynamic(bool dynamic);
    void setRotationEnabled(bool enabled);
    // At rest a body stays where it is, in midair too, until something pushes it.
    void setResting(bool resting);
    bool isResting() const;
    void setLinearDamping(float damping);
    void setAngularDamping(float damping);
    float mass() const;
    float moment() const;
    void setMoment(float moment);
    void setPositionOffset(Vec2 offset);
    Vec2 positionOffset() const;
    void setRotationOffset(float degrees);
    void setGroup(int group);
    void setCategoryMask(int mask);
    void setCollisionMask(int mask);
    void setContactTestMask(int mask);
    int categoryMask() const;
    void setVelocityLimit(float limit);
    void setAngularVelocityLimit(float limit);
    void setAngularVelocity(float velocity);
    Vec2 velocity() const;
    void setVelocity(Vec2 velocity);
    void applyForce(Vec2 force); // at the centre

private:
    friend class Node;
    friend class PhysicsShape;
    friend class PhysicsWorld;
    friend class PhysicsJoint;
    void setNode(Node* node);
    void enterWorld(); // that of the node's scene, if it has one
    void leaveWorld();
    struct State;
    std::unique_ptr<State> state_;
};

class PhysicsJoint : public Object {
public:
    static PhysicsJoint* distance(PhysicsBody* a, PhysicsBody* b, Vec2 anchorA, Vec2 anchorB);
    // Anchors are points of each body; the one of a fixed joint or a pin is a point of the scene.
    static PhysicsJoint* fixed(PhysicsBody* a, PhysicsBody* b, Vec2 anchor);
    static PhysicsJoint* gear(PhysicsBody* a, PhysicsBody* b, float phase, float ratio);
    static PhysicsJoint* groove(PhysicsBody* a, PhysicsBody* b, Vec2 grooveA, Vec2 grooveB, Vec2 anchor);
    static PhysicsJoint* limit(PhysicsBody* a, PhysicsBody* b, Vec2 anchorA, Vec2 anchorB, float minimum,
                               float maximum);
    static PhysicsJoint* motor(PhysicsBody* a, PhysicsBody* b, float rate);
    static PhysicsJoint* pin(PhysicsBody* a, PhysicsBody* b, Vec2 anchor);
    static PhysicsJoint* ratchet(PhysicsBody* a, PhysicsBody* b, float phase, float ratchet);
    static PhysicsJoint* rotaryLimit(PhysicsBody* a, PhysicsBody* b, float minimum, float maximum);
    static PhysicsJoint* rotarySpring(PhysicsBody* a, PhysicsBody* b, float stiffness, float damping);
    static PhysicsJoint* spring(PhysicsBody* a, PhysicsBody* b, Vec2 anchorA, Vec2 anchorB, float stiffness,
                                float damping);
    ~PhysicsJoint() override;

    int tag() const;
    void setTag(int tag);
    void setDistance(float distance); // distance joints
    float distance() const;
    PhysicsBody* bodyA() const;
    // Joins the world of its bodies as soon as both are in one. They hold it from here on.
    void join();

private:
    template <class T, class... Arguments>
    friend T* make(Arguments&&...);
    friend class PhysicsBody;
    struct State;
    template <class Make>
    static PhysicsJoint* create(PhysicsBody* a, PhysicsBody* b, Make make);
    explicit PhysicsJoint(std::unique_ptr<State> state);
    void connect();
    void disconnect();
    void forget(const PhysicsBody* body);
    std::unique_ptr<State> state_;
};

class PhysicsWorld {
public:
    enum Draws { None = 0, Shapes = 1, Joints = 2, Contacts = 4, All = 7 };
    PhysicsWorld();
    ~PhysicsWorld();
    void setGravity(Vec2 gravity); // (0, -98) unless set
    // The scene draws it above everything else.
    void setDebugDrawing(Draws draws);
    Draws debugDrawing() const;
    // The director calls it once a frame.
    void step(float seconds);
    void drawDebug(DrawNode* into);

private:
    friend class PhysicsBody;
    friend class PhysicsJoint;
    friend class Node;
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace engine

// What bodies, joints and worlds know of each other, and the way to the solver's units.
#pragma once

#include "engine/physics/Physics.h"

#include <chipmunk/chipmunk.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <numbers>

namespace engine {

// The solver ends the program where it meets a value that is no number, a negative friction, or a result that is too
// large; a layout file may ask for all of that. Whatever goes to the solver passes here, in both directions of this
// size, which leaves room for its products.
constexpr double Largest = 1e12;
inline double finite(double value) { return std::isfinite(value) ? std::clamp(value, -Largest, Largest) : 0; }
inline double atLeastZero(double value) { return std::fmax(finite(value), 0); }
inline cpVect toSolver(Vec2 point) { return {finite(point.x), finite(point.y)}; }
inline Vec2 fromSolver(cpVect point) { return {float(point.x), float(point.y)}; }
// Degrees clockwise, radians counter-clockwise.
inline double toSolver(float degrees) { return -finite(degrees) * std::numbers::pi / 180; }
inline float fromSolver(double radians) { return float(-radians * 180 / std::numbers::pi); }

struct PhysicsShape::Form {
    // One shape of the solver for each line of an outline, or a single one.
    std::function<std::vector<cpShape*>(cpBody*)> make;
    double area = 0;
    std::function<double(double mass)> moment;
    std::vector<cpShape*> shapes; // while it belongs to a body
};

struct PhysicsBody::State {
    cpBody* body = nullptr;
    Node* node = nullptr;
    PhysicsWorld* world = nullptr;
    std::vector<Ref<PhysicsShape>> shapes;
    std::vector<Ref<PhysicsJoint>> joints;
    int tag = 0;

    bool dynamic = true;
    bool rotates = true;
    bool resting = false;
    bool massIsOwn = false;   // added by a shape
    bool momentIsOwn = false; // the same, or set
    double mass = 1;
    double moment = 200;
    double linearDamping = 0;
    double angularDamping = 0;
    double velocityLimit = std::numeric_limits<double>::infinity();
    double angularVelocityLimit = std::numeric_limits<double>::infinity();
    Vec2 positionOffset;
    float rotationOffset = 0;
    int group = 0;
    int categoryMask = -1;
    int collisionMask = -1;
    int contactTestMask = 0;

    // Where the node stood when both were last brought together.
    Vec2 nodePosition;
    float nodeRotation = 0;

    void applyMass();
    bool staysAtRest();
    void stop();
    void applyMasks();
    void addToSpace(cpSpace* space);
    void removeFromSpace(cpSpace* space);
    void followNode(bool always);
    void moveNode();
};

struct PhysicsJoint::State {
    PhysicsBody* a;
    PhysicsBody* b;
    std::function<std::vector<cpConstraint*>(cpBody* a, cpBody* b)> make;
    std::vector<cpConstraint*> constraints; // while both bodies are in one world
    float distance = -1;                    // below 0: as far as the anchors are apart at first
    int tag = 0;

    void passToSolver(cpSpace* space);
};

struct PhysicsWorld::State {
    cpSpace* space = nullptr;
    std::vector<PhysicsBody*> bodies;
    Draws draws = None;
};

} // namespace engine

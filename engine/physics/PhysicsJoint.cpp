/*
 * Describes joints between two bodies and keeps the solver's constraints for them. A factory only
 * stores a recipe that makes constraints; connect() runs it once both bodies are in one world and
 * at least one of them is dynamic. passToSolver() then puts into the space what can be solved, and
 * disconnect() takes out and frees everything. This can happen repeatedly, so a recipe that
 * measures an angle or a length does so anew each time.
 */
#include "engine/physics/PhysicsState.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// Whether the joint has something to move. One that only turns bodies needs one that can be turned: the solver would
// divide by nothing.
bool isSolvable(const cpConstraint* joint) {
    const bool onlyTurns = cpConstraintIsGearJoint(joint) || cpConstraintIsSimpleMotor(joint) ||
                           cpConstraintIsRatchetJoint(joint) || cpConstraintIsRotaryLimitJoint(joint) ||
                           cpConstraintIsDampedRotarySpring(joint);
    // One body with a finite moment is enough: the solver adds up the inverse moments, where an
    // infinite one counts as 0.
    return !onlyTurns || std::isfinite(cpBodyGetMoment(cpConstraintGetBodyA(joint))) ||
           std::isfinite(cpBodyGetMoment(cpConstraintGetBodyB(joint)));
}

} // namespace

PhysicsJoint::PhysicsJoint(std::unique_ptr<State> state)
    : state_(std::move(state)) {}

PhysicsJoint::~PhysicsJoint() { disconnect(); }

template <class Make>
PhysicsJoint* PhysicsJoint::create(PhysicsBody* a, PhysicsBody* b, Make make) {
    // The captures are copies: the recipe runs after the factory has returned, maybe more than
    // once.
    return engine::make<PhysicsJoint>(std::make_unique<State>(
        State{a, b, [=](cpBody* a, cpBody* b) { return std::vector<cpConstraint*>{make(a, b)}; }}));
}

PhysicsJoint* PhysicsJoint::distance(PhysicsBody* a, PhysicsBody* b, Vec2 anchorA, Vec2 anchorB) {
    return create(a, b,
                  [=](cpBody* a, cpBody* b) { return cpPinJointNew(a, b, toSolver(anchorA), toSolver(anchorB)); });
}

PhysicsJoint* PhysicsJoint::fixed(PhysicsBody* a, PhysicsBody* b, Vec2 anchor) {
    PhysicsJoint* joint = pin(a, b, anchor);
    // The capture copies the old recipe before the assignment replaces it. The gear keeps the
    // angle that the bodies have to each other when they are connected: at 0.5 and 2 radians its
    // phase is 1.5.
    joint->state_->make = [pin = joint->state_->make](cpBody* a, cpBody* b) {
        std::vector<cpConstraint*> constraints = pin(a, b);
        constraints.push_back(cpGearJointNew(a, b, cpBodyGetAngle(b) - cpBodyGetAngle(a), 1));
        return constraints;
    };
    return joint;
}

PhysicsJoint* PhysicsJoint::gear(PhysicsBody* a, PhysicsBody* b, float phase, float ratio) {
    const double turns = finite(ratio) != 0 ? ratio : 1; // a gear that never turns is none
    return create(a, b, [=](cpBody* a, cpBody* b) { return cpGearJointNew(a, b, toSolver(phase), turns); });
}

PhysicsJoint* PhysicsJoint::groove(PhysicsBody* a, PhysicsBody* b, Vec2 grooveA, Vec2 grooveB, Vec2 anchor) {
    // Both ends lie on `a`, the anchor on `b`. The ends are compared as the solver would see them,
    // after clamping.
    return create(
        a, b, [from = toSolver(grooveA), to = toSolver(grooveB), anchor = toSolver(anchor)](cpBody* a, cpBody* b) {
            // A groove without a length is a pin.
            return cpveql(from, to) ? cpPivotJointNew2(a, b, from, anchor) : cpGrooveJointNew(a, b, from, to, anchor);
        });
}

PhysicsJoint* PhysicsJoint::limit(PhysicsBody* a, PhysicsBody* b, Vec2 anchorA, Vec2 anchorB, float minimum,
                                  float maximum) {
    return create(a, b, [=](cpBody* a, cpBody* b) {
        return cpSlideJointNew(a, b, toSolver(anchorA), toSolver(anchorB), atLeastZero(minimum), atLeastZero(maximum));
    });
}

PhysicsJoint* PhysicsJoint::motor(PhysicsBody* a, PhysicsBody* b, float rate) {
    return create(a, b, [=](cpBody* a, cpBody* b) { return cpSimpleMotorNew(a, b, toSolver(rate)); });
}

PhysicsJoint* PhysicsJoint::pin(PhysicsBody* a, PhysicsBody* b, Vec2 anchor) {
    // The anchor is a point in the world, tied to both bodies where they stand when the constraint
    // is made.
    return create(a, b, [=](cpBody* a, cpBody* b) { return cpPivotJointNew(a, b, toSolver(anchor)); });
}

PhysicsJoint* PhysicsJoint::ratchet(PhysicsBody* a, PhysicsBody* b, float phase, float ratchet) {
    return create(a, b,
                  [=](cpBody* a, cpBody* b) { return cpRatchetJointNew(a, b, toSolver(phase), toSolver(ratchet)); });
}

PhysicsJoint* PhysicsJoint::rotaryLimit(PhysicsBody* a, PhysicsBody* b, float minimum, float maximum) {
    return create(a, b, [=](cpBody* a, cpBody* b) {
        // Limits of -30 and 90 degrees become pi/6 and -pi/2: with the sign changed, the maximum
        // is the smaller value and goes first.
        return cpRotaryLimitJointNew(a, b, toSolver(maximum), toSolver(minimum)); // the solver turns the other way
    });
}

PhysicsJoint* PhysicsJoint::rotarySpring(PhysicsBody* a, PhysicsBody* b, float stiffness, float damping) {
    return create(a, b, [=](cpBody* a, cpBody* b) {
        return cpDampedRotarySpringNew(a, b, 0, atLeastZero(stiffness), atLeastZero(damping));
    });
}

PhysicsJoint* PhysicsJoint::spring(PhysicsBody* a, PhysicsBody* b, Vec2 anchorA, Vec2 anchorB, float stiffness,
                                   float damping) {
    return create(a, b, [=](cpBody* a, cpBody* b) {
        // The rest length is the gap between the anchors when the constraint is made, so the
        // spring starts without tension.
        const double length =
            cpvdist(cpBodyLocalToWorld(a, toSolver(anchorA)), cpBodyLocalToWorld(b, toSolver(anchorB)));
        return cpDampedSpringNew(a, b, toSolver(anchorA), toSolver(anchorB), length, atLeastZero(stiffness),
                                 atLeastZero(damping));
    });
}

int PhysicsJoint::tag() const { return state_->tag; }
void PhysicsJoint::setTag(int tag) { state_->tag = tag; }
PhysicsBody* PhysicsJoint::bodyA() const { return state_->a; }

// Keeps the value even without constraints, for connect() to apply later. A negative distance
// becomes 0, so the initial -1, which leaves the measured distance alone, cannot come back through
// here.
void PhysicsJoint::setDistance(float distance) {
    state_->distance = float(atLeastZero(distance));
    for (cpConstraint* constraint : state_->constraints)
        if (cpConstraintIsPinJoint(constraint)) cpPinJointSetDist(constraint, state_->distance);
}

float PhysicsJoint::distance() const {
    // Asks the solver first, because a distance that it measured itself is not in
    // `state_->distance`.
    for (const cpConstraint* constraint : state_->constraints)
        if (cpConstraintIsPinJoint(constraint)) return float(cpPinJointGetDist(constraint));
    return std::max(state_->distance, 0.f);
}

void PhysicsJoint::join() {
    for (PhysicsBody* body : {state_->a, state_->b}) {
        if (!body) return;
        auto& joints = body->state_->joints;
        if (std::find(joints.begin(), joints.end(), this) == joints.end()) joints.push_back(this);
    }
    connect();
}

void PhysicsJoint::connect() {
    const auto [a, b] = std::pair(state_->a, state_->b);
    if (!state_->constraints.empty() || !a || !b || a == b) return;
    PhysicsWorld* world = a->state_->world;
    // Between two bodies that cannot move there is nothing to solve.
    if (!world || b->state_->world != world || (!a->isDynamic() && !b->isDynamic())) return;
    state_->constraints = state_->make(a->state_->body, b->state_->body);
    state_->passToSolver(world->state_->space);
    if (state_->distance >= 0) setDistance(state_->distance);
}

// The others wait until their bodies can turn.
void PhysicsJoint::State::passToSolver(cpSpace* space) {
    for (cpConstraint* constraint : constraints) {
        // Skips what is already where it belongs, in the space if solvable and outside if not; the
        // rest changes sides. A fixed joint between bodies that cannot turn has its pivot in the
        // space while its gear waits.
        if (isSolvable(constraint) == (cpConstraintGetSpace(constraint) != nullptr)) continue;
        if (cpConstraintGetSpace(constraint))
            cpSpaceRemoveConstraint(space, constraint);
        else
            cpSpaceAddConstraint(space, constraint);
    }
}

void PhysicsJoint::disconnect() {
    for (cpConstraint* constraint : std::exchange(state_->constraints, {})) {
        // A waiting constraint is in no space and is only freed. One in a space must leave it
        // first, or the space would keep a pointer to freed memory.
        if (cpSpace* space = cpConstraintGetSpace(constraint)) cpSpaceRemoveConstraint(space, constraint);
        cpConstraintFree(constraint);
    }
}

void PhysicsJoint::forget(const PhysicsBody* body) {
    // Comes first, since the constraints point to the solver's bodies. With one body null,
    // connect() returns early from then on.
    disconnect();
    if (state_->a == body) state_->a = nullptr;
    if (state_->b == body) state_->b = nullptr;
}

} // namespace engine
